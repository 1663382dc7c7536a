/*
 * Checks what happens to a child's attributes when several lines share one of them, or when a line
 * takes over an attribute that was there already. Small models are built from entity and relation
 * tables, one command is run on them, and the result is compared as short rows together with the
 * optional lines, the model's faults and the warning. In a row, "#" marks an identifier, "*" a
 * mandatory attribute, and a bare name one that may be empty. The drawing and merging helpers pass
 * on the whole change, so a table case can check its warning as well as its model.
 */
import { expect, test } from 'vitest';
import { copyNodes, repeatClip } from '@/model/records/copyNodes';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, lineOf, type Relation, rowsOf } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { changeColumns } from './changeColumns';
import { connectEntities } from './createRelationship';
import { areWhollyMerged } from './exclusiveKeys';
import type { ConflictQuestion, KeyChange } from './keyChange';
import { mergeAttributes, mergeKeys } from './mergeAttributes';
import { setNullable } from './relationshipOptions';
import { getEdgeDeleteInfo, removeRelationship } from './removeRelationship';
import { renameKey } from './renameKey';
import { resolveAttributeConflicts } from './resolveAttributeConflicts';

/**
 * Serves as an entity's attributes in the models and, in the last test, 예약 also as the expected
 * rows. Both lists begin with 테넌트, so a child of the two entities gets one shared column for it.
 */
const 회원 = ['#테넌트', '#회원'];
const 예약 = ['#테넌트', '#예약'];

/**
 * Looks an attribute up by its id, which in built models is the entity and the attribute joined by
 * a dot, such as "후기.회원". The "!" only quiets the type check: an unknown id gives undefined, and
 * the test about figures relies on that to find added attributes.
 */
const itemOf = (model: ModelRecord, name: string) =>
  model.attrs.flatMap(({ items }) => items).find(({ id }) => id === name)!;

/** Draws a non-identifying line to `child`, whose attributes take the place of the keys that bear their names. */
function drawOver(model: ModelRecord, parent: string, child: string): KeyChange {
  const ends = { source: parent, target: child, sourceHandle: 'source_left4', targetHandle: 'target_right5' };
  const { model: asked, questions } = connectEntities(model, ends, 'NR');
  // Expects the first question to be about clashing names. If the child has no attribute named
  // like a key of the parent, there is no such question to answer, so a case needs at least one
  // common name.
  return resolveAttributeConflicts(asked, questions[0] as ConflictQuestion, 'replace');
}

const merge = (model: ModelRecord, source: string, target: string): KeyChange => {
  // The entity is read from the source's id alone, so both ids must belong to the same entity. The
  // source disappears and the target stays: merging "후기.회원" into "후기.작성자" leaves 작성자.
  const entityId = source.split('.')[0];
  const [sourceItem, targetItem] = [source, target].map((id) => itemOf(model, id));
  return mergeAttributes(model, { entityId, sourceItem, targetItem });
};

/**
 * 후기 ends up with three keys from two lines: 테넌트, which both carry, and 회원 and 예약, which one line
 * each carries.
 */
const REVIEW: [Record<string, string[]>, Relation[]] = [
  { 회원, 예약, 후기: ['#후기'] },
  [
    ['회원', '후기', 'NR'],
    ['예약', '후기', 'NR'],
  ],
];
/**
 * The fourth part of a relation maps a parent's identifier to the name of its key in the child.
 * Here a row's own tenant is 테넌트 and that of its parent row is 테넌트_dup1, two separate columns.
 */
const TREE: [Record<string, string[]>, Relation[]] = [
  { 테넌트: ['#테넌트'], 분류: ['#분류'] },
  [
    ['테넌트', '분류'],
    ['분류', '분류', 'NR', { 테넌트: '테넌트_dup1', 분류: '상위분류' }],
  ],
];

test.each<{
  when: string;
  model: [Record<string, string[]>, Relation[]?];
  edit: (model: ModelRecord) => KeyChange;
  /** Left out, the child of the first line. */
  child?: string;
  rows: string[];
  /** The parents of the lines into the child that are optional afterwards. */
  optional?: string[];
  warning?: string;
}>([
  {
    when: 'a line becomes optional, the key that a mandatory one shares with it stays mandatory',
    model: REVIEW,
    // The line carries 테넌트 and 예약, but the mandatory line from 회원 needs 테넌트 too. That leaves 예약 as
    // its own key, and only this one is opened.
    edit: (model) => setNullable(model, lineOf(model, '예약', '후기').id, true),
    rows: ['#후기', '*테넌트', '*회원', '예약'],
    optional: ['예약'],
  },
  {
    when: 'a line has no key of its own, those that share it become optional with it',
    model: [{ ...REVIEW[0], 테넌트: ['#테넌트'] }, [['테넌트', '후기', 'NR'], REVIEW[1][0]]],
    // The only key here is 테넌트, which the line from 회원 needs as well, so nothing is left as its
    // own and the shared key is opened after all. The line from 회원 then turns optional, although
    // its other key stays mandatory.
    edit: (model) => setNullable(model, lineOf(model, '테넌트', '후기').id, true),
    rows: ['#후기', '테넌트', '*회원'],
    optional: ['회원', '테넌트'],
  },
  {
    when: 'all keys of a line identify its child, it stays mandatory',
    model: [{ 테넌트: ['#테넌트'], 후기: ['#테넌트'] }, [['테넌트', '후기', 'NR']]],
    // An identifier can't be empty, so no key is left to open and the model comes back as it was.
    // The reason is handed over apart from `warning`, which is why the case expects none.
    edit: (model) => setNullable(model, lineOf(model, '테넌트', '후기').id, true),
    rows: ['#테넌트'],
  },
  {
    when: 'optional columns become keys, they stay optional',
    model: [{ 회원, 주문: ['#주문', '테넌트', '회원'] }],
    edit: (model) => drawOver(model, '회원', '주문'),
    rows: ['#주문', '테넌트', '회원'],
    optional: ['회원'],
  },
  {
    when: 'an identifier becomes one of several keys, it goes on identifying the child',
    model: [{ 회원, 대기: ['#테넌트', '#대기'] }],
    edit: (model) => drawOver(model, '회원', '대기'),
    rows: ['#테넌트', '#대기', '*회원'],
  },
  {
    when: 'identifiers are all that a dashed line brings, they go on identifying the child',
    model: [{ 회원, 테넌트: ['#테넌트'], 대기: ['#회원', '#대기'] }, [['테넌트', '대기']]],
    edit: (model) => drawOver(model, '회원', '대기'),
    rows: ['#테넌트', '#회원', '#대기'],
  },
  {
    when: 'two keys of one line are to become one, the line keeps both',
    model: REVIEW,
    edit: (model) => merge(model, '후기.회원', '후기.테넌트'),
    rows: ['#후기', '*테넌트', '*회원', '*예약'],
    warning: '한 관계선의 참조 속성(FK)끼리는 통합할 수 없습니다.',
  },
  {
    when: 'a key is merged with an optional column, that stays optional',
    model: [{ 회원, 후기: ['#후기', '작성자'] }, [['회원', '후기', 'NR']]],
    // The optional side wins: 회원 goes into 작성자, which may be empty, and that alone makes the line
    // optional while its 테넌트 stays mandatory.
    edit: (model) => merge(model, '후기.회원', '후기.작성자'),
    rows: ['#후기', '작성자', '*테넌트'],
    optional: ['회원'],
  },
  {
    when: 'an arc wants its keys merged under the name of one that its lines share, nothing is merged',
    model: REVIEW,
    edit: (model) => mergeKeys(model, model.edges, '테넌트'),
    rows: ['#후기', '*테넌트', '*회원', '*예약'],
    warning: "'테넌트' 속성이 이미 있습니다.",
  },
  {
    when: 'an arc wants the two keys of one of its lines merged, each keeps its name',
    model: [
      { 테넌트: ['#테넌트'], 회원, 후기: ['#후기'] },
      [
        ['테넌트', '후기', 'NR'],
        ['회원', '후기', 'NR'],
        ['회원', '후기', 'NR'],
      ],
    ],
    // Only the first two lines form the arc. The second brings both 테넌트 and 회원, so one column for
    // the arc would have to hold two keys of the same line.
    edit: (model) => mergeKeys(model, model.edges.slice(0, 2), '회원'),
    rows: ['#후기', '*테넌트', '*회원'],
    warning: '한 관계선의 참조 속성(FK)끼리는 통합할 수 없습니다.',
  },
  {
    when: 'one of two columns of the same name gets another in the physical view, each line brings its own',
    model: [
      { 통화: ['#code:CODE'], 국가: ['#code:code'], 지점: ['#branch:branch'], 계좌: ['#no:no'] },
      [
        ['통화', '계좌'],
        ['지점', '계좌'],
      ],
    ],
    edit: (model) => {
      const key = { ...itemOf(model, '통화.code'), physicalName: 'currency_code' };
      const ends = {
        source: '국가',
        target: '지점',
        sourceHandle: 'source_left4',
        targetHandle: 'target_right5',
      };
      // The key of 국가 reaches 계좌 by way of 지점, over two solid lines. It must not fall together
      // with the key of 통화, whose column was renamed just before.
      return connectEntities(changeColumns(model, '통화', [key]).model, ends, 'IR');
    },
    rows: ['#code', '#branch', '#currency_code', '#no'],
  },
  {
    when: "a tree's tenant becomes its own key, the one that leads to the parent stays",
    model: TREE,
    edit: (model) => merge(model, '분류.테넌트_dup1', '분류.테넌트'),
    rows: ['#테넌트', '#분류', '*상위분류'],
  },
  {
    when: 'an identifier gets another name for a non-identifying line alone, it becomes an ordinary key there',
    model: [
      { 테넌트: ['#테넌트'], 회원, 예약 },
      [
        ['테넌트', '예약'],
        ['회원', '예약', 'NR'],
      ],
    ],
    edit: (model) => renameKey(model, lineOf(model, '회원', '예약').id, '예약.테넌트', '회원테넌트'),
    rows: ['#테넌트', '#예약', '*회원', '*회원테넌트'],
  },
  {
    when: "a dashed line's key is renamed that identifies its child, the line gets a column of its own",
    model: [{ 직원: ['#부서', '#직원'], 부서: ['#부서', '부서장부서'] }, [['직원', '부서', 'NR']]],
    // A dashed line doesn't identify its child, so the identifier 부서 stays behind. 부서장부서 bears the
    // new name already and becomes the key instead of a new column; as it may be empty, the line
    // turns optional.
    edit: (model) => renameKey(model, model.edges[0].id, '부서.부서', '부서장부서'),
    rows: ['#부서', '부서장부서', '*직원'],
    optional: ['직원'],
  },
  {
    when: 'a line was given a wrong column for its key and gets the right one, the first is again what it was',
    model: [{ 사원: ['#사번'], 부서: ['#부서코드', '상위부서코드', '부서장사번'] }, [['사원', '부서']]],
    edit: (model) => {
      const { model: wrong } = merge(model, '부서.사번', '부서.상위부서코드');
      // 상위부서코드 was there before the line took it, so it is kept and gets back its earlier optional
      // mark, while 부서장사번 becomes the identifier in its place.
      return renameKey(wrong, wrong.edges[0].id, '부서.상위부서코드', '부서장사번');
    },
    rows: ['#부서코드', '상위부서코드', '#부서장사번'],
  },
  {
    when: "a tree's tenant gets another name in the settings of its line, it stays one column",
    model: [TREE[0], [TREE[1][0], ['분류', '분류', 'NR', { 분류: '상위분류' }]]],
    // The tree's own line leads from 분류 to itself and carries the tenant under one name. Both ends
    // of its name map must therefore change together, or the key would lose its identifier.
    edit: (model) => renameKey(model, model.edges[0].id, '분류.테넌트', '고객사'),
    rows: ['#고객사', '#분류', '*상위분류'],
  },
  {
    when: 'a shared key gets another name for a solid line alone, what it has passed on stays, without a question',
    model: [
      { 회사: ['#회사'], 직원: ['#회사', '#직원'], 부서: ['#부서'], 예산: [] },
      [
        ['회사', '부서'],
        ['직원', '부서', 'NR'],
        ['부서', '예산'],
        ['부서', '부서', 'NR', { 회사: '상위회사', 부서: '상위부서' }],
      ],
    ],
    // 회사 stays for the line from 직원 but identifies 부서 no more; 소속회사 does. As one identifier
    // replaces the other, 예산 keeps its column 회사, which is now mapped to 소속회사.
    edit: (model) => renameKey(model, model.edges[0].id, '부서.회사', '소속회사'),
    child: '예산',
    rows: ['#회사', '#부서'],
  },
  {
    when: 'a shared key gets another name for an optional line alone, it is optional there',
    model: REVIEW,
    edit: (model) => {
      const { id } = lineOf(model, '예약', '후기');
      // The order matters: the line is optional before its key is split off, so the new 예약테넌트 may
      // be empty, while 테넌트 stays mandatory for the line from 회원.
      return renameKey(setNullable(model, id, true).model, id, '후기.테넌트', '예약테넌트');
    },
    rows: ['#후기', '*테넌트', '*회원', '예약', '예약테넌트'],
    optional: ['예약'],
  },
  {
    when: 'two names for the company of a tree become one, it is still its own key',
    model: [
      { 회사: ['#회사'], 지사: ['#소속회사'], 부서: ['#부서'] },
      [
        ['회사', '부서'],
        ['지사', '부서'],
        ['부서', '부서', 'NR', { 부서: '상위부서' }],
      ],
    ],
    edit: (model) => merge(model, '부서.소속회사', '부서.회사'),
    rows: ['#회사', '#부서', '*상위부서'],
  },
  {
    when: 'two identifiers of a tree become one, its other children keep the key of the one that stays',
    model: [
      { 분류: ['#구분', '#분류코드'], 상품: [] },
      [
        ['분류', '분류', 'NR', { 구분: '상위구분', 분류코드: '상위분류코드' }],
        ['분류', '상품', 'NR'],
      ],
    ],
    edit: (model) => merge(model, '분류.구분', '분류.분류코드'),
    child: '상품',
    rows: ['*분류코드'],
  },
])('when $when', ({ model: [entities, relations], edit, child, rows, optional = [], warning }) => {
  const built = buildModel(entities, relations);
  const { model, warning: reason } = edit(built);
  // Optional lines are collected from the whole model, whichever child they lead to. Both lists
  // are sorted before they are compared, so the order of the lines doesn't matter.
  const open = model.edges.filter(({ data }) => data?.nullCheck).map(({ source }) => source);
  // Without `child`, the first line is read after the edit, since some cases start with no line
  // and draw their first one in the edit.
  expect([rowsOf(model, child ?? model.edges[0].target), open.toSorted(), faultsOf(model), reason]).toEqual([
    rows,
    optional.toSorted(),
    [],
    warning,
  ]);
});

test('lines exclude each other when all their keys become one, which can be renamed later', () => {
  const built = buildModel({ 개인: 회원, 법인: 예약, 계약: ['#계약'] }, [
    ['개인', '계약', 'NR'],
    ['법인', '계약', 'NR'],
  ]);
  const ids = built.edges.map(({ id }) => id);
  const items = (model: ModelRecord) => model.attrs[2].items;
  // Merging 회원 with 테넌트 would leave 법인 a key 예약 of its own. Merging 회원 with 예약 leaves none apart,
  // because 테넌트 is one column for both lines already.
  expect(areWhollyMerged(ids, items(built), ['계약.회원', '계약.테넌트'])).toBe(false);
  expect(areWhollyMerged(ids, items(built), ['계약.회원', '계약.예약'])).toBe(true);
  const merged = merge(built, '계약.회원', '계약.예약').model;
  // The fourth argument is the attribute that the lines share since the first merge, which now
  // only gets a new name. Merging straight under 고객 must give the same rows.
  const renamed = mergeKeys(merged, merged.edges, '고객', itemOf(merged, '계약.예약'));
  for (const { model } of [renamed, mergeKeys(built, built.edges, '고객')])
    expect([rowsOf(model, '계약'), faultsOf(model)]).toEqual([['#계약', '*테넌트', '*고객'], []]);
});

test.each<[string, (model: ModelRecord) => Pick<ModelRecord, 'attrs'>]>([
  ['a new key', (model) => drawOver(model, '회원', '메모').model],
  ['a key split off', (model) => renameKey(model, model.edges[0].id, '후기.테넌트', '회원테넌트').model],
  ['a copied entity', (model) => repeatClip(copyNodes(model, new Set(['후기'])), { x: 0, y: 0 })],
])('%s has no figures: those of its original are about another column', (_what, edit) => {
  const model = buildModel({ ...REVIEW[0], 메모: ['테넌트'] }, REVIEW[1]);
  const old = model.attrs.flatMap(({ items }) => items);
  // The figures are written into the built attributes themselves, before the edit runs, so a copy
  // made by spreading an old attribute would bring them along and be noticed.
  for (const item of old) item.qualityResult = { columnType: 'string', totalCount: 1000, emptyRatio: 0 };
  const added = edit(model).attrs.flatMap(({ items }) => items.filter(({ id }) => !itemOf(model, id)));
  // The count guards against an empty success: an edit that adds nothing would have no figures to
  // find either.
  expect([added.length > 0, added.filter(({ qualityResult }) => qualityResult)]).toEqual([true, []]);
});

test.each([
  { view: 'the physical view', isPhysical: true, name: 'owner_id', names: ['owner_id', 'owner_id'] },
  { view: 'the physical view', isPhysical: true, name: '소유자', names: ['소유자', '소유자'] },
  { view: 'the logical view', isPhysical: false, name: 'owner_id', names: ['owner_id', 'member_id'] },
])('a key called $name in $view: its logical name and its column', ({ isPhysical, name, names }) => {
  const model = buildModel({ member: ['#member_id:member_id'], car: [], note: [] }, [
    ['member', 'car'],
    // One column for two lines: this one gets its own.
    ['member', 'note', 'NR'],
    ['car', 'note', 'NR'],
  ]);
  // Both renames start from the same model. In car the key is renamed in place; in note the line
  // from car still holds member_id, so the line from member gets a new key at the end, where
  // `at(-1)` finds it.
  const keys = [lineOf(model, 'member', 'car').id, lineOf(model, 'member', 'note').id].map((id, i) => {
    const entity = ['car', 'note'][i];
    const { model: renamed } = renameKey(model, id, `${entity}.member_id`, name, isPhysical);
    expect(faultsOf(renamed)).toEqual([]);
    const key = renamed.attrs.find(({ entityId }) => entityId === entity)?.items.at(-1);
    return [key?.text, key?.physicalName];
  });
  // In the physical view the logical name follows, because it only repeated the column's name. In
  // the logical view the column keeps member_id.
  expect(keys).toEqual([names, names]);
});

test('a dashed line that goes leaves its child the own company in its key, and all entities below', () => {
  const { model } = drawOver(buildModel({ 회원, 예약, 후기: [] }, [['예약', '후기']]), '회원', '예약');
  const line = lineOf(model, '회원', '예약');
  const { model: left } = removeRelationship(model, line.id);
  // The line carries 테넌트 and 회원, but 예약 had 테넌트 before, so only 회원 is listed as lost. 테넌트 must go
  // on identifying 예약 and reach 후기 below it.
  expect(getEdgeDeleteInfo(model, line).affectedAttributes.map(({ text }) => text)).toEqual(['회원']);
  expect([rowsOf(model, '예약'), rowsOf(left, '예약'), rowsOf(left, '후기'), faultsOf(left)]).toEqual([
    ['#테넌트', '#예약', '*회원'],
    예약,
    예약,
    [],
  ]);
});
