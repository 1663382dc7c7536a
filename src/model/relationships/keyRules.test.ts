/*
 * Checks which column of a child becomes the key of a line, with one small model for each rule. A
 * case gives a start model, built from lists of names or read from SQL, and a chain of steps that
 * each turn one model into the next. The steps look up tables, lines and attributes by name in the
 * model they receive, and hand what their operation returns to `pressEnter`, which gives a plain
 * model again. At the end the last table is written as one line of text and compared with the
 * expected one, while `faultsOf` must find nothing in the model as a whole.
 */
import { expect, test } from 'vitest';
import { analyzeDDL } from '@/exchange/ddl/analyzeDDL';
import { buildModelFromDDL } from '@/exchange/ddl/buildModelFromDDL';
import { type AttrSymbol, marksOf, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge, EdgeData, RelType } from '@/model/records/edges';
import { attributesOf, entityNameOf, findLine } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { pressEnter } from '../../../test/pressEnter';
import { changeAttributes } from './changeAttributes';
import { confirmRelationship, restoreRelationship, unconfirmRelationship } from './confirmRelationship';
import { connectEntities } from './createRelationship';
import type { KeyChange } from './keyChange';
import { mergeAttributes } from './mergeAttributes';
import { reconnectRelationship } from './reconnectRelationship';
import { setIdentifying } from './relationshipOptions';
import { removeRelationshipKeepAttrs } from './removeRelationship';
import { renameKey } from './renameKey';

/**
 * A step holds only names and gets the model when its turn comes, so a case can be written down
 * before the lines and keys that its later steps speak of exist.
 */
type Step = (model: ModelRecord) => ModelRecord;

/**
 * Throws for an unknown name, so that a slip in a case stops at the step that made it and not in a
 * puzzling row at the end. Of several tables with one name, the first is taken.
 */
function tableOf(model: ModelRecord, name: string): string {
  const table = model.nodes.find(({ id }) => entityNameOf(model.nodes, id) === name);
  if (!table) throw new Error(`No table ${name}`);
  return table.id;
}

/**
 * Neither start lies on the side where the line ends: a table can't be joined to itself at one
 * spot, as `source_right5` with `target_right5` would do.
 */
const endsOf = (source: string, target: string) => ({
  source,
  target,
  sourceHandle: source === target ? 'source_top5' : 'source_left4',
  targetHandle: 'target_right5',
});

/**
 * The arguments come in three stages: the kind makes `solid` or `dashed`, the names make a step,
 * and the model follows when the chain runs. `data` is for suggestions: with `isConfirmed: false`
 * and a `matchedAttributeName`, a case draws a line that `confirm` can take up later.
 */
const draw =
  (kind: RelType) =>
  (parent: string, child: string, data?: EdgeData): Step =>
  (model) => {
    // The parent is the source and the child the target. `change` looks for lines in the same
    // direction, so a case names the two in one order throughout.
    const ends = endsOf(tableOf(model, parent), tableOf(model, child));
    // The next step sees only the model that comes out of `pressEnter`, not the questions and
    // messages that the operation has returned.
    return pressEnter(connectEntities(model, { ...ends, data }, kind));
  };
/**
 * A solid line makes the parent's identifiers part of the child's key: drawn from 회사 to 부서, it
 * leaves "#회사코드<회사 #부서코드". A dashed one puts no "#" on its keys, but may find a column that has
 * one already, as `comp` in the case of the compound foreign key.
 */
const solid = draw('IR');
const dashed = draw('NR');

/** Changes the first line from `parent` to `child`. */
const change =
  (edit: (model: ModelRecord, line: DiagramEdge) => KeyChange) =>
  (parent: string, child: string): Step =>
  (model) => {
    const [source, target] = [parent, child].map((name) => tableOf(model, name));
    // Neither the kind nor the confirmation counts here. That lets `confirm` find a line that is
    // still a suggestion, and `makeDashed` one that is solid. For a tree both names are the same.
    const line = model.edges.find((edge) => edge.source === source && edge.target === target);
    if (!line) throw new Error(`No line from ${parent} to ${child}`);
    return pressEnter(edit(model, line));
  };
const makeDashed = change((model, { id }) => setIdentifying(model, id, false));
/**
 * The columns stay in the child but belong to no line any more. The cases use this to see whether
 * a line drawn afterwards finds them again: 번호_dup1, left by a solid line from 고객, goes to the
 * dashed line that follows.
 */
const deleteKeepingKeys = change((model, { id }) => removeRelationshipKeepAttrs(model, id));
/**
 * Used where a second tree is drawn while the first is unconfirmed. Once the first is confirmed
 * again, 사번_dup1 and 사번_dup2 must each lead to one line, so neither tree may take the column of
 * the other.
 */
const unconfirm = change((model, { id }) => unconfirmRelationship(model, id));
const confirm = change((model, { id }) => confirmRelationship(model, id));
const restore = change((model, { id }) => restoreRelationship(model, id));
/**
 * The new child comes first, then the ends that the line has now: `pullTo('고객')('부서', '사원')` takes
 * the line from 부서 off 사원 and puts it on 고객. The source stays, and when the new child is that very
 * table, `endsOf` picks the handles of a tree.
 */
const pullTo = (table: string) =>
  change((model, { id, source }) => reconnectRelationship(model, id, endsOf(source, tableOf(model, table))));
const callKey =
  (table: string, from: string, to: string): Step =>
  (model) => {
    // Looks for the name that the key has in the child, which can differ from that of the
    // identifier above: 수령인 is found after ID_dup1 was merged into it.
    const key = attributesOf(model, tableOf(model, table)).find(({ text }) => text === from);
    if (!key) throw new Error(`No attribute ${from}`);
    // A key may be carried by several lines, and `edgeId` is then a list. The rename goes by way
    // of the last of them, because `renameKey` wants one line and not only the attribute.
    return pressEnter(renameKey(model, toEdgeIdList(key.edgeId).at(-1) ?? '', key.id, to));
  };

/** As the question does that comes when a key gets the name of another attribute. */
const mergeKey =
  (table: string, from: string, to: string): Step =>
  (model) => {
    const entityId = tableOf(model, table);
    // Both rows are taken from the model before the merge, since only one is left afterwards. The
    // order matters: `from` is merged into `to`, and the row that stays is called `to`, which is
    // the name that later steps must use.
    const [sourceItem, targetItem] = [from, to].map((name) => {
      const item = attributesOf(model, entityId).find(({ text }) => text === name);
      if (!item) throw new Error(`No attribute ${name}`);
      return item;
    });
    return pressEnter(mergeAttributes(model, { entityId, sourceItem, targetItem }));
  };

/**
 * Switches an attribute between identifier and plain: "*" followed by "#" makes 회사코드 cease to be
 * an identifier for a moment, and the child's key must come back under the name that the user gave
 * it.
 */
const mark =
  (table: string, name: string, symbol: AttrSymbol): Step =>
  (model) => {
    const entity = tableOf(model, table);
    // `marksOf` supplies the flags that belong to the symbol. Setting the symbol alone would leave
    // `isIdentifier` and `isNotNull` saying something else.
    const marked = attributesOf(model, entity).map((item) =>
      item.text === name ? { ...item, ...marksOf(symbol, item) } : item,
    );
    // The marks go through `changeAttributes` and not straight into the model, because that is
    // where the questions about the keys further down arise.
    return pressEnter(changeAttributes(model, entity, marked));
  };

/**
 * The tables are created in the order in which the case lists them, and the one whose row is
 * checked stands last.
 */
function imported(tables: Record<string, string>, foreignKeys = ''): ModelRecord {
  const script = Object.entries(tables).map(([name, columns]) => `CREATE TABLE ${name} (${columns});`);
  // The foreign keys come after all tables, so that they can refer to each of them, also to the
  // table that they belong to.
  const { parsed } = analyzeDDL([...script, foreignKeys].join('\n'), 'mysql');
  return buildModelFromDDL(parsed, { modelName: '가져온 모델', commentMapping: 'both' });
}

/** The attributes of the last table, each with the parents that it leads to: "#회사코드<회사". */
function write(model: ModelRecord): string {
  // Only the last table is written, so a case must put the table it is about at the end. Whatever
  // goes wrong in the others can show only through `faultsOf`.
  const { entityId, items } = model.attrs[model.attrs.length - 1];
  // An id without a line in the model is left out, so a column whose line was deleted stands there
  // without a parent. "<<" is the table itself: "회사코드<회사<<" is carried by a line from 회사 and by a
  // tree.
  const parentsOf = (edgeId?: string | string[]) =>
    toEdgeIdList(edgeId).flatMap((id) => {
      const line = findLine(model.edges, id);
      return line ? [line.source === entityId ? '<<' : `<${entityNameOf(model.nodes, line.source)}`] : [];
    });
  // Symbols other than "#" are not written, so optional and mandatory columns look alike. An
  // attribute without a logical name becomes an empty text, hence the two blanks in "#번호  코드<갑".
  return items
    .map(({ text, symbol, edgeId }) => (symbol === '#' ? '#' : '') + text + parentsOf(edgeId).join(''))
    .join(' ');
}

/**
 * By itself it makes 부서 the table that is checked; spread in front of 사원, it leaves 사원 as the last
 * one.
 */
const COMPANY = { 회사: ['#회사코드'], 부서: ['#부서코드'] };
/**
 * Parent and child built from this both have an `id int` of their own, so the key of a line
 * between them needs another column: `member_id` where the child has a fitting one, otherwise
 * `id_dup1`.
 */
const MEMBER = 'id int PRIMARY KEY';

/** Each rule of `findKeyColumns` with a model that goes wrong without it. */
test.each<[rule: string, rows: string, start: ModelRecord, ...steps: Step[]]>([
  [
    'a company that several lines bring stays in the key when one of them is dashed',
    '#회사코드<부서<회사 #부서코드<부서 #사번',
    buildModel({ ...COMPANY, 사원: ['#사번'] }),
    solid('회사', '부서'),
    solid('부서', '사원'),
    solid('회사', '사원'),
    makeDashed('회사', '사원'),
  ],
  [
    'columns without a type can be keys, and those of an identifier without one',
    '#id member_id<member',
    imported({ member: 'id, PRIMARY KEY (id)', orders: `${MEMBER}, member_id int` }),
    dashed('member', 'orders'),
  ],
  [
    'a column without a type can be the key of an identifier that has one',
    '#id member_id<member',
    imported({ member: MEMBER, orders: `${MEMBER}, member_id` }),
    dashed('member', 'orders'),
  ],
  [
    'a tree and other lines share the company in the key',
    '#회사코드<회사<<<지점 #부서코드 상위부서코드<< 지점코드<지점',
    buildModel({ 회사: ['#회사코드'], 지점: ['#지점코드'], 부서: ['#부서코드', '상위부서코드'] }),
    solid('회사', '부서'),
    solid('회사', '지점'),
    dashed('부서', '부서'),
    dashed('지점', '부서'),
  ],
  [
    'a dashed line takes up the identifier that a solid one has made and left',
    '#번호_dup1<고객 #번호',
    buildModel({ 고객: ['#번호'], 주문: ['#번호'] }),
    solid('고객', '주문'),
    deleteKeepingKeys('고객', '주문'),
    dashed('고객', '주문'),
  ],
  [
    'what was the key of a line before stays that of another line that has it by now',
    '#사번 사번_dup1<< 사번_dup2<<',
    buildModel({ 사원: ['#사번'] }),
    dashed('사원', '사원'),
    unconfirm('사원', '사원'),
    dashed('사원', '사원'),
    confirm('사원', '사원'),
  ],
  [
    'each of two lines from one parent gets a column of its own, though the first one has found the one that is named after it',
    '#id member_id<member id_dup1<member',
    imported({ member: MEMBER, orders: `${MEMBER}, member_id int` }),
    dashed('member', 'orders'),
    dashed('member', 'orders'),
  ],
  [
    'a column that is only named after the parent stays the key of another one',
    '#id member_id<person id_dup1<member',
    imported({ person: MEMBER, member: MEMBER, orders: MEMBER }),
    dashed('person', 'orders'),
    callKey('orders', 'id_dup1', 'member_id'),
    dashed('member', 'orders'),
  ],
  [
    'a student leads on by student_id, though the id itself comes from the person',
    '#id student_id<student',
    imported(
      { person: MEMBER, student: MEMBER, course: `${MEMBER}, student_id int` },
      'ALTER TABLE student ADD FOREIGN KEY (id) REFERENCES person (id);',
    ),
    dashed('student', 'course'),
  ],
  [
    'the head of a manager is found by the number that managers have from employees',
    '#사번<사원 상위사번<<',
    buildModel({ 사원: ['#사번'], 관리자: ['상위사번'] }),
    solid('사원', '관리자'),
    dashed('관리자', '관리자'),
  ],
  [
    'what is called as a department is no key of its company',
    '#id dept<dept company_cd<dept',
    imported({
      company: 'company_cd char(4) PRIMARY KEY',
      dept: 'dept_cd char(4) PRIMARY KEY',
      emp: `${MEMBER}, dept char(4)`,
    }),
    solid('company', 'dept'),
    dashed('dept', 'emp'),
  ],
  [
    'a line that is drawn again takes up the columns of its compound foreign key',
    '#comp<member #id buyer<member',
    imported(
      {
        member: 'comp int, id int, PRIMARY KEY (comp, id)',
        orders: 'comp int, id int, buyer int, PRIMARY KEY (comp, id)',
      },
      'ALTER TABLE orders ADD FOREIGN KEY (comp, buyer) REFERENCES member (comp, id);',
    ),
    deleteKeepingKeys('member', 'orders'),
    dashed('member', 'orders'),
  ],
  [
    "the column of a foreign key is nobody's key where two identifiers could be meant",
    '#id buyer id_dup1<member kind<member',
    imported(
      { member: 'id int PRIMARY KEY, kind int', orders: `${MEMBER}, buyer int` },
      'ALTER TABLE orders ADD FOREIGN KEY (buyer) REFERENCES member (id);',
    ),
    deleteKeepingKeys('member', 'orders'),
    mark('member', 'kind', '#'),
    dashed('member', 'orders'),
  ],
  [
    'a line that has its keys takes no column that another foreign key has left',
    '#id buyer seller<member kind<member',
    imported(
      { member: 'id int PRIMARY KEY, kind int', orders: `${MEMBER}, buyer int, seller int` },
      `ALTER TABLE orders ADD FOREIGN KEY (buyer) REFERENCES member (id);
       ALTER TABLE orders ADD FOREIGN KEY (seller) REFERENCES member (id);`,
    ),
    deleteKeepingKeys('member', 'orders'),
    mark('member', 'kind', '#'),
  ],
  [
    'a suggestion speaks of the only identifier',
    '#사번 회사코드<회사 상위사원 순번<회사',
    buildModel({ 회사: ['#회사코드', '#순번'], 사원: ['#사번', '회사코드', '상위사원'] }),
    dashed('회사', '사원', { isConfirmed: false, matchedAttributeName: '상위사원' }),
    confirm('회사', '사원'),
  ],
  [
    'what a tree has left is no key of another parent',
    '#코드 코드_dup1 코드_dup2<부서',
    buildModel({ 부서: ['#코드'], 회사: ['#코드'] }),
    dashed('회사', '회사'),
    deleteKeepingKeys('회사', '회사'),
    dashed('부서', '회사'),
  ],
  [
    'of two columns with a name of the identifier, the one with its logical name is the key',
    '#사번 본사 회사코드<회사',
    buildModel({ 회사: ['#회사코드:COMP_CD'], 사원: ['#사번', '본사:COMP_CD', '회사코드:HOME_CD'] }),
    dashed('회사', '사원'),
  ],
  [
    'a company customer has its own key beside that of the member who has recommended him',
    '#주문번호 추천회원번호<회원 회원번호<기업회원',
    buildModel({ 회원: ['#회원번호'], 기업회원: [], 주문: ['#주문번호'] }),
    solid('회원', '기업회원'),
    dashed('회원', '주문'),
    callKey('주문', '회원번호', '추천회원번호'),
    dashed('기업회원', '주문'),
  ],
  [
    'a column is the key of one identifier only',
    '#주문번호 회원번호<회원 번호<회원',
    buildModel({ 회원: ['#번호', '#회원번호'], 주문: ['#주문번호', '회원번호'] }),
    dashed('회원', '주문'),
  ],
  [
    'a key that the user has named finds the column of that name in another child',
    '#고객번호 담당부서<부서',
    buildModel({ 부서: ['#부서코드'], 사원: ['#사번'], 고객: ['#고객번호', '담당부서'] }),
    dashed('부서', '사원'),
    callKey('사원', '부서코드', '담당부서'),
    pullTo('고객')('부서', '사원'),
  ],
  [
    'a superior keeps the company that the user has given him, though its code was no identifier for a moment',
    '#회사코드<회사 #부서코드 부서코드_dup1<< 상위회사코드<<',
    buildModel(COMPANY),
    solid('회사', '부서'),
    dashed('부서', '부서'),
    callKey('부서', '회사코드', '상위회사코드'),
    mark('회사', '회사코드', '*'),
    mark('회사', '회사코드', '#'),
  ],
  [
    'a line that has made a key takes none of the child for what is marked later',
    '#코드<갑 #번호_dup1<갑 #번호 #순번',
    buildModel({ 갑: ['#코드', '번호'], 을: ['#번호', '#순번'] }),
    solid('갑', '을'),
    mark('갑', '번호', '#'),
  ],
  [
    'only a part of the key stands in the child, which says nothing about whose it is',
    '#코드_dup1<갑 #번호<갑 #코드 #순번',
    buildModel({ 갑: ['#코드', '#번호'], 을: ['#코드', '#순번'] }),
    solid('갑', '을'),
  ],
  [
    'a company beside the only number of a table makes that no key of another one',
    '#번호_dup1<갑 #회사코드 #번호',
    buildModel({ 회사: ['#회사코드'], 갑: ['#번호'], 을: ['#회사코드', '#번호'] }),
    solid('갑', '을'),
  ],
  [
    'below a dashed line, a table keeps its number',
    '#번호 #순번 번호_dup1<갑',
    buildModel({ 갑: ['#번호'], 을: ['#번호', '#순번'] }),
    dashed('갑', '을'),
  ],
  [
    'a text is no key of a number, though both are called the same',
    '#no_dup1<a #no #seq',
    imported({ a: 'no int PRIMARY KEY', b: 'no varchar(9), seq int, PRIMARY KEY (no, seq)' }),
    solid('a', 'b'),
  ],
  [
    'a column of the same physical name is another one',
    '#번호 코드_dup1<갑',
    buildModel({ 갑: ['#코드:id'], 을: ['#번호:id'] }),
    dashed('갑', '을'),
  ],
  [
    'a column without a logical name is nothing that a line could know',
    '#번호  코드<갑',
    buildModel({ 갑: ['#코드:id'], 을: ['#번호', ':id'] }),
    dashed('갑', '을'),
  ],
  [
    'an organisation is of one company, though its number is called after departments',
    '#회사코드<회사<< #부서번호 상위조직<<',
    buildModel({ 회사: ['#회사코드'], 부서: ['#부서번호'], 조직: ['#부서번호', '상위조직'] }),
    solid('회사', '조직'),
    dashed('조직', '조직'),
  ],
  [
    'a head is found by his foreign key, though his company is in it',
    '#company_id<company<< #no boss<<',
    imported(
      {
        company: 'company_id int PRIMARY KEY',
        emp: 'company_id int, no int, boss int, PRIMARY KEY (company_id, no)',
      },
      `ALTER TABLE emp ADD FOREIGN KEY (company_id) REFERENCES company (company_id);
       ALTER TABLE emp ADD FOREIGN KEY (company_id, boss) REFERENCES emp (company_id, no);`,
    ),
    deleteKeepingKeys('emp', 'emp'),
    dashed('emp', 'emp'),
  ],
  [
    'a suggestion may speak of a column by its physical name',
    '#상품번호 구분<분류',
    buildModel({ 분류: ['#번호'], 상품: ['#상품번호', '구분:CATE_ID'] }),
    dashed('분류', '상품', { isConfirmed: false, matchedAttributeName: 'CATE_ID' }),
    confirm('분류', '상품'),
  ],
  [
    'the column that a line has for one identifier is no key of another one',
    '#사번 회사코드<부서 회사코드_dup1<부서',
    buildModel({ ...COMPANY, 사원: ['#사번'] }),
    dashed('부서', '사원'),
    callKey('사원', '부서코드', '회사코드'),
    solid('회사', '부서'),
  ],
  [
    'a key that the user has named keeps that name, though its identifier was none for a moment',
    '#주문번호 회원번호 추천회원번호<회원',
    buildModel({ 회원: ['#회원번호'], 주문: ['#주문번호', '회원번호'] }, [
      ['회원', '주문', 'NR', { 회원번호: '추천회원번호' }],
    ]),
    mark('회원', '회원번호', '*'),
    mark('회원', '회원번호', '#'),
  ],
  [
    'no row is the one above itself, whatever its own number is called',
    '#id #up_id id_dup1<< up_id_dup1<<',
    imported({ dept: 'id int, up_id int, PRIMARY KEY (id, up_id)' }),
    dashed('dept', 'dept'),
  ],
  [
    'a tree with the row above in its key needs no ever longer one',
    '#company_id<company<< #no #parent_no<<',
    imported(
      {
        company: 'company_id int PRIMARY KEY',
        part: 'no int, parent_no int, PRIMARY KEY (no, parent_no)',
      },
      'ALTER TABLE part ADD FOREIGN KEY (parent_no) REFERENCES part (no);',
    ),
    solid('company', 'part'),
  ],
  [
    'a line whose child becomes its parent as well leads to another row',
    '#member_id member_id_dup1<<',
    imported({ orders: `${MEMBER}, member_id int`, member: 'member_id int PRIMARY KEY' }),
    dashed('member', 'orders'),
    pullTo('member')('member', 'orders'),
  ],
  [
    'no row refers to itself when a line comes back whose key was merged into the identifier',
    '#부서코드 부서코드_dup1<<',
    buildModel({ 부서: ['#부서코드'] }),
    dashed('부서', '부서'),
    mergeKey('부서', '부서코드_dup1', '부서코드'),
    restore('부서', '부서'),
  ],
  [
    'no row refers to itself beside a company in the key, either',
    '#회사코드<회사<< #부서코드 부서코드_dup1<<',
    buildModel({ 회사: ['#회사코드'], 부서: ['#부서코드'] }),
    solid('회사', '부서'),
    dashed('부서', '부서'),
    mergeKey('부서', '부서코드_dup1', '부서코드'),
    restore('부서', '부서'),
  ],
  [
    'a wrong pick put right costs no table the number of its own',
    '#ID 수령인 ID_dup1<회원',
    buildModel({ 회원: ['#ID'], 주문: ['#ID', '수령인'] }),
    dashed('회원', '주문'),
    mergeKey('주문', 'ID_dup1', '수령인'),
    callKey('주문', '수령인', 'ID'),
  ],
])('%s', (_rule, rows, start, ...steps) => {
  // Each step works on the result of the one before. In the first case, three solid lines bring
  // 회사코드 to 사원 both from 부서 and from 회사; making the last of them dashed leaves "#회사코드<부서<회사", as
  // 부서 still needs it in the key.
  const model = steps.reduce((next, step) => step(next), start);
  // Row and faults are compared in one go, so that a failure shows both: the row may look right
  // while a table further up has a key without a source.
  expect([write(model), faultsOf(model)]).toEqual([rows, []]);
});
