export interface WindowOptions {
  title: string;
  width: number;
  height: number;
  minWidth: number;
  minHeight: number;
  /** Asked heap limit of the page in megabytes. */
  heapMb: number;
}

export interface ShellEvents {
  /** The window is closed for good. Unless `isComplete`, its last files may be broken or on their way to the disk. */
  closed: [end: { isComplete: boolean }];
  /** The page's process ended abnormally; the window stays without a page, or went with it. */
  gone: [end: { reason: string; exitCode: number; hasWindow: boolean }];
  unresponsive: [];
  responsive: [];
  /** The system has taken the window for the user's own browser, and given it an address to open. */
  address: [address: string];
  /** The page wrote a warning or an error to its console. */
  console: [entry: { text: string; source: string; line: number }];
}

/** Answers one kind of request of the page. What the page sends is not to be trusted. */
export type ChannelHandler = (argument: unknown) => Promise<unknown>;

/** Everything the host asks of the program that shows its window. */
export interface DesktopShell {
  /** Opens the window, still blank. Answers the heap limit in force in megabytes. */
  open(options: WindowOptions): Promise<{ heapLimitMb: number }>;
  /** Call before `open`. */
  handle(channel: string, handler: ChannelHandler): void;
  /**
   * Saves what the page holds under `address` through the native save dialog, `name` being suggested.
   * Answers the path, or undefined when the user cancelled. A failure leaves an older file as it was.
   */
  saveFile(file: { name: string; address: string }): Promise<string | undefined>;
  /** Done when the user has closed the box. */
  errorBox(title: string, text: string): Promise<void>;
  /** Shows the application's page. Done with its first paint. */
  load(): Promise<void>;
  /** Brings the window to the front, restored when it was minimised. */
  focus(): Promise<void>;
  close(): Promise<void>;
  on<Name extends keyof ShellEvents>(event: Name, listener: (...values: ShellEvents[Name]) => void): unknown;
}
