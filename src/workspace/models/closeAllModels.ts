import { closeAllBut, closeModels, modelsToSave } from '@/editing/models';
import { lazyPart } from '@/ui/lazyPart';
import { openWindow } from '@/workspace/commands/openWindow';
import { saveModel } from './saveModel';

const SaveBeforeCloseDialog = lazyPart(() => import('./SaveBeforeCloseDialog'));

/** Closes every model, and asks first about those with unsaved work. */
export function closeAllModels(): void {
  const models = modelsToSave();
  if (models.length === 0) {
    closeAllBut([]);
    return;
  }
  openWindow(
    SaveBeforeCloseDialog,
    {
      models,
      onSave: ({ key }) => saveModel(key),
      onCloseModel: ({ key }) => closeModels([key]),
      onDone: (skipped) => closeAllBut(skipped.map((model) => model.key)),
    },
    { startsAfresh: true },
  );
}
