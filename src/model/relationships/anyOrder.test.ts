/*
 * Checks that the keys which lines bring into an entity follow from the finished model, whatever
 * the order of the edits. The first two tables send a small model along the routes in WAYS and
 * expect the same keys from each of them. The third replays single sequences of drawing, marking
 * and deleting, and compares the rows with a fixed list. Each edit takes a model and returns the
 * next one, so a line's id is looked up in the model that the edit will work on. Besides the rows,
 * these tables expect an empty list from faultsOf.
 */
import { expect, test } from 'vitest';
import { marksOf } from '@/model/records/attributes';
import type { Connection, RelType } from '@/model/records/edges';
import { attributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, lineOf, rowsOf } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { pressEnter } from '../../../test/pressEnter';
import { carriesLine } from './carriedKeys';
import { changeAttributes } from './changeAttributes';
import { confirmRelationship } from './confirmRelationship';
import { connectEntities } from './createRelationship';
import { identifiersToBring } from './findKeyColumns';
import { mergeAttributes } from './mergeAttributes';
import { ModelDraft } from './modelDraft';
import { reconnectRelationship } from './reconnectRelationship';
import { setIdentifying } from './relationshipOptions';
import { removeRelationship } from './removeRelationship';

/**
 * A line from an entity to itself joins two sides of one box, top and right; between two entities
 * it leaves on the right and enters on the left.
 */
const ends = (source: string, target: string): Connection => ({
  source,
  target,
  sourceHandle: source === target ? 'source_top5' : 'source_right5',
  targetHandle: source === target ? 'target_right3' : 'target_left5',
});

const draw = (model: ModelRecord, source: string, target: string, kind: RelType, isConfirmed = true) =>
  pressEnter(connectEntities(model, { ...ends(source, target), isConfirmed }, kind));

type Line = [parent: string, child: string, kind: RelType];

/**
 * The order of the lines is the order of drawing: each is drawn into the model that the one before
 * has left.
 */
const drawAll = (model: ModelRecord, ...lines: Line[]): ModelRecord =>
  lines.reduce((next, line) => draw(next, ...line), model);

/**
 * Goes by the name of an attribute, so a carried key is marked just like one of the entity's own.
 * A name that the entity lacks is passed over without an error, which makes a misspelt name in a
 * case hard to notice.
 */
const markKeys = (model: ModelRecord, entity: string, symbol: '#' | '*', names: string[]) =>
  pressEnter(
    changeAttributes(
      model,
      entity,
      attributesOf(model, entity).map((item) =>
        names.includes(item.text) ? { ...item, ...marksOf(symbol, item) } : item,
      ),
    ),
  );

/**
 * A way has to end with a line from 부서 to the child, because keysOf looks that line up to tell
 * which attributes are its keys.
 */
type Way = (model: ModelRecord, child: string, kind: RelType) => ModelRecord;

/** The company's line into the department, and then the one from there into the child. */
const WAYS: Record<string, Way> = {
  drawn: (model, child, kind) => draw(draw(model, '회사', '부서', 'IR'), '부서', child, kind),
  confirmed: (model, child, kind) => {
    // Drawn unconfirmed at first, so the keys are judged after confirmRelationship has run on the
    // suggested line.
    const suggested = draw(draw(model, '회사', '부서', 'IR'), '부서', child, kind, false);
    return pressEnter(confirmRelationship(suggested, lineOf(suggested, '부서', child).id));
  },
  'moved from another parent': (model, child, kind) => {
    // The line starts at 지점, whose 지점코드 must be gone from the child once the line hangs on 부서: no
    // expected list contains it.
    const other = draw(draw(model, '회사', '부서', 'IR'), '지점', child, kind);
    return pressEnter(reconnectRelationship(other, lineOf(other, '지점', child).id, ends('부서', child)));
  },
  'of the other kind at first': (model, child, kind) => {
    // For 'NR' the line is drawn as 'IR' and then switched with false, for 'IR' the other way
    // round. Marks left over from the first kind would show up as a wrong '#'.
    const other = draw(draw(model, '회사', '부서', 'IR'), '부서', child, kind === 'IR' ? 'NR' : 'IR');
    return pressEnter(setIdentifying(other, lineOf(other, '부서', child).id, kind === 'IR'));
  },
  'there before the key': (model, child, kind) => {
    // The names are noted before the marks are taken off, as nothing in the unmarked model tells
    // them any more. For 부서 that is just 부서코드; both lines are then drawn while it is no
    // identifier.
    const key = attributesOf(model, '부서').flatMap((item) => (item.isIdentifier ? [item.text] : []));
    const unmarked = markKeys(model, '부서', '*', key);
    return markKeys(WAYS.drawn(unmarked, child, kind), '부서', '#', key);
  },
  'there before the line above': (model, child, kind) =>
    draw(draw(model, '부서', child, kind), '회사', '부서', 'IR'),
};

/** What an entity has, each key with a mark: the numbers behind names and the order of rows depend on the way. */
const keysOf = (model: ModelRecord, child: string): string[] =>
  attributesOf(model, child)
    .map((item) => {
      // A key of the line from 부서 ends in '<', and a number such as _dup1 is cut off. An own
      // SEQ_NO and a carried SEQ_NO_dup1 thus read '#SEQ_NO' and '#SEQ_NO<', still told apart by
      // the mark.
      const isKey = carriesLine(item, lineOf(model, '부서', child).id);
      return `${item.symbol === '#' ? '#' : ''}${item.text.replace(/_dup\d+$/, '')}${isKey ? '<' : ''}`;
    })
    .sort();

const 부서 = ['#부서코드', '상위부서코드'];

// With 'NR' a key gets no '#', unless the child's column had one already, as 회사코드 in the second
// row. With 'IR' each key gets one. A column found under another spelling keeps its own: dept_id
// arrives in deptId. The last row shows the opposite case, where an equal name is no match and the
// child ends up with two numbers.
test.each<[what: string, kind: RelType, parent: string[], child: string[], keys: string[]]>([
  ['has nothing of the key', 'NR', 부서, ['#사번'], ['#사번', '부서코드<', '회사코드<']],
  ['has its company', 'NR', 부서, ['#회사코드', '#사번'], ['#사번', '#회사코드<', '부서코드<']],
  ['has all of it', 'NR', 부서, ['#사번', '회사코드', '부서코드'], ['#사번', '부서코드<', '회사코드<']],
  ['has it as columns', 'IR', 부서, ['#연도', '회사코드', '부서코드'], ['#부서코드<', '#연도', '#회사코드<']],
  ['spells it otherwise', 'IR', ['#dept_id'], ['#year', 'deptId'], ['#deptId<', '#year', '#회사코드<']],
  ['has a number of its own', 'IR', ['#SEQ_NO'], ['#SEQ_NO'], ['#SEQ_NO', '#SEQ_NO<', '#회사코드<']],
])('a child that %s has the same keys, whatever the order', (_what, kind, parent, child, keys) => {
  // All ways start from this one model, so an edit that changed it in place would spoil the ways
  // after it.
  const model = buildModel({ 회사: ['#회사코드'], 부서: parent, 지점: ['#지점코드'], 하위: child });
  const reached = Object.entries(WAYS).map(([way, reach]) => {
    const next = reach(model, '하위', kind);
    return [way, keysOf(next, '하위'), faultsOf(next)];
  });
  expect(reached).toEqual(Object.keys(WAYS).map((way) => [way, keys, []]));
});

/**
 * Leaves out 'of the other kind at first', which would begin with an 'IR' line from 부서 to itself.
 */
const TREE_WAYS = [
  'drawn',
  'confirmed',
  'moved from another parent',
  'there before the key',
  'there before the line above',
];

test.each(TREE_WAYS)('the upper row of a tree is one of the same company; its line: %s', (way) => {
  const model = buildModel({ 회사: ['#회사코드'], 부서, 지점: ['#지점코드'] });
  // With 부서 as the child, the second line runs from 부서 to itself. Its 부서코드 goes into 상위부서코드, while
  // its 회사코드 shares the column that the company's line has brought, so there is no second company.
  const next = WAYS[way](model, '부서', 'NR');
  expect([keysOf(next, '부서'), faultsOf(next)]).toEqual([['#부서코드', '#회사코드<', '상위부서코드<'], []]);
});

/**
 * The tables a case starts from unless it names its own. An entity named there replaces the whole
 * list of rows here; nothing is merged row by row.
 */
const COMPANY = {
  회사: ['#회사코드'],
  부서: ['#회사코드', '#부서코드'],
  사원: ['#회사코드', '부서코드', '#사번'],
};

test.each<
  [what: string, entity: string, rows: string[], entities: object, (model: ModelRecord) => ModelRecord]
>([
  [
    'a superior is of the same company, though his number was marked last',
    '사원',
    ['#회사코드', '부서코드', '#사번', '*사번_dup1'],
    {},
    (model) => {
      // The superior's number can't arrive before the last step, when 사번 identifies again. It then
      // needs a name of its own, 사번_dup1, whereas 회사코드 stays a single column.
      const unmarked = draw(markKeys(model, '사원', '*', ['사번']), '회사', '사원', 'IR');
      return markKeys(draw(unmarked, '사원', '사원', 'NR'), '사원', '#', ['사번']);
    },
  ],
  [
    'a head is of the same company, though all numbers were marked last',
    '부서',
    ['#회사코드', '#부서코드', '*사번'],
    {},
    (model) => {
      // Both entities lose all their identifiers before the two lines between them form a circle.
      // Only 부서코드 and 사번 are marked again by hand, so the '#' of 회사코드 has to come from the
      // company's solid lines.
      const unmarked = markKeys(markKeys(model, '부서', '*', ['회사코드', '부서코드']), '사원', '*', [
        '회사코드',
        '사번',
      ]);
      const drawn = drawAll(
        unmarked,
        ['부서', '사원', 'NR'],
        ['사원', '부서', 'NR'],
        ['회사', '부서', 'IR'],
        ['회사', '사원', 'IR'],
      );
      return markKeys(markKeys(drawn, '부서', '#', ['부서코드']), '사원', '#', ['사번']);
    },
  ],
  [
    'an employee has one company, though the code of his department was marked after all lines',
    '사원',
    ['#회사코드', '#사번', '*부서코드'],
    { 부서: ['부서코드'], 사원: ['#사번'] },
    (model) => {
      const drawn = drawAll(
        model,
        ['회사', '부서', 'IR'],
        ['회사', '사원', 'IR'],
        ['사원', '부서', 'NR'],
        ['부서', '사원', 'NR'],
      );
      return markKeys(drawn, '부서', '#', ['부서코드']);
    },
  ],
  [
    'an upper department is of the same company, though that has become a part of the key later',
    '부서',
    ['#부서코드', '상위부서코드', '#회사코드'],
    { 부서: ['#부서코드', '상위부서코드'] },
    (model) => {
      // While the company's line is dashed, 회사코드 is no part of the key that the line from 부서 to
      // itself carries. It joins the key only when that line turns solid.
      const drawn = draw(draw(model, '회사', '부서', 'NR'), '부서', '부서', 'NR');
      return pressEnter(setIdentifying(drawn, lineOf(drawn, '회사', '부서').id, true));
    },
  ],
  [
    'a line drawn solid by mistake and deleted leaves no key of another in that of a table below',
    '사원',
    ['#부서코드', '#사번', '*회사코드'],
    { 부서: ['#부서코드'], 사원: ['#사번'] },
    (model) => {
      // 회사코드 reaches 사원 by way of 부서 first, as part of its key. After the deletion the dashed line
      // from 회사 still needs the column, so it stays but loses its '#'.
      const drawn = draw(draw(model, '부서', '사원', 'IR'), '회사', '부서', 'IR');
      const next = draw(drawn, '회사', '사원', 'NR');
      return pressEnter(removeRelationship(next, lineOf(next, '회사', '부서').id));
    },
  ],
  [
    'an upper post is one of the same company, though its own number was marked last',
    '게시글',
    ['#회사코드', '#번호', '상위번호'],
    { 게시글: ['*번호', '상위번호'] },
    (model) => {
      const drawn = draw(draw(model, '회사', '게시글', 'IR'), '게시글', '게시글', 'NR');
      return markKeys(drawn, '게시글', '#', ['번호']);
    },
  ],
  [
    'an upper row keeps its own number, though that was no identifier for a moment',
    '부서',
    ['#부서코드', '#시작일자', '*부서코드_dup1', '*시작일자_dup1'],
    { 부서: ['#부서코드', '#시작일자'] },
    (model) =>
      markKeys(markKeys(draw(model, '부서', '부서', 'NR'), '부서', '*', ['부서코드']), '부서', '#', [
        '부서코드',
      ]),
  ],
  [
    'an upper row is another one, though its table has got a new identifier in place of the old one',
    '부서',
    ['#회사코드', '*부서코드', '#부서번호', '*부서번호_dup1'],
    { 부서: ['#회사코드', '#부서코드', '*부서번호'] },
    (model) => {
      // The new identifier is marked before the old one loses its mark. 부서코드 stays as a plain
      // column, and the upper row is now found by 부서번호_dup1.
      const drawn = draw(draw(model, '회사', '부서', 'IR'), '부서', '부서', 'NR');
      return markKeys(markKeys(drawn, '부서', '#', ['부서번호']), '부서', '*', ['부서코드']);
    },
  ],
  [
    'a head is of the same company, though his number was marked after all lines',
    '부서',
    ['#회사코드', '#부서코드', '*사번'],
    { 부서: ['#부서코드'], 사원: ['*사번'] },
    (model) => {
      const drawn = drawAll(
        model,
        ['회사', '부서', 'IR'],
        ['회사', '사원', 'IR'],
        ['부서', '사원', 'NR'],
        ['사원', '부서', 'NR'],
      );
      return markKeys(drawn, '사원', '#', ['사번']);
    },
  ],
  [
    'a dashed line brings no identifiers, though the company was marked in its child first',
    '사원',
    ['#회사코드', '#사번', '부서코드'],
    { 부서: ['#회사코드', '부서코드'], 사원: ['회사코드', '사번', '부서코드'] },
    (model) =>
      markKeys(markKeys(draw(model, '부서', '사원', 'NR'), '사원', '#', ['회사코드', '사번']), '부서', '#', [
        '부서코드',
      ]),
  ],
  [
    'a line whose keys all identify again is solid again, though its parent has only named its number after another',
    '반품',
    ['#주문번호', '#주문순번', '#품목코드'],
    { 주문: ['#주문번호'], 주문상세: ['#주문순번', '품목코드'], 반품: [] },
    (model) => {
      // 품목코드 is marked last as a probe: it arrives in 반품 with a '#' only if the line there counts
      // as solid again.
      const drawn = drawAll(model, ['주문', '주문상세', 'IR'], ['주문상세', '반품', 'IR']);
      const again = markKeys(markKeys(drawn, '반품', '*', ['주문번호']), '반품', '#', ['주문번호']);
      return markKeys(again, '주문상세', '#', ['품목코드']);
    },
  ],
  [
    'a line whose keys all identify again is solid again, though several lines have brought them to its parent',
    '성적',
    ['#과목코드', '#학기', '#학번'],
    { 학생: ['#학번'], 과목: ['#과목코드'], 수강: ['학기'], 성적: [] },
    (model) => {
      const drawn = drawAll(model, ['학생', '수강', 'IR'], ['과목', '수강', 'IR'], ['수강', '성적', 'IR']);
      const again = markKeys(markKeys(drawn, '성적', '*', ['학번']), '성적', '#', ['학번']);
      return markKeys(again, '수강', '#', ['학기']);
    },
  ],
  [
    "an order keeps its own number, though its customer's was no identifier for a moment",
    '주문',
    ['#번호_dup1', '#번호', '#주문일자'],
    { 고객: ['#번호'], 주문: ['#번호', '주문일자'] },
    (model) => {
      // The customer's number is carried as 번호_dup1 beside the order's own 번호. When it comes back,
      // it must not settle in the own one.
      const drawn = markKeys(draw(model, '고객', '주문', 'IR'), '주문', '#', ['주문일자']);
      return markKeys(markKeys(drawn, '고객', '*', ['번호']), '고객', '#', ['번호']);
    },
  ],
  [
    'what several lines have made an identifier is none once they are gone',
    '사원',
    ['#사번', '회사코드'],
    { 부서: ['#부서코드'], 사원: ['#사번', '회사코드'] },
    (model) => {
      const lines: [string, string][] = [
        ['회사', '사원'],
        ['부서', '사원'],
        ['회사', '부서'],
      ];
      const drawn = lines.reduce((next, line) => draw(next, ...line, 'IR'), model);
      // The ids come from the full list in `drawn`, while each removal works on what the one
      // before has left.
      return drawn.edges.reduce((next, line) => pressEnter(removeRelationship(next, line.id)), drawn);
    },
  ],
])('%s', (_what, entity, rows, entities, edit) => {
  const next = edit(buildModel({ ...COMPANY, ...entities }));
  // Both sides are sorted, since the order of rows is not what these cases are about.
  expect([rowsOf(next, entity).toSorted(), faultsOf(next)]).toEqual([rows.toSorted(), []]);
  const draft = new ModelDraft(next);
  // No line may have an identifier left to bring, or the next edit could still change the keys.
  expect(next.edges.flatMap((line) => identifiersToBring(draft, line))).toEqual([]);
});

test('a superior that was given to his line by hand is its key again once the number is marked anew', () => {
  const drawn = draw(buildModel({ 사원: ['#사번', '상급자사번'] }), '사원', '사원', 'NR');
  // Taken by position: after 사번 come the column written by hand and then the key that the line has
  // added.
  const [, targetItem, sourceItem] = attributesOf(drawn, '사원');
  const { model } = mergeAttributes(drawn, { entityId: '사원', sourceItem, targetItem });
  const again = markKeys(markKeys(model, '사원', '*', ['사번']), '사원', '#', ['사번']);
  expect([rowsOf(again, '사원'), faultsOf(again)]).toEqual([rowsOf(model, '사원'), []]);
});

// 캠퍼스코드 is new and goes to the top, while 학과코드 is found in the child and gets its '#' where it
// stands. The rows are compared unsorted for that reason.
test('new keys stand above the other attributes, also where an earlier part of the key was a column below them', () => {
  const model = buildModel({ 학과: ['#학과코드', '#캠퍼스코드'], 학생: ['#학번', '성명', '학과코드'] });
  const rows = rowsOf(draw(model, '학과', '학생', 'IR'), '학생');
  expect(rows).toEqual(['#캠퍼스코드', '#학번', '성명', '#학과코드']);
});
