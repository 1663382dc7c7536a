import { ScriptedGateway } from './ScriptedGateway.mjs';
import { serve } from './serve.mjs';

/**
 * Puts a scripted gateway onto loopback: for scenes, and for trying the program by hand.
 * @param {ScriptedGateway} gateway
 */
export async function startStandInGateway(gateway = new ScriptedGateway()) {
  return { gateway, ...(await serve(({ url, fields }) => askGateway(gateway, url.pathname, fields))) };
}

/** @param {ScriptedGateway} gateway @param {string} path @param {any} fields */
export async function askGateway(gateway, path, fields) {
  const { status, text } = await gateway.answer(path, fields);
  return {
    status,
    headers: { 'content-type': text.startsWith('<') ? 'text/html' : 'application/json' },
    content: text,
  };
}
