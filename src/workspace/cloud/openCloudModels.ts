import { type OpenedModel, openCloudModel } from '@/account/client/cloudModels';
import { leaveLiveModel } from '@/collab/live/participation';
import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { forgetHistories } from '@/core/history/historyStorage';
import { dropDetour, recordReload, updateAvailability } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { NO_PROGRESS } from '@/core/state/commonState';
import { findModel, store } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { wait } from '@/core/support/wait';
import { showModels } from '@/editing/models';
import { isUnsaved, type ModelRecord } from '@/model/records/model';
import { askToReplace } from './askAboutModels';
import { type OpenOptions, readServerModel } from './readServerModel';
import { savesUnderWay } from './saveToServer';

const LOOK_AGAIN_MS = 3000;
const MOST_LOOKS = 10;

const workspace = () => store.getState().base.common;

/** Whether the server has said what it offers. A start that is still under way gets half a minute. */
async function waitForServer(): Promise<boolean> {
  if (workspace().apiListLoaded) return true;
  tellUser('API 목록을 로드하는 중입니다. 잠시만 기다려주세요...');
  for (let look = 0; look < MOST_LOOKS; look++) {
    await wait(LOOK_AGAIN_MS);
    if (workspace().apiListLoaded) return true;
  }
  tellUser('API 목록 로드에 실패했습니다. 페이지를 새로고침 후 다시 시도해주세요.', 'warning');
  return false;
}

async function fetchModels(ids: string[], userId: string): Promise<OpenedModel[]> {
  const replies: OpenedModel[] = [];
  for (const [index, id] of ids.entries()) {
    store.dispatch(commonActions.setModelLoadingProgress({ current: index + 1, total: ids.length }));
    replies.push(await openCloudModel(id, userId));
  }
  return replies.filter(({ dgrmCn }) => dgrmCn);
}

/** The records to open. Those that can't be read are named to the user, and the others open. */
function readModels(replies: OpenedModel[], options: OpenOptions): ModelRecord[] {
  const { multiModelData, liveParticipation } = workspace();
  const liveId = liveParticipation.isOwn ? '' : liveParticipation.mdlrmdlId;
  const unreadable: string[] = [];
  const models = replies.flatMap((reply) => {
    try {
      return readServerModel(reply, options, multiModelData, liveId);
    } catch (error) {
      logError('[Cloud]', error);
      unreadable.push(`"${reply.modelNm ?? ''}"`);
      return [];
    }
  });
  if (unreadable.length > 0) {
    tellUser(`${unreadable.join(', ')} 모델의 내용을 읽을 수 없어 열지 않았습니다.`, 'warning');
  }
  return models;
}

/** Without the models whose open copies the user would rather keep. */
async function withoutRefused(models: ModelRecord[]): Promise<ModelRecord[]> {
  /** The open copies that may go, as they stood at the answer. */
  const given = new Set<ModelRecord>();
  const refused = new Set<string>();
  for (;;) {
    const wanted = models.filter(({ key }) => !refused.has(key));
    const open = wanted
      .map(({ key }) => findModel(key))
      .find((each) => each && isUnsaved(each) && !given.has(each));
    if (!open) return wanted;
    const { mdlrmdlId, isOpen, isOwn } = workspace().liveParticipation;
    const isJoined = !!mdlrmdlId && !isOpen && open.mdlrmdlId === mdlrmdlId;
    if (await askToReplace(open.modelName, isJoined, isOwn)) given.add(findModel(open.key) ?? open);
    else refused.add(open.key);
  }
}

const idOnServer = ({ sourceMdlrmdlId, mdlrmdlId }: ModelRecord): string => sourceMdlrmdlId ?? mdlrmdlId;

/** Opens models of the server and shows the first. Answers with those that have opened; fails when one can't be had. */
export async function openCloudModels(ids: string[], options: OpenOptions = {}): Promise<ModelRecord[]> {
  if (ids.length === 0) return [];
  const { dispatch } = store;
  const { userId } = store.getState().auth.user;
  const isHere = () => store.getState().auth.user.userId === userId;
  // A model that is just being saved would come from the server in its former state.
  await savesUnderWay();
  if (!isHere()) return [];
  const { multiModelData: openBefore } = workspace();
  dispatch(commonActions.setModelLoading(true));
  let models: ModelRecord[];
  try {
    if (!(await waitForServer())) return [];
    models = readModels(await fetchModels(ids, userId), options);
  } finally {
    dispatch(commonActions.setModelLoading(false));
    dispatch(commonActions.setModelLoadingProgress(NO_PROGRESS));
  }
  // What the canvas knows of the open models belongs to them, before anybody asks whether they may go.
  EventBus.emit('FLOW-SAVE');
  if (options.isWanted?.() === false) return [];
  // What was saved since the models were asked for would go back to what it was: then the server is asked once more.
  const isOutdated = () => models.some(({ key }) => findModel(key)?.dgrmVerNo !== openBefore[key]?.dgrmVerNo);
  if (!isOutdated()) models = await withoutRefused(models);
  if (!isHere()) return [];
  if (isOutdated()) return openCloudModels(models.map(idOnServer), options);
  // What the server holds is older than what the others have: taken for this user's work it would undo theirs.
  const { liveParticipation } = workspace();
  if (liveParticipation.isOpen && models.some(({ mdlrmdlId }) => mdlrmdlId === liveParticipation.mdlrmdlId)) {
    leaveLiveModel();
    tellUser('모델을 서버에서 다시 열어 라이브 참여가 끝났습니다.', 'warning');
  }
  const joinedId = workspace().liveParticipation.mdlrmdlId;
  for (const { key, mdlrmdlId } of models) {
    const open = findModel(key);
    // Others have gone on since the steps of an earlier visit, or will do so live: undo would take away their work.
    const isOthers = options.fromSharedGroup ? open && !isUnsaved(open) : joinedId && mdlrmdlId === joinedId;
    if (open && !isOthers) recordReload(open);
    else void forgetHistories([key]);
  }
  // What a reader has before him is read anew at each click, and stays as he looks at it.
  const isReread = options.fromSharedGroup && models.some(({ key }) => findModel(key));
  const shown = showModels(models);
  for (const model of shown) dropDetour(model);
  updateAvailability();
  const { diagramMode, autoAdjustEdges } = (!isReread && shown[0]?.modelConfig) || {};
  if (diagramMode) dispatch(commonActions.setDiagramMode(diagramMode));
  if (typeof autoAdjustEdges === 'boolean') dispatch(commonActions.setAutoAdjustEdges(autoAdjustEdges));
  return shown;
}
