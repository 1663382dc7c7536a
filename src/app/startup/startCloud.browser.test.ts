/*
 * Runs `startCloud` with the real store and browser storage against a small server made of a
 * replaced `fetch`. The tests hold down what a returning user finds, what the next user must not
 * find, and how a failing request ends the start. Saving is started once for all of them, while
 * the answers are set afresh and the last user is cleared away before each test. Those about a
 * user's work begin with `workAs`, then leave in some way and start again.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { endSession } from '@/account/session/endSession';
import { signInWithId } from '@/account/session/signIn';
import { askToSignIn } from '@/account/session/signOut';
import { historyManager } from '@/core/history/historyManager';
import { flushHistorySaves } from '@/core/history/historyStorage';
import { recordStep } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { activeModel, modelAutosave, persistor, store } from '@/core/state/store';
import { setUser } from '@/core/state/userSlice';
import { browserStorage } from '@/core/storage/browserStorage';
import { forgetUser } from '@/core/storage/forgetUser';
import { historyDB } from '@/core/storage/historyDB';
import { tarloweDB } from '@/core/storage/keyValueStore';
import { ModelDatabase, modelDataDB } from '@/core/storage/modelDataDB';
import { releaseModels } from '@/core/storage/modelsLock';
import { owner } from '@/core/storage/owner';
import { wait } from '@/core/support/wait';
import { deleteAttribute } from '@/editing/attributes';
import { closeModelsOrStartNew } from '@/editing/models';
import { buildModel, rowsOf } from '../../../test/buildModel';
import { fillWorkspace } from './fillWorkspace';
import { startCloud } from './startCloud';

/**
 * A function can give a failing status, or do something while the request is under way.
 */
type Answer = unknown | (() => Response | Promise<Response>);

/** A small server: answers by path, each as JSON unless it is a function. */
let answers: Record<string, Answer>;

/**
 * Must not be empty: without any operation the start ends with a notice and a sign-out.
 */
const apis = ['selectUserMnu'].map((apiNm) => ({ apiNm, httpMtdNm: 'GET', uriCn: `/${apiNm}` }));
const models = ['주문', '재고'].map((modelName) =>
  buildModel({ [modelName]: ['#번호'] }, [], { key: `key-${modelName}`, modelName }),
);

const start = (userId: string, signal = new AbortController().signal) => startCloud(userId, () => {}, signal);
const openNames = () =>
  Object.values(store.getState().base.common.multiModelData).map((model) => model.modelName);

/**
 * Goes further than `askToSignIn` alone, after which a user still finds his models. It also runs
 * before each test, so that none begins with the work of the one before.
 */
async function signOut() {
  askToSignIn();
  await forgetUser();
  owner.remove();
}

beforeAll(async () => {
  await persistor.start();
  modelAutosave.start();
});

beforeEach(async () => {
  answers = {
    '/pellam/api/keep-session': {},
    '/home/mdlrmdl/selectApiLst': { resultList: apis },
    '/zentic/home/selectUserMnu': [{ mnuNm: '신규' }],
    '/mdlrmdl/shrgrpLst': { shrgrpLst: [] },
  };
  // Any id can sign in, as the login answers with the id it was sent. Other paths are looked up
  // without their query at the moment of the request, so a test can still replace an answer. A
  // path that has none makes the request fail, since undefined can't be written as JSON.
  vi.stubGlobal('fetch', async (url: string, options?: RequestInit) => {
    const path = url.split('?')[0];
    if (path.endsWith('/login')) {
      return Response.json({ user: { usrid: JSON.parse(String(options?.body)).loginId } });
    }
    const answer = answers[path];
    return typeof answer === 'function' ? answer() : Response.json(answer);
  });
  // Comes after the replacement of `fetch`, so that whatever signing out may request stays within
  // the test.
  await signOut();
});
afterEach(() => {
  vi.unstubAllGlobals();
  // All tests share this storage.
  browserStorage.remove('tarlowe_toggles');
});

/**
 * Leaves a trace of the user in several places: two open models with the second one active and
 * renamed, one undo step, a workflow and a usage record. The diagram mode is set too, as the one
 * thing that is to outlive him.
 */
async function workAs(userId: string) {
  await signInWithId(userId, 'pw');
  await start(userId);
  fillWorkspace(models, 'key-재고');
  recordStep(activeModel(), '변경');
  store.dispatch(commonActions.setModelInfo({ ...models[1], modelName: '재고 관리' }));
  store.dispatch(
    workflowActions.keepWorkflow({ workflow: 'standardAnalysisWorkflow', modelKey: 'a', persist: true }),
  );
  store.dispatch(commonActions.setDiagramMode('P'));
  browserStorage.setRecord('token_usage_daily', { '2026-12-01': {} });
  // A test that went on before both saves have ended could start from an older state.
  await Promise.all([modelAutosave.flush(), flushHistorySaves()]);
}

test('the same user finds his open models again, and the one he was working on', async () => {
  await workAs('kim');
  // Empties the workspace in memory only, so the models found afterwards must have come from the
  // start.
  store.dispatch(commonActions.resetState());
  expect(await start('kim')).toEqual({ notice: null, mustSignOut: false });
  expect(openNames()).toEqual(['주문', '재고 관리']);
  expect(activeModel().key).toBe('key-재고');
  // Undo steps are stored under the user and the model key together. The one entry is the step
  // recorded in `workAs`.
  expect((await historyDB.loadHistory('kim:key-재고'))?.past).toHaveLength(1);
});

test('who has closed his last model begins without one the next time, and is greeted', async () => {
  await workAs('kim');
  closeModelsOrStartNew(models.map(({ key }) => key));
  // That nothing is open has to be saved like any other state, or the two closed models would be
  // back at the next start.
  await modelAutosave.flush();
  store.dispatch(commonActions.resetState());
  await start('kim');
  expect(openNames()).toEqual([]);
});

test('a user whose start has failed finds his models once he has signed in again', async () => {
  await workAs('kim');
  askToSignIn();
  await signInWithId('kim', 'pw');
  await start('kim');
  expect(openNames()).toEqual(['주문', '재고 관리']);
});

test('a session that ends costs no work, not even where the disk takes none', async () => {
  await workAs('kim');
  // From here on the new name can't reach the disk. When `재고 2` turns up after the next sign-in,
  // the page itself must have kept it, and the refusal lasts until that start is over.
  vi.spyOn(modelDataDB, 'saveModels').mockRejectedValue(new Error('시험'));
  store.dispatch(commonActions.setModelInfo({ ...models[1], modelName: '재고 2' }));
  await endSession();
  expect(openNames()).toEqual([]);
  await signInWithId('kim', 'pw');
  await start('kim');
  vi.restoreAllMocks();
  expect(openNames()).toEqual(['주문', '재고 2']);
});

test('an edit whose question is open when the session ends leaves no half of it in memory', async () => {
  await workAs('kim');
  vi.spyOn(modelDataDB, 'saveModels').mockRejectedValue(new Error('시험'));
  const shop = buildModel({ 고객: ['#가', '#나'], 주문: [] }, [['고객', '주문']], { key: 'shop' });
  store.dispatch(commonActions.setModelInfo(shop));
  // The row leaves the canvas at once, while the question about it is still unanswered. If the
  // session ends now, the model from before the edit must be kept, so both keys are there again at
  // the end.
  deleteAttribute('고객', '고객.나');
  expect(rowsOf(activeModel(), '고객')).toEqual(['#가']);
  await endSession();
  await signInWithId('kim', 'pw');
  await start('kim');
  vi.restoreAllMocks();
  expect(rowsOf(store.getState().base.common.multiModelData.shop, '고객')).toEqual(['#가', '#나']);
});

test('what another window has saved since a session ended is not replaced by what this one remembers', async () => {
  await workAs('kim');
  await endSession();
  // A second `ModelDatabase` plays the other window: it writes to the same storage without this
  // page's database taking part. Its save replaces the whole set, so `주문` must not come back from
  // what this page remembers.
  await new ModelDatabase().saveModels([{ ...models[1], modelName: '재고 3' }], null, { ownerId: 'kim' });
  await signInWithId('kim', 'pw');
  await start('kim');
  expect(openNames()).toEqual(['재고 3']);
});

// In the last case nobody takes leave of `kim`, so the clearing has to come with the arrival of
// `lee`.
test.each([
  { when: 'he has signed out', leave: signOut },
  { when: 'his session has expired', leave: async () => void store.dispatch(setUser({})) },
  { when: 'he is still known', leave: async () => {} },
])('nothing is left of a user for the next one when $when', async ({ leave }) => {
  await workAs('kim');
  await leave();
  await signInWithId('lee', 'pw');
  await start('lee');
  // Saves still pending could write something of `kim` after the checks; they are brought forward
  // so that the checks would see it.
  await Promise.all([modelAutosave.flush(), persistor.flush()]);

  expect(openNames()).toEqual([]);
  expect(store.getState().base.daExtension.standardAnalysisWorkflow).toEqual({});
  expect(historyManager.histories.size).toBe(0);
  expect(await modelDataDB.loadModels('kim')).toBeNull();
  expect(await historyDB.loadHistory('kim:key-재고')).toBeNull();
  expect(JSON.stringify(await tarloweDB.store('ui-state').entries())).not.toContain('kim');
  expect(browserStorage.get('token_usage_daily')).toBeNull();
  // How the diagram is looked at belongs to the machine.
  expect(browserStorage.getRecord('tarlowe_toggles')).toMatchObject({ diagramMode: 'P' });
});

test('nothing is deleted for the next user while a window of the one before may still write', async () => {
  await workAs('kim');
  // Gives up this page's own claim, so that the request below can get the lock.
  releaseModels();
  let leave = () => {};
  const open = new Promise<void>((resolve) => {
    leave = resolve;
  });
  // Plays a window of `kim` that is still open: the lock is held until the promise returned by the
  // callback is settled, which `leave` does.
  void navigator.locks.request('open-models', () => open);
  const entering = signInWithId('lee', 'pw');
  // Time enough for a sign-in that doesn't wait for the lock to delete the history, which the next
  // line would notice.
  await wait(300);
  expect((await historyDB.loadHistory('kim:key-재고'))?.past).toHaveLength(1);
  leave();
  await entering;
  expect(await historyDB.loadHistory('kim:key-재고')).toBeNull();
});

/**
 * Makes a new response for each request, because the body of a response can be read only once.
 */
const failing = (status: number) => () => new Response('', { status });

// The same status weighs differently by path: a 500 for the menu ends the start, while for the
// session check or the share groups it is passed over. For the menu, 403 is told as an expired
// session, like 401 for the session check.
test.each([
  {
    path: '/pellam/api/keep-session',
    answer: failing(401),
    notice: '세션이 만료되었습니다. 다시 로그인해주세요.',
  },
  { path: '/pellam/api/keep-session', answer: failing(500), notice: null },
  {
    path: '/home/mdlrmdl/selectApiLst',
    answer: { resultList: [] },
    notice: 'API 목록을 로드할 수 없습니다. 관리자에게 문의하세요.',
  },
  {
    path: '/zentic/home/selectUserMnu',
    answer: [],
    notice: '메뉴 목록을 로드할 수 없습니다. 관리자에게 문의하세요.',
  },
  {
    path: '/zentic/home/selectUserMnu',
    answer: failing(403),
    notice: '세션이 만료되었습니다. 다시 로그인해주세요.',
  },
  {
    path: '/zentic/home/selectUserMnu',
    answer: failing(500),
    notice: '초기화 중 오류가 발생했습니다. 다시 로그인해주세요.',
  },
  { path: '/mdlrmdl/shrgrpLst', answer: failing(500), notice: null },
])('a start in which $path fails ends with the notice $notice', async ({ path, answer, notice }) => {
  answers[path] = answer;
  // Whoever gets a notice here must also sign out; a failure that is passed over brings neither.
  expect(await start('kim')).toEqual({ notice, mustSignOut: notice !== null });
});

test('a start ends when another user comes', async () => {
  const abort = new AbortController();
  // Aborts while the request is under way, so a good answer arrives for a start that is no longer
  // wanted. Its groups must not get into the store, where they would go to the next user.
  answers['/mdlrmdl/shrgrpLst'] = () => {
    abort.abort();
    return Response.json({ shrgrpLst: [{ shrgrpNm: '남의 그룹' }] });
  };
  await start('kim', abort.signal);
  expect(store.getState().auth.user.shareGroups).toEqual([]);
});

// This test has to be the last: what is off stays off until the page is loaded again.
test('models that cannot be read are not called gone', async () => {
  // An unreadable storage brings no models, just as an empty one does. `damageNotice` tells them
  // apart by `isOff`, and the user must hear that his models have not been deleted.
  modelDataDB.switchOff('시험');
  expect((await start('kim')).notice).toContain('지워진 것은 아니니');
});
