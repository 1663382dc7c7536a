import type { BrowserEvents } from './BrowserConnection';
import { readPageFile } from './readPageFile.mjs';

export interface PageSource {
  origin: string;
  /** The built page. */
  pageFolder: string;
  /** The development server whose page is shown in place of the built one. */
  devServer?: string;
  /** The server that answers the page's requests under "/api/". */
  gateway?: string;
}

export interface RequestAnswer {
  method: 'Fetch.continueRequest' | 'Fetch.failRequest' | 'Fetch.fulfillRequest';
  params?: object;
}

/** What the browser is to do with a request of the page or of a frame inside it. */
export async function answerRequest(
  { resourceType, request }: BrowserEvents['Fetch.requestPaused'][0],
  isMainFrame: boolean,
  { origin, pageFolder, devServer, gateway }: PageSource,
): Promise<RequestAnswer> {
  const url = new URL(request.url);
  if (url.origin !== origin && isMainFrame && resourceType === 'Document') {
    return { method: 'Fetch.failRequest', params: { errorReason: 'Aborted' } };
  }
  if (url.origin !== origin) return { method: 'Fetch.continueRequest' };

  if (gateway && isMainFrame && url.pathname.startsWith('/api/')) {
    // The browser itself sends it on: only it can read files that the user has attached.
    const address = new URL(url.pathname + url.search, gateway).href;
    return { method: 'Fetch.continueRequest', params: { url: address } };
  }
  if (devServer) return { method: 'Fetch.continueRequest' };

  const file = await readPageFile(pageFolder, url.pathname);
  return {
    method: 'Fetch.fulfillRequest',
    params: {
      responseCode: file ? 200 : 404,
      responseHeaders: [{ name: 'Content-Type', value: file?.type ?? 'text/plain' }],
      body: file?.content.toString('base64') ?? '',
    },
  };
}
