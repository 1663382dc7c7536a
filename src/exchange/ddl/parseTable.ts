import { parseColumn, readComment, readReference } from './parseColumn';
import {
  type NamedKey,
  type ParsedTable,
  type Reference,
  setPrimaryKey,
  type TableName,
  tableNameOf,
} from './records';
import type { SqlReader } from './SqlReader';

/** A table gets the columns of its parents, and of some that it copies also the keys or the comments. */
export interface ParentTable {
  of: TableName;
  /** Also its own comment. */
  isWhole?: boolean;
  withoutDefaults?: boolean;
  withKeys?: boolean;
  withComments?: boolean;
}

export interface TableParts {
  table: ParsedTable;
  references: Reference[];
  /** The tables whose columns stand before its own. */
  parents: ParentTable[];
}

/** Reads from the name of the table on. Nothing, when no complete list of columns follows. */
export function parseCreateTable(reader: SqlReader): TableParts | undefined {
  const name = tableNameOf(reader.path());
  // MySQL writes "LIKE other" without brackets.
  const body = reader.sees('LIKE') ? reader : reader.group();
  if (!name.name || !body) return undefined;
  const table: ParsedTable = { ...name, columns: [], pkColumns: [], uniqueKeys: [], comment: '' };
  const references: Reference[] = [];
  const parents: ParentTable[] = [];
  for (const element of body.elements()) {
    if (element.takes('LIKE')) {
      parents.push(readCopied(element, body === reader));
      continue;
    }
    const constraint = readConstraint(element);
    if (constraint?.keys) table.pkColumns.push(...constraint.keys);
    if (constraint?.uniqueKey) table.uniqueKeys.push(constraint.uniqueKey);
    if (constraint?.reference) references.push(constraint.reference);
    if (constraint) continue;
    const column = parseColumn(element);
    if (!column) continue;
    table.columns.push(column.column);
    if (column.uniqueKey) table.uniqueKeys.push(column.uniqueKey);
    if (column.reference) references.push(column.reference);
  }
  if (table.pkColumns.length > 0) setPrimaryKey(table, table.pkColumns);
  else table.pkColumns = table.columns.filter((column) => column.isPK).map((column) => column.name);
  while (!reader.isAtEnd) {
    const comment = readComment(reader);
    if (comment !== undefined) table.comment = comment;
    else if (reader.takes('INHERITS')) {
      parents.push(
        ...(reader.group()?.elements() ?? []).map((element) => ({ of: tableNameOf(element.path()) })),
      );
    }
    // Partitions in brackets have comments of their own.
    else if (!reader.group()) reader.skip();
  }
  return { table, references, parents };
}

/** Reads "LIKE other INCLUDING …": without such words PostgreSQL copies the columns alone. */
function readCopied(reader: SqlReader, isWhole: boolean): ParentTable {
  const of = tableNameOf(reader.path());
  const options = reader.source().toUpperCase();
  const includes = (part: string) =>
    isWhole ||
    (new RegExp(`INCLUDING\\s+(ALL|${part})`).test(options) && !options.includes(`EXCLUDING ${part}`));
  return {
    of,
    isWhole,
    withoutDefaults: !includes('DEFAULTS'),
    withKeys: includes('INDEXES'),
    withComments: includes('COMMENTS'),
  };
}

export interface Constraint {
  /** The primary key. */
  keys?: string[];
  uniqueKey?: NamedKey;
  /** A foreign key; null for one that makes no sense. */
  reference?: Reference | null;
}

/** A rule for the whole table, whether it means something for the model or not; nothing for a column. */
export function readConstraint(reader: SqlReader): Constraint | undefined {
  const isNamed = reader.takes('CONSTRAINT');
  const given = isNamed && !startsConstraint(reader) ? reader.name() : undefined;
  const isPrimary = reader.takes('PRIMARY KEY');
  if (isPrimary || reader.takes('UNIQUE')) {
    if (!reader.takes('KEY')) reader.takes('INDEX');
    const name = given ?? reader.name() ?? '';
    while (!reader.isAtEnd && reader.next?.value !== '(') reader.skip();
    const columns = reader.names();
    return isPrimary ? { keys: columns } : { uniqueKey: { name, columns } };
  }
  if (reader.takes('FOREIGN KEY')) {
    const own = reader.name();
    return { reference: readReference(reader, reader.names(), given ?? own) ?? null };
  }
  return isNamed || startsConstraint(reader) ? {} : undefined;
}

const CONSTRAINTS = ['PRIMARY KEY', 'FOREIGN KEY', 'UNIQUE', 'CHECK', 'PERIOD FOR', 'SUPPLEMENTAL LOG'];
const INDEXES = ['KEY', 'INDEX', 'FULLTEXT', 'SPATIAL', 'EXCLUDE'];

const startsConstraint = (reader: SqlReader): boolean =>
  CONSTRAINTS.some((words) => reader.sees(words)) || startsIndex(reader);

/** Whether an index follows. KEY and INDEX may also name a column: then a type follows, at most with a length. */
function startsIndex(reader: SqlReader): boolean {
  if (!INDEXES.some((word) => reader.sees(word))) return false;
  const [first, second, third] = [1, 2, 3].map((by) => reader.lookAhead(by)?.value.toUpperCase());
  return (
    /^(\(|KEY|INDEX|USING)$/.test(first ?? '') ||
    /^(USING|(NON)?CLUSTERED)$/.test(second ?? '') ||
    (second === '(' && !/^(\d+|MAX)$/.test(third ?? ''))
  );
}
