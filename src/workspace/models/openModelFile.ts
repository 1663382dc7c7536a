import { tellUser } from '@/core/bus/tellUser';
import { pickFile } from '@/core/host/pickFile';
import { giveWay } from '@/core/support/breathe';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { openModels } from '@/editing/models';
import { baseNameOf, parseModelFile } from '@/exchange/json/parseModelFile';
import { readText } from '@/exchange/json/readText';
import type { ModelRecord } from '@/model/records/model';
import { chooseForImport } from './chooseModels';

/** Opens the model of a file the user picks; of a file made for several, those he chooses. */
export async function openModelFile(): Promise<void> {
  const file = await pickFile('.json');
  if (file) await loadModelFile(file, chooseForImport);
}

/** A file made for several models goes to `onSeveral`. */
export async function loadModelFile(file: File, onSeveral: (models: ModelRecord[]) => void): Promise<void> {
  let text: string;
  try {
    text = await readText(file);
  } catch (error) {
    logError(`Error occurred with file ${file.name}:`, error);
    tellUser('파일 처리 중 오류: 파일 읽기 실패', 'warning');
    return;
  }
  try {
    // With a large model each of these steps takes a moment.
    await giveWay();
    const { isMultiModel, models } = parseModelFile(text);
    await giveWay();
    if (isMultiModel) onSeveral(models);
    else openModels([models[0]], { openMethod: '파일열기', sourceFileName: baseNameOf(file.name) });
  } catch (error) {
    logError('[ModelImport]', error);
    tellUser(messageFor(error, '모델 데이터 설정 중 오류가 발생했습니다.'), 'warning');
  }
}
