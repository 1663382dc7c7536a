/*
 * Plays the browser's side of a download over two in-memory streams, with JSON messages that each
 * end in a NUL character, and checks which path saveDownload reports.
 */
import { PassThrough } from 'node:stream';
import { expect, test } from 'vitest';
import { BrowserConnection } from './BrowserConnection';
import { saveDownload } from './saveDownload';

test.each([
  {
    what: 'tells the path',
    end: { state: 'completed', filePath: '/home/kim/새 주문.json' },
    path: '/home/kim/새 주문.json',
  },
  { what: 'is too old to tell the path', end: { state: 'completed' }, path: '주문.json' },
  { what: 'was told to cancel', end: { state: 'canceled' }, path: undefined },
])('a browser that $what answers $path', async ({ end, path }) => {
  const answers = new PassThrough();
  const tell = (message: object) => answers.write(`${JSON.stringify(message)}\0`);
  // Any request gets an answer without histograms, so the cancelled case finds no failure reason
  // and gives undefined instead of throwing.
  const requests = new PassThrough().on('data', () =>
    setImmediate(tell, { id: 1, result: { histograms: [] } }),
  );
  const saved = saveDownload(new BrowserConnection(requests, answers), 'blob:1', async () => {
    const begun = { guid: 'a', url: 'blob:1', suggestedFilename: '주문.json' };
    // Both events are sent before start returns; saveDownload has to be listening already.
    tell({ method: 'Browser.downloadWillBegin', params: begun });
    tell({ method: 'Browser.downloadProgress', params: { guid: 'a', ...end } });
  });
  expect(await saved).toBe(path);
});
