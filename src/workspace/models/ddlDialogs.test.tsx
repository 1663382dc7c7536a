/*
 * Drives the import and export windows for SQL scripts against the real store, with one model of a
 * single table on show at the start. The import tests fill or load a script, confirm, and read the
 * outcome from the active model. The export tests look at what the window warns about and at what
 * reaches a fake desktop bridge. Messages to the user are gathered anew for each test.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { undo } from '@/core/history/recording';
import type { DesktopBridge, SaveAnswer } from '@/core/host/bridge';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { isUnsaved } from '@/model/records/model';
import { isEntity } from '@/model/records/nodes';
import { buildModel } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { giveFile } from '../../../test/giveFile';
import { hearMessages } from '../../../test/hearMessages';
import { renderInStore } from '../../../test/renderInStore';
import DDLExportDialog from './DDLExportDialog';
import DDLImportDialog from './DDLImportDialog';

let messages: string[];
const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();
/**
 * Reads the model on show, so a check through it also tells which model that is.
 */
const tables = () =>
  activeModel()
    .nodes.filter(isEntity)
    .map((node) => node.data.entityName);

beforeEach(() => {
  messages = hearMessages();
  store.dispatch(commonActions.resetState());
  const model = buildModel({ 고객: ['#번호'] }, [], { key: 'shop', projectNm: '판매' });
  // The script's `CUSTOMER` can match this table only by its physical name, and only if case is
  // ignored.
  Object.assign(model.nodes[0].data, { physicalName: 'customer' });
  store.dispatch(commonActions.setModelInfo(model));
});

afterEach(() => {
  globalThis.desktopBridge = undefined;
});

/**
 * `orders` refers once to a table the model already has and twice to one that comes with the
 * script, so its links must reach both kinds.
 */
const SCRIPT = `
  CREATE TABLE CUSTOMER (id INT PRIMARY KEY);
  CREATE TABLE item (id INT PRIMARY KEY);
  CREATE TABLE orders (
    id INT PRIMARY KEY, customer_id INT REFERENCES customer, item_id INT REFERENCES item, spare INT REFERENCES item);`;

test('new tables join the model on show, known ones are left out, and one step takes it back', async () => {
  await renderInStore(<DDLImportDialog isOpen onClose={() => {}} />);
  await page.getByLabelText('SQL DDL').fill(SCRIPT);
  // While the script is parsed the button bears no count and cannot be pressed; the count in its
  // name later shows that the result is there.
  await expect.element(page.getByText('파싱 중...')).toBeVisible();
  await expect.element(page.getByRole('button', { name: '가져오기', exact: true })).toBeDisabled();
  // Deselects one of the three references. The column `spare` is still imported, but as a plain
  // one.
  await page.getByLabelText('orders → item (spare)').click();
  await press('가져오기 (3개 테이블)');

  expect(messages).toEqual(['2개 엔터티가 현재 모델에 추가되었습니다. (중복 1개 스킵)']);
  expect(tables()).toEqual(['고객', 'item', 'orders']);
  const { edges, attrs, nodes } = activeModel();
  expect(faultsOf(activeModel())).toEqual([]);
  // Three references less the deselected one: `customer_id` to the table that was there before,
  // `item_id` to the new `item`.
  expect(edges).toHaveLength(2);
  // In the order of the script: `id`, `customer_id`, `item_id`, `spare`.
  expect(attrs[2].items.map((item) => !!item.isFK)).toEqual([false, true, true, false]);
  // New tables are placed below what the diagram holds, not over it.
  expect(nodes[1].position.y).toBeGreaterThan(nodes[0].position.y + 200);
  undo();
  await expect.poll(tables).toEqual(['고객']);
});

test('files take the place of what was pasted, and what is corrected in one stays without the other', async () => {
  await renderInStore(<DDLImportDialog isOpen onClose={() => {}} />);
  const editor = page.getByLabelText('SQL DDL');
  await editor.fill('CREATE TABLE pasted (id INT);');
  await page.getByLabelText('.sql 파일 업로드').click();
  for (const name of ['one', 'two']) {
    // Both files have Windows line ends and finish with a procedure that has no terminator. Run
    // together without a separator, the second file's table would be read as part of the first
    // one's procedure.
    giveFile(`CREATE TABLE ${name} (\r\n  id INT);\r\nCREATE PROC ${name}_all AS SELECT 1`, `${name}.sql`);
    await press('파일 추가...');
    await expect.element(page.getByText(`${name}.sql`)).toBeVisible();
  }
  await expect.element(editor).not.toHaveTextContent('pasted');
  // The procedure of the first file ends there.
  await expect.element(page.getByRole('button', { name: '가져오기 (2개 테이블)' })).toBeEnabled();
  // The first file's text as the editor holds it, with plain line feeds. It is put back unaltered,
  // with `GO` between it and the second part, so that only the second file counts as corrected.
  const one = 'CREATE TABLE one (\n  id INT);\nCREATE PROC one_all AS SELECT 1';
  await editor.fill(`${one}\n\nGO\n\nCREATE TABLE 둘 (id INT, name TEXT);`);
  await press('one.sql 제거');
  // Removing the first file takes its text and the separator along, while the correction typed
  // into the second stays.
  await expect.element(editor).toHaveTextContent(/^CREATE TABLE 둘 \(id INT, name TEXT\);$/);
});

test('the tables reach the model that the window stands for, also when another one has come on show', async () => {
  await renderInStore(<DDLImportDialog isOpen onClose={() => {}} />);
  await page.getByLabelText('SQL DDL').fill(SCRIPT);
  await expect.element(page.getByRole('button', { name: '가져오기 (3개 테이블)' })).toBeEnabled();
  const other = buildModel({ 배송: ['#번호'] }, [], { key: 'b', modelName: '배송' });
  // Brings the other model on show after the window has opened for `shop`. The import must go by
  // the model it was opened for and not by the active one at the time of the press.
  store.dispatch(commonActions.setModelInfo(other));
  await press('가져오기 (3개 테이블)');
  // `tables` reads the active model, so this also proves that `shop` has come back on show.
  expect(tables()).toEqual(['고객', 'item', 'orders']);
  expect(store.getState().base.common.multiModelData.b.nodes).toHaveLength(1);
});

test('a model made of a pasted script is nowhere else: closing it asks', async () => {
  await renderInStore(<DDLImportDialog isOpen onClose={() => {}} />);
  await page.getByLabelText('SQL DDL').fill(SCRIPT);
  await page.getByLabelText('새 모델 생성').click();
  await press('가져오기 (3개 테이블)');
  // `CUSTOMER` is not skipped here, since a new model holds nothing it could repeat. Polled,
  // because `importDDL` gives way once before it opens the model.
  await expect.poll(tables).toEqual(['CUSTOMER', 'item', 'orders']);
  expect(isUnsaved(activeModel())).toBe(true);
});

test('the window names what the database would refuse', async () => {
  const model = buildModel({ 고객: ['#번호'], 주문: ['#주문번호'] }, [['고객', '주문', 'NR']], {
    key: 'types',
  });
  Object.assign(model.attrs[0].items[0], { dataType: 'NUMERIC', dataLength: 10 });
  // Covers the column that 주문 inherits from 고객 too, so the foreign key is VARCHAR(9) while the key
  // it refers to is NUMERIC(10).
  for (const item of model.attrs[1].items) Object.assign(item, { dataType: 'VARCHAR', dataLength: 9 });
  store.dispatch(commonActions.setModelInfo(model));
  await renderInStore(<DDLExportDialog isOpen onClose={() => {}} />);
  await expect.element(page.getByText('확인할 항목 (1건)')).toBeVisible();
  const refusal = page
    .getByRole('listitem')
    .filter({ hasText: '주문(번호 VARCHAR(9)) → 고객(번호 NUMERIC(10))' });
  await expect.element(refusal).toBeVisible();
});

test.each<[string, SaveAnswer, string[]]>([
  ['saved', { success: true, filePath: '/판매_postgresql.sql' }, ['DDL 파일이 성공적으로 저장되었습니다.']],
  ['cancelled', { success: false, canceled: true }, []],
])('the script of a project that is %s', async (_, answer, expected) => {
  const files: { name: string; text: string }[] = [];
  // Records the file before it answers, so the name and text are checked for the cancelled save as
  // well.
  const exportFile: DesktopBridge['exportFile'] = async ({ defaultPath, content }) => {
    files.push({ name: defaultPath, text: await content.text() });
    return answer;
  };
  globalThis.desktopBridge = { isDesktop: true, exportFile } as DesktopBridge;
  // Shares its project with the model on show, so the script of the project covers two models. The
  // line break in its name would end the `--` comment and leave `; DROP` as a statement.
  const other = buildModel({ 배송: ['#번호'] }, [], {
    key: 'b',
    projectNm: '판매',
    modelName: '배송\n; DROP',
  });
  store.dispatch(commonActions.addMultiModelData(other));

  await renderInStore(<DDLExportDialog isOpen onClose={() => {}} />);
  await press('현재 프로젝트');
  await expect.element(page.getByText('모델: 2개')).toBeVisible();
  await press('다운로드');
  await expect.poll(() => files).toHaveLength(1);
  expect(files[0].name).toBe('판매_postgresql.sql');
  // The break has become a space, which keeps the whole name on the comment line.
  expect(files[0].text).toContain('-- Model: 배송 ; DROP\n');
  expect(messages).toEqual(expected);
});
