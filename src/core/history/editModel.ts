import { commonActions } from '@/core/state/commonSlice';
import { requireCurrentModel } from '@/core/state/requireCurrentModel';
import type { ModelRecord } from '@/model/records/model';
import { wrappedDispatch } from './recording';

/**
 * Changes the active model: one write and one undo step, whatever parts of it change together. `change`
 * gets the newest record and answers with its new parts; with that record, or nothing, when all stays as it is.
 * While no model is open the user is told to make one. `description` is for settings of boxes and rows, which
 * the history cannot name by itself.
 */
export function editModel(
  change: (model: ModelRecord) => Partial<ModelRecord> | undefined,
  description?: string,
): boolean {
  const model = requireCurrentModel();
  const patch = model && change(model);
  if (!patch || patch === model) return false;
  wrappedDispatch(commonActions.setModelInfo({ ...model, ...patch, changed: true }), description);
  return true;
}
