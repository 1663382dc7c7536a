export interface Token {
  /** "name" stood in the quotes of names, "text" in those of texts; both are kept without them. */
  type: 'word' | 'name' | 'text' | 'sign';
  value: string;
  start: number;
  end: number;
}

export interface Statement {
  tokens: Token[];
  /** As written, without what surrounds it. */
  source: string;
  /** Where the source stands in the script, as the tokens count. */
  start: number;
}

const BLANK = /\s+/y;
const WORD = /[\p{L}\p{M}\d_$@#]+/uy;
const DOLLAR_QUOTE = /\$\w*\$/y;
const TEXT_MARK = /(?:[nebx]|_\w+)(?=')/iy;
/** Oracle's "q'[it's]'" ends with the same sign, or with the other bracket. */
const FREE_QUOTE = /n?q'\S/iuy;
/** Alone on a line, it ends a batch of statements that may have no semicolons. */
const BATCH_END = /(?:GO(?:[ \t]+\d+)?|\/)[ \t]*(?=[\r\n]|$)/iy;
/** A line for the tool that runs the script. Its text may hold a single quote, as "it's" does. */
const REMARK = /(?:(?:PROMPT|REM|REMARK)(?=\s)|\\[a-z])[^\n]*/iy;
/** Files of migration tools also hold the way back, up to where the next file begins. */
const WAY_BACK =
  /--[ \t]*(?:(?:\+(?:goose|migrate) |migrate:)down|\/\/@undo)\b(?:[\s\S]*?(?=^--[ \t]*(?:(?:\+(?:goose|migrate) |migrate:)up\b|\/\/[ \t]))|[\s\S]*)/imy;
/** What ends a statement from here on, so that routines may hold semicolons. */
const NEW_DELIMITER = /DELIMITER[ \t]+[^\w\s'"]\S*/iy;
/** Begin a statement, even where nothing has ended the one before. */
const STATEMENT_START = /(?:(?:CREATE(?:\s+OR\s+REPLACE)?|ALTER)\s+TABLE|COMMENT\s+ON|EXEC|EXECUTE)\s/iy;
const ROUTINE = /^(PROCEDURE|PROC|FUNCTION|TRIGGER|EVENT|PACKAGE)$/i;
/** What else can be made. Behind these words, those above begin no routine. */
const NO_ROUTINE = /^(TABLE|INDEX|VIEW|DATABASE|SCHEMA|SEQUENCE|TYPE|PARTITION|SYNONYM|USER|ROLE)$/i;
const DATA_END = /^\\\.[ \t]*\r?$/gm;

const CLOSING_SIGNS: Partial<Record<string, string>> = { '[': ']', '{': '}', '(': ')', '<': '>' };
const NAME_QUOTES: Partial<Record<string, string>> = { '"': '"', '`': '`', '[': ']' };
const ESCAPES: Partial<Record<string, string>> = { n: '\n', r: '\r', t: '\t' };

const matchAt = (pattern: RegExp, script: string, at: number): string => {
  pattern.lastIndex = at;
  return pattern.exec(script)?.[0] ?? '';
};

/** The place behind `mark`, or the end of the script when it never comes. */
const behind = (script: string, mark: string, from: number): number => {
  const at = script.indexOf(mark, from);
  return at < 0 ? script.length : at + mark.length;
};

/**
 * The statements of a script, one by one. What stands in quotes, comments and blocks of data is never taken for
 * anything else; a quote that nobody closes holds the rest of the script.
 */
export function* scanSql(script: string, isMysql: boolean): Generator<Statement> {
  let tokens: Token[] = [];
  const takeStatement = (): Statement[] => {
    if (tokens.length === 0) return [];
    const { start } = tokens[0];
    const statement = { tokens, source: script.slice(start, tokens[tokens.length - 1].end), start };
    tokens = [];
    return [statement];
  };

  let isLineStart = true;
  let delimiter = ';';
  let at = 0;
  while (at < script.length) {
    const afterBlank = skipBlank(script, at, isMysql);
    if (afterBlank > at) {
      isLineStart ||= script.slice(at, afterBlank).includes('\n');
      at = afterBlank;
      continue;
    }
    const newDelimiter = isLineStart && matchAt(NEW_DELIMITER, script, at);
    if (newDelimiter) {
      yield* takeStatement();
      delimiter = newDelimiter.split(/\s+/)[1];
    }
    const toolLine = newDelimiter || (isLineStart && tokens.length === 0 && matchAt(REMARK, script, at));
    if (toolLine) {
      at += toolLine.length;
      continue;
    }
    if (isLineStart && matchAt(STATEMENT_START, script, at) && !isRoutine(tokens)) yield* takeStatement();
    const batchEnd = isLineStart && matchAt(BATCH_END, script, at);
    if (batchEnd || script.startsWith(delimiter, at)) {
      const hasData = isCopyFromInput(tokens);
      yield* takeStatement();
      at += batchEnd ? batchEnd.length : delimiter.length;
      if (hasData) {
        DATA_END.lastIndex = at;
        at = DATA_END.exec(script) ? DATA_END.lastIndex : script.length;
      }
    } else {
      const token = readToken(script, at, isMysql, tokens.at(-1));
      tokens.push(token);
      at = token.end;
    }
    isLineStart = false;
  }
  yield* takeStatement();
}

function skipBlank(script: string, at: number, isMysql: boolean): number {
  if (!/[\s/#-]/.test(script[at])) return at;
  if (script.startsWith('--', at) || (isMysql && script[at] === '#')) {
    const wayBack = matchAt(WAY_BACK, script, at);
    if (wayBack) return at + wayBack.length;
    const end = script.indexOf('\n', at);
    return end < 0 ? script.length : end;
  }
  if (script.startsWith('/*', at)) return behind(script, '*/', at + 2);
  return at + matchAt(BLANK, script, at).length;
}

/** Tables that a routine makes while it runs are no part of the database's design. */
function isRoutine(tokens: Token[]): boolean {
  if (!/^create$/i.test(tokens[0]?.value ?? '')) return false;
  const words = tokens.slice(1, 10).filter(({ type }) => type === 'word');
  const kind = words.find(({ value }) => ROUTINE.test(value) || NO_ROUTINE.test(value));
  return !!kind && ROUTINE.test(kind.value);
}

/** Whether this is a COPY whose rows follow behind the statement, up to a line that ends them. */
const isCopyFromInput = (tokens: Token[]): boolean =>
  tokens.length > 3 &&
  /^copy$/i.test(tokens[0].value) &&
  tokens.some(({ type, value }) => type === 'word' && /^stdin$/i.test(value));

function readToken(script: string, start: number, isMysql: boolean, before?: Token): Token {
  const letter = script[start];
  const mark = 'nebxNEBX_'.includes(letter) ? matchAt(TEXT_MARK, script, start) : '';
  if (mark || letter === "'") return readText(script, start, mark, isMysql);

  const dollars = letter === '$' && !isMysql && matchAt(DOLLAR_QUOTE, script, start);
  if (dollars) return readBetween(script, start, dollars, dollars);
  const freeQuote = 'nqNQ'.includes(letter) && !isMysql && matchAt(FREE_QUOTE, script, start);
  if (freeQuote) {
    const sign = freeQuote.split("'")[1];
    return readBetween(script, start, freeQuote, `${CLOSING_SIGNS[sign] ?? sign}'`);
  }
  const word = matchAt(WORD, script, start);
  if (word) return { type: 'word', value: word, start, end: start + word.length };

  const close = NAME_QUOTES[letter];
  // "int[3]", "text []" and "array ['a']" are lists.
  const isList =
    letter === '[' &&
    ((before?.end === start && (before.type === 'word' || before.value === ')')) ||
      /[\]']/.test(script[start + 1]));
  if (!close || isList) return { type: 'sign', value: letter, start, end: start + 1 };
  // In MySQL, such quotes hold texts.
  if (isMysql && letter === '"') return { ...readText(script, start, '', true), type: 'name' };
  const end = findQuote(script, close, start + 1, false);
  return {
    type: 'name',
    value: script.slice(start + 1, end).replaceAll(close + close, close),
    start,
    end: end + 1,
  };
}

/** A text in which nothing but its end means anything. */
function readBetween(script: string, start: number, open: string, close: string): Token {
  const from = start + open.length;
  const end = behind(script, close, from);
  return { type: 'text', value: script.slice(from, Math.max(from, end - close.length)), start, end };
}

function readText(script: string, start: number, mark: string, isMysql: boolean): Token {
  const from = start + mark.length + 1;
  const hasEscapes = isMysql || /^e$/i.test(mark);
  const quote = script[from - 1];
  const end = findQuote(script, quote, from, hasEscapes);
  const content = script.slice(from, end);
  const value = hasEscapes
    ? content.replace(/(['"])\1|\\([\s\S])/g, (pair, _, letter?: string) =>
        letter ? (ESCAPES[letter] ?? letter) : pair === quote + quote ? quote : pair,
      )
    : content.replaceAll("''", "'");
  return { type: 'text', value, start, end: end + 1 };
}

/** The place of the closing quote: neither a doubled one nor one behind a backslash. */
function findQuote(script: string, quote: string, from: number, hasEscapes: boolean): number {
  for (let at = from; at < script.length; at += 1) {
    if (hasEscapes && script[at] === '\\') at += 1;
    else if (script[at] === quote) {
      if (script[at + 1] !== quote) return at;
      at += 1;
    }
  }
  return script.length;
}
