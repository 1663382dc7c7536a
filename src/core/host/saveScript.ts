import { tellUser } from '@/core/bus/tellUser';
import { logError } from '@/core/support/logging';
import { saveFile } from './saveFile';

/** Saves an SQL script, and tells the user how it went. */
export async function saveScript(script: string, name: string): Promise<void> {
  try {
    const { saved } = await saveFile(new Blob([script], { type: 'application/sql' }), name, '.sql');
    if (saved) tellUser('DDL 파일이 성공적으로 저장되었습니다.');
  } catch (error) {
    logError('[SaveScript]', error);
    tellUser('DDL 파일 저장 중 오류가 발생했습니다.', 'warning');
  }
}
