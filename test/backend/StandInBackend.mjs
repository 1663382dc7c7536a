import { addAccounts } from './accounts.mjs';
import { addDictionary } from './dictionary.mjs';
import { addGroups } from './groups.mjs';
import { addModels } from './models.mjs';
import { addProviders } from './providers.mjs';
import { addPublicModels } from './publicModels.mjs';
import { Refusal, Reply, refuse } from './replies.mjs';
import { addSharing } from './sharing.mjs';
import { addTelemetry } from './telemetry.mjs';

/**
 * What a handler gets to see of a request.
 * @typedef {object} Request
 * @property {string} user whose session it came with; empty without one
 * @property {string} session
 * @property {string} cookie
 * @property {Record<string, string>} query
 * @property {any} fields of the body
 * @property {string} rest of the path, after the one that the handler stands under
 *
 * A record or list is sent as JSON.
 * @typedef {(request: Request) => unknown} Handler
 *
 * @typedef {{ status?: number, delayMs?: number, isCut?: boolean, isLost?: boolean, text?: string }} Trouble
 * @typedef {{ status: number, headers: Record<string, string>, text: string }} Answer
 */

const COOKIE = 'kestrova_session';
const OPERATIONS = '/zentic/home/operations/';
/** Whatever else is asked for is a file of the page. */
const SERVICES = /^\/(o|oauth2\.0|api|telemetry|pellam|zentic|mdlrmdl|home\/(mdlrmdl|pellam)|openLogin)\//;

/**
 * Stands in for all services outside the program. Everything lies in memory. It knows its user by a cookie alone
 * and refuses what a careful server would. Each file beside this one adds the requests of one subject.
 */
export class StandInBackend {
  /** Session to user id. @type {Map<string, string>} */
  sessions = new Map();
  /** Tells what happens that a user would see elsewhere, as in his mail. @type {(line: string) => void} */
  tell;
  /** What came, oldest first. @type {{ method: string, path: string, query: Record<string, string>, fields: any }[]} */
  requests = [];
  /** Who has an account. @type {import('./accounts.mjs').Account[]} */
  accounts = [];
  /** The users whom a provider knows, by their ids there. @type {Map<string, string>} */
  linkedUsers = new Map();
  /** Whom a provider has vouched for, though he has no account yet. @type {import('./providers.mjs').Profile[]} */
  profiles = [];
  /** By id. @type {Map<string, import('./models.mjs').StoredModel>} */
  models = new Map();
  /** Who may read a model beside its owner. @type {((user: string, mdlrmdlId: string) => boolean)[]} */
  readers = [];
  /** Whether a user may read a model. @type {(user: string, mdlrmdlId: string) => boolean} */
  mayRead = () => false;
  /** Keeps a new model and answers with its id. @type {(owner: string, content: Pick<import('./models.mjs').StoredModel, 'modelNm' | 'dgrmCn'> & Partial<import('./models.mjs').StoredModel>) => string} */
  keepModel = () => '';
  /** In which users share models. @type {import('./rows.mjs').Row[]} */
  groups = [];
  /** Of groups. @type {import('./rows.mjs').Row[]} */
  members = [];
  /** Of groups. @type {import('./rows.mjs').Row[]} */
  assignments = [];
  /** Which models are shared into which assignments. @type {import('./rows.mjs').Row[]} */
  shares = [];
  /** @type {Map<string, { handler: Handler, isPublic: boolean }>} */
  #handlers = new Map();
  /** @type {Map<string, Trouble[]>} */
  #troubles = new Map();

  /** @param {{ tell?: (line: string) => void }} [options] */
  constructor({ tell = () => {} } = {}) {
    this.tell = tell;
    this.forUsers({
      'GET /home/mdlrmdl/selectApiLst': () => ({ resultList: this.#listOperations() }),
    });
    const subjects = [addAccounts, addProviders, addModels, addGroups, addSharing, addPublicModels];
    for (const add of [...subjects, addDictionary, addTelemetry]) add(this);
  }

  /** What every user may know of another. @param {string} usrid */
  userOf(usrid) {
    const { loginId, email, name, userTcd } = this.accounts.find((each) => each.usrid === usrid) ?? {};
    return { usrid, loginId, email, userKnme: name, userTcd };
  }

  /** Whether a user belongs to a group and has been let in. @param {string} user @param {string} groupId */
  takesPart(user, groupId) {
    const isHere = (/** @type {import('./rows.mjs').Row} */ row) => row.mdlrmdlShrgrpId === groupId;
    return (
      this.groups.some((group) => isHere(group) && group.mgtUsrid === user) ||
      this.members.some((member) => isHere(member) && member.usrid === user && member.joinScd === '001')
    );
  }

  /**
   * Answers requests of signed-in users: `{ 'GET /path': (request) => reply }`. A path that ends in "/" stands
   * for all below it.
   * @param {Record<string, Handler>} handlers
   */
  forUsers(handlers) {
    for (const [name, handler] of Object.entries(handlers)) {
      this.#handlers.set(name, { handler, isPublic: false });
    }
  }

  /** Answers requests of everybody. @param {Record<string, Handler>} handlers */
  forAnyone(handlers) {
    for (const [name, handler] of Object.entries(handlers)) {
      this.#handlers.set(name, { handler, isPublic: true });
    }
  }

  /** Adds operations that the page calls by name: `{ 'GET openMdlrmdl': … }`. @param {Record<string, Handler>} handlers */
  addOperations(handlers) {
    this.forUsers(
      Object.fromEntries(
        Object.entries(handlers).map(([name, handler]) => [name.replace(' ', ` ${OPERATIONS}`), handler]),
      ),
    );
  }

  #listOperations() {
    return [...this.#handlers.keys()].flatMap((name) => {
      const [method, path] = name.split(' ');
      if (!path.startsWith(OPERATIONS)) return [];
      return [{ apiNm: path.slice(OPERATIONS.length), httpMtdNm: method, uriCn: path }];
    });
  }

  /** Begins a session; the headers give it to the browser. @param {string} user */
  signIn(user) {
    const session = crypto.randomUUID();
    this.sessions.set(session, user);
    return { 'set-cookie': `${COOKIE}=${session}; HttpOnly; SameSite=Lax; Path=/` };
  }

  /** The user's sessions have run out. @param {string} user */
  endSessions(user) {
    for (const [session, owner] of this.sessions) if (owner === user) this.sessions.delete(session);
  }

  /** The next answer to `path` goes wrong, comes late, or is lost though all was done. @param {string} path @param {Trouble} trouble */
  disturb(path, trouble) {
    this.#troubles.set(path, [...(this.#troubles.get(path) ?? []), trouble]);
  }

  /**
   * The answer to a request, or nothing when it asks for the page itself. Rejects when the connection is to break.
   * @param {{ method: string, url: URL, cookie?: string | null, fields?: any }} request
   * @returns {Promise<Answer | undefined>}
   */
  async answer({ method, url, cookie, fields = {} }) {
    const path = decodeURIComponent(url.pathname);
    if (!SERVICES.test(`${path}/`)) return undefined;
    const query = Object.fromEntries(url.searchParams);
    this.requests.push({ method, path, query, fields });
    const { delayMs = 0, isCut, isLost, status, text } = this.#troubles.get(path)?.shift() ?? {};
    if (delayMs > 0) await new Promise((resolve) => setTimeout(resolve, delayMs));
    if (isCut) throw new TypeError('Failed to fetch');
    if (status || text !== undefined)
      return json(status ?? 200, text ?? { message: `시험용 오류 ${status}` });

    const session = new RegExp(`${COOKIE}=([^;]+)`).exec(cookie ?? '')?.[1] ?? '';
    const user = this.sessions.get(session) ?? '';
    try {
      const { handler, rest } = this.#find(method, path, user);
      const claimed = [query.사용자ID, query.usrid, fields.usrid].filter((id) => id !== undefined);
      if (user && claimed.some((id) => id !== user)) refuse(403, '다른 사용자의 요청입니다.');
      const reply = await handler({ user, session, cookie: cookie ?? '', query, fields, rest });
      if (isLost) throw new TypeError('Failed to fetch');
      return reply instanceof Reply ? reply : json(200, reply ?? {});
    } catch (error) {
      if (isLost) throw error;
      if (error instanceof Refusal) return json(error.status, { message: error.message });
      console.error(`${method} ${path}`, error);
      return json(500, { message: String(error) });
    }
  }

  /** @param {string} method @param {string} path @param {string} user */
  #find(method, path, user) {
    const parent = path.slice(0, path.lastIndexOf('/') + 1);
    const found = this.#handlers.get(`${method} ${path}`) ?? this.#handlers.get(`${method} ${parent}`);
    if (!found) return refuse(404, `없는 주소입니다: ${method} ${path}`);
    if (!user && !found.isPublic) return refuse(401, '로그인이 필요합니다.');
    return { handler: found.handler, rest: path.slice(parent.length) };
  }
}

/** @param {number} status @param {unknown} value @returns {Answer} */
const json = (status, value) => ({
  status,
  headers: {
    'content-type': `${String(value).startsWith('<') ? 'text/html' : 'application/json'}; charset=utf-8`,
  },
  text: typeof value === 'string' ? value : JSON.stringify(value),
});
