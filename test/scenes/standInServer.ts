/*
 * Serves the files of a built page and plays its backend on one local port. Each request is first
 * offered to `answer`, which decides by path and by the session in `user`; a null from it means
 * that the path is no backend call, and a file is looked up instead. A login sets `user`, and
 * later calls depend on it.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname } from 'node:path';
import { text } from 'node:stream/consumers';
import { readPageFile } from '../../desktop/readPageFile';

const APIS = [{ apiNm: 'selectUserMnu', httpMtdNm: 'GET', uriCn: '/selectUserMnu' }];

/**
 * A small backend for the page in `folder`: everybody may sign in, and `user` is whose session lives. Set it
 * to null to let the session expire.
 */
export class StandInServer {
  user: string | null = null;
  private readonly server: Server;

  constructor(private readonly folder: string) {
    this.server = createServer(async (request, response) => {
      const { pathname } = new URL(request.url ?? '/', 'http://server');
      const answer = this.answer(pathname, await text(request));
      if (answer) {
        response.writeHead(answer.status ?? 200, { 'content-type': 'application/json' });
        response.end(JSON.stringify(answer.reply ?? {}));
        return;
      }
      // A path without an extension is a route of the page and gets its start file: '/sign-in'
      // becomes '/', while '/a.js' stays as it is.
      const file = await readPageFile(this.folder, extname(pathname) ? pathname : '/');
      response.writeHead(file ? 200 : 404, { 'content-type': file?.type ?? 'text/plain' });
      response.end(file?.content);
    });
  }

  async start(): Promise<string> {
    // Port 0 lets the system pick a free port, which is known only once the server listens.
    await new Promise<void>((resolve) => this.server.listen(0, '127.0.0.1', resolve));
    return `http://127.0.0.1:${(this.server.address() as AddressInfo).port}`;
  }

  stop(): void {
    this.server.closeAllConnections();
    this.server.close();
  }

  private answer(path: string, body: string): { status?: number; reply?: unknown } | null {
    if (path.endsWith('/api/login')) {
      this.user = JSON.parse(body).loginId;
      return { reply: { user: { usrid: this.user, name: this.user } } };
    }
    const isBackend = /^\/(pellam|zentic|mdlrmdl|home\/mdlrmdl)\//.test(path);
    if (!isBackend) return null;
    // The login is handled above this check, or nobody could get in again after an expiry.
    if (!this.user) return { status: 401 };
    if (path.endsWith('/selectApiLst')) return { reply: { resultList: APIS } };
    if (path.endsWith('/selectUserMnu')) return { reply: [{ mnuNm: '신규' }] };
    return {};
  }
}
