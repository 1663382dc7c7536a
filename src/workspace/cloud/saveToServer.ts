import { isCloudModel } from '@/account/client/cloudModels';
import { isTimeout } from '@/account/client/keepSession';
import { isAbandoned, isSessionExpired, tellFailure } from '@/account/session/serverFailure';
import { isOthersLive, isOthersModel } from '@/collab/live/participation';
import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { commonActions } from '@/core/state/commonSlice';
import { NO_PROGRESS } from '@/core/state/commonState';
import { findModel, listModels, store } from '@/core/state/store';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { logError } from '@/core/support/logging';
import { Queue } from '@/core/support/queue';
import { isUnsaved, type ModelRecord } from '@/model/records/model';
import { lazyPart } from '@/ui/lazyPart';
import { openWindow } from '@/workspace/commands/openWindow';
import { isUnsure, mayOverwrite } from './mayOverwrite';
import type { CloudSaveRequest } from './saveRequest';
import { type Names, sendModel } from './sendModel';

const CloudSaveDialog = lazyPart(() => import('./CloudSaveDialog'));

/** A new model sent twice at the same time would be there twice. */
const saves = new Queue();

export const savesUnderWay = (): Promise<void> => saves.whenDone;

/**
 * Saves the `chosen` open models. Answers whether all are saved; when they aren't the user has been told why, or
 * `failure` if nobody knows.
 */
function inTurn(
  chosen: () => ModelRecord[],
  save: (models: ModelRecord[]) => Promise<boolean>,
  failure: string,
): Promise<boolean> {
  return saves.run(async () => {
    const { dispatch } = store;
    // What only the canvas knows is saved too.
    EventBus.emit('FLOW-SAVE');
    const models = chosen();
    dispatch(commonActions.setSaving(true));
    try {
      return (await mayOverwrite(models)) && (await save(models));
    } catch (error) {
      tellFailure(error, failure);
      return false;
    } finally {
      dispatch(commonActions.setSaving(false));
      dispatch(commonActions.setSavingProgress(NO_PROGRESS));
    }
  });
}

/** Saves one open model. Answers whether it is on the server; the user has been told when it isn't. */
function performSave(key: string, request?: CloudSaveRequest): Promise<boolean> {
  const names: Names = {
    ...(request?.projectNm !== undefined && { projectNm: request.projectNm }),
    ...(request?.modelName && { modelName: request.modelName }),
    ...(request?.description !== undefined && { modelDescription: request.description }),
  };
  const name = findModel(key)?.modelName;
  const chosen = () => listModels().filter((model) => model.key === key);
  const save = async () => {
    const { savePreview, shareWithGroup } = request ?? {};
    const isSaved = await sendModel(key, { savePreview, shareWithGroup, ...names });
    const failure = findModel(key)
      ? '모델 클라우드 저장에 실패하였습니다.'
      : `"${name}" 모델이 닫혀 있어 저장하지 않았습니다.`;
    if (!isSaved) tellUser(failure, 'warning');
    return isSaved;
  };
  return inTurn(chosen, save, '모델 클라우드 저장 중 오류가 발생하였습니다.');
}

/** Saves several open models, one after the other. A session that has run out ends the row, and a silent server. */
async function sendModels(
  models: ModelRecord[],
  optionsFor: (model: ModelRecord) => Parameters<typeof sendModel>[1],
): Promise<{ saved: number; failed: number }> {
  let saved = 0;
  for (const [index, model] of models.entries()) {
    store.dispatch(commonActions.setSavingProgress({ current: index + 1, total: models.length }));
    try {
      if (await sendModel(model.key, optionsFor(model))) saved += 1;
      else logError('[Cloud]', `${model.modelName}: 저장 실패`);
    } catch (error) {
      if (isSessionExpired(error) || isAbandoned(error)) throw error;
      logError('[Cloud]', error);
      if (isTimeout(error)) break;
    }
  }
  return { saved, failed: models.length - saved };
}

/**
 * Whether the server has the model as it was opened here: to send it could only undo what others did there since. After a
 * save whose answer was lost it may hold what was undone here.
 */
const isUnchanged = (model: ModelRecord): boolean =>
  isCloudModel(model) && !!model.mdlrmdlId && !model.changed && !isUnsure(model);

/** Saves what has changed among the chosen open models, and what comes into another project by that. */
function performProjectSave({ selectedModels = [], projectNm, savePreview }: CloudSaveRequest) {
  const chosen = () =>
    listModels().filter(
      (model) =>
        selectedModels.includes(model.key) &&
        !(isUnchanged(model) && (!projectNm || projectNm === model.projectNm)),
    );
  const save = async (models: ModelRecord[]) => {
    if (models.length === 0) tellUser('변경사항이 없습니다.');
    const { saved, failed } = await sendModels(models, (model) => ({
      savePreview,
      projectNm: projectNm || model.projectNm,
    }));
    if (failed > 0) tellUser(`${saved}개 모델 저장 성공, ${failed}개 모델 저장 실패`, 'warning');
    return failed === 0;
  };
  return inTurn(chosen, save, '프로젝트 모델 저장 중 오류가 발생하였습니다.');
}

/**
 * What the user has typed for saves that failed, by model. The next question begins with it, unless he has named the
 * model otherwise since.
 */
const unsent = new Map<string, { names: string; request: CloudSaveRequest }>();

forgetBetweenUsers('names of unsent models', () => unsent.clear());

/** Asks how to save a model, and does it. False when the user would rather not. */
async function askAndSave(model: ModelRecord): Promise<boolean> {
  const names = [model.modelName, model.projectNm, model.modelDescription].join('\n');
  const last = unsent.get(model.key);
  const earlier = last?.names === names ? last.request : undefined;
  const request = await new Promise<CloudSaveRequest | undefined>((onAnswer) => {
    openWindow(CloudSaveDialog, { model, models: listModels(), earlier, onAnswer }, { startsAfresh: true });
  });
  if (!request) return false;
  if (request.selectedModels?.length) return performProjectSave(request);
  unsent.set(model.key, { names, request });
  const isSaved = await performSave(model.key, request);
  if (isSaved) unsent.delete(model.key);
  return isSaved;
}

/**
 * Saves an open model on the server, and asks first where there is something to decide. The model only learns what the
 * server has said: nothing is lost that was edited meanwhile.
 */
export async function saveToServer(key: string): Promise<boolean> {
  EventBus.emit('FLOW-SAVE');
  const model = findModel(key);
  if (!model) return false;
  if (isCloudModel(model) && !isUnsaved(model) && !isUnsure(model)) {
    tellUser('변경사항이 없습니다.');
    return true;
  }
  const isKnown = isCloudModel(model) && !!model.mdlrmdlId && !model.initialStats;
  return isKnown ? performSave(key) : askAndSave(model);
}

/** The command "클라우드 저장": a model that the user has on the server goes there at once. */
export async function saveActiveToServer(): Promise<void> {
  const { modelInfo } = store.getState().base.common;
  const isKnown = isCloudModel(modelInfo) && !!modelInfo.mdlrmdlId;
  await (isKnown ? performSave(modelInfo.key) : askAndSave(modelInfo));
}

/** Saves what has changed among the user's open models of a project. */
export async function saveProjectToServer(projectNm: string, listed: { key: string }[]): Promise<void> {
  if (!store.getState().auth.user.userId) return tellUser('로그인이 필요합니다.', 'warning');
  const listOpen = () => listed.flatMap(({ key }) => findModel(key) ?? []);
  const listOwn = () => listOpen().filter((model) => !isOthersModel(model));
  const chosen = () => listOwn().filter((model) => !isUnchanged(model));
  const save = async (models: ModelRecord[]) => {
    const left = listOpen().find((model) => model.changed && isOthersModel(model));
    if (left) {
      // Nobody here knows whether the owner takes part just now, and only he can save what the others do.
      const wayOn = isOthersLive(left)
        ? '소유자가 라이브에 참여해 저장해야 합니다. 사본을 남기려면 모델을 복제해 저장해주세요.'
        : '내 모델로 남기려면 따로 저장해주세요.';
      tellUser(`"${left.modelName}" 모델은 다른 사용자의 모델이라 저장하지 않았습니다. ${wayOn}`, 'warning');
    } else if (models.length === 0) tellUser(`"${projectNm}" 프로젝트에 저장할 변경사항이 없습니다.`);
    if (models.length === 0) return true;
    const unchanged = listOwn().length - models.length;
    const { saved, failed } = await sendModels(models, () => ({ projectNm }));
    if (failed === 0) return true;
    const rest = unchanged > 0 ? ` (${unchanged}개 변경 없음)` : '';
    tellUser(`"${projectNm}" 프로젝트: ${saved}개 저장 완료, ${failed}개 실패${rest}`, 'warning');
    return false;
  };
  await inTurn(chosen, save, '프로젝트 저장 중 오류가 발생했습니다.');
}
