/** How much is written to the console: "N" errors only, "B" the usual, "V" everything. */
export type LoggingMode = 'N' | 'B' | 'V';

let readMode: () => LoggingMode | undefined = () => undefined;

/** The mode lives in the store, which stands above this file; the store hands in how to read it. */
export function connectLogging(read: () => LoggingMode | undefined): void {
  readMode = read;
}

export function getLoggingMode(): LoggingMode {
  try {
    return readMode() ?? 'B';
  } catch {
    return 'B';
  }
}

export function logInfo(...values: unknown[]): void {
  if (getLoggingMode() !== 'N') console.log(...values);
}

export function logWarn(...values: unknown[]): void {
  if (getLoggingMode() !== 'N') console.warn(...values);
}

export function logError(...values: unknown[]): void {
  console.error(...values);
}

export function logVerbose(...values: unknown[]): void {
  if (getLoggingMode() === 'V') console.log(...values);
}

/** Starts a timer for whoever looks for slow places; `logTimeEnd` prints it. @public */
export function logTime(label: string): void {
  if (getLoggingMode() === 'V') console.time(label);
}

/** @public */
export function logTimeEnd(label: string): void {
  if (getLoggingMode() === 'V') console.timeEnd(label);
}
