import { extname } from 'node:path';
import { readPageFile } from '../../desktop/readPageFile.mjs';
import { ScriptedGateway } from '../gateway/ScriptedGateway.mjs';
import { askGateway } from '../gateway/StandInGateway.mjs';
import { serve } from '../gateway/serve.mjs';
import { StandInBackend } from './StandInBackend.mjs';

/**
 * Puts the stand-in onto loopback, with the built page in `folder`.
 * @param {string} folder
 * @param {{ backend?: StandInBackend, gateway?: ScriptedGateway, port?: number }} [options]
 */
export async function startBackend(
  folder,
  { backend = new StandInBackend(), gateway = new ScriptedGateway(), port } = {},
) {
  const server = await serve(async ({ method, url, headers, fields }) => {
    if (url.pathname.startsWith('/api/chat')) return askGateway(gateway, url.pathname, fields);
    const answer = await backend.answer({ method, url, cookie: headers.cookie, fields });
    if (answer) return { ...answer, content: answer.text };
    // Only files have endings; every other address is one of the page's own.
    const file = await readPageFile(folder, extname(url.pathname) ? url.pathname : '/');
    return {
      status: file ? 200 : 404,
      headers: {
        'content-type': file?.type ?? 'text/plain',
        'content-security-policy': "script-src 'self'; connect-src 'self'",
      },
      content: file?.content,
    };
  }, port);
  return { ...server, backend, gateway };
}
