import { type CloudModelSummary, getCloudModels, isCloudModel } from '@/account/client/cloudModels';
import { tellFailure } from '@/account/session/serverFailure';
import { commonActions } from '@/core/state/commonSlice';
import { findModel, store } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';
import { askToOverwrite } from './askAboutModels';

/** The save whose answer was lost has arrived: only what was done since is still to be saved. */
function takeOverLost(model: ModelRecord, { mdlrmdlId, dgrmVerNo }: CloudModelSummary): void {
  const known = { mdlrmdlId, dgrmVerNo, openMethod: '클라우드저장', unsureSaves: undefined };
  store.dispatch(commonActions.noteOnServer({ modelKey: model.key, ...known }));
}

const isKnown = (model: ModelRecord) => isCloudModel(model) && !!model.mdlrmdlId;
/** Whether the server may hold a save whose answer was lost. */
export const isUnsure = ({ unsureSaves = [] }: ModelRecord) => unsureSaves.length > 0;

/** Whether the model was made from the version that the server holds. Nobody can tell where one of them is unknown. */
const isUpToDate = ({ dgrmVerNo }: ModelRecord, row: CloudModelSummary) =>
  !dgrmVerNo || !row.dgrmVerNo || row.dgrmVerNo === String(dgrmVerNo);

const UNKNOWN =
  '서버에 있는 모델을 확인할 수 없어 저장하지 않았습니다. 작업한 내용은 그대로 있으니 잠시 후 다시 저장해주세요.';

/**
 * Whether the save of `models` takes nothing away that was saved elsewhere, or the user wants it so. When that can't be
 * found out nothing may be sent, and the user is told.
 */
export async function mayOverwrite(models: ModelRecord[]): Promise<boolean> {
  /** The rows that the user gives up, each with its version. */
  const givenUp = new Set<string>();
  for (;;) {
    if (!models.some((model) => isKnown(model) || isUnsure(model))) return true;
    let listed: CloudModelSummary[];
    try {
      listed = await getCloudModels(store.getState().auth.user.userId);
    } catch (error) {
      tellFailure(error, UNKNOWN);
      return false;
    }
    const outdated: string[] = [];
    let mayBeOwn = false;
    for (const { key } of models) {
      const model = findModel(key);
      if (!model) continue;
      const arrived = listed.find(({ saveId }) => saveId && model.unsureSaves?.includes(saveId));
      if (arrived) {
        takeOverLost(model, arrived);
        continue;
      }
      const row = isKnown(model) && listed.find(({ mdlrmdlId }) => mdlrmdlId === model.mdlrmdlId);
      if (!row || isUpToDate(model, row) || givenUp.has(`${key} ${row.dgrmVerNo}`)) continue;
      givenUp.add(`${key} ${row.dgrmVerNo}`);
      outdated.push(model.modelName);
      mayBeOwn ||= isUnsure(model) && !row.saveId;
    }
    if (outdated.length === 0) return true;
    store.dispatch(commonActions.setSaving(false));
    if (!(await askToOverwrite(outdated, mayBeOwn))) return false;
    // Somebody may have saved again while the question stood there.
    store.dispatch(commonActions.setSaving(true));
  }
}
