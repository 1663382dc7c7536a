import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { fetchApiList } from '@/account/client/apiRegistry';
import { saveModelToCloudApi } from '@/account/client/cloudModels';
import type { AssignmentModel } from '@/account/client/shareGroups';
import { signInWithId } from '@/account/session/signIn';
import { askToSignIn } from '@/account/session/signOut';
import { undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { loadApiList } from '@/core/state/loadApiList';
import { activeModel, store } from '@/core/state/store';
import { setUser } from '@/core/state/userSlice';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { renameAttribute } from '@/editing/attributes';
import { editModel } from '@/editing/editModel';
import { closeModels } from '@/editing/models';
import type { ModelRecord } from '@/model/records/model';
import { CloudRequests } from '@/workspace/cloud/CloudRequests';
import { openCloudModels } from '@/workspace/cloud/openCloudModels';
import { sendModel } from '@/workspace/cloud/sendModel';
import { standInBackend } from '../../../test/backend/answerFetch';
import type { StandInBackend } from '../../../test/backend/StandInBackend.mjs';
import { buildModel, rowsOf } from '../../../test/buildModel';
import { hearMessages } from '../../../test/hearMessages';
import { renderInStore } from '../../../test/renderInStore';
import { LiveModel } from './LiveModel';
import { leaveLiveModel, openLiveModel } from './participation';

const first = buildModel({ 고객: ['#고객번호'] }, [], { modelName: '영업' });
/**
 * Only the nodes are taken, which is enough because the entities are compared by node id.
 */
const [order] = buildModel({ 주문: [] }).nodes;
const [product] = buildModel({ 상품: [] }).nodes;

const participation = () => store.getState().base.common.liveParticipation;

let backend: StandInBackend;
let mdlrmdlId: string;

const agent = new URL('/api/model-info', location.origin);
/** What somebody else does at the same time. */
async function ask(method: 'GET' | 'POST', fields?: object): Promise<ModelRecord> {
  // The other person uses the same account, but with a sign-in of its own that leaves the page's
  // session alone.
  const cookie = backend.signIn('user1')['set-cookie'];
  const url = method === 'GET' ? new URL(`${agent.pathname}/${mdlrmdlId}`, agent) : agent;
  // Without an answer the empty text makes JSON.parse throw, so the test fails here instead of
  // comparing nothing.
  return JSON.parse((await backend.answer({ method, url, cookie, fields }))?.text ?? '');
}
const add = (node: ModelRecord['nodes'][0]) => editModel(({ nodes }) => ({ nodes: [...nodes, node] }));
/**
 * The default is evaluated at each call, so polling sees the model as it is then. Sorting makes
 * the order in which a merge puts the nodes irrelevant.
 */
const names = ({ nodes }: ModelRecord = activeModel()) => nodes.map(({ id }) => id).sort();

async function takePart(canWrite: boolean) {
  // The model has to be in the store before the participation is: LiveModel looks for it once when
  // isOpen turns true, and without it starts no exchange.
  store.dispatch(
    commonActions.openModels([{ ...first, key: 'live', mdlrmdlId, openMethod: '라이브모델열기' }]),
  );
  store.dispatch(commonActions.setLiveParticipation({ mdlrmdlId, canWrite, isOwn: false, isOpen: true }));
  await renderInStore(<LiveModel />);
}

/** The page of the model's owner, who can join it as he has shared it. */
async function showOwnShare(): Promise<AssignmentModel> {
  await store.dispatch(loadApiList(fetchApiList));
  await renderInStore(
    <>
      <CloudRequests />
      <LiveModel />
    </>,
  );
  // Only these three fields are filled; the cast hides that all others are undefined.
  return { mdlrmdlId, modelNm: '영업', usrid: 'user1' } as AssignmentModel;
}

beforeEach(async () => {
  // Comes first, because the sign-in and the save below already need a backend to answer them.
  backend = standInBackend();
  store.dispatch(commonActions.resetState());
  store.dispatch(setUser({}));
  await signInWithId('user1', 'user1');
  mdlrmdlId = (await saveModelToCloudApi(first, 'user1')).mdlrmdlId ?? '';
});

test('what two people do at the same time is soon at both, and undoing takes away nothing of the other’s', async () => {
  await ask('POST', { ...first, mdlrmdlId, key: 'theirs', nodes: [...first.nodes, order] });
  await takePart(true);
  add(product);
  await expect.poll(names).toEqual(['고객', '상품', '주문']);
  await expect.poll(async () => names(await ask('GET'))).toEqual(['고객', '상품', '주문']);
  // The merged state stays whole: even the page's own 상품 is still there after undoing.
  undo();
  expect(names()).toEqual(['고객', '상품', '주문']);
  // The other copy was sent with the key 'theirs', yet the page keeps its own key and open method.
  expect(activeModel()).toMatchObject({ key: 'live', openMethod: '라이브모델열기' });
});

test('an answer that never comes holds up nothing but its own request', async () => {
  // Bound before the spy replaces it, or the mock would call itself. Dividing by 300 turns a limit
  // of 30000 ms into 100 ms.
  const timeout = AbortSignal.timeout.bind(AbortSignal);
  const hurry = vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => timeout(ms / 300));
  onTestFinished(() => hurry.mockRestore());
  await ask('POST', { ...first, mdlrmdlId });
  backend.disturb('/api/model-info', { delayMs: 20_000 });
  await takePart(true);
  add(product);
  await expect.poll(async () => names(await ask('GET'))).toEqual(['고객', '상품']);
});

test('a reader follows the others until he edits; then he keeps his edits, and they their model', async () => {
  const told = hearMessages();
  await ask('POST', { ...first, mdlrmdlId, nodes: [...first.nodes, order] });
  await takePart(false);
  await expect.poll(names).toEqual(['고객', '주문']);
  // Taking over 주문 from the others must not count as an edit, or the reader would be stopped by
  // what he receives.
  expect(activeModel().changed).toBe(false);

  add(product);
  await expect.poll(() => told).toEqual(['내 수정이 있어 라이브 갱신을 멈췄습니다.']);
  expect(names()).toEqual(['고객', '상품', '주문']);
  expect(names(await ask('GET'))).toEqual(['고객', '주문']);
  expect(store.getState().base.common.liveParticipation.mdlrmdlId).toBe('');
  // LiveModel sends 신규 when a participation starts and 삭제 when its effect is cleaned up, so the
  // list shows each start and end in order.
  const registered = () =>
    backend.requests.filter(({ path }) => path.endsWith('LiveUser')).map(({ fields }) => fields.저장구분);
  await expect.poll(registered).toEqual(['신규', '삭제']);
});

test('taking part ends when the right to it has gone, and when the model is opened anew; one word tells so', async () => {
  const told = hearMessages();
  await takePart(true);
  // The failure with 500 is only logged and the loop tries again; the refusal with 403 ends it.
  // The single message expected below shows that the first went untold.
  backend.disturb('/api/model-info', { status: 500 });
  backend.disturb('/api/model-info', { status: 403 });
  add(product);
  await expect
    .poll(() => told)
    .toEqual(['권한이 없어져 라이브 참여가 끝났습니다. 모델과 내 수정은 그대로 있습니다.']);
  expect([participation().mdlrmdlId, names()]).toEqual(['', ['고객', '상품']]);

  // Emptied in place, as messages go on being added to this same array.
  told.length = 0;
  await store.dispatch(loadApiList(fetchApiList));
  store.dispatch(commonActions.setModelInfo({ ...activeModel(), changed: false }));
  store.dispatch(
    commonActions.setLiveParticipation({ mdlrmdlId, canWrite: true, isOwn: true, isOpen: true }),
  );
  await openCloudModels([mdlrmdlId]);
  expect(told).toEqual(['모델을 서버에서 다시 열어 라이브 참여가 끝났습니다.']);
  expect(participation().mdlrmdlId).toBe('');
});

test('whoever works live when his session ends hears of it, also in a window that keeps no models', async () => {
  const told = hearMessages();
  // A read-only window writes the entry to sessionStorage alone, so the notice has to come from
  // there.
  const reading = vi.spyOn(modelDataDB, 'isReadOnly', 'get').mockReturnValue(true);
  onTestFinished(() => reading.mockRestore());
  // Has to precede taking part: if it turned true afterwards, LiveModel would find the entry just
  // noted and announce the end at once.
  store.dispatch(commonActions.setPersistLoaded(true));
  await takePart(true);
  askToSignIn();
  await signInWithId('user1', 'user1');
  store.dispatch(commonActions.setPersistLoaded(true));
  await expect.poll(() => told).toEqual(['라이브 참여가 끝났습니다. 공유모델 검색에서 다시 여세요.']);
});

test('opening live registers the user once; a model that cannot be had, and a closed one, end it', async () => {
  const share = await showOwnShare();
  const registered = () =>
    backend.requests.filter(({ path }) => path.endsWith('LiveUser')).map(({ fields }) => fields.저장구분);
  openLiveModel(share);
  await expect.poll(participation).toEqual({ mdlrmdlId, canWrite: true, isOwn: true, isOpen: true });
  // The owner has her own model open and no copy: she goes on saving that.
  expect(activeModel().openMethod).toBe('클라우드열기');
  // The id in the store stays the same, so the registering effect does not run again.
  openLiveModel(share);
  expect(registered()).toEqual(['신규']);
  closeModels([activeModel().key]);
  await expect.poll(registered).toEqual(['신규', '삭제']);

  openLiveModel({ ...share, mdlrmdlId: 'gone' });
  // The id is registered before the model turns out to be missing, hence a second pair.
  await expect.poll(registered).toEqual(['신규', '삭제', '신규', '삭제']);
  expect(participation().mdlrmdlId).toBe('');
});

test('live work that ends as another model is opened live does so by name, also when that one can’t be had', async () => {
  const share = await showOwnShare();
  openLiveModel(share);
  await expect.poll(() => participation().isOpen).toBe(true);
  const told = hearMessages();
  openLiveModel({ ...share, mdlrmdlId: 'gone' });
  // Checked without polling: the message must be out by the time openLiveModel returns.
  expect(told).toEqual([expect.stringContaining('"영업" 모델의 라이브 참여가 끝났습니다.')]);
});

test('whoever goes on alone, saves and comes back keeps his work, and brings back nothing of what others removed', async () => {
  const share = await showOwnShare();
  const join = async () => {
    openLiveModel(share);
    await expect.poll(() => participation().isOpen).toBe(true);
  };
  // The second argument is the attribute's id, which stays the same after a rename, so it serves
  // both calls.
  const rename = (text: string) => renameAttribute('고객', '고객.고객번호', text);
  await join();
  add(order);
  rename('고객ID');
  // Waits until the backend holds the first rename, so that the later edits are clearly made
  // alone.
  await expect.poll(async () => rowsOf(await ask('GET'), '고객')).toEqual(['#고객ID']);

  leaveLiveModel();
  rename('고객코드');
  add(product);
  // The model that is kept for the next start also knows what it shares with the others'.
  await modelDataDB.saveModels([activeModel()]);
  const stored = await modelDataDB.loadModels();
  store.dispatch(commonActions.openModels(stored?.multiModelData ?? []));
  expect(await sendModel(activeModel().key, { savePreview: false })).toBe(true);
  const held: Record<string, unknown> & ModelRecord = await ask('GET');
  // The other person's save keeps the states known so far and adds one, while 주문 is removed.
  const liveStates = [...(held.liveStates as string[]), 'theirs'];
  const nodes = held.nodes.filter(({ id }) => id !== '주문');
  await ask('POST', { ...held, liveStates, isLiveFromSave: false, nodes });

  await join();
  // 주문 was shared before and is now gone on the other side, so it stays removed; 상품 and the name
  // 고객코드 are the page's own work and survive.
  await expect.poll(names).toEqual(['고객', '상품']);
  expect(rowsOf(activeModel(), '고객')).toEqual(['#고객코드']);
});
