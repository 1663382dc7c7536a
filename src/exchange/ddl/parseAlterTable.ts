/*
 * Turns one ALTER TABLE statement into changes on a set of tables. The statement is cut into
 * actions, and the word an action starts with picks the function that reads the rest and calls the
 * shared tables object. Each answers with an outcome: a later skip does not undo an earlier use,
 * and an error ends the loop with earlier changes left in place. Reading consumes the words, so
 * the order of the checks matters.
 */
import { addColumn, changeColumn, findColumn, placeColumn } from './changeTables';
import type { DetectedDialect } from './detectDialect';
import { parseColumn, parseDefinition, readColumnType, readComment, readDefault } from './parseColumn';
import { readConstraint } from './parseTable';
import { type ParsedColumn, setPrimaryKey, type TableName, tableNameOf } from './records';
import type { SqlReader } from './SqlReader';
import type { ScriptTables } from './scriptTables';

/** What a statement meant for the tables. */
export type Outcome = 'used' | 'skipped' | { error: string };

interface Alteration {
  to: TableName;
  tables: ScriptTables;
  dialect: DetectedDialect;
  /** The whole action. */
  source: string;
}

type ReadAction = (action: SqlReader, alteration: Alteration) => Outcome;

const ACTIONS: Record<string, ReadAction> = {
  ADD: readAdded,
  MODIFY: readChanged,
  CHANGE: (action, alteration) => readChanged(action, alteration, true),
  RENAME: readRenamed,
  DROP: readDropped,
  ALTER: readAltered,
};

/** Reads from the name of the table on. */
export function parseAlterTable(reader: SqlReader, tables: ScriptTables, dialect: DetectedDialect): Outcome {
  reader.takes('IF EXISTS');
  reader.takes('ONLY');
  const to = tableNameOf(reader.path());
  let outcome: Outcome = 'skipped';
  let verb = '';
  for (const action of reader.elements()) {
    // Taken before the verb is read, so that the text noted by ignore still has it: "DROP
    // CONSTRAINT fk_a", not "CONSTRAINT fk_a".
    const source = action.source();
    // SQL Server says ADD and DROP only once for all that follows.
    const isMore = dialect === 'mssql' ? /^(ADD|DROP)$/.test(verb) : verb === 'ADD' && startsKey(action);
    // In "ADD CONSTRAINT a ..., CONSTRAINT b ..." the second element keeps the verb ADD. Outside
    // SQL Server, any other element without a verb resets it to '' and is skipped.
    if (!isMore) {
      const comment = readComment(action);
      if (comment !== undefined) {
        tables.describe(to, comment);
        outcome = 'used';
      }
      if (action.takes('ATTACH PARTITION')) tables.leaveOut(tableNameOf(action.path()));
      // In "WITH CHECK ADD CONSTRAINT ..." the first two words must go, or no verb would be found.
      if (action.takes('WITH')) action.skip();
      verb = Object.keys(ACTIONS).find((word) => action.takes(word)) ?? '';
    }
    const read = verb ? ACTIONS[verb](action, { to, tables, dialect, source }) : 'skipped';
    if (read !== 'skipped') outcome = read;
    if (typeof read === 'object') break;
  }
  return outcome;
}

const startsKey = (action: SqlReader): boolean =>
  ['CONSTRAINT', 'PRIMARY KEY', 'UNIQUE', 'FOREIGN KEY'].some((words) => action.sees(words));

const seesOne = (action: SqlReader, words: string[]): boolean => words.some((word) => action.sees(word));

function readAdded(action: SqlReader, { to, tables }: Alteration): Outcome {
  const { schema, name: table } = to;
  let outcome: Outcome = 'skipped';
  // "ADD COLUMN (a INT, b INT)"
  if (action.sees('COLUMN') && action.lookAhead(1)?.value === '(') action.skip();
  for (const element of action.group()?.elements() ?? [action]) {
    // Only an element that gives no constraint is read as a column. A reference of null, unlike a
    // missing one, ends the statement with an error.
    const constraint = readConstraint(element);
    const { keys, uniqueKey, reference } = constraint ?? {};
    if (keys) tables.change(to, (found) => setPrimaryKey(found, keys));
    if (reference) tables.addForeignKey({ schema, table, ...reference });
    if (reference === null) return { error: 'ALTER TABLE FK' };
    const added = constraint ? undefined : readColumn(element);
    if (added) tables.change(to, (found) => addColumn(found, added.column, added.after), added.column);
    const newKey = uniqueKey ?? added?.uniqueKey;
    if (newKey) tables.change(to, (found) => found.uniqueKeys.push(newKey));
    if (added?.reference) tables.addForeignKey({ schema, table, ...added.reference });
    if (keys || uniqueKey || reference || added || readAddedDefault(element, { to, tables }))
      outcome = 'used';
  }
  return outcome;
}

function readColumn(element: SqlReader): ReturnType<typeof parseColumn> {
  // DEFAULT stays unread here, because readAddedDefault has to find it as the next word.
  if (element.sees('DEFAULT')) return undefined;
  element.takes('COLUMN');
  element.takes('IF NOT EXISTS');
  return parseColumn(element);
}

/** SQL Server gives columns their defaults afterwards: "DEFAULT 0 FOR amount". */
function readAddedDefault(element: SqlReader, { to, tables }: Pick<Alteration, 'to' | 'tables'>): boolean {
  if (!element.takes('DEFAULT')) return false;
  const defaultValue = readDefault(element);
  const name = element.takes('FOR') ? element.name() : undefined;
  if (!name) return false;
  // If the column is not found, the value lands in a throwaway object and the answer is still
  // true.
  tables.change(to, (table) => Object.assign(findColumn(table, name) ?? {}, { defaultValue }));
  return true;
}

/** Oracle says only what changes of a column, and MySQL all of it, with CHANGE behind its present name. */
function readChanged(action: SqlReader, { to, tables, dialect }: Alteration, hasName = false): Outcome {
  for (const element of action.group()?.elements() ?? [action]) {
    element.takes('COLUMN');
    element.takes('IF EXISTS');
    // In "CHANGE qty amount INT", qty is read here and amount by readColumn. MODIFY has one name,
    // so it is only looked at and left for readColumn.
    const name = hasName ? element.name() : element.next?.value;
    const changed = readColumn(element);
    if (!name || !changed) continue;
    const { column, after } = changed;
    // The rename comes first because the calls below are given the new name.
    if (hasName) tables.renameColumn(to, name, column.name);
    tables.change(to, (table) => {
      changeColumn(table, changed, hasName || dialect === 'mysql');
      placeColumn(table, column.name, after);
    });
  }
  return 'used';
}

function readRenamed(action: SqlReader, { to, tables }: Alteration): Outcome {
  // "RENAME key TO name" means a column.
  const isKey = action.lookAhead(1)?.value.toUpperCase() !== 'TO';
  if (isKey && seesOne(action, ['CONSTRAINT', 'INDEX', 'KEY'])) return 'skipped';
  // "RENAME TO sales", "RENAME AS sales" and a lone "RENAME sales" mean the table. "RENAME a TO b"
  // fits none of these, so path holds the old column name and name the new one.
  const isTable = action.takes('TO') || action.takes('AS') || !action.lookAhead(1);
  action.takes('COLUMN');
  const path = action.path();
  const name = action.takes('TO') ? action.name() : undefined;
  if (isTable) {
    const next = tableNameOf(path);
    // This call needs the old name, so it must come before the overwriting below. For shop.orders,
    // "RENAME TO sales" replaces just the name and gives shop.sales.
    tables.rename(to, next);
    // What else the statement says is still about this table.
    Object.assign(to, next.schema ? next : { name: next.name });
  }
  if (!isTable && name) tables.renameColumn(to, path[0], name);
  return 'used';
}

function readDropped(action: SqlReader, alteration: Alteration): Outcome {
  const { to, tables } = alteration;
  if (action.takes('PRIMARY KEY')) tables.change(to, (table) => setPrimaryKey(table, []));
  const kind = ['CONSTRAINT', 'FOREIGN KEY', 'INDEX', 'KEY'].find((words) => action.takes(words));
  if (kind) {
    action.takes('IF EXISTS');
    const name = action.name() ?? '';
    // In MySQL, the index of a foreign key often has the same name.
    const isIndex = kind === 'INDEX' || kind === 'KEY';
    // CONSTRAINT may name a unique key or a foreign key, so both are tried. "DROP INDEX fk_user"
    // stops after the first try and leaves a foreign key fk_user alone.
    if (kind !== 'FOREIGN KEY' && tables.dropUniqueKey(name, to)) return 'used';
    if (isIndex) return 'skipped';
    return tables.dropForeignKey(name, to) ? 'used' : ignore(alteration);
  }
  if (seesOne(action, ['CHECK', 'PARTITION'])) return 'skipped';
  action.takes('COLUMN');
  action.takes('IF EXISTS');
  // Oracle puts several columns into brackets.
  for (const column of action.group()?.elements() ?? [action]) {
    const name = column.name();
    if (name) tables.dropColumn(to, name);
  }
  return 'used';
}

/** What dumps say of how a database stores columns and counts up numbers: the model has no place for it. */
const SETTINGS =
  /^(?:SET (?:STATISTICS|STORAGE|COMPRESSION|GENERATED|\(|DEFAULT NEXTVAL\b)|(?:ADD|RESET|RESTART)\b)/i;
const COUNTS_UP = /\b(NEXTVAL|IDENTITY)\b/i;

function readAltered(action: SqlReader, alteration: Alteration): Outcome {
  if (seesOne(action, ['CONSTRAINT', 'INDEX', 'CHECK'])) return 'skipped';
  action.takes('COLUMN');
  const name = action.name() ?? '';
  // This has to come before readRule, which would take "SET DEFAULT nextval('s')" for a plain
  // default. "SET DEFAULT 0" does not match and goes on.
  if (SETTINGS.test(action.source())) {
    const { to, tables } = alteration;
    // "ADD GENERATED ALWAYS AS IDENTITY" marks the column as a counter, "RESTART WITH 5" does not.
    if (COUNTS_UP.test(action.source()) && tables.has(to))
      tables.change(to, (table) => Object.assign(findColumn(table, name) ?? {}, { isCounter: true }));
    return 'skipped';
  }
  const change = readNewType(action) ?? readRule(action);
  if (!change) return ignore(alteration);
  alteration.tables.change(alteration.to, (table) => {
    const column = findColumn(table, name);
    // The last source wins, so a primary key column stays not null even after "DROP NOT NULL".
    // Object.assign passes over a false.
    if (column) Object.assign(column, change, column.isPK && { isNotNull: true });
  });
  return 'used';
}

/** "TYPE bigint", and in SQL Server "bigint NOT NULL": there a column may be empty unless that is said again. */
function readNewType(action: SqlReader): Partial<ParsedColumn> | undefined {
  if (action.takes('SET DATA TYPE') || action.takes('TYPE')) return readColumnType(action);
  // These words must stay unread for readRule. "SET DATA TYPE" also starts with SET and is
  // therefore tried first.
  if (seesOne(action, ['SET', 'DROP', 'RENAME'])) return undefined;
  const { typeName, dataType, dataLength, isNotNull } = parseDefinition(action, '').column;
  return dataType ? { typeName, dataType, dataLength, isNotNull } : undefined;
}

/** What dumps say of each column that a table inherits: "SET DEFAULT 0", "SET NOT NULL". */
function readRule(action: SqlReader): Partial<ParsedColumn> | undefined {
  const isSet = action.takes('SET');
  if (!isSet && !action.takes('DROP')) return undefined;
  // "SET NOT NULL" gives true, "DROP NOT NULL" false, and "DROP DEFAULT" an empty default.
  // Anything else gives undefined, and readAltered then calls ignore.
  if (action.takes('NOT NULL')) return { isNotNull: isSet };
  return action.takes('DEFAULT') ? { defaultValue: isSet ? readDefault(action) : '' } : undefined;
}

function ignore({ to, tables, source }: Alteration): Outcome {
  tables.ignore(to, `ALTER TABLE ${to.name} ${source}`);
  return 'used';
}
