import { activeModel, listModels } from '@/core/state/store';
import { getEditionConfig } from '@/core/support/edition';
import { closeAllBut, modelsToSave, showModel } from '@/editing/models';
import { labelModels } from '@/model/records/labelModels';
import { isUnsaved, type ModelRecord } from '@/model/records/model';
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
  const onConfirm = () => askInTurn(ifUnsaved);
  if (lostResults) openWindow(CloseAllQuestion, { lostResults, onConfirm });
  else onConfirm();
}

/**
 * Asks about one unsaved model after the other. All close together after the last answer: where several bear one name,
 * their numbers would move up with each that goes. `ifUnsaved` says by model what of its analyses only a save keeps.
 */
function askInTurn(ifUnsaved: ReadonlyMap<string, string>): void {
  const names = labelModels(listModels());
  const { key: shownBefore } = activeModel();
  const staying = new Set<string>();
  const givenUp = new Set<string>();
  let end = () => {};
  const isOver = new Promise<void>((resolve) => {
    end = resolve;
  });

  // Looks anew after each answer: a model may have changed while the user was asked, or while it was saved.
  const askNext = (startsAfresh = false) => {
    const model = modelsToSave().find(({ key }) => !staying.has(key) && !givenUp.has(key));
    if (!model) {
      end();
      void isOver.then(() => closeAllBut([...staying]));
      return;
    }
    const { key, modelName } = model;
    showModel(key);
    openWindow(
      SaveBeforeCloseDialog,
      {
        model,
        lostResults: ifUnsaved.get(key),
        name: names.get(key) ?? modelName,
        // A new file name tells models apart as well, and moves the numbers of the others.
        onSave: () => saveModel(key, isOver),
        onAnswer(answer) {
          if (answer === 'cancel') {
            end();
            // One that looks alike may be on show.
            return showModel(shownBefore);
          }
          if (answer === 'stay') staying.add(key);
          if (answer === 'close') givenUp.add(key);
          askNext();
        },
      },
      { startsAfresh },
    );
  };
  askNext(true);
}
