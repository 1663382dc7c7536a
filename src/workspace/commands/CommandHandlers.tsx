/*
 * Takes toolbar codes and requests for new models from the event bus and holds the state of the
 * three dialogs that commands may need. Each code is looked up in both command tables; model
 * commands also get functions that open the dialogs. Export and import share one selection dialog,
 * and fromFile tells them apart when the user confirms.
 */
import { useState } from 'react';
import { EventBus } from '@/core/bus/EventBus';
import { useEvent } from '@/core/bus/useEvent';
import { logError } from '@/core/support/logging';
import { addImportedModels } from '@/exchange/loadImportedModels';
import type { ModelRecord } from '@/model/records/model';
import { handleAddModel } from '@/workspace/models/addModel';
import { closeAllBut, closeModels } from '@/workspace/models/closeModels';
import { exportModels, saveModel } from '@/workspace/models/exportModels';
import { ModelSelectDialog } from '@/workspace/models/ModelSelectDialog';
import type { ModelChoice, ModelSelection } from '@/workspace/models/modelSelection';
import { NewModelDialog } from '@/workspace/models/NewModelDialog';
import { SaveBeforeCloseDialog } from '@/workspace/models/SaveBeforeCloseDialog';
import { diagramCommands } from './diagramCommands';
import { type ModelDialogs, modelCommands } from './modelCommands';

const NOTHING_TO_SELECT: ModelSelection = { mode: 'export', fileType: 'json', models: [] };

/** Carries out every command, wherever it was chosen, and shows the dialogs it needs. */
export function CommandHandlers() {
  const [isNaming, setIsNaming] = useState(false);
  const selecting = useRound<ModelSelection & { fromFile?: ModelRecord[] }>(NOTHING_TO_SELECT);
  const closing = useRound<ModelRecord[]>([]);

  const dialogs: ModelDialogs = {
    nameNewModel: () => setIsNaming(true),
    selectForExport: selecting.open,
    // Each model gets its position in the file as its key, so the third has "2". Models with equal
    // keys in the file thus stay apart, and confirmSelection can find the originals again.
    selectForImport: (fromFile) =>
      selecting.open({
        mode: 'import',
        fileType: 'json',
        models: fromFile.map((model, index) => ({ ...model, key: String(index) })),
        fromFile,
      }),
    askBeforeClose: closing.open,
  };

  useEvent('toolBarSelect', (code) => {
    diagramCommands[code]?.();
    // The wrapping lets one catch serve commands that return a promise and those that return
    // nothing. A code that a table lacks does nothing there.
    Promise.resolve(modelCommands[code]?.(dialogs)).catch((error: unknown) =>
      logError(`[Command ${code}]`, error),
    );
  });
  useEvent('MODEL-NEW', (names, reply) => {
    const model = handleAddModel(names);
    reply?.(model);
  });

  const confirmSelection = ({ selectedModels, ...choice }: ModelChoice) => {
    selecting.close();
    // Can still be read after closing, since close only changes isOpen and leaves the content.
    const { fromFile, fileType } = selecting.content;
    if (!fromFile) {
      void exportModels({ ...choice, keys: selectedModels, fileType });
      return;
    }
    // The selected keys are positions here: "0" and "2" fetch the first and the third model as
    // they were read, without the replaced key.
    const models = selectedModels.map((position) => fromFile[Number(position)]);
    if (models.length === 0) EventBus.emit('SHOW-MSG', '선택된 모델이 없습니다.');
    else addImportedModels(models, { openMethod: '파일열기' });
  };

  return (
    <>
      <NewModelDialog isOpen={isNaming} onClose={() => setIsNaming(false)} onCreate={handleAddModel} />
      <ModelSelectDialog
        key={`select ${selecting.round}`}
        {...selecting.content}
        isOpen={selecting.isOpen}
        onClose={selecting.close}
        onConfirm={confirmSelection}
      />
      <SaveBeforeCloseDialog
        key={`close ${closing.round}`}
        isOpen={closing.isOpen}
        models={closing.content}
        onSave={({ key }) => saveModel(key)}
        onCloseModel={({ key }) => closeModels([key])}
        onCancel={closing.close}
        onDone={(skipped) => {
          closing.close();
          // The skipped models are the ones to keep open.
          closeAllBut(skipped.map((model) => model.key));
        }}
      />
    </>
  );
}

/** A dialog that starts afresh each time it opens, and keeps its content while it fades away. */
function useRound<Content>(nothing: Content) {
  const [state, setState] = useState({ content: nothing, round: 0, isOpen: false });
  return {
    ...state,
    // The round serves as the React key, so raising it, from 0 to 1 the first time, mounts a new
    // dialog without old input. Closing leaves it as it is, or the dialog would be replaced before
    // it has faded.
    open: (content: Content) => setState(({ round }) => ({ content, round: round + 1, isOpen: true })),
    close: () => setState((current) => ({ ...current, isOpen: false })),
  };
}
