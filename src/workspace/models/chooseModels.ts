/*
 * Opens the same selection dialog for two purposes and connects its answer to the export or to the
 * opening of models. For an export the keys are those of the open models; for an import they are
 * positions in the file's list.
 */
import { tellUser } from '@/core/bus/tellUser';
import { activeModel, listModels } from '@/core/state/store';
import { openModels } from '@/editing/models';
import type { ModelRecord } from '@/model/records/model';
import { lazyPart } from '@/ui/lazyPart';
import { openWindow } from '@/workspace/commands/openWindow';
import { exportModels, sourceNameOf } from './exportModels';
import type { ExportFileType } from './modelSelection';

const ModelSelectDialog = lazyPart(() => import('./ModelSelectDialog'));

/** Offers every open model for export, the active one chosen. */
export function chooseForExport(fileType: ExportFileType): void {
  const active = activeModel();
  openWindow(
    ModelSelectDialog,
    {
      mode: 'export',
      fileType,
      models: listModels(),
      defaultFileName: sourceNameOf(active) || active.modelName,
      defaultSelectedKeys: [active.key],
      // The rest of the choice, a format and a file name if given, is passed on unchanged.
      onConfirm: ({ selectedModels, ...choice }) =>
        void exportModels({ ...choice, keys: selectedModels, fileType }),
    },
    { startsAfresh: true },
  );
}

/** Offers the models of a file for opening. */
export function chooseForImport(fromFile: ModelRecord[]): void {
  openWindow(
    ModelSelectDialog,
    {
      mode: 'import',
      fileType: 'json',
      models: fromFile.map((model, index) => ({ ...model, key: String(index) })),
      // The dialog got copies whose keys are list positions. A returned "2" therefore leads back
      // to fromFile[2], the record with its own key.
      onConfirm: ({ selectedModels }) => {
        const models = selectedModels.map((position) => fromFile[Number(position)]);
        if (models.length === 0) tellUser('선택된 모델이 없습니다.', 'warning');
        else openModels(models, { openMethod: '파일열기', isCounted: true });
      },
    },
    { startsAfresh: true },
  );
}
