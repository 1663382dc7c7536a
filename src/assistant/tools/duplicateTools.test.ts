/*
 * Runs the three tools that find, delete and restore duplicate attributes through executeTool, and
 * checks both their answers and the model in the store. A deletion works only from a search made
 * before it in the same model, so most tests go through cleanUp, which does both. The remembered
 * search and backup live outside the store, which is why the setup forgets the user as well as
 * resetting the state.
 */
import { beforeEach, expect, test } from 'vitest';
import { newestStep, undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { forgetUser } from '@/core/storage/forgetUser';
import { deleteAttribute } from '@/editing/attributes';
import { addEntities } from '@/editing/entities';
import { closeModels, createModel } from '@/editing/models';
import { randomId } from '@/model/records/ids';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, type Relation, rowsOf } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { executeTool } from './executeTool';

const run = (name: string, input = {}) => executeTool({ name, input });
/**
 * Builds a model, makes it the active one and returns it as the store holds it. Attribute ids are
 * the entity id plus the position, so "주문4" is the fifth attribute of 주문.
 */
const show = (entities: Record<string, string[]>, relations?: Relation[]): ModelRecord => {
  const model = buildModel(entities, relations, { key: randomId(10) });
  // An id of its own for each attribute, also for namesakes.
  const attrs = model.attrs.map((group) => ({
    ...group,
    items: group.items.map((item, i) => ({ ...item, id: `${group.entityId}${i}` })),
  }));
  store.dispatch(commonActions.setModelInfo({ ...model, attrs }));
  return activeModel();
};

async function cleanUp() {
  await run('find_duplicate_attributes');
  return run('delete_duplicate_attributes', { confirm: true });
}

beforeEach(async () => {
  store.dispatch(commonActions.resetState());
  await forgetUser();
});

test('duplicates are listed by name and by physical name', async () => {
  // Names are compared trimmed and in lower case: "Name" and "NAME " become "name", NM and nm
  // become "nm". The message still shows them as they were written.
  show({ 고객: ['#Name:NM', 'NAME :CUST_NM', '성명:nm'], 주문: ['메모'] });
  const { message, data } = await run('find_duplicate_attributes');
  expect(message).toBe(`⚠️ **중복 속성명 검색 결과**
- 중복이 발견된 엔터티: 1개
- 논리명 중복: 1건, 물리명 중복: 1건

**1. 고객** ()
   📝 논리명 중복:
      - "name" (2개)
         🔑 Name → NM
            NAME  → CUST_NM
   💾 물리명 중복:
      - "nm" (2개)
         🔑 Name → NM
            성명 → nm


---
💡 **위 중복 속성을 삭제하시겠습니까?**
"진행", "삭제해줘", "네" 라고 말씀하시면 중복 속성을 삭제합니다.
(첫 번째 속성은 유지하고 나머지 중복 속성만 삭제됩니다)`);
  expect(data?.csvContent).toContain('시험 모델,고객,,물리명,nm,2,성명,nm,VARCHAR,N\n');
});

// In the second case the logical pass already takes the second 이름, so 성명 is the last one with B
// and stays. In the third the inherited 번호 stays although "번호 " comes first. In the fourth 메모
// goes, but 주문번호 stays beside the inherited key of the same column. In the last, 주문 has a key made
// of #번호.
test.each<[string, Parameters<typeof show>, string, string[]]>([
  ['the first one', [{ 고객: ['이름', '이름 ', '이름'] }], '고객', ['이름']],
  [
    'the only one left of a physical name',
    [{ 고객: ['이름:A', '이름:B', '성명:B'] }],
    '고객',
    ['이름', '성명'],
  ],
  [
    'what a line carries',
    [{ 고객: ['#번호'], 주문: ['메모', '번호 ', '메모'] }, [['고객', '주문', 'NR']]],
    '주문',
    ['메모', '번호 ', '*번호'],
  ],
  [
    "a table's own identifier beside a key of the same column",
    [{ 고객: ['#고객번호:NO'], 주문: ['#주문번호:NO', '메모:NO'] }, [['고객', '주문']]],
    '주문',
    ['#고객번호', '#주문번호'],
  ],
  [
    'an identifier whose keys stand elsewhere',
    [{ 고객: ['번호 ', '#번호'], 주문: [] }, [['고객', '주문']]],
    '고객',
    ['번호 ', '#번호'],
  ],
])('the clean-up leaves %s', async (_what, model, entity, expected) => {
  show(...model);
  const { success, message } = await cleanUp();
  expect(success).toBe(true);
  expect(rowsOf(activeModel(), entity)).toEqual(expected);
  expect(faultsOf(activeModel())).toEqual([]);
  // The answer must mention kept attributes exactly in those cases where an identifier or an
  // inherited key was spared.
  expect(message.includes('남긴 속성')).toBe(expected.some((row) => /^[#*]/.test(row)));
});

test('of two entities of one name each loses its own duplicates, and only what went is counted', async () => {
  const { nodes } = show({ 고객: ['이름', '이름'], 회원: ['등급', '등급', '등급'] });
  const renamed = nodes.map(
    (node) => ({ ...node, data: { ...node.data, entityName: '고객' } }) as typeof node,
  );
  store.dispatch(commonActions.setModelInfo({ ...activeModel(), nodes: renamed }));
  // One of two 이름 and two of three 등급 go, which makes 3. The shared entity name must not mix the
  // two up.
  expect((await cleanUp()).data).toMatchObject({ deletedCount: 3 });
  expect(activeModel()).toMatchObject({ changed: true });
  expect(activeModel().attrs.map((group) => group.items.length)).toEqual([1, 1]);
  // The same remembered search is used again; what it lists is gone by now, so nothing is counted
  // twice.
  expect((await run('delete_duplicate_attributes', { confirm: true })).data).toMatchObject({
    deletedCount: 0,
  });
});

test('the way back leads to the model as it was, by undo, by the button, and after it was closed', async () => {
  const { key } = show({ 고객: ['메모', '메모'] });
  const rows = () => rowsOf(activeModel(), '고객');
  await cleanUp();
  expect(newestStep(activeModel())?.action).toBe('중복 속성 삭제');
  undo();
  expect(rows()).toEqual(['메모', '메모']);
  await cleanUp();
  // This second deletion finds nothing to remove and must not replace the backup, or the restore
  // below would have nothing to give back.
  await run('delete_duplicate_attributes', { confirm: true });
  // The new model becomes active, so the restore has to switch back to the first one before it
  // edits.
  createModel({ modelName: '다른 모델' });
  expect(await run('restore_before_delete', { confirm: true })).toMatchObject({ success: true });
  expect([activeModel().key, rows()]).toEqual([key, ['메모', '메모']]);
  createModel({ modelName: '또 다른 모델' });
  // Now the model is no longer in the store, and the restore has to open it again from the backup.
  closeModels([key]);
  await run('restore_before_delete', { confirm: true });
  expect(rows()).toEqual(['메모', '메모']);
});

test('what was listed in one model is not deleted in its copy', async () => {
  const model = show({ 고객: ['메모', '메모'] });
  await run('find_duplicate_attributes');
  // The copy has the same entity and attribute ids; only the key differs, and that alone must stop
  // the deletion.
  store.dispatch(commonActions.setModelInfo({ ...model, key: 'copy' }));
  expect(await run('delete_duplicate_attributes', { confirm: true })).toMatchObject({ success: false });
  expect(rowsOf(activeModel(), '고객')).toEqual(['메모', '메모']);
});

test('the way back leaves alone what has changed since', async () => {
  show({ 주문: ['#번호', '#번호 ', '메모', '메모', '금액'], 배송: [], 상자: ['크기', '크기'] });
  // Takes three attributes: "번호 " and the second 메모 from 주문, and the second 크기 from 상자.
  await cleanUp();
  addEntities([{ entityName: '상품' }]);
  await run('add_relationship', { sourceEntityName: '주문', targetEntityName: '배송' });
  // 금액 is deleted by hand, not by the clean-up, so it must stay away after the restore.
  deleteAttribute('주문', '주문4');
  const { message } = await run('restore_before_delete', { confirm: true });
  expect(message).toContain('- 복원된 속성: 3개');
  expect(newestStep(activeModel())?.action).toBe('중복 속성 삭제 취소');
  // "번호 " returns to its place behind 번호. It is an identifier, and 주문 has had a line to 배송 since,
  // so the keys there have to follow as well.
  expect(rowsOf(activeModel(), '주문')).toEqual(['#번호', '#번호 ', '메모', '메모']);
  expect(activeModel().nodes).toHaveLength(4);
  expect(faultsOf(activeModel())).toEqual([]);
});

test('the next user finds neither a search nor a model of the one before', async () => {
  show({ 고객: ['메모', '메모'] });
  await cleanUp();
  await forgetUser();
  expect(await run('delete_duplicate_attributes', { confirm: true })).toMatchObject({ success: false });
  expect(await run('restore_before_delete', { confirm: true })).toMatchObject({ success: false });
});
