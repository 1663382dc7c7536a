import { createServer } from 'node:http';
import { readForm, ScriptedGateway } from './ScriptedGateway.mjs';

/**
 * Puts a scripted gateway onto loopback: for scenes, and for trying the program by hand.
 * @param {ScriptedGateway} gateway
 */
export async function startStandInGateway(gateway = new ScriptedGateway()) {
  const server = createServer(async (request, response) => {
    try {
      const { pathname } = new URL(request.url ?? '/', 'http://gateway');
      const { status, text } = await gateway.answer(pathname, await readFields(request));
      response.writeHead(status, { 'content-type': text.startsWith('<') ? 'text/html' : 'application/json' });
      response.end(text);
    } catch {
      request.socket.destroy();
    }
  });
  await new Promise((resolve) => server.listen(0, '127.0.0.1', () => resolve(undefined)));
  const address = server.address();
  if (typeof address !== 'object' || !address) throw new Error('The stand-in has no address');
  return {
    gateway,
    address: `http://127.0.0.1:${address.port}`,
    stop() {
      server.closeAllConnections();
      server.close();
    },
  };
}

/** @param {import('node:http').IncomingMessage} request */
async function readFields(request) {
  const parts = [];
  for await (const part of request) parts.push(part);
  const body = new Response(Buffer.concat(parts), {
    headers: { 'content-type': request.headers['content-type'] ?? '' },
  });
  return request.headers['content-type']?.startsWith('multipart/')
    ? readForm(await body.formData())
    : body.json();
}
