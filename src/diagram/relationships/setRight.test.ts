/*
 * Checks on an imported schema that edits of lines and key columns can be taken back without a
 * trace. A DDL script becomes one model, which all tests share as their starting point; an edit
 * and its reverse each give a KeyChange, which pressEnter turns into the next model. The result is
 * exported again and compared with the export of the untouched import, and faultsOf must find
 * nothing. Another test reads the messages that follow when a line stops being identifying.
 */
import { expect, test } from 'vitest';
import { analyzeDDL } from '@/exchange/ddl/analyzeDDL';
import { buildModelFromDDL } from '@/exchange/ddl/buildModelFromDDL';
import { generateDDL } from '@/exchange/ddl/generateDDL';
import { type AttrItem, type AttrSymbol, createEmptyAttr, marksOf } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { attributesOf, findLine } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { isEntity } from '@/model/records/nodes';
import { changeAttributes } from '@/model/relationships/changeAttributes';
import { confirmRelationship, unconfirmRelationship } from '@/model/relationships/confirmRelationship';
import { connectEntities } from '@/model/relationships/createRelationship';
import { followIdentifierChange } from '@/model/relationships/followIdentifierChange';
import type { FollowUp, KeyChange } from '@/model/relationships/keyChange';
import { reconnectRelationship } from '@/model/relationships/reconnectRelationship';
import { setIdentifying } from '@/model/relationships/relationshipOptions';
import { removeRelationship } from '@/model/relationships/removeRelationship';
import { faultsOf } from '../../../test/checkModel';
import { pressEnter } from '../../../test/pressEnter';

/**
 * company_cd reaches emp by two foreign keys, from company and from dept, and the two foreign keys
 * from approval to emp share it as well, so one column can belong to several lines. Keys grow down
 * the chain emp, career, career_file. board has no foreign key at either end and serves as a place
 * to move lines to.
 */
const SCRIPT = `
  CREATE TABLE company (company_cd CHAR(4) PRIMARY KEY, use_yn CHAR(1));
  CREATE TABLE dept (company_cd CHAR(4) REFERENCES company, dept_cd CHAR(6), use_yn CHAR(1),
    PRIMARY KEY (company_cd, dept_cd));
  CREATE TABLE emp (company_cd CHAR(4) REFERENCES company, emp_no CHAR(8), dept_cd CHAR(6),
    PRIMARY KEY (company_cd, emp_no), FOREIGN KEY (company_cd, dept_cd) REFERENCES dept);
  CREATE TABLE career (company_cd CHAR(4), emp_no CHAR(8), seq INT, PRIMARY KEY (company_cd, emp_no, seq),
    FOREIGN KEY (company_cd, emp_no) REFERENCES emp);
  CREATE TABLE career_file (company_cd CHAR(4), emp_no CHAR(8), seq INT, id INT,
    PRIMARY KEY (company_cd, emp_no, seq, id), FOREIGN KEY (company_cd, emp_no, seq) REFERENCES career);
  CREATE TABLE approval (id INT PRIMARY KEY, company_cd CHAR(4), draft_emp_no CHAR(8), sign_emp_no CHAR(8),
    FOREIGN KEY (company_cd, draft_emp_no) REFERENCES emp, FOREIGN KEY (company_cd, sign_emp_no) REFERENCES emp);
  CREATE TABLE board (no INT PRIMARY KEY);`;

const imported = buildModelFromDDL(analyzeDDL(SCRIPT, 'auto').parsed, {
  modelName: '가져온 모델',
  commentMapping: 'both',
});

const idOf = (table: string) =>
  imported.nodes.filter(isEntity).find(({ data }) => data.physicalName === table)?.id ?? '';

/** The lines of the script, in any order. */
const scriptOf = (model: ModelRecord): string[] =>
  generateDDL(model, {
    dbType: 'postgresql',
    includeComments: false,
    includeFK: true,
    dropIfExists: false,
    schemaName: '',
  })
    .ddl.split('\n')
    .map((line) => line.replace(/,$/, '').replace(/ADD CONSTRAINT \S+/, 'ADD'))
    .sort();

const HANDLES = { sourceHandle: 'source_left4', targetHandle: 'target_right5' };

const draw = (model: ModelRecord, { source, target }: DiagramEdge, isIdentifying = true): KeyChange =>
  connectEntities(model, { source, target, ...HANDLES }, isIdentifying ? 'IR' : 'NR');

/** Pulls the parent's end of a line to another table. */
const moveEnd = (model: ModelRecord, { id, target }: DiagramEdge, source: string): KeyChange =>
  reconnectRelationship(model, id, { source, target, ...HANDLES });

/** The line that the script hasn't brought. */
const newLine = (model: ModelRecord): DiagramEdge =>
  model.edges.find(({ id }) => !findLine(imported.edges, id)) ?? model.edges[0];

/**
 * Both edits of a pair receive the line as it was imported, so the way back can read the original
 * kind and ends from it, even where that line is gone from the model.
 */
type Edit = (model: ModelRecord, line: DiagramEdge) => KeyChange;

test.each<[what: string, edit: Edit, back: Edit]>([
  [
    'made solid or dashed, and back',
    (model, { id, data }) => setIdentifying(model, id, !data?.isIdenRel),
    (model, { id, data }) => setIdentifying(model, id, !!data?.isIdenRel),
  ],
  [
    'deleted and drawn again',
    (model, { id }) => removeRelationship(model, id),
    (model, line) => draw(model, line, !!line.data?.isIdenRel),
  ],
  [
    'drawn again as a solid one, and made what it was,',
    (model, line) => draw(removeRelationship(model, line.id).model, line),
    (model, { data }) => setIdentifying(model, newLine(model).id, !!data?.isIdenRel),
  ],
  [
    'drawn as one of the other kind by mistake, and again',
    (model, line) => draw(removeRelationship(model, line.id).model, line, !line.data?.isIdenRel),
    (model, line) => draw(removeRelationship(model, newLine(model).id).model, line, !!line.data?.isIdenRel),
  ],
  [
    'made solid or dashed, and back, deleted and drawn again',
    (model, { id, data }) => setIdentifying(model, id, !data?.isIdenRel),
    (model, line) => {
      // The first edit is settled into a full model before the line goes; of the removal only the
      // model is used, and its questions stay unasked.
      const asBefore = pressEnter(setIdentifying(model, line.id, !!line.data?.isIdenRel));
      return draw(removeRelationship(asBefore, line.id).model, line, !!line.data?.isIdenRel);
    },
  ],
  [
    'no longer confirmed, and confirmed',
    (model, { id }) => unconfirmRelationship(model, id),
    (model, { id }) => confirmRelationship(model, id),
  ],
  [
    'pulled to another table, and back',
    (model, line) => moveEnd(model, line, idOf('board')),
    (model, { source }) => moveEnd(model, newLine(model), source),
  ],
  [
    'pulled to another child, and back',
    (model, { id, source, target }) => {
      // approval is the other child unless the line already ends there: the line from dept to emp
      // moves to approval, one from emp to approval moves to board.
      const other = idOf(target === idOf('approval') ? 'board' : 'approval');
      return reconnectRelationship(model, id, { source, target: other, ...HANDLES });
    },
    (model, { source, target }) =>
      reconnectRelationship(model, newLine(model).id, { source, target, ...HANDLES }),
  ],
])('a line of an imported database %s leaves the script as it was', (_what, edit, back) => {
  // Every round starts from the import, so one line's edit can't affect the next.
  for (const line of imported.edges) {
    const edited = pressEnter(edit(imported, line));
    // An edit that did nothing would pass the comparison below without testing anything.
    expect(edited).not.toBe(imported);
    const next = pressEnter(back(edited, line));
    expect([scriptOf(next), faultsOf(next)], line.data?.label).toEqual([scriptOf(imported), []]);
  }
});

// Once dashed, the line from emp no longer puts emp_no into career's key, so career_file loses it.
// With the line from company to dept, company_cd leaves dept's key, yet emp still needs it for its
// own line to company.
test.each([
  ['a column that leads nowhere any more', 'emp', "'emp_no'", ': career_file.'],
  ['a column that other lines still need', 'dept', "'company_cd'", ': emp.'],
])('an imported line that is made dashed tells which foreign keys lose %s', (_, table, column, tables) => {
  const line = imported.edges.find(({ source, target }) =>
    table === 'emp' ? source === idOf('emp') : source === idOf('company') && target === idOf('dept'),
  );
  const { model, questions } = setIdentifying(imported, line?.id ?? '', false);
  const messages = questions.flatMap(
    (question) => followIdentifierChange(model, question as FollowUp).messages,
  );
  expect(messages).toContainEqual(expect.stringContaining(`${column} 속성이 더 이상`));
  // Only the last message has to name the table that loses the column.
  expect(messages.at(-1)).toContain(tables);
});

const change = (model: ModelRecord, table: string, edit: (items: AttrItem[]) => AttrItem[]): ModelRecord =>
  pressEnter(changeAttributes(model, idOf(table), edit(attributesOf(model, idOf(table)))));

/**
 * Makes every line dashed, one after another, each step on the model that the last one left.
 */
const loosen = (model: ModelRecord): ModelRecord =>
  model.edges.reduce((next, { id }) => pressEnter(setIdentifying(next, id, false)), model);

test.each(['company', 'dept', 'emp', 'career'])(
  'a column of %s made a key or no key, or added as one, leaves the script as it was once it is taken back',
  (table) => {
    const mark = (model: ModelRecord, wanted: string, symbol: AttrSymbol = '*') =>
      change(model, table, (items) =>
        items.map((item) => (item.id === wanted ? { ...item, ...marksOf(symbol, item) } : item)),
      );
    // The fixed id lets the added column be found again and filtered out below.
    const added = { ...createEmptyAttr('new'), text: 'branch_cd', ...marksOf('#') };
    const longer = change(imported, table, (items) => [...items, added]);
    // Makes sure that the new key column shows in the script, or taking it back would prove
    // nothing.
    expect(scriptOf(longer)).not.toEqual(scriptOf(imported));
    // One model for each column, plus one for the added column. A column marked # goes to * and
    // back; any other goes to # and then gets its own symbol again.
    for (const next of [
      ...attributesOf(imported, idOf(table)).map(({ id, symbol }) =>
        mark(mark(imported, id, symbol === '#' ? '*' : '#'), id, symbol),
      ),
      change(longer, table, (items) => items.filter(({ id }) => id !== 'new')),
    ]) {
      expect([scriptOf(next), faultsOf(next)]).toEqual([scriptOf(imported), []]);
      // Loosening the lines is a second probe: what a line still remembered of the undone change
      // could resurface once the keys it carries are withdrawn.
      expect(scriptOf(loosen(next)), 'its lines know nothing of it').toEqual(scriptOf(loosen(imported)));
    }
  },
);
