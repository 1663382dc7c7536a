/*
 * Checks what the user is told, and which file names are proposed, when a save succeeds, is
 * cancelled or fails. One scripted bridge gives the same answer to the CSV and the Excel export
 * and notes the names, which are alike in all three cases.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { DesktopBridge, SaveAnswer } from '@/core/host/bridge';
import { hearMessages } from '../../../test/hearMessages';
import { datedName, saveCsv, saveWorkbook } from './saveResult';

afterEach(() => {
  // The bridge is global and would otherwise stay for the next case.
  globalThis.desktopBridge = undefined;
  vi.restoreAllMocks();
});

test.each<[SaveAnswer, string[]]>([
  [{ success: true, filePath: '' }, ['CSV 파일이 다운로드되었습니다.', 'Excel 파일이 다운로드되었습니다.']],
  [{ success: false, canceled: true }, []],
  [
    { success: false, error: 'disk full' },
    ['CSV 다운로드 중 오류가 발생했습니다.', 'Excel 다운로드 중 오류가 발생했습니다.'],
  ],
])('the user is told what came of saving: %j', async (answer, messages) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const said = hearMessages();
  const names: string[] = [];
  const take = async ({ defaultPath }: { defaultPath: string }) => {
    // `datedName` takes the day from the clock, so it is masked.
    names.push(defaultPath.replace(/\d{4}-\d\d-\d\d/, 'DATE'));
    return answer.success ? { ...answer, filePath: defaultPath } : answer;
  };
  globalThis.desktopBridge = {
    isDesktop: true,
    exportFile: take,
    exportExcel: take,
  } as unknown as DesktopBridge;
  await saveCsv(datedName('단어후보', '판매/구매'), '가', [['나']]);
  await saveWorkbook(datedName('단어사전', ''), [{ name: '가', rows: [] }]);
  expect(said).toEqual(messages);
  // The slash in 판매/구매 arrives as an underscore, and the empty part as `model`.
  expect(names).toEqual(['단어후보_판매_구매_DATE.csv', '단어사전_model_DATE.xlsx']);
});
