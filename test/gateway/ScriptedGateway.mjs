/**
 * @typedef {{ name: string, input: object, id?: string }} Call
 * @typedef {{ type?: string, reply?: string, toolCalls?: Call[], [field: string]: unknown }} Reply
 *
 * What a rule or an answer gets to see of a question.
 * @typedef {object} Question
 * @property {string} message
 * @property {{ role: string, content: string }[]} history
 * @property {string} modelType
 * @property {{ common?: string, modelSpecific?: string, user?: string, skipCache?: boolean, responseFormat?: string }} promptSettings
 * @property {{ name: string }[]} tools what the page offers to do
 * @property {string | undefined} apiKey
 * @property {string[]} files names
 * @property {{ toolCallId: string, name: string, success: boolean, result: any }[]} toolResults of the last round
 * @property {number} time how often the rule was asked, this time included
 *
 * @typedef {string | Reply | Trouble} PlainAnswer
 * @typedef {PlainAnswer | ((question: Question) => PlainAnswer)} Answer
 * @typedef {string | RegExp | ((question: Question) => boolean)} Prompt
 *
 * What arrived: the fields of a form, or of a JSON body.
 * @typedef {Record<string, any>} Fields
 * @typedef {{ status: number, text: string }} Outcome
 */

/** What goes wrong with an answer. */
class Trouble {
  /** @param {{ delayMs?: number, letGo?: Promise<void>, status?: number, text?: string, isCut?: boolean, isSilent?: boolean, answer?: Answer }} what */
  constructor(what) {
    this.what = what;
  }
}

/** The language model wants tools: `asks(['add_entity', { entityName: '고객' }])`. @param {...[string, object]} calls */
export const asks = (...calls) => ({
  type: 'tool_calls',
  toolCalls: calls.map(([name, input]) => ({ name, input })),
});

/** @param {number} delayMs @param {Answer} answer */
export const late = (delayMs, answer) => new Trouble({ delayMs, answer });

/** Comes when the test says so: `const answer = held('[]')`, and later `answer.go()`. @param {Answer} answer */
export function held(answer) {
  let go = () => {};
  const letGo = /** @type {Promise<void>} */ (
    new Promise((resolve) => {
      go = resolve;
    })
  );
  return Object.assign(new Trouble({ letGo, answer }), { go });
}

/** @param {number} status @param {unknown} [body] */
export const fails = (status, body = { error: `시험용 오류 ${status}` }) =>
  new Trouble({ status, text: typeof body === 'string' ? body : JSON.stringify(body) });

/** A body that is no JSON, as a proxy in between may send it. */
export const html = () => new Trouble({ text: '<html><body>502 Bad Gateway</body></html>' });

/** The connection breaks. */
export const drops = () => new Trouble({ isCut: true });

/** No answer at all, not even when the time is up. */
export const silence = () => new Trouble({ isSilent: true });

const MODELS = { deepseek: 'deepseek-chat', claude: 'claude-3-sonnet' };
const FORM_PARTS = ['message', 'history', 'modelType', 'timeout', 'promptSettings', 'clientTools'];
/** Written in a message, they make trouble wherever the stand-in answers. */
const SPOKEN_TROUBLE = /(?:^|\s)#(slow \d+(?:\.\d+)?|[45]\d\d|html|drop)(?=\s|$)/;

/** Stands in for the gateway to the language models: it answers from a script, and refuses what a real one would. */
export class ScriptedGateway {
  /** What came, oldest first. @type {{ path: string, fields: Fields }[]} */
  requests = [];
  /** Prompts that no rule knows. @type {string[]} */
  unknown = [];
  /** @type {{ prompt: Prompt, answers: Answer[], time: number }[]} */
  #rules = [];
  /** @type {Map<string, Reply>} */
  #remembered = new Map();
  /** @type {((question: Question) => string) | undefined} */
  #smallTalk;
  #callCount = 0;

  /** @param {{ smallTalk?: (question: Question) => string }} [options] `smallTalk` answers what no rule knows. */
  constructor({ smallTalk } = {}) {
    this.#smallTalk = smallTalk;
  }

  /**
   * Answers questions whose message holds `prompt`: the first answer at once, the next ones to the results of the
   * tools that the answer before asked for. Of several rules that fit, the newest counts.
   * @param {Prompt} prompt
   * @param {...Answer} answers
   */
  when(prompt, ...answers) {
    this.#rules.unshift({ prompt, answers, time: 0 });
    return this;
  }

  /**
   * Rejects when the connection is to break. Never settles when there is to be no answer.
   * @param {string} path
   * @param {Fields} fields
   * @returns {Promise<Outcome>}
   */
  async answer(path, fields) {
    this.requests.push({ path, fields });
    try {
      if (path === '/api/chat') return await this.#answerQuestion(fields);
      if (path === '/api/chat/tool-result') return await this.#answerResults(fields);
      throw new Refusal('unknown address', 404);
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      return { status: error.status, text: JSON.stringify({ error: error.message }) };
    }
  }

  /** @param {Fields} fields */
  #answerQuestion(fields) {
    const missing = FORM_PARTS.filter((name) => typeof fields[name] !== 'string');
    if (missing.length > 0) throw new Refusal(`missing: ${missing.join(', ')}`);
    const timeout = Number(fields.timeout);
    if (!(timeout > 0)) throw new Refusal('timeout is no number');
    const promptSettings = parse(fields.promptSettings, 'promptSettings');
    if (promptSettings.skipCache && fields.skipCache !== 'true') throw new Refusal('missing: skipCache');
    const trouble = SPOKEN_TROUBLE.exec(fields.message)?.[1];
    const question = {
      message: fields.message.replace(SPOKEN_TROUBLE, '').trim(),
      history: parse(fields.history, 'history'),
      modelType: fields.modelType,
      promptSettings,
      tools: parse(fields.clientTools, 'clientTools'),
      apiKey: fields.clientApiKey,
      files: [fields.files ?? []].flat().map((file) => file.name),
    };
    const rule = this.#rules.find(({ prompt }) => fits(prompt, { ...question, toolResults: [], time: 0 }));
    if (rule) rule.time += 1;
    const context = {
      skipsCache: fields.skipCache === 'true',
      question,
      rule: rule ? this.#rules.length - this.#rules.indexOf(rule) : 0,
      round: 0,
      timeout,
    };
    return this.#give(context, [], spoken(trouble));
  }

  /** @param {Fields} fields */
  #answerResults({ toolResults, conversationContext, modelType, clientTools, clientApiKey }) {
    if (!Array.isArray(toolResults) || !Array.isArray(clientTools))
      throw new Refusal('toolResults, clientTools');
    if (clientApiKey === undefined) throw new Refusal('missing: clientApiKey');
    const context = conversationContext;
    if (!context?.question || modelType !== context.question.modelType)
      throw new Refusal('unknown conversation');
    const results = toolResults.map(({ toolCallId, name, result, success }) => {
      if (context.asked[toolCallId] !== name) throw new Refusal(`nobody asked for ${name} (${toolCallId})`);
      if (typeof success !== 'boolean') throw new Refusal('missing: success');
      return { toolCallId, name, success, result: parse(result, 'result') };
    });
    return this.#give({ ...context, round: context.round + 1 }, results);
  }

  /** @returns {Promise<Outcome>} */
  async #give(
    { question, skipsCache, rule: number, round, timeout },
    toolResults,
    trouble = (answer) => answer,
  ) {
    const rule = this.#rules[this.#rules.length - number];
    const asked = { ...question, toolResults, time: rule?.time ?? 1 };
    const key = JSON.stringify([question, toolResults]);
    const known = skipsCache ? undefined : this.#remembered.get(key);
    const scripted = known ?? rule?.answers[round] ?? this.#improvise(asked, round);
    const { reply, ...what } = settle(trouble(scripted), asked);

    if (what.isSilent) await new Promise(() => {});
    await what.letGo;
    await wait(Math.min(what.delayMs, timeout));
    if (what.isCut) throw new TypeError('Failed to fetch');
    if (what.text !== undefined) return { status: what.status ?? 200, text: what.text };
    if (what.delayMs > timeout) {
      return json({ type: 'final', reply: '', error: `요청 시간 초과 (${timeout}ms)` });
    }
    const toolCalls = reply.toolCalls?.map((call) => ({ id: `call_${++this.#callCount}`, ...call }));
    const full = {
      type: 'final',
      reply: '',
      model: MODELS[question.modelType] ?? question.modelType,
      usage: countTokens(JSON.stringify([question, toolResults]), JSON.stringify(reply)),
      ...reply,
      toolCalls,
    };
    if (toolCalls) {
      const ids = Object.fromEntries(toolCalls.map(({ id, name }) => [id, name]));
      return json({
        ...full,
        conversationContext: { question, skipsCache, rule: number, round, timeout, asked: ids },
      });
    }
    if (known) return json({ ...full, cached: true, similarity: 1, cacheId: `cache_${key.length}` });
    this.#remembered.set(key, reply);
    return json(full);
  }

  /** @param {Question} question @param {number} round */
  #improvise(question, round) {
    if (this.#smallTalk) return this.#smallTalk(question);
    this.unknown.push(round === 0 ? question.message : `${question.message} (round ${round + 1})`);
    return fails(500, { error: `no rule for: ${question.message}` });
  }
}

class Refusal extends Error {
  constructor(message, status = 400) {
    super(message);
    this.status = status;
  }
}

/** @returns {any} */
function parse(text, name) {
  try {
    return JSON.parse(text);
  } catch {
    throw new Refusal(`${name} is no JSON`);
  }
}

/** @param {Prompt} prompt @param {Question} question */
function fits(prompt, question) {
  if (typeof prompt === 'function') return prompt(question);
  return typeof prompt === 'string' ? question.message.includes(prompt) : prompt.test(question.message);
}

/** Unwraps answers and troubles until a reply is left. @param {Answer} answer @param {Question} question */
function settle(answer, question) {
  if (typeof answer === 'function') return settle(answer(question), question);
  if (answer instanceof Trouble) {
    const { answer: inner = '', ...what } = answer.what;
    return { ...settle(inner, question), ...what };
  }
  return { delayMs: 0, reply: typeof answer === 'string' ? { reply: answer } : answer };
}

/** @param {string | undefined} word @returns {((answer: Answer) => Answer) | undefined} */
function spoken(word) {
  if (!word) return undefined;
  if (word === 'html') return html;
  if (word === 'drop') return drops;
  const seconds = /^slow (.+)/.exec(word)?.[1];
  return seconds ? (answer) => late(Number(seconds) * 1000, answer) : () => fails(Number(word));
}

const countTokens = (prompt, reply) => {
  const [prompt_tokens, completion_tokens] = [prompt, reply].map((text) => Math.ceil(text.length / 3));
  return { prompt_tokens, completion_tokens, total_tokens: prompt_tokens + completion_tokens };
};

const json = (value) => ({ status: 200, text: JSON.stringify(value) });

const wait = (ms) => (ms > 0 ? new Promise((resolve) => setTimeout(resolve, ms)) : undefined);

/** A form as plain fields; what comes more than once is a list. @param {FormData} form @returns {Fields} */
export function readForm(form) {
  return Object.fromEntries(
    [...new Set(form.keys())].map((name) => {
      const values = form.getAll(name);
      return [name, values.length > 1 ? values : values[0]];
    }),
  );
}
