import { findModel, listModels } from '@/core/state/store';
import { getEditionConfig } from '@/core/support/edition';
import { closeAllBut, closeModels, isUnsaved, modelsToSave, showModel } from '@/editing/models';
import { labelModels } from '@/model/records/labelModels';
import type { ModelRecord } from '@/model/records/model';
import { lazyPart } from '@/ui/lazyPart';
import { openWindow } from '@/workspace/commands/openWindow';
import { describeLostResults } from './describeLoss';
import { saveModel } from './saveModel';

const CloseAllQuestion = lazyPart(() => import('./CloseAllQuestion'));
const SaveBeforeCloseDialog = lazyPart(() => import('./SaveBeforeCloseDialog'));

/** Closes every model, and asks first about what their analyses gave, and about each with unsaved work. */
export async function closeAllModels(): Promise<void> {
  const models = listModels();
  // Saved on the server, a model keeps them: the question whether to save it tells what goes otherwise.
  const mayKeep = (model: ModelRecord) => !getEditionConfig().isStandalone && isUnsaved(model);
  const lostResults = await describeLostResults(models.filter((model) => !mayKeep(model)));
  const ifUnsaved = new Map<string, string>();
  for (const model of models.filter(mayKeep)) ifUnsaved.set(model.key, await describeLostResults([model]));
  const onConfirm = () => closeNext([], ifUnsaved, true);
  if (lostResults) openWindow(CloseAllQuestion, { lostResults, onConfirm });
  else onConfirm();
}

/**
 * Looks anew after each answer: a model may have changed while the user was asked, or while it was saved. `ifUnsaved`
 * says by model what of its analyses only a save keeps.
 */
function closeNext(staying: string[], ifUnsaved: ReadonlyMap<string, string>, startsAfresh = false): void {
  const model = modelsToSave().find(({ key }) => !staying.includes(key));
  if (!model) {
    closeAllBut(staying);
    return;
  }
  const { key, modelName } = model;
  // Where several bear one name, their numbers move up with each that closes: only the diagram tells which is meant.
  showModel(key);
  openWindow(
    SaveBeforeCloseDialog,
    {
      model,
      lostResults: ifUnsaved.get(key),
      name: labelModels(listModels()).get(key) ?? modelName,
      onSave: () => saveModel(key),
      onAnswer(answer) {
        const now = findModel(key);
        if (answer === 'close' || (answer === 'saved' && now && !isUnsaved(now))) closeModels([key]);
        closeNext(answer === 'stay' ? [...staying, key] : staying, ifUnsaved);
      },
    },
    { startsAfresh },
  );
}
