import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { isSameWork } from '@/core/history/isSameWork';
import { type SaveResult, saveExcelFile, saveJsonFile } from '@/core/host/saveFile';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, findModel, listModels, store } from '@/core/state/store';
import { getEditionConfig } from '@/core/support/edition';
import { logError } from '@/core/support/logging';
import { withoutUnanswered } from '@/editing/questions';
import { writeModelFile, writeMultiModelFile } from '@/exchange/json/writeModelFile';
import { type ExcelFormat, MAX_WORKBOOK_BYTES } from '@/exchange/spreadsheet/sheets';
import type { ModelRecord } from '@/model/records/model';
import type { ExportFileType } from './modelSelection';

export interface ExportRequest {
  /** Keys of open models, in the order in which they are written. */
  keys: string[];
  fileType: ExportFileType;
  exportFormat?: ExcelFormat;
  /** A name the user typed; without one the model's. */
  fileName?: string;
}

const FORMAT_NAMES = { json: 'JSON', excel: '엑셀' };

/** Saves the chosen models in one file and tells the user how it went. */
export async function exportModels({ keys, fileType, exportFormat, fileName }: ExportRequest): Promise<void> {
  const isSingle = keys.length === 1 && keys[0] === activeModel().key;
  const models = modelsAsTheyStand(keys);
  if (models.length === 0) {
    tellUser('내보낼 모델이 없습니다.', 'warning');
    return;
  }
  const format = FORMAT_NAMES[fileType];
  try {
    const name =
      fileName || (isSingle && models[0].modelName) || (isSingle ? '데이터모델' : '데이터모델_다중');
    const result =
      fileType === 'json'
        ? await saveJsonFile(isSingle ? writeModelFile(models[0]) : writeMultiModelFile(models), name)
        : await saveWorkbook(models, isSingle, exportFormat, name);
    if (!result.saved) return;
    // A workbook does not hold all of a model, so it counts as a report and not as saving. A model that the
    // server has too still differs from its copy there. Where models are saved on a server, a file is a download, and
    // nobody knows whether the user has cancelled it.
    if (fileType === 'json' && getEditionConfig().isStandalone)
      for (const model of models) if (!model.mdlrmdlId) markSaved(model);
    if (fileType === 'json' && isSingle) noteFileName(models[0], result, fileName);
    tellUser(
      isSingle
        ? `${format} 파일이 성공적으로 저장되었습니다.`
        : `${models.length}개의 모델이 ${format} 파일로 저장되었습니다.`,
    );
  } catch (error) {
    logError('[ModelExport]', error);
    tellUser(`${format} 파일 내보내기 중 오류가 발생했습니다.`, 'warning');
  }
}

/** Saves one open model, active or not, as a file of its own. False when the user cancels or it fails. */
export async function saveAsFile(key: string, beforeNaming?: Promise<void>): Promise<boolean> {
  const [model] = modelsAsTheyStand([key]);
  if (!model) {
    tellUser('저장할 모델을 찾을 수 없습니다.', 'warning');
    return false;
  }
  try {
    const name = sourceNameOf(model) || model.modelName || '데이터모델';
    const result = await saveJsonFile(writeModelFile(model), name);
    if (result.saved) {
      markSaved(model);
      if (beforeNaming) void beforeNaming.then(() => noteFileName(model, result));
      else noteFileName(model, result);
    }
    return result.saved;
  } catch (error) {
    logError('[ModelExport]', error);
    tellUser('JSON 파일 내보내기 중 오류가 발생했습니다.', 'warning');
    return false;
  }
}

/** The name of the file that a model came from or was last saved in. */
export const sourceNameOf = (model: ModelRecord): string =>
  typeof model.sourceFileName === 'string' ? model.sourceFileName : '';

/**
 * The next save offers the name that was typed for this one, here or in the host's dialog. A number behind it that nobody
 * has typed here comes from the browser, which adds one where a name is taken.
 */
function noteFileName(model: ModelRecord, { filePath }: SaveResult, typed = ''): void {
  const nameIn = (file: string) => file.normalize('NFC').replace(/\.json$/i, '');
  const name = nameIn(filePath?.split(/[\\/]/).at(-1) ?? typed);
  if (!name) return;
  const isKnown = [typed, sourceNameOf(model) || model.modelName].map(nameIn).includes(name);
  const sourceFileName = isKnown ? name : name.replace(/ \(\d{1,2}\)$/, '');
  store.dispatch(commonActions.setSourceFileName({ modelKey: model.key, sourceFileName }));
}

/** The records at this moment; whatever is edited or opened later does not reach the file. */
function modelsAsTheyStand(keys: string[]): ModelRecord[] {
  EventBus.emit('FLOW-SAVE');
  const models = listModels();
  return keys.flatMap((key) => models.find((model) => model.key === key) ?? []).map(withoutUnanswered);
}

async function saveWorkbook(
  models: ModelRecord[],
  isSingle: boolean,
  format: ExcelFormat = 'standard',
  name: string,
): Promise<SaveResult> {
  const { buildMultiModelSheets, buildWorkbookSheets } = await import(
    '@/exchange/spreadsheet/buildWorkbookSheets'
  );
  const { writeWorkbook } = await import('@/exchange/spreadsheet/writeWorkbook');
  const sheets = isSingle ? buildWorkbookSheets(models[0], format) : buildMultiModelSheets(models, format);
  const file = await writeWorkbook(sheets);
  const result = await saveExcelFile(file, name);
  if (result.saved && file.length > MAX_WORKBOOK_BYTES) {
    tellUser('10MB가 넘는 엑셀 파일은 다시 가져올 수 없습니다. JSON 파일로도 저장해주세요.', 'warning');
  }
  return result;
}

/** A model that was edited while the save dialog was open still has changes that are in no file. */
function markSaved(written: ModelRecord): void {
  const now = findModel(written.key);
  if (now && isSameWork(now, written)) store.dispatch(commonActions.markModelSaved(written.key));
}
