/*
 * Times one operation together with the ones begun inside it, and flattens the tree into a record
 * for the server. Children hang on the span that started them; ending a span ends those still
 * running, and the end of the root hands the whole tree to the client, which calls `toTrace`. For
 * traces that aren't recorded, `NoopSpan` takes the same calls and keeps nothing, so callers
 * needn't ask which one they have.
 */
import type { SorvelClient } from './SorvelClient';
import type { TraceContext } from './TraceContext';

export interface SpanOptions {
  type?: string;
  /** The user waits for the operation. */
  critical?: boolean;
  metadata?: Record<string, unknown>;
}

interface SpanError {
  message: string;
  code: unknown;
  stack?: string;
}

interface TraceSpanEntry {
  id: string;
  parentId?: string;
  name: string;
  type: string;
  duration: number | null;
  /** From the start of its parent. */
  startOffset: number;
  isCritical: boolean;
}

/** A finished trace, as the server takes it. */
export interface TraceRecord {
  serviceCallId: string;
  operationName: string;
  startTime: number;
  syncedStartTime: number | null;
  duration: number | null;
  error: SpanError | null;
  criticalPath: Pick<TraceSpanEntry, 'name' | 'type' | 'duration'>[];
  spans: TraceSpanEntry[];
  metadata: Record<string, unknown>;
}

/** One operation while it is timed. */
export class Span {
  readonly type: string;
  readonly isCritical: boolean;
  readonly metadata: Record<string, unknown>;
  /**
   * Both ends of a duration come from the local clock; the synced time is only passed along.
   */
  readonly startTime = Date.now();
  readonly syncedStartTime: number | null;
  /**
   * Null while the operation runs, which is how `end` knows a first call from a later one.
   */
  endTime: number | null = null;
  duration: number | null = null;
  error: SpanError | null = null;
  readonly tags: Record<string, unknown> = {};
  readonly children: Span[] = [];

  constructor(
    readonly sorvel: SorvelClient,
    readonly context: TraceContext,
    readonly operationName: string,
    { type = 'frontend', critical = false, metadata = {} }: SpanOptions = {},
  ) {
    this.type = type;
    this.isCritical = critical;
    this.metadata = metadata;
    this.syncedStartTime = context.syncedStartTime;
  }

  /**
   * A child takes over the type unless `options` names one, but neither `critical` nor the
   * metadata.
   */
  startChild(operationName: string, options: SpanOptions = {}): Span {
    const context = this.context.createChild();
    const child = new Span(this.sorvel, context, operationName, { type: this.type, ...options });
    this.children.push(child);
    return child;
  }

  setTag(key: string, value: unknown): this {
    this.tags[key] = value;
    return this;
  }

  /**
   * Takes whatever was thrown: the string 'x' gives the message 'x' and the code 'ERROR'. A later
   * call replaces the error, and a child's error doesn't reach its parent.
   */
  setError(cause: unknown): this {
    const { message, code, stack } = (cause ?? {}) as Partial<SpanError>;
    this.error = { message: message || String(cause), code: code || 'ERROR', stack };
    return this;
  }

  /** Ends the spans that it began as well. The end of a root is the end of its trace. */
  end(): void {
    // A child may be ended by its parent and then by its own code. The second call must neither
    // stretch the duration nor report a root twice.
    if (this.endTime !== null) return;
    this.endTime = Date.now();
    this.duration = this.endTime - this.startTime;
    // Before the trace is completed, or running children would go into the record without a
    // duration.
    for (const child of this.children) child.end();
    if (!this.context.parentSpanId) this.sorvel.completeTrace(this);
  }

  /**
   * The critical path keeps the order of `spans`. A tag wins over metadata of the same key.
   */
  toTrace(): TraceRecord {
    const spans = this.collectSpans();
    return {
      serviceCallId: this.context.serviceCallId,
      operationName: this.operationName,
      startTime: this.startTime,
      syncedStartTime: this.syncedStartTime,
      duration: this.duration,
      error: this.error,
      criticalPath: spans
        .filter(({ isCritical }) => isCritical)
        .map(({ name, type, duration }) => ({ name, type, duration })),
      spans,
      metadata: { ...this.metadata, ...this.tags },
    };
  }

  /**
   * Each span stands before its children, in the order they began. Offsets count from the direct
   * parent: with starts at 1000, 1040 and 1055 in a chain of three they are 0, 40 and 15.
   */
  private collectSpans(parent?: Span): TraceSpanEntry[] {
    const entry = {
      id: this.context.spanId,
      parentId: parent?.context.spanId,
      name: this.operationName,
      type: this.type,
      duration: this.duration,
      startOffset: parent ? this.startTime - parent.startTime : 0,
      isCritical: this.isCritical,
    };
    return [entry, ...this.children.flatMap((child) => child.collectSpans(this))];
  }
}

/** Stands for a span of a trace that is not recorded. It has no `context`. */
export class NoopSpan {
  /**
   * Only a type, without a field at run time: it lets `span.context?.` compile for both kinds of
   * span.
   */
  declare readonly context?: undefined;

  startChild(_operationName?: string, _options?: SpanOptions): NoopSpan {
    return new NoopSpan();
  }

  setTag(_key: string, _value: unknown): this {
    return this;
  }

  setError(_cause: unknown): this {
    return this;
  }

  end(): void {}
}
