import type { Token } from './scanSql';

const INTERVAL_UNITS = ['YEAR', 'MONTH', 'DAY', 'HOUR', 'MINUTE', 'SECOND', 'TO'];
/** What may follow the first word of a type, beside brackets. */
const TYPE_WORDS = ['VARYING', 'PRECISION', 'WITH TIME ZONE', 'WITHOUT TIME ZONE', ...INTERVAL_UNITS];

/** Reads the tokens of a statement from left to right. What does not fit is left standing. */
export class SqlReader {
  private at = 0;

  constructor(
    private readonly tokens: Token[],
    /** The script in which the tokens have their places. */
    private readonly script: string,
  ) {}

  get next(): Token | undefined {
    return this.tokens[this.at];
  }

  /** The token after the next one and so on. */
  lookAhead(by: number): Token | undefined {
    return this.tokens[this.at + by];
  }

  get isAtEnd(): boolean {
    return this.at >= this.tokens.length;
  }

  skip(): void {
    this.at += 1;
  }

  /** Whether these words follow, none of them in quotes. */
  sees(words: string): boolean {
    return words.split(' ').every((word, i) => {
      const token = this.tokens[this.at + i];
      return token?.type === 'word' && token.value.toUpperCase() === word;
    });
  }

  takes(words: string): boolean {
    if (!this.sees(words)) return false;
    this.at += words.split(' ').length;
    return true;
  }

  /** Goes on behind `word` when it is one of the next `most` tokens. */
  skipsBehind(word: string, most: number): boolean {
    const end = this.at + most;
    while (this.at < end && !this.isAtEnd) {
      if (this.takes(word)) return true;
      this.at += 1;
    }
    return false;
  }

  takesSign(sign: string): boolean {
    if (this.next?.type !== 'sign' || this.next.value !== sign) return false;
    this.at += 1;
    return true;
  }

  /** A text, or several in a row: they are one. Where it must stand, MySQL also takes the quotes of names. */
  text(): string | undefined {
    const isText = this.next?.type === 'text' || (this.next && this.script[this.next.start] === '"');
    if (!isText) return undefined;
    let text = this.tokens[this.at++].value;
    while (this.next?.type === 'text') text += this.tokens[this.at++].value;
    return text;
  }

  /** A name, in quotes or not. */
  name(): string | undefined {
    const isName = this.next?.type === 'word' || this.next?.type === 'name';
    return isName ? this.tokens[this.at++].value.trim() : undefined;
  }

  /** A name with what it belongs to: the parts between its dots. */
  path(): string[] {
    const parts: string[] = [];
    do {
      const part = this.name();
      if (part === undefined) break;
      parts.push(part);
    } while (this.takesSign('.'));
    return parts;
  }

  /** What stands in the brackets that open here; nothing without brackets, or when they are never closed. */
  group(open = '(', close = ')'): SqlReader | undefined {
    if (this.next?.type !== 'sign' || this.next.value !== open) return undefined;
    let depth = 0;
    for (let i = this.at; i < this.tokens.length; i += 1) {
      const { type, value } = this.tokens[i];
      if (type !== 'sign') continue;
      if (value === open) depth += 1;
      if (value === close) depth -= 1;
      if (depth > 0) continue;
      const inside = new SqlReader(this.tokens.slice(this.at + 1, i), this.script);
      this.at = i + 1;
      return inside;
    }
    return undefined;
  }

  /** What is left, cut at the commas outside of brackets and lists. */
  elements(): SqlReader[] {
    const elements: Token[][] = [[]];
    let depth = 0;
    for (const token of this.tokens.slice(this.at)) {
      if (token.type === 'sign') {
        if (token.value === '(' || token.value === '[') depth += 1;
        if (token.value === ')' || token.value === ']') depth -= 1;
        if (token.value === ',' && depth === 0) {
          elements.push([]);
          continue;
        }
      }
      elements[elements.length - 1].push(token);
    }
    return elements.filter((tokens) => tokens.length > 0).map((tokens) => new SqlReader(tokens, this.script));
  }

  /**
   * The names in the brackets that open here, without what else is said of them: "(a DESC, b(10))" → a, b. Each
   * expression leaves an empty one.
   */
  names(): string[] {
    const elements = this.group()?.elements() ?? [];
    return elements.map((element) => {
      const name = element.name() ?? '';
      return /^\d*$/.test(element.group()?.source() ?? '') ? name : '';
    });
  }

  /** The value that follows, whatever it is made of. */
  expression(): SqlReader {
    const start = this.at;
    do {
      while (this.takesOperator());
      this.skipOperand();
      this.skipCasts();
    } while (this.takesOperator());
    return new SqlReader(this.tokens.slice(start, this.at), this.script);
  }

  private takesOperator(): boolean {
    if (this.takes('AT TIME ZONE')) return true;
    return [...'+-*/%|^<=>!~'].some((sign) => this.takesSign(sign));
  }

  /** Goes behind a number, a word, a call, a list, a case or an interval. */
  skipOperand(): void {
    this.takesSign('.');
    if (this.sees('CASE')) this.skipCase();
    else this.path();
    // "interval '7 days'" is one value, and "interval '7' day", too.
    if (this.text() !== undefined) while (INTERVAL_UNITS.some((unit) => this.takes(unit)));
    while (this.group() || this.group('[', ']'));
  }

  /** Goes behind "::character varying(9)[]". */
  skipCasts(): void {
    while (this.takesSign(':')) {
      this.path();
      while (TYPE_WORDS.some((words) => this.takes(words)) || this.group() || this.group('[', ']'));
    }
  }

  private skipCase(): void {
    let depth = 0;
    do {
      if (this.sees('CASE')) depth += 1;
      if (this.sees('END')) depth -= 1;
      this.at += 1;
    } while (depth > 0 && !this.isAtEnd);
  }

  /** All that is left, as it was written. */
  source(): string {
    const last = this.tokens.at(-1);
    return this.next && last ? this.script.slice(this.next.start, last.end) : '';
  }
}
