/**
 * Carries the identity of a span across calls and requests, together with its sampling choice and
 * its start by two clocks. A context begins fresh, as a child of another, or from a received
 * header, and each way ends in the constructor, which fills in what is missing. Both headers hand
 * on the sender's span id, and the receiver takes it as its parent, so the spans of both sides
 * join into one trace.
 */
interface Options {
  serviceCallId?: string;
  spanId?: string;
  parentSpanId?: string | null;
  sampled?: boolean;
  startTime?: number;
  syncedStartTime?: number | null;
  offset?: number;
}

const newId = (digits: number) =>
  Array.from({ length: digits }, () => Math.floor(Math.random() * 16).toString(16)).join('');

/** Which span of which trace something belongs to, and when that span began. */
export class TraceContext {
  /** Shared by all spans of a trace. */
  readonly serviceCallId: string;
  readonly spanId: string;
  /** Null at the root of a trace. */
  readonly parentSpanId: string | null;
  readonly sampled: boolean;
  readonly startTime: number;
  /** The start by the tracing server's clock. */
  readonly syncedStartTime: number | null;
  readonly offset: number;

  /**
   * Falsy options count as missing: an empty id is replaced by a new one and a start time of 0 by
   * the present. Sampling is off only for an explicit false.
   */
  constructor(options: Options = {}) {
    this.serviceCallId = options.serviceCallId || newId(32);
    this.spanId = options.spanId || newId(16);
    this.parentSpanId = options.parentSpanId || null;
    this.sampled = options.sampled !== false;
    this.startTime = options.startTime || Date.now();
    this.syncedStartTime = options.syncedStartTime || null;
    this.offset = options.offset || 0;
  }

  createChild(): TraceContext {
    const now = Date.now();
    // With now at 1000 and an offset of 5000 the child's synced start is 6000. A parent without a
    // synced start passes on null, so an unsynced time can't pass for a synced one.
    return new TraceContext({
      serviceCallId: this.serviceCallId,
      parentSpanId: this.spanId,
      sampled: this.sampled,
      startTime: now,
      syncedStartTime: this.syncedStartTime === null ? null : now + this.offset,
      offset: this.offset,
    });
  }

  toTraceparent(): string {
    return `00-${this.serviceCallId}-${this.spanId}-${this.sampled ? '01' : '00'}`;
  }

  toSorvelHeader(): string {
    const { serviceCallId, spanId, parentSpanId, startTime, syncedStartTime, offset } = this;
    return JSON.stringify({ serviceCallId, spanId, parentSpanId, startTime, syncedStartTime, offset });
  }

  /** Goes on with the trace that the header tells of. */
  static fromTraceparent(text: string): TraceContext | null {
    const parts = text.split('-');
    if (parts.length !== 4) return null;
    const [, serviceCallId, parentSpanId, flags] = parts;
    return new TraceContext({ serviceCallId, parentSpanId, sampled: flags === '01' });
  }

  static fromSorvelHeader(text: string): TraceContext | null {
    try {
      // The text "null" parses without error, but taking fields from it throws, so it ends in the
      // catch as well.
      const { serviceCallId, spanId, startTime, syncedStartTime, offset } = JSON.parse(text);
      return new TraceContext({ serviceCallId, parentSpanId: spanId, startTime, syncedStartTime, offset });
    } catch {
      return null;
    }
  }
}
