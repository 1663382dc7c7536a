import { requireCurrentModel } from '@/core/state/requireCurrentModel';
import type { ModelRecord } from '@/model/records/model';
import { copyActiveModel } from '@/workspace/models/addModel';
import { closeAllBut, modelsToSave } from '@/workspace/models/closeModels';
import { chooseForExport } from '@/workspace/models/exportModels';
import type { ModelSelection } from '@/workspace/models/modelSelection';
import { openModelFile } from '@/workspace/models/openModelFile';

/** The dialogs in which the model commands go on. */
export interface ModelDialogs {
  nameNewModel: () => void;
  selectForExport: (selection: ModelSelection) => void;
  selectForImport: (models: ModelRecord[]) => void;
  askBeforeClose: (models: ModelRecord[]) => void;
}

/** What the commands of the model menu do, by code. A command that is not here is not offered. */
export const modelCommands: Partial<Record<string, (dialogs: ModelDialogs) => void | Promise<void>>> = {
  N: (dialogs) => dialogs.nameNewModel(),
  CP: () => {
    if (requireCurrentModel()) copyActiveModel();
  },
  O: (dialogs) => openModelFile(dialogs.selectForImport),
  S: (dialogs) => {
    if (requireCurrentModel()) dialogs.selectForExport(chooseForExport('json'));
  },
  EE: (dialogs) => {
    if (requireCurrentModel()) dialogs.selectForExport(chooseForExport('excel'));
  },
  CA: (dialogs) => {
    const models = modelsToSave();
    if (models.length > 0) dialogs.askBeforeClose(models);
    else closeAllBut([]);
  },
};
