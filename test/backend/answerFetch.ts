import { onTestFinished, vi } from 'vitest';
import { StandInBackend } from './StandInBackend.mjs';

/** Until the test ends, the page's requests go to a stand-in for its server, with the cookies of a browser. */
export function standInBackend(): StandInBackend {
  const backend = new StandInBackend();
  const real = globalThis.fetch;
  let cookie = '';

  const ask = async (
    url: URL,
    { method = 'GET', body, signal }: RequestInit,
  ): Promise<Response | undefined> => {
    const readBody = async () => (body ? new Response(body).json() : {});
    const fields = body instanceof FormData ? Object.fromEntries(body) : await readBody();
    signal?.throwIfAborted();
    const aborted = new Promise<never>((_, reject) => {
      signal?.addEventListener('abort', () => reject(signal.reason), { once: true });
    });
    const answer = await Promise.race([backend.answer({ method, url, cookie, fields }), aborted]);
    if (!answer) return undefined;
    const { status, headers, text } = answer;
    if (headers.location) return ask(new URL(headers.location, url), {});
    cookie = headers['set-cookie']?.split(';')[0] ?? cookie;
    // `url` is read-only and empty on a constructed Response, so it is defined by hand; after a
    // redirect it names the last address.
    return Object.defineProperty(new Response(text, { status, headers }), 'url', { value: url.href });
  };

  const spy = vi.spyOn(globalThis, 'fetch').mockImplementation(async (input, init = {}) => {
    return (await ask(new URL(String(input), location.origin), init)) ?? real(input, init);
  });
  onTestFinished(() => spy.mockRestore());
  return backend;
}
