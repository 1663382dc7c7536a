/*
 * Runs askModel() against a scripted gateway, which matches the prompt and answers from a script,
 * so the form that is sent, the reading of the reply and the failures are all checked through the
 * one public function. Wrong replies and cut connections reject; a gateway that ran out of time
 * still resolves, with an empty reply and an error text.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { apiKeyStore } from '@/assistant/keys/ApiKeyStore';
import { scriptedGateway } from '../../../test/gateway/answerFetch';
import { asks, drops, fails, html, late, silence } from '../../../test/gateway/ScriptedGateway.mjs';
import { askModel } from './askModel';

const ask = (prompt: string, more = {}) => askModel({ prompt, timeoutMs: 60_000, ...more });

test('a question goes out without any tool, and a repeated one says that its answer is remembered', async () => {
  const gateway = scriptedGateway().when(/단어/, ({ tools, modelType }) => `${tools.length} ${modelType}`);
  expect(await ask('단어를 나눠 줘')).toMatchObject({
    reply: '0 deepseek',
    model: 'deepseek-chat',
    cached: false,
  });
  expect(await ask('단어를 나눠 줘')).toMatchObject({ reply: '0 deepseek', cached: true });
  const settings = { common: '전문가', skipCache: true };
  expect(await ask('단어를 나눠 줘', { settings, modelType: 'claude' })).toMatchObject({
    reply: '0 claude',
    model: 'claude-3-sonnet',
    cached: false,
  });
  // All fields are text, as a form holds them. skipCache stands twice: within the settings, and as
  // a field of its own that chatForm() takes from them. With no key saved there is no
  // clientApiKey.
  expect(gateway.requests.at(-1)?.fields).toEqual({
    message: '단어를 나눠 줘',
    history: '[]',
    modelType: 'claude',
    timeout: '60000',
    promptSettings: JSON.stringify(settings),
    skipCache: 'true',
    clientTools: '[]',
  });
});

test.each(['cached', 'cache_hit'])('an answer is known as remembered by "%s" in its usage', async (name) => {
  scriptedGateway().when('단어', { reply: '네', usage: { [name]: true } });
  expect((await ask('단어')).cached).toBe(true);
});

// Text with a call in it is dropped as a whole, even the words before the call. The last row has
// both markers, but a quote follows TOOL_START where a call needs a space and a name, so it stays.
test.each([
  { what: 'a tool', answer: asks(['delete_entity', { entityName: '고객' }]), reply: '' },
  {
    what: 'a tool in its text',
    answer: '지웁니다\nTOOL_START delete_entity {"entityName":"고객"} TOOL_END',
    reply: '',
  },
  {
    what: 'nothing, but names a column so',
    answer: '["TOOL_START", "TOOL_END"]',
    reply: '["TOOL_START", "TOOL_END"]',
  },
])('a reply that asks for $what is read as "$reply"', async ({ answer, reply }) => {
  scriptedGateway().when('고객', answer);
  expect((await ask('고객')).reply).toBe(reply);
});

const NOT_SENT = '메시지 전송에 실패했습니다.';

// The first three get the standard refusal, as the gateway did answer. A cut connection gives no
// answer, so the browser's own error comes through unchanged.
test.each([
  { what: 'an error status', answer: fails(500), message: NOT_SENT },
  { what: 'no JSON', answer: html(), message: NOT_SENT },
  { what: 'a list in place of a record', answer: fails(200, []), message: NOT_SENT },
  { what: 'a cut connection', answer: drops(), message: 'Failed to fetch' },
])('$what fails with "$message"', async ({ answer, message }) => {
  scriptedGateway().when('고객', answer);
  await expect(ask('고객')).rejects.toThrow(message);
});

// The gateway repeats the full key in its reply; postToGateway() masks it before anyone reads it.
test('the own key of the user pays for the answer, which never shows it', async () => {
  const spy = vi.spyOn(apiKeyStore, 'getApiKeyForModel').mockReturnValue(`sk-${'a1'.repeat(20)}`);
  // Without this the tests that follow would send the key too.
  onTestFinished(() => spy.mockRestore());
  scriptedGateway().when('키', ({ apiKey }) => `받은 키: ${apiKey}`);
  expect((await ask('키')).reply).toBe('받은 키: sk-a1a1...a1a1');
});

test('a question ends when it is called off, and when its time is up', async () => {
  scriptedGateway().when('조용', silence()).when('느린', late(5000, '늦은 답'));
  const abort = new AbortController();
  const answer = ask('조용', { signal: abort.signal });
  abort.abort();
  await expect(answer).rejects.toThrow('요청이 취소되었습니다.');
  // The 10 ms are only told to the gateway, which gives up and says so; the page has no timer of
  // its own.
  expect(await ask('느린', { timeoutMs: 10 })).toMatchObject({
    reply: '',
    error: expect.stringContaining('시간 초과'),
  });
});
