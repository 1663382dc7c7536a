const UNREADABLE = 0xfffd;
/** So many letters become a text at once. */
const TEXT_LETTERS = 4096;

/**
 * Reads UTF-8 that comes in pieces, for files of any size. What a `TextDecoder` gives lies outside of the script's
 * own memory: to clear away hundreds of megabytes of it makes the page stand still.
 */
export class Utf8Decoder {
  private readonly letters = new Uint16Array(TEXT_LETTERS + 1);
  /** The letter that has begun, and how many of its bytes are still to come. */
  private code = 0;
  private missing = 0;
  /** The range in which the next of these bytes must lie. */
  private least = 0x80;
  private most = 0xbf;
  private isAtStart = true;

  /** Called like a `TextDecoder`: without bytes the text has ended. */
  decode(bytes?: Uint8Array, _options?: { stream: true }): string {
    const { letters } = this;
    let text = '';
    let count = 0;
    for (let at = 0; at < (bytes?.length ?? 0); at++) {
      const byte = bytes?.[at] ?? 0;
      if (this.missing === 0 && byte < 0x80) letters[count++] = byte;
      else {
        if (this.missing > 0 && (byte < this.least || byte > this.most)) {
          letters[count++] = UNREADABLE;
          this.missing = 0;
          // This byte begins something new.
          at--;
        } else if (!this.take(byte)) continue;
        else if (this.code > 0xffff) {
          letters[count++] = 0xd7c0 + (this.code >> 10);
          letters[count++] = 0xdc00 + (this.code & 0x3ff);
        } else letters[count++] = this.code;
      }
      if (count < TEXT_LETTERS) continue;
      text += String.fromCharCode.apply(null, letters.subarray(0, count) as unknown as number[]);
      count = 0;
    }
    if (!bytes && this.missing > 0) letters[count++] = UNREADABLE;
    text += String.fromCharCode.apply(null, letters.subarray(0, count) as unknown as number[]);
    if (!this.isAtStart || !text) return text;
    this.isAtStart = false;
    return text.replace(/^\uFEFF/, '');
  }

  /** True when a letter is complete. */
  private take(byte: number): boolean {
    if (this.missing > 0) {
      this.code = (this.code << 6) | (byte & 0x3f);
      this.missing--;
    } else if (byte < 0xc2 || byte > 0xf4) this.code = UNREADABLE;
    else {
      this.missing = byte < 0xe0 ? 1 : byte < 0xf0 ? 2 : 3;
      this.code = byte & (0x3f >> this.missing);
      this.least = byte === 0xe0 ? 0xa0 : byte === 0xf0 ? 0x90 : 0x80;
      this.most = byte === 0xed ? 0x9f : byte === 0xf4 ? 0x8f : 0xbf;
      return false;
    }
    this.least = 0x80;
    this.most = 0xbf;
    return this.missing === 0;
  }
}
