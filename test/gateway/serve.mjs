import { createServer } from 'node:http';
import { readForm } from './ScriptedGateway.mjs';

/**
 * @typedef {object} Question
 * @property {string} method
 * @property {URL} url
 * @property {import('node:http').IncomingHttpHeaders} headers
 * @property {any} fields of a form or of a JSON body; an empty record without either
 *
 * @typedef {{ status?: number, headers?: Record<string, string>, content?: string | Buffer }} Reply
 */

/** Pictures travel in addresses, which are cut at 16 KB otherwise. */
const LONGEST_ADDRESS = 4 * 2 ** 20;

/**
 * A small server on loopback, on any free port unless one is given. The connection breaks when `answer` fails.
 * @param {(question: Question) => Promise<Reply>} answer
 */
export async function serve(answer, port = 0) {
  const server = createServer({ maxHeaderSize: LONGEST_ADDRESS }, async (request, response) => {
    try {
      const {
        status = 200,
        headers,
        content,
      } = await answer({
        method: request.method ?? 'GET',
        url: new URL(request.url ?? '/', 'http://server'),
        headers: request.headers,
        fields: await readFields(request),
      });
      // When a connection breaks that was used before, browsers quietly send the request again.
      response.writeHead(status, { connection: 'close', ...headers });
      response.end(content);
    } catch {
      request.socket.destroy();
    }
  });
  await new Promise((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', () => resolve(undefined));
  });
  const address = server.address();
  if (typeof address !== 'object' || !address) throw new Error('The server has no address');
  return {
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
  if (parts.length === 0) return {};
  const type = request.headers['content-type'] ?? '';
  const body = new Response(Buffer.concat(parts), { headers: { 'content-type': type } });
  return type.startsWith('multipart/') ? readForm(await body.formData()) : body.json();
}
