/*
 * Feeds workbooks written by the program's own exporter to the Excel import window. One test holds
 * back the reading of a second file to see what the window offers meanwhile; the other opens
 * models and checks which file name they take on.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { commonActions } from '@/core/state/commonSlice';
import { listModels, store } from '@/core/state/store';
import { buildMultiModelSheets } from '@/exchange/spreadsheet/buildWorkbookSheets';
import { writeWorkbook } from '@/exchange/spreadsheet/writeWorkbook';
import { buildModel } from '../../../test/buildModel';
import { giveFile } from '../../../test/giveFile';
import { renderInStore } from '../../../test/renderInStore';
import ExcelImportDialog from './ExcelImportDialog';

/**
 * The file has to be given before the press, which is what asks for it. Without `modelNames` it
 * holds one model named like the file.
 */
async function choose(fileName: string, modelNames = [fileName]): Promise<void> {
  const models = modelNames.map((modelName) => buildModel({ 고객: ['#번호'] }, [], { modelName }));
  const sheets = buildMultiModelSheets(models, 'standard');
  giveFile((await writeWorkbook(sheets)) as Uint8Array<ArrayBuffer>, `${fileName}.xlsx`);
  await page.getByRole('button', { name: '선택', exact: true }).click();
}

test('a file that takes a while never opens the models of the one before', async () => {
  let arrive = () => {};
  const isThere = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const read = File.prototype.arrayBuffer;
  // A `function` and not an arrow, because the file being read arrives as `this`.
  const reading = vi.spyOn(File.prototype, 'arrayBuffer').mockImplementation(async function (this: File) {
    if (this.name.startsWith('둘째')) await isThere;
    return read.call(this);
  });
  onTestFinished(() => reading.mockRestore());

  await renderInStore(<ExcelImportDialog isOpen onClose={() => {}} />);
  await choose('첫째');
  await expect.element(page.getByLabelText(/^첫째/)).toBeVisible();
  await choose('둘째');
  // Changes the format while the second file is still being read, which must not bring back the
  // models of the first.
  await page.getByLabelText(/^백업 형식/).click();
  await expect.element(page.getByText('파일 검증 중...')).toBeVisible();
  await expect.element(page.getByRole('button', { name: '가져오기 (0개)' })).toBeDisabled();
  arrive();
  await expect.element(page.getByLabelText(/^둘째/)).toBeChecked();
});

// A lone model takes the name of its file, 전사, although it is called 영업. Two from one file take
// none: a save offers that name first, so both would be offered the same file.
test.each([
  [['영업'], ['전사']],
  [
    ['영업', '물류'],
    [undefined, undefined],
  ],
])('of the models %j in one file, none is saved over another', async (modelNames, fileNames) => {
  store.dispatch(commonActions.resetState());
  await renderInStore(<ExcelImportDialog isOpen onClose={() => {}} />);
  await choose('전사', modelNames);
  await page.getByRole('button', { name: `가져오기 (${modelNames.length}개)` }).click();
  expect(listModels().map((model) => model.sourceFileName)).toEqual(fileNames);
});
