/*
 * Turns a pair of byte streams into commands with promised results and typed events. `send`
 * numbers a command, writes it and leaves its callbacks in `waiting`; incoming bytes are cut into
 * messages, and each one either settles the promise of its number or is emitted as an event. When
 * a stream fails or the input closes, whatever still waits is rejected and `closed` is emitted.
 * Events aren't stored, so a listener must be there before its event arrives.
 */
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';

/** The browser's events that the host listens to. */
export interface BrowserEvents {
  /**
   * Comes from `close` below, not from a message of the browser.
   */
  closed: [];
  'Target.attachedToTarget': [
    event: { sessionId: string; targetInfo: { type: string; targetId: string; url: string } },
  ];
  'Target.targetDestroyed': [event: { targetId: string }];
  'Target.targetCrashed': [event: { targetId: string; status: string; errorCode: number }];
  'Fetch.requestPaused': [
    event: { requestId: string; frameId: string; resourceType: string; request: { url: string } },
  ];
  'Page.lifecycleEvent': [event: { frameId: string; name: string }];
  'Page.javascriptDialogOpening': [];
  'Page.javascriptDialogClosed': [];
  'Runtime.bindingCalled': [event: { name: string; payload: string; executionContextId: number }];
  'Runtime.executionContextCreated': [
    event: { context: { id: number; origin: string; auxData: { isDefault: boolean; frameId: string } } },
  ];
  'Runtime.executionContextDestroyed': [event: { executionContextId: number }];
  'Runtime.executionContextsCleared': [];
  'Runtime.consoleAPICalled': [
    event: {
      type: string;
      args: { value?: unknown; description?: string }[];
      /**
       * `lineNumber` counts from 0 here; the shell adds 1 before it reports the line.
       */
      stackTrace?: { callFrames: { url: string; lineNumber: number }[] };
    },
  ];
  'Log.entryAdded': [event: { entry: { level: string; text: string; url?: string; lineNumber?: number } }];
  'Browser.downloadWillBegin': [event: { guid: string; url: string; suggestedFilename: string }];
  'Browser.downloadProgress': [event: { guid: string; state: string; filePath?: string }];
}

interface Waiting {
  resolve(result: unknown): void;
  reject(error: Error): void;
}

/** Speaks with the browser over two pipes: JSON messages, each ended by a zero byte. */
export class BrowserConnection extends EventEmitter<BrowserEvents> {
  private lastId = 0;
  private isOpen = true;
  private readonly waiting = new Map<number, Waiting>();
  /**
   * The beginning of a message whose zero byte hasn't come yet.
   */
  private parts: Buffer[] = [];

  constructor(
    private readonly output: Writable,
    input: Readable,
  ) {
    super();
    input.on('data', (chunk: Buffer) => this.read(chunk));
    input.on('close', () => this.close());
    // A stream's `error` without a listener would be thrown and could end the host.
    input.on('error', () => this.close());
    output.on('error', () => this.close());
  }

  /** `Result` is what the browser's protocol promises for `method`. */
  send<Result = unknown>(method: string, params: object = {}, sessionId?: string): Promise<Result> {
    // Rejects instead of throwing, so a caller's `catch` on the promise covers this case too.
    if (!this.isOpen) return Promise.reject(new Error(`${method}: the browser is closed`));
    this.lastId += 1;
    const id = this.lastId;
    // JSON escapes a zero character inside a string, so the raw one can only mean the end. An
    // undefined `sessionId` is left out, and the command then goes to the browser itself.
    this.output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return new Promise((resolve, reject) => {
      this.waiting.set(id, { resolve: (result) => resolve(result as Result), reject });
    });
  }

  private read(chunk: Buffer): void {
    let start = 0;
    // After a chunk `ab`, the chunk `c\0d\0e` gives the messages `abc` and `d`, and `e` waits for
    // the next chunk.
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      this.parts.push(chunk.subarray(start, end));
      // Decoded only once joined, since a chunk may end in the middle of a character.
      const text = Buffer.concat(this.parts).toString('utf8');
      this.parts = [];
      start = end + 1;
      this.receive(JSON.parse(text));
    }
    this.parts.push(chunk.subarray(start));
  }

  private receive(message: {
    id?: number;
    method?: keyof BrowserEvents;
    params?: unknown;
    result?: unknown;
    error?: { message: string };
  }): void {
    if (message.method) {
      // The browser keeps its own protocol; the table above says which shape each event has.
      this.emit(message.method, ...([message.params] as never));
      return;
    }
    // Numbers begin at 1, so 0 finds nobody and an answer without a number is dropped.
    const waiting = this.waiting.get(message.id ?? 0);
    this.waiting.delete(message.id ?? 0);
    if (message.error) waiting?.reject(new Error(message.error.message));
    else waiting?.resolve(message.result);
  }

  private close(): void {
    // An error is often followed by `close`; the listeners must hear of the end once.
    if (!this.isOpen) return;
    // Set before the listeners run: a command they send now is rejected, where it would otherwise
    // wait forever.
    this.isOpen = false;
    for (const { reject } of this.waiting.values()) reject(new Error('The browser is closed'));
    this.waiting.clear();
    this.emit('closed');
  }
}
