import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { fetchApiList } from '@/account/client/apiRegistry';
import { saveModelToCloudApi } from '@/account/client/cloudModels';
import { copyPublicModels } from '@/account/client/publicModels';
import { signInWithId } from '@/account/session/signIn';
import { readCopyResults } from '@/collab/publishing/copyResults';
import { openClone } from '@/collab/publishing/openClone';
import { publishOpenModel } from '@/collab/publishing/publishOpenModel';
import { EventBus } from '@/core/bus/EventBus';
import { flushHistorySaves, restoreHistory } from '@/core/history/historyStorage';
import { redo, undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { NOT_LIVE } from '@/core/state/commonState';
import { loadApiList } from '@/core/state/loadApiList';
import { activeModel, findModel, listModels, modelAutosave, store } from '@/core/state/store';
import { setUserConfigCn } from '@/core/state/userSlice';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { deleteAttribute, renameAttribute } from '@/editing/attributes';
import { closeModels, isOnlyHere, openModels, renameModel, showModel } from '@/editing/models';
import { isUnsaved } from '@/model/records/model';
import { standInBackend } from '../../../test/backend/answerFetch';
import type { StandInBackend } from '../../../test/backend/StandInBackend.mjs';
import { buildModel, rowsOf } from '../../../test/buildModel';
import { askToPublish, shareModel } from '../commands/communityCommands';
import { shownWindows } from '../commands/openWindow';
import { openCloudModels } from './openCloudModels';
import { saveActiveToServer, saveProjectToServer, saveToServer } from './saveToServer';

// No diagram is on show here.
vi.mock('@/diagram/export/previewImage', () => ({
  // Whoever asks for a preview gets an empty PNG, so saving doesn't depend on a drawn diagram.
  generateImage: async () => new Blob([], { type: 'image/png' }),
}));

/**
 * These paths are used to disturb a request and, for saving, to recognise it once it has reached
 * the backend.
 */
const SAVE = '/mdlrmdl/save';
const OPEN = '/zentic/home/operations/openMdlrmdl';

let backend: StandInBackend;
const messages: string[] = [];
/**
 * One function for both on and off: the bus could not remove a listener that was created anew.
 */
const hear = (text: string) => void messages.push(text);

/** Answers the question that is open, as its window would. */
async function answer(name: string, value: unknown) {
  // Tries again until a window is open that was given a callback of this name, for at most 30
  // seconds. With several, the latest counts.
  const given = await vi.waitFor(() => {
    const shown = shownWindows.get().findLast((window) => name in window.given);
    if (!shown) throw new Error('No question');
    return shown.given as Record<string, (value: unknown) => void>;
  }, 30_000);
  // The windows are forgotten before the answer is given. The next call then can't find this one
  // again, and a window that opens because of the answer is not lost.
  shownWindows.forget();
  given[name](value);
}

/**
 * Fills in the save dialog. Fields in more win over the defaults, so { projectNm: '커머스' } changes
 * the project and leaves preview and sharing off.
 */
const saveAs = (modelName: string, more: object = {}) =>
  answer('onAnswer', { modelName, projectNm: '', savePreview: false, shareWithGroup: false, ...more });

beforeEach(async () => {
  backend = standInBackend();
  await signInWithId('user1', 'user1');
  await store.dispatch(loadApiList(fetchApiList));
  messages.length = 0;
  EventBus.on('SHOW-MSG', hear);
  const model = buildModel({ 고객: ['#번호', '이름'] }, [], { key: 'local', changed: true });
  // Removes the models of the test before, as the store is shared by all tests here.
  store.dispatch(commonActions.setMultiModelData({}));
  store.dispatch(commonActions.setModelInfo(model));
});
afterEach(() => EventBus.off('SHOW-MSG', hear));

/**
 * Read from the store at each call, so the same expression shows the model on show before and
 * after an undo.
 */
const attributes = () => rowsOf(activeModel(), '고객');

test('what was saved on the server is on this disk too, though the work never pauses', async () => {
  store.dispatch(commonActions.setPersistLoaded(true));
  store.dispatch(commonActions.setModelDataRestored(true));
  modelAutosave.start();
  let count = 0;
  // A change every 300 ms, from before the save until the test is over, so there is no quiet
  // moment after which the model could be written.
  const work = setInterval(() => renameAttribute('고객', '고객.이름', `이름${++count}`), 300);
  onTestFinished(() => {
    clearInterval(work);
    modelAutosave.stop();
  });
  const saved = saveToServer('local');
  await saveAs('영업');
  await saved;
  // Reads the database itself and not the store. The poll ends when the first stored model has the
  // version number that came with the save.
  const stored = async () => (await modelDataDB.loadModels('user1'))?.multiModelData[0]?.dgrmVerNo;
  await expect.poll(stored).toBe('100');
});

test('a model that comes to the server for the first time keeps its undo steps', async () => {
  renameAttribute('고객', '고객.이름', '성명');
  const saved = saveToServer('local');
  await saveAs('영업');
  expect(await saved).toBe(true);
  expect(activeModel()).toMatchObject({ key: 'local', modelName: '영업', changed: false });
  // Goes back past the save: the old attribute name returns, while the id from the server stays.
  // Without that id the next save would make a second model.
  undo();
  expect(attributes()).toEqual(['#번호', '이름']);
  expect(activeModel()).toMatchObject({ changed: true, mdlrmdlId: expect.stringMatching(/^MDL/) });
  await new Promise((resolve) => setTimeout(resolve, 150));
  // The content is again what was saved, so the model no longer counts as changed.
  redo();
  expect(activeModel().changed).toBe(false);
});

test('a model of the server that was closed, and came back without it, can be saved there again', async () => {
  const openMethod = '클라우드열기';
  // The model claims to come from the server but has no id there. Saving must therefore ask for a
  // name and create it, as the count of 1 below shows.
  const [{ key }] = openModels([{ ...activeModel(), openMethod }], { openMethod, isInNoFile: true });
  const saved = saveToServer(key);
  await saveAs('영업');
  expect([await saved, backend.models.size, isUnsaved(activeModel())]).toEqual([true, 1, false]);
});

test('what is edited while a save is under way stays, and stays to be saved', async () => {
  backend.disturb(SAVE, { delayMs: 300 });
  const saved = saveToServer('local');
  await saveAs('영업');
  // Waits until the request has arrived, so the two edits fall into the 300 ms before its answer.
  await expect.poll(() => backend.requests.at(-1)?.path).toBe(SAVE);
  renameAttribute('고객', '고객.이름', '성명');
  renameModel('local', '새 이름');
  await saved;
  // The name typed in the dialog was '영업'. The later rename wins over it, and the answer must not
  // clear the mark for changes it didn't contain.
  expect(activeModel()).toMatchObject({ modelName: '새 이름', changed: true });
  expect(attributes()).toEqual(['#번호', '성명']);
});

test('half a change, of which the rest waits for an answer, is not saved before that', async () => {
  const other = activeModel();
  const model = buildModel({ 부서: ['#번호'], 직원: [] }, [['부서', '직원']], { key: 'asking' });
  store.dispatch(commonActions.openModels([other, model]));
  showModel('asking');
  // The attribute is a key that the relation carries to 직원, so the deletion leaves something to be
  // asked. That question stays unanswered for the rest of the test.
  deleteAttribute('부서', '부서.번호');
  showModel('local');
  const saved = saveToServer('asking');
  await saveAs('조직');
  await saved;
  const [onServer] = backend.models.values();
  // The server gets the state before the deletion. The name from the dialog is taken over all the
  // same, but the model stays changed because the deletion is still to be saved.
  expect(JSON.stringify(onServer)).toContain('부서.번호');
  expect(findModel('asking')).toMatchObject({ changed: true, modelName: '조직' });
});

test('two saves at the same time make one model on the server', async () => {
  const first = saveActiveToServer();
  await saveAs('영업');
  const second = saveActiveToServer();
  // If the first save has already given the model its id, no dialog opens and waiting for one
  // would run out of time. Otherwise the second save asks as well and must still end up in the
  // same model.
  if (!activeModel().mdlrmdlId) await saveAs('영업');
  await Promise.all([first, second]);
  expect(backend.models.size).toBe(1);
});

// An error status has a message of its own; an answer that can't be read and one that breaks off
// share the other.
test.each([
  { trouble: { status: 500 }, message: '모델 클라우드 저장에 실패하였습니다.' },
  { trouble: { text: '<html>점검 중' }, message: '모델 클라우드 저장 중 오류가 발생하였습니다.' },
  { trouble: { isCut: true }, message: '모델 클라우드 저장 중 오류가 발생하였습니다.' },
])('a save that fails with $trouble leaves the model unsaved', async ({ trouble, message }) => {
  backend.disturb(SAVE, trouble);
  const saved = saveToServer('local');
  await saveAs('영업', { projectNm: '커머스' });
  expect(await saved).toBe(false);
  expect(messages).toContain(message);
  expect(activeModel()).toMatchObject({ mdlrmdlId: '', changed: true });
  // A flag left on after a failure would make the program look busy for good.
  expect(store.getState().base.common.isSaving).toBe(false);

  // The next try begins with what was typed for this one.
  const typed = () => shownWindows.get().find(({ given }) => 'earlier' in given)?.given;
  const again = saveToServer('local');
  await expect.poll(typed).toMatchObject({ earlier: { modelName: '영업', projectNm: '커머스' } });
  // No request means cancelled, and the flow then ends with false, as it does after a failure.
  await answer('onAnswer', undefined);
  expect(await again).toBe(false);
});

test('a model of the server takes the place of its open copy whole, once the user agrees', async () => {
  // Saved past the store, so 'local' doesn't learn its id. Opening that id therefore adds a second
  // model, which explains the length of 2 below.
  const { mdlrmdlId = '' } = await saveModelToCloudApi(activeModel(), 'user1');
  await openCloudModels([mdlrmdlId]);
  renameAttribute('고객', '고객.이름', '성명');

  // A refusal gives an empty list, not an error, and leaves the edit in place.
  const refused = openCloudModels([mdlrmdlId]);
  await answer('onAnswer', false);
  expect(await refused).toEqual([]);
  expect(attributes()).toEqual(['#번호', '성명']);

  const opened = openCloudModels([mdlrmdlId]);
  await answer('onAnswer', true);
  await opened;
  expect(attributes()).toEqual(['#번호', '이름']);
  expect(listModels()).toHaveLength(2);
  // The replacement is a step of the history like an edit, so undo brings back the content it
  // pushed out.
  undo();
  expect(attributes()).toEqual(['#번호', '성명']);
});

test('what another computer has saved meanwhile is overwritten only when the user says so', async () => {
  const { mdlrmdlId = '' } = await saveModelToCloudApi(activeModel(), 'user1');
  await openCloudModels([mdlrmdlId]);
  renameAttribute('고객', '고객.이름', '성명');
  // Goes straight to the server with another name. The open model still has the version from
  // before, which is how the next save notices the difference.
  await saveModelToCloudApi({ ...activeModel(), modelName: '집에서' }, 'user1');

  const refused = saveActiveToServer();
  await answer('onAnswer', false);
  await refused;
  expect(backend.models.get(mdlrmdlId)?.modelNm).toBe('집에서');
  expect(activeModel().changed).toBe(true);

  // After a yes the name on the server is that of the open model again.
  const saved = saveActiveToServer();
  await answer('onAnswer', true);
  await saved;
  expect(backend.models.get(mdlrmdlId)?.modelNm).toBe('시험 모델');
  // The overwriting save has brought the open model up to date, so a further one finds no
  // difference and asks nothing.
  await saveActiveToServer();
  expect(shownWindows.get()).toEqual([]);
});

/** Saves the model as it stands on another computer, with one more entity. */
async function addElsewhere(mdlrmdlId: string, name: string) {
  // Starts from what the server holds, not from the open model, so that edits made here don't slip
  // into the other computer's save.
  const content = JSON.parse(backend.models.get(mdlrmdlId)?.dgrmCn ?? '');
  const { nodes, attrs } = buildModel({ [name]: ['#번호'] });
  const more = { nodes: [...content.nodes, ...nodes], attrs: [...content.attrs, ...attrs] };
  // The order of the spreads matters: the server's content replaces that of the open model, and
  // the longer lists then replace those of the server.
  const model = { ...activeModel(), ...content, ...more, mdlrmdlId, openMethod: '클라우드열기' };
  await saveModelToCloudApi(model, 'user1');
}
const entitiesOnServer = (mdlrmdlId: string): string[] =>
  JSON.parse(backend.models.get(mdlrmdlId)?.dgrmCn ?? '').nodes.map(({ id }: { id: string }) => id);

test('undo in a model that was closed and opened again takes nothing from what others saved meanwhile', async () => {
  const { mdlrmdlId = '' } = await saveModelToCloudApi(activeModel(), 'user1');
  await openCloudModels([mdlrmdlId]);
  const { key } = activeModel();
  renameAttribute('고객', '고객.이름', '성명');
  await saveActiveToServer();
  // Closing comes soon after, so the history is written out first for restoreHistory to find
  // below.
  await flushHistorySaves();
  // This edit is not saved, so the restored history ends in a state the server never had.
  renameAttribute('고객', '고객.성명', '이름');
  closeModels([key]);
  await addElsewhere(mdlrmdlId, '주문');

  await openCloudModels([mdlrmdlId]);
  await restoreHistory(key);
  // Had undo put back the whole old content, 주문 would be missing from the model and, after the
  // save, from the server.
  undo();
  await saveActiveToServer();
  expect(entitiesOnServer(mdlrmdlId)).toEqual(['고객', '주문']);
  expect(activeModel().nodes).toHaveLength(2);
});

test('whoever undoes a reload is asked before his older version takes the place of the newer one', async () => {
  const { mdlrmdlId = '' } = await saveModelToCloudApi(activeModel(), 'user1');
  await openCloudModels([mdlrmdlId]);
  await addElsewhere(mdlrmdlId, '주문');
  // No answer is needed here, as the open model has no changes of its own.
  await openCloudModels([mdlrmdlId]);
  // Brings back the content without 주문, together with the knowledge that it is older than the
  // server's. That is why saving asks.
  undo();
  const saved = saveActiveToServer();
  await answer('onAnswer', false);
  await saved;
  expect(entitiesOnServer(mdlrmdlId)).toEqual(['고객', '주문']);

  await new Promise((resolve) => setTimeout(resolve, 150));
  // Forward again to the reloaded version, which matches the server: the rename is saved without a
  // question and 주문 stays.
  redo();
  renameAttribute('고객', '고객.이름', '성명');
  await saveActiveToServer();
  expect(entitiesOnServer(mdlrmdlId)).toEqual(['고객', '주문']);
  expect(activeModel().changed).toBe(false);
});

test('whoever joins others in a model that he has open can’t undo what they did meanwhile', async () => {
  const { mdlrmdlId = '' } = await saveModelToCloudApi(activeModel(), 'user1');
  await openCloudModels([mdlrmdlId]);
  renameAttribute('고객', '고객.이름', '성명');
  const rights = { canWrite: true, isOwn: true, isOpen: false };
  // From here on, opening this id counts as joining the live model.
  store.dispatch(commonActions.setLiveParticipation({ mdlrmdlId, ...rights }));
  const joined = openCloudModels([mdlrmdlId]);
  await answer('onAnswer', true);
  await joined;
  // The replacement can't be undone here, unlike that of a model which isn't live.
  expect(store.getState().base.common.canUndo).toBe(false);
  // beforeEach doesn't reset the participation, so it would carry over into the next test.
  store.dispatch(commonActions.setLiveParticipation(NOT_LIVE));
});

test('a model that is opened anew while its save is under way comes with what was saved', async () => {
  const { mdlrmdlId = '' } = await saveModelToCloudApi(activeModel(), 'user1');
  await openCloudModels([mdlrmdlId]);
  renameAttribute('고객', '고객.이름', '성명');
  backend.disturb(SAVE, { delayMs: 200 });
  const saved = saveActiveToServer();
  // Opening starts while the save waits its 200 ms. It asks nothing, although the model still had
  // changes when it began, and comes back with the renamed attribute.
  await Promise.all([saved, openCloudModels([mdlrmdlId])]);
  expect(attributes()).toEqual(['#번호', '성명']);
});

test('a model that is saved while it is being opened anew comes with what was saved', async () => {
  const { mdlrmdlId = '' } = await saveModelToCloudApi(activeModel(), 'user1');
  const other = (await saveModelToCloudApi(activeModel(), 'user1')).mdlrmdlId ?? '';
  await openCloudModels([mdlrmdlId]);
  // Disturbances are used up one per request, in order. The empty one lets the first model through
  // at once, so the delay hits the second.
  backend.disturb(OPEN, {});
  backend.disturb(OPEN, { delayMs: 1500 });
  const opened = openCloudModels([mdlrmdlId, other]);
  // Once the second model is asked for, the first has been fetched in its old state. The edit and
  // the save that follow make that fetched content out of date before it is put in place.
  await expect.poll(() => backend.requests.at(-1)?.query.mdlrmdlId).toBe(other);
  renameAttribute('고객', '고객.이름', '성명');
  await saveActiveToServer();
  await opened;
  expect(attributes()).toEqual(['#번호', '성명']);
});

test('a save that ends after its model was opened anew does not count for what is open now', async () => {
  const { mdlrmdlId = '' } = await saveModelToCloudApi(activeModel(), 'user1');
  await openCloudModels([mdlrmdlId]);
  renameAttribute('고객', '고객.이름', '성명');
  // The new copy arrives after about 100 ms and the save's answer after 400, so the answer meets a
  // model that has been replaced meanwhile.
  backend.disturb(OPEN, { delayMs: 100 });
  backend.disturb(SAVE, { delayMs: 400 });
  const opened = openCloudModels([mdlrmdlId]);
  const saved = saveActiveToServer();
  await answer('onAnswer', true);
  await Promise.all([opened, saved]);
  expect(attributes()).toEqual(['#번호', '이름']);

  renameAttribute('고객', '고객.번호', '고객번호');
  // The question shows that the late answer was not credited to the reopened model: its version is
  // still the older one. The refusal leaves the server with 성명 from the late save.
  const next = saveActiveToServer();
  await answer('onAnswer', false);
  await next;
  expect(rowsOf(JSON.parse(backend.models.get(mdlrmdlId)?.dgrmCn ?? ''), '고객')).toEqual(['#번호', '성명']);
});

/** Lets requests run out of time after a moment. */
function hurry() {
  // Bound before the spy is set, as the mock would otherwise call itself without end.
  const timeout = AbortSignal.timeout.bind(AbortSignal);
  // Divides each time limit by 300, so one of 30,000 ms would end after 100 ms.
  const spy = vi.spyOn(AbortSignal, 'timeout').mockImplementation((ms) => timeout(ms / 300));
  onTestFinished(() => spy.mockRestore());
}

test.each([
  { what: 'is lost', trouble: { isLost: true } },
  { what: 'comes too late', trouble: { delayMs: 600 } },
])(
  'a save whose answer $what is known again by the next one, which goes on from there',
  async ({ trouble }) => {
    hurry();
    // The first round saves a model without an id, which opens the dialog; the second saves the
    // same model with the id it has by then.
    for (const isNew of [true, false]) {
      backend.disturb(SAVE, trouble);
      const failed = saveActiveToServer();
      if (isNew) await saveAs('영업');
      await failed;
      expect(messages.at(-1)).toBe('모델 클라우드 저장 중 오류가 발생하였습니다.');
      expect(activeModel().changed).toBe(true);
      // Lets the answer that is delayed by 600 ms arrive before the next try.
      await new Promise((resolve) => setTimeout(resolve, 600));

      // Changes the content between the two tries, so the server's copy from the failed save is
      // not equal to the open model and must be recognised in another way.
      renameAttribute('고객', '고객.이름', isNew ? '성명' : '이름');
      const saved = saveActiveToServer();
      if (isNew) await saveAs('영업');
      await saved;
      expect(activeModel().changed).toBe(false);
      // Still one model in both rounds: the second try has updated the one that the failed save
      // had left on the server.
      expect(backend.models.size).toBe(1);
      const [{ dgrmCn }] = backend.models.values();
      expect(rowsOf(JSON.parse(dgrmCn), '고객')).toEqual(attributes());
      // Leaves a change behind, so that the save of the second round has something to send.
      renameAttribute('고객', '고객.번호', '고객번호');
    }
  },
);

test('a new model whose first save may have arrived is not sent again before that is known', async () => {
  backend.disturb(SAVE, { isLost: true });
  const lost = saveActiveToServer();
  await saveAs('영업');
  await lost;
  // The list of models is where the next try looks for the lost save. With that failing too, it
  // can't tell whether the model exists.
  backend.disturb('/mdlrmdl/mdlrmdlLst', { status: 500 });
  const next = saveActiveToServer();
  await saveAs('영업');
  await next;
  // The one model comes from the first try, whose answer alone was lost. Sending again without
  // knowing would have made it two.
  expect(backend.models.size).toBe(1);
  expect(messages).toEqual([
    '모델 클라우드 저장 중 오류가 발생하였습니다.',
    expect.stringContaining('저장하지 않았습니다. 작업한 내용은 그대로 있으니'),
  ]);
});

test('a model is shared that was on show when the user asked for it, unless it was closed since', async () => {
  const { mdlrmdlId = '' } = await saveModelToCloudApi(activeModel(), 'user1');
  await openCloudModels([mdlrmdlId]);
  const { key } = activeModel();
  // The delay leaves time to show another model before sharing has its answer.
  backend.disturb('/mdlrmdl/shrgrpAsmtModelLst', { delayMs: 50 });
  const asked = shareModel();
  showModel('local');
  await asked;
  // The window gets the model that was on show at the call, not 'local', which is on show by now.
  expect(shownWindows.get().at(-1)?.given).toMatchObject({ model: { key } });

  shownWindows.forget();
  showModel(key);
  const late = shareModel();
  // Closed while the answer is awaited, so a message takes the place of the window.
  closeModels([key]);
  await late;
  expect(shownWindows.get()).toEqual([]);
  expect(messages.at(-1)).toBe('"시험 모델" 모델이 닫혀 있어 공유 창을 열지 않았습니다.');
});

test('a model is published as a save that is still under way leaves it, and not with changes since', async () => {
  const saved = saveToServer('local');
  await saveAs('공개할 모델');
  // Asked before the save has ended. The window's model must have the id and version from that
  // save, so the question has to wait for it.
  const asked = askToPublish();
  await saved;
  await asked;
  const { dgrmVerNo, mdlrmdlId } = activeModel();
  expect(shownWindows.get().at(-1)?.given).toMatchObject({ model: { dgrmVerNo, mdlrmdlId } });

  shownWindows.forget();
  const unsaved = '저장하지 않은 변경 사항이 있습니다. 먼저 모델을 클라우드에 저장해주세요.';
  const model = activeModel();
  // As somebody else may do live while the question stands.
  renameAttribute('고객', '고객.이름', '성명');
  // The model passed in is the saved one from before the rename. The refusal therefore rests on
  // the model as it is open now, not on the argument.
  await expect(publishOpenModel(model)).rejects.toThrow(unsaved);
  await askToPublish();
  expect(shownWindows.get()).toEqual([]);
  // One message and not two: publishOpenModel only throws, while askToPublish tells the user.
  expect(messages).toEqual([unsaved]);
});

test('the copy of a public model is saved in its own place on the server, and not a second time beside it', async () => {
  const { copies } = readCopyResults(await copyPublicModels('user1', ['PUB00000001']));
  await openClone(copies[0]);
  renameModel(activeModel().key, '내 도서관');
  // Nothing answers a dialog here. The copy already has its place on the server, so it is saved
  // directly.
  expect(await saveToServer(activeModel().key)).toBe(true);
  expect([...backend.models.values()].map(({ modelNm }) => modelNm)).toEqual(['내 도서관']);
});

test('a copy of a shared model stands nowhere else until it is saved', async () => {
  const { mdlrmdlId = '' } = await saveModelToCloudApi(activeModel(), 'user1');
  const copies = await openCloudModels([mdlrmdlId], { isClone: true });
  // The original is on the server, but the open copy doesn't count as stored there.
  expect(copies.map(isOnlyHere)).toEqual([true]);
});

test('of several models those open that can be read', async () => {
  const ids: string[] = [];
  for (const modelName of ['하나', '둘', '셋']) {
    ids.push((await saveModelToCloudApi({ ...activeModel(), modelName }, 'user1')).mdlrmdlId ?? '');
  }
  const damaged = backend.models.get(ids[1]);
  // JSON that breaks off: the request succeeds, but the content can't be read.
  if (damaged) damaged.dgrmCn = '{"nodes":';
  // The unreadable model is left out and named in a message, and the others keep the order of the
  // ids.
  expect((await openCloudModels(ids)).map(({ modelName }) => modelName)).toEqual(['하나', '셋']);
  expect(messages.join()).toContain('"둘"');

  backend.disturb(OPEN, { status: 500 });
  // A request that fails is passed on as an error with its status, unlike content that can't be
  // read. The loading flag must be cleared on this way out too.
  await expect(openCloudModels([ids[0]])).rejects.toThrow('500');
  expect(store.getState().base.common.isModelLoading).toBe(false);
});

test('a live model saved as one’s own does not stand in the way of the original', async () => {
  const { mdlrmdlId = '' } = await saveModelToCloudApi(activeModel(), 'user1');
  store.dispatch(
    commonActions.setLiveParticipation({ mdlrmdlId, canWrite: false, isOwn: false, isOpen: false }),
  );
  await openCloudModels([mdlrmdlId]);
  // Opened during the participation, the model is marked as live, which makes a save ask for a
  // name of its own.
  expect(activeModel().openMethod).toBe('라이브모델열기');
  const saved = saveToServer(activeModel().key);
  await saveAs('내 것');
  await saved;
  await openCloudModels([mdlrmdlId]);
  // Three models: 'local', the user's new one, and the original opened afresh beside it. Had the
  // saved one kept the original's id, opening would have replaced it.
  expect(listModels().map((model) => model.modelName)).toEqual(['시험 모델', '내 것', '시험 모델']);
  store.dispatch(commonActions.setLiveParticipation(NOT_LIVE));
});

test('a colleague’s model that was edited live becomes the user’s own only when he is asked', async () => {
  const { mdlrmdlId = '' } = await saveModelToCloudApi({ ...activeModel(), projectNm: '차세대' }, 'user1');
  store.dispatch(
    commonActions.setLiveParticipation({ mdlrmdlId, canWrite: true, isOwn: false, isOpen: false }),
  );
  await openCloudModels([mdlrmdlId]);
  renameAttribute('고객', '고객.이름', '성명');
  // The participation is over, but the model in the store still counts as a colleague's.
  store.dispatch(commonActions.setLiveParticipation(NOT_LIVE));
  // Saving a project has no dialog for each model, so this one is skipped with a message.
  await saveProjectToServer('차세대', [activeModel()]);
  expect(messages.at(-1)).toContain('다른 사용자의 모델이라');

  const saved = saveActiveToServer();
  // A single save does ask. Cancelling leaves the server with just the original.
  await answer('onAnswer', undefined);
  await saved;
  expect(backend.models.size).toBe(1);
});

test('a saved model is shared into the task of the participation mode', async () => {
  // The two defaults together put the user into a task, without which the dialog's share option
  // would have no effect.
  store.dispatch(setUserConfigCn({ defaultShareGroupId: 'GRP00000001', defaultAssignmentId: '1차 모델링' }));
  const saved = saveToServer('local');
  await saveAs('영업', { shareWithGroup: true });
  await saved;
  const { mdlrmdlId } = activeModel();
  // Each reader is a test of user and model id; one that lets user2 read this model shows that it
  // was shared.
  expect(backend.readers.some((mayRead) => mayRead('user2', mdlrmdlId))).toBe(true);
});

test('of a project only what has changed is sent, and failures are counted', async () => {
  const names = ['하나', '둘', '셋'];
  for (const modelName of names) {
    const model = buildModel({ 고객: [] }, [], { key: modelName, modelName, changed: true });
    store.dispatch(commonActions.addMultiModelData(model));
  }
  // Keys are enough, as the models themselves are looked up in the store.
  const listed = names.map((key) => ({ key }));
  // Three requests follow: the first goes through, the second gets the 500 and the third is
  // untouched, hence 2 saved and 1 failed.
  backend.disturb(SAVE, {});
  backend.disturb(SAVE, { status: 500 });
  await saveProjectToServer('차세대', listed);
  expect(messages.at(-1)).toBe('"차세대" 프로젝트: 2개 저장 완료, 1개 실패');
  // Sends only the one that failed, as the other two are no longer changed. The run after it finds
  // nothing left.
  await saveProjectToServer('차세대', listed);
  await saveProjectToServer('차세대', listed);
  expect(messages.at(-1)).toBe('"차세대" 프로젝트에 저장할 변경사항이 없습니다.');
  expect(backend.models.size).toBe(3);
});

test('a save of chosen models leaves alone what was saved elsewhere or deleted, unless it changes their project', async () => {
  const ids: string[] = [];
  for (const modelName of ['집에서도', '지운 것']) {
    ids.push((await saveModelToCloudApi({ ...activeModel(), modelName }, 'user1')).mdlrmdlId ?? '');
  }
  await openCloudModels(ids);
  await addElsewhere(ids[0], '주문');
  // The entry stays on the server with another status code, so it is still counted in the 3 below.
  Object.assign(backend.models.get(ids[1]) ?? {}, { mdlrmdlScd: '999' });
  const selectedModels = listModels().map(({ key }) => key);

  const saved = saveToServer('local');
  await saveAs('', { selectedModels });
  // No question about overwriting had to be answered, although all three models were chosen: only
  // 'local' had something to save.
  expect(await saved).toBe(true);
  expect([backend.models.size, findModel('local')?.changed]).toEqual([3, false]);
  expect(entitiesOnServer(ids[0])).toEqual(['고객', '주문']);
  expect(backend.models.get(ids[1])?.mdlrmdlScd).toBe('999');

  renameModel('local', '영업');
  const moved = saveToServer('local');
  // A model opened from the server has its id as its key, so ids[1] can be used to choose it. The
  // new project is a change even for a model without edits.
  await saveAs('', { selectedModels: ['local', ids[1]], projectNm: '차세대' });
  await moved;
  // The model in the middle was not chosen and keeps its empty project.
  expect(listModels().map(({ projectNm }) => projectNm)).toEqual(['차세대', '', '차세대']);
});
