import { qualityCsvDataId } from '@/analysis/quality/files/qualityCsvData';
import { tellUser } from '@/core/bus/tellUser';
import { pickFile } from '@/core/host/pickFile';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { UserError } from '@/core/support/UserError';
import type { SurveyCsvFile } from './records';

/** Files that the user has chosen again since the page was started. */
const chosenAgain = new Map<string, File>();
forgetBetweenUsers('surveyed files', () => chosenAgain.clear());

/** The file that a survey reads. The page can't keep it beyond a restart: the user then has to choose it again. */
export async function surveyedFile(csvFile: SurveyCsvFile): Promise<File> {
  const { name, file } = csvFile;
  const id = qualityCsvDataId(csvFile);
  const known = file instanceof File ? file : chosenAgain.get(id);
  if (known) return known;
  tellUser(`프로그램을 다시 시작했으므로 '${name}' 파일을 다시 선택해주세요.`);
  const chosen = await pickFile('.csv');
  if (!chosen) throw new UserError(`파일을 선택하지 않아 '${name}' 데이터를 읽지 않았습니다.`);
  if (qualityCsvDataId(chosen) !== id) {
    throw new UserError(
      `조사하던 '${name}' 파일이 아니거나 그 뒤에 바뀐 파일입니다. 1단계에서 기존 파일을 제거한 뒤 선택해주세요.`,
    );
  }
  chosenAgain.set(id, chosen);
  return chosen;
}
