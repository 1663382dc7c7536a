/*
 * Opens a page in a headless browser, either at a given address or from a preview server started
 * here for the built files. Browser and server close when the running test finishes, so both
 * functions must be called within a test.
 */
import { chromium, type Page } from 'playwright';
import { preview } from 'vite';
import { onTestFinished } from 'vitest';
import { findBrowser } from '../../desktop/findBrowser.mjs';

/** The built page in a plain browser, without the desktop host. */
export async function startPage({ gateway = process.env.KESTROVA_GATEWAY } = {}): Promise<Page> {
  // Without a gateway nothing is proxied, and calls to /api/ end at the preview server.
  const proxy = gateway ? { '/api/': gateway } : undefined;
  const server = await preview({ preview: { port: 0, host: '127.0.0.1', proxy }, logLevel: 'error' });
  onTestFinished(() => server.close());
  return openPage(server.resolvedUrls?.local[0] ?? '');
}

export async function openPage(address: string): Promise<Page> {
  const browser = await chromium.launch({ executablePath: findBrowser() });
  onTestFinished(() => browser.close());
  const context = await browser.newContext({ viewport: { width: 1400, height: 900 } });
  const page = await context.newPage();
  await page.goto(address);
  return page;
}
