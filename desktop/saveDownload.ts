import { on } from 'node:events';
import type { BrowserConnection, BrowserEvents } from './BrowserConnection';

type EventStream<Name extends keyof BrowserEvents> = AsyncIterable<BrowserEvents[Name][0][]>;

/** Counts by reason what ended downloads early; a cancelled dialog is not among them. */
const FAILURES = 'Download.InterruptedReason';

/**
 * Follows the download of `address` that `start` begins: the browser asks the user where to, and replaces an
 * older file only when the new one is complete. The path, or undefined when the user cancelled.
 * Browsers before version 138 keep the path to themselves: the name that was suggested stands in for it.
 */
export async function saveDownload(
  browser: BrowserConnection,
  address: string,
  start: () => Promise<unknown>,
): Promise<string | undefined> {
  const whileOpen = { close: ['closed'] };
  const begun: EventStream<'Browser.downloadWillBegin'> = on(browser, 'Browser.downloadWillBegin', whileOpen);
  const progress: EventStream<'Browser.downloadProgress'> = on(
    browser,
    'Browser.downloadProgress',
    whileOpen,
  );
  await start();
  const { guid, suggestedFilename } = await find(begun, ({ url }) => url === address);
  const { state, filePath } = await find(
    progress,
    (event) => event.guid === guid && event.state !== 'inProgress',
  );
  if (state === 'completed') return filePath || suggestedFilename;

  // The browser calls a failed download cancelled, too.
  const { histograms } = await browser.send<{ histograms: { sum: number }[] }>('Browser.getHistograms', {
    query: FAILURES,
    delta: true,
  });
  const reason = histograms[0]?.sum;
  if (reason) throw new Error(`The browser could not write the file (reason ${reason})`);
  return undefined;
}

async function find<Event>(
  events: AsyncIterable<Event[]>,
  isWanted: (event: Event) => boolean,
): Promise<Event> {
  for await (const [event] of events) if (isWanted(event)) return event;
  throw new Error('The window was closed');
}
