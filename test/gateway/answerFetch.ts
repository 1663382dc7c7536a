/*
 * Replaces `fetch` for one test, so that requests under `/api/chat` reach a `ScriptedGateway`
 * without a network, while others go to the real one. The caller adds rules to the gateway it gets
 * back.
 */
import { onTestFinished, vi } from 'vitest';
import { readForm, ScriptedGateway } from './ScriptedGateway.mjs';

/** Until the test ends, the page's questions to language models go to a script. One it doesn't know fails the test. */
export function scriptedGateway(): ScriptedGateway {
  const gateway = new ScriptedGateway();
  // Taken before the spy, which would otherwise call itself.
  const real = globalThis.fetch;
  const spy = vi.spyOn(globalThis, 'fetch').mockImplementation(async (input, init = {}) => {
    const path = String(input);
    if (!path.startsWith('/api/chat')) return real(input, init);
    const { body, signal } = init;
    // A signal already aborted fires no event, so the listener below would miss it.
    signal?.throwIfAborted();
    const aborted = new Promise<never>((_, reject) => {
      signal?.addEventListener('abort', () => reject(signal.reason), { once: true });
    });
    const fields = body instanceof FormData ? readForm(body) : JSON.parse(String(body));
    // A scripted silence never settles; only an abort ends it.
    const { status, text } = await Promise.race([gateway.answer(path, fields), aborted]);
    return new Response(text, { status });
  });
  onTestFinished(() => {
    spy.mockRestore();
    if (gateway.unknown.length > 0) throw new Error(`No rule answers: ${gateway.unknown.join(' | ')}`);
  });
  return gateway;
}
