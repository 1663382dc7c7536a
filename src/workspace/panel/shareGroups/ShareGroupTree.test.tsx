import { expect, test } from 'vitest';
import { fetchApiList } from '@/account/client/apiRegistry';
import { saveModelToCloudApi } from '@/account/client/cloudModels';
import { getShareGroups, saveAssignmentModel } from '@/account/client/shareGroups';
import { signInWithId } from '@/account/session/signIn';
import { commonActions } from '@/core/state/commonSlice';
import { loadApiList } from '@/core/state/loadApiList';
import { activeModel, listModels, store } from '@/core/state/store';
import { setShareGroups, setUser, setUserConfigCn } from '@/core/state/userSlice';
import { historyDB } from '@/core/storage/historyDB';
import { renameAttribute } from '@/editing/attributes';
import { editModel } from '@/editing/editModel';
import { answerQuestion, openQuestion, type Question } from '@/editing/questions';
import { changedTo } from '@/model/relationships/keyChange';
import { standInBackend } from '../../../../test/backend/answerFetch';
import { buildModel } from '../../../../test/buildModel';
import { hearMessages } from '../../../../test/hearMessages';
import { renderInStore } from '../../../../test/renderInStore';
import { CloudRequests } from '../../cloud/CloudRequests';
import { ShareGroupTree } from './ShareGroupTree';

const GROUP = 'GRP00000001';
const TASK = '1차 모델링';

test('a shared model opens from the task in which the user takes part, once, and stays as new as on the server', async () => {
  const backend = standInBackend();
  await signInWithId('user1', 'user1');
  const model = buildModel({ 고객: [] }, [], { modelName: '영업' });
  const { mdlrmdlId = '' } = await saveModelToCloudApi(model, 'user1');
  await saveAssignmentModel({
    mdlrmdlShrgrpId: GROUP,
    shrgrpAsmtNm: TASK,
    mdlrmdlId,
    prvwFlpth: '',
    shareTcd: '모두읽기',
    cmtsCn: '',
    saveType: '신규',
  });
  await signInWithId('user2', 'user2');
  await store.dispatch(loadApiList(fetchApiList));
  store.dispatch(commonActions.setMultiModelData({}));
  store.dispatch(setShareGroups(await getShareGroups('user2')));
  // With this the task counts as the user's own, and the tree opens its group and the task without
  // a click.
  store.dispatch(setUserConfigCn({ defaultShareGroupId: GROUP, defaultAssignmentId: TASK }));

  // What could not be loaded says so, and is asked for again when its branch opens the next time.
  backend.disturb('/mdlrmdl/shrgrpAsmtLst', { status: 500 });
  // A row merely emits MODEL-OPEN, so CloudRequests is mounted beside the tree.
  const screen = await renderInStore(
    <>
      <CloudRequests />
      <ShareGroupTree />
    </>,
  );
  await expect.element(screen.getByRole('alert')).toHaveTextContent('서버 응답이 실패했습니다');
  const group = screen.getByRole('button', { name: '차세대 영업' });
  // The branch is open already: the first click closes it, the second opens it and asks again.
  await group.click();
  await group.click();

  // The name of the group holds 영업 too and comes first, hence the last match.
  const shared = screen.getByRole('button', { name: '영업', exact: false }).last();
  await expect.element(shared).toHaveAttribute('title', '영업 (김하나)');
  await shared.click();
  await expect.poll(() => activeModel()).toMatchObject({ sourceMdlrmdlId: mdlrmdlId, sharedAsmtNm: TASK });
  await expect.element(shared).toHaveAttribute('title', '영업 (김하나) — 열림');
  store.dispatch(commonActions.setModelInfo({ ...model, key: 'own' }));
  await shared.click();
  expect(activeModel().key).toBe(`shared:${mdlrmdlId}`);

  const [order, product] = buildModel({ 주문: [], 상품: [] }).nodes;
  const names = () => activeModel().nodes.map(({ id }) => id);
  const content = { nodes: [order], modelConfig: { diagramMode: 'L' } };
  // The server now has 주문 in place of 고객, so the names in the copy tell whether it was loaded
  // anew.
  Object.assign(backend.models.get(mdlrmdlId) ?? {}, { dgrmCn: JSON.stringify(content) });
  const told = hearMessages();
  backend.disturb('/zentic/home/operations/openMdlrmdl', { isCut: true });
  await shared.click();
  await expect.poll(() => told).toEqual(['모델을 새로 불러오지 못해 전에 연 내용을 보여줍니다.']);
  expect(names()).toEqual(['고객']);
  // The user moves to another model before the answer comes. mayGiveWay then finds a different
  // active key, and the late content is dropped without a message.
  backend.disturb('/zentic/home/operations/openMdlrmdl', { delayMs: 300 });
  await shared.click();
  const isLoading = () => store.getState().base.common.isModelLoading;
  await expect.poll(isLoading).toBe(true);
  store.dispatch(commonActions.setActiveModelKey('own'));
  await expect.poll(isLoading).toBe(false);
  expect(activeModel().key).toBe('own');
  // The content on the server says L; P must outlast the load, and the load must leave nothing to
  // undo.
  store.dispatch(commonActions.setDiagramMode('P'));
  await shared.click();
  await expect.poll(names).toEqual(['주문']);
  expect(store.getState().base.common).toMatchObject({ canUndo: false, diagramMode: 'P' });

  // Each click that leaves a changed copy as it is says so.
  const kept = '내 수정이 있어 새로 불러오지 않았습니다. 최신 모델은 공유모델 검색에서 복제해 여세요.';
  // Empties the list in place, as new messages are still heard through this same array.
  told.length = 0;
  backend.disturb('/zentic/home/operations/openMdlrmdl', { delayMs: 300 });
  await shared.click();
  await expect.poll(isLoading).toBe(true);
  // The edit falls between request and answer, so the check made when the answer arrives keeps the
  // copy.
  editModel(({ nodes }) => ({ nodes: [...nodes, product] }));
  await expect.poll(() => told).toEqual([kept]);
  // For an edited copy openSharedModel returns before it emits MODEL-OPEN, so this count must not
  // grow.
  const before = backend.requests.length;
  store.dispatch(commonActions.setActiveModelKey('own'));
  await shared.click();
  await expect.poll(() => told).toEqual([kept, kept]);
  // Saved as a file the changes are no less the user's.
  store.dispatch(commonActions.markModelSaved(activeModel().key));
  await shared.click();
  // Nothing should happen here, so there is no change to poll for; the pause gives an unwanted
  // request time to show.
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([names(), backend.requests.length]).toEqual([['주문', '상품'], before]);
  expect(listModels()).toHaveLength(2);
  // After a restart only the saved steps tell of them.
  const copy = { ...activeModel(), key: 'after a restart' };
  // A past step under the key of user and model is what restoreHistory finds, and it marks the
  // copy as edited.
  await historyDB.saveHistory(`user2:${copy.key}`, { past: [{ state: model }], future: [] });
  store.dispatch(commonActions.setMultiModelData({}));
  store.dispatch(commonActions.openModels([copy]));
  told.length = 0;
  await shared.click();
  await expect.poll(() => told).toEqual([kept]);
  expect([names(), backend.requests.length]).toEqual([['주문', '상품'], before]);

  // The press closes the new name of a key, and the question that follows takes the click.
  const own = buildModel({ 고객: ['#번호'], 주문: [] }, [['고객', '주문']]);
  store.dispatch(commonActions.setModelInfo({ ...own, key: 'own' }));
  const field = document.body.appendChild(document.createElement('input'));
  field.onblur = () => void renameAttribute('고객', '고객.번호', '고객번호');
  field.focus();
  // A dispatched mousedown moves no focus and brings no click, so the row's own handler has to end
  // the field and open the model once the question is answered.
  shared.element().dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  expect(activeModel().key).toBe('own');
  answerQuestion(openQuestion() as Question, changedTo);
  expect(activeModel().key).toBe(copy.key);
  await expect.poll(() => told).toEqual([kept, kept]);
  field.remove();

  // The new membership exists only on the server until the refresh button loads the groups.
  backend.members.push({ mdlrmdlShrgrpId: 'GRP00000002', usrid: 'user2', joinScd: '001' });
  await screen.getByRole('button', { name: '새로고침' }).click();
  await expect.element(screen.getByRole('button', { name: '모델링 교육' })).toBeVisible();

  // Whoever comes next hears nothing of what this user was waiting for.
  told.length = 0;
  // With no copy open, the click has to load the model; the user is gone before the delayed answer
  // comes.
  store.dispatch(commonActions.setMultiModelData({}));
  backend.disturb('/zentic/home/operations/openMdlrmdl', { delayMs: 300 });
  await shared.click();
  store.dispatch(setUser({}));
  await expect.poll(isLoading).toBe(false);
  expect(told).toEqual([]);
});
