import { previewNameOf, type SaveReply, saveModelToCloudApi } from '@/account/client/cloudModels';
import { saveAssignmentModel } from '@/account/client/shareGroups';
import { keepLiveStates } from '@/collab/live/participation';
import { tellUser } from '@/core/bus/tellUser';
import { isSameWork } from '@/core/history/isSameWork';
import { noteSaved } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, findModel, modelAutosave, store } from '@/core/state/store';
import { logWarn } from '@/core/support/logging';
import { readAsDataUrl } from '@/core/support/readAsDataUrl';
import { withoutUnanswered } from '@/editing/questions';
import { randomId } from '@/model/records/ids';
import type { ModelRecord } from '@/model/records/model';
import { statsOf } from './modelStats';

/** The picture travels in an address, where it is a third longer, and servers refuse long ones. */
const MOST_PICTURE_BYTES = 1_125_000;

/** The names under which a model is saved: those that are given. */
export type Names = Partial<Pick<ModelRecord, 'modelName' | 'modelDescription' | 'projectNm'>>;

/** Only the model on show can be seen, and only while the page is. Without a picture the save goes on. */
async function takePreview(key: string): Promise<string | null> {
  if (activeModel().key !== key || document.hidden) return null;
  const watching = new AbortController();
  const whenHidden = new Promise<null>((resolve) => {
    document.addEventListener('visibilitychange', () => resolve(null), { signal: watching.signal });
  });
  try {
    // This code comes with all that draws a diagram, which other screens can do without.
    const { generateImage } = await import('@/diagram/export/previewImage');
    return await Promise.race([generateImage(key, MOST_PICTURE_BYTES).then(readAsDataUrl), whenHidden]);
  } catch (error) {
    logWarn('[Cloud] 미리보기', error);
    return null;
  } finally {
    watching.abort();
  }
}

/**
 * Adds to the open model what the save of `before` has made of it. Whatever was done to it meanwhile stays, and stays
 * unsaved.
 */
function takeIn(before: ModelRecord, names: Names, { mdlrmdlId, dgrmVerNo }: SaveReply): void {
  const now = findModel(before.key);
  // The model was opened anew meanwhile, from a version that may be older. The next save asks.
  if (!now || now.initialStats !== before.initialStats || now.dgrmVerNo !== before.dgrmVerNo) return;
  const sent = { ...before, ...names };
  const isRenamed = now.modelName !== before.modelName || now.projectNm !== before.projectNm;
  const patch: Partial<ModelRecord> = {
    ...(isRenamed ? {} : names),
    mdlrmdlId: String(mdlrmdlId),
    dgrmVerNo: String(dgrmVerNo),
    openMethod: '클라우드저장',
    initialStats: statsOf(sent),
    isModified: false,
    unsureSaves: undefined,
  };
  noteSaved(sent);
  const changed = !isSameWork({ ...now, ...patch }, sent);
  store.dispatch(commonActions.noteOnServer({ modelKey: before.key, ...patch, changed }));
}

async function shareInTask(mdlrmdlId: string): Promise<void> {
  const { defaultShareGroupId, defaultAssignmentId } = store.getState().auth.user.userConfigCn;
  if (!defaultShareGroupId || !defaultAssignmentId) return;
  try {
    const { isSuccess, resultMessage } = await saveAssignmentModel({
      mdlrmdlShrgrpId: String(defaultShareGroupId),
      shrgrpAsmtNm: String(defaultAssignmentId),
      mdlrmdlId,
      shareTcd: '모두읽기',
      cmtsCn: '',
      prvwFlpth: previewNameOf(mdlrmdlId),
      saveType: '신규',
    });
    if (isSuccess !== 'Y') throw new Error(resultMessage);
  } catch (error) {
    logWarn('[Cloud] 공유', error);
    tellUser('저장은 되었지만 공유그룹에 공유하지 못했습니다.', 'warning');
  }
}

interface SendOptions extends Names {
  savePreview?: boolean;
  shareWithGroup?: boolean;
}

/** Saves an open model on the server under the given names. False when the server doesn't take it, or it is closed. */
export async function sendModel(
  key: string,
  { savePreview = true, shareWithGroup, ...names }: SendOptions,
): Promise<boolean> {
  const { userId } = store.getState().auth.user;
  const picture = savePreview ? await takePreview(key) : null;
  // Edits that came while the picture was taken go with it, and what others have done live.
  keepLiveStates();
  const open = findModel(key);
  const model = open && withoutUnanswered(open);
  if (!model || store.getState().auth.user.userId !== userId) return false;
  const saveId = randomId(10);
  const unsureSaves = [...(model.unsureSaves ?? []), saveId];
  store.dispatch(commonActions.noteOnServer({ modelKey: key, unsureSaves }));
  const reply = await saveModelToCloudApi({ ...model, ...names }, userId, picture, saveId);
  if (!reply.mdlrmdlId || !reply.dgrmVerNo) return false;
  takeIn(model, names, reply);
  // Notes the new version on this machine at once: after a crash it would seem to be somebody else's.
  void modelAutosave.hurry();
  if (shareWithGroup) await shareInTask(reply.mdlrmdlId);
  return true;
}
