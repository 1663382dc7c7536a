import { findModel, listModels } from '@/core/state/store';
import { closeAllBut, closeModels, isUnsaved, modelsToSave } from '@/editing/models';
import { labelModels } from '@/model/records/labelModels';
import { lazyPart } from '@/ui/lazyPart';
import { openWindow } from '@/workspace/commands/openWindow';
import { describeLostResults } from './describeLoss';
import { saveModel } from './saveModel';

const CloseAllQuestion = lazyPart(() => import('./CloseAllQuestion'));
const SaveBeforeCloseDialog = lazyPart(() => import('./SaveBeforeCloseDialog'));

/** Closes every model, and asks first about what their analyses gave, and about each with unsaved work. */
export async function closeAllModels(): Promise<void> {
  const lostResults = await describeLostResults(listModels());
  const onConfirm = () => closeNext([], true);
  if (lostResults) openWindow(CloseAllQuestion, { lostResults, onConfirm });
  else onConfirm();
}

/** Looks anew after each answer: a model may have changed while the user was asked, or while it was saved. */
function closeNext(staying: string[], startsAfresh = false): void {
  const model = modelsToSave().find(({ key }) => !staying.includes(key));
  if (!model) {
    closeAllBut(staying);
    return;
  }
  const { key, modelName } = model;
  openWindow(
    SaveBeforeCloseDialog,
    {
      model,
      name: labelModels(listModels()).get(key) ?? modelName,
      onSave: () => saveModel(key),
      onAnswer(answer) {
        const now = findModel(key);
        if (answer === 'close' || (answer === 'saved' && now && !isUnsaved(now))) closeModels([key]);
        closeNext(answer === 'stay' ? [...staying, key] : staying);
      },
    },
    { startsAfresh },
  );
}
