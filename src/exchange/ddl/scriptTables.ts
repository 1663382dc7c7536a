import { dropColumn, findColumn, inherit, renameColumn } from './changeTables';
import type { ParentTable } from './parseTable';
import {
  findAmong,
  isNameOf,
  isSameInScript,
  type NamedKey,
  type ParsedColumn,
  type ParsedForeignKey,
  type ParsedTable,
  setPrimaryKey,
  type TableName,
} from './records';

type Change = (table: ParsedTable) => void;

/** A change of a table that the script doesn't make. */
export interface StrayChange {
  to: TableName;
  /** The column that it adds, if it does nothing else. */
  column?: ParsedColumn;
}

export interface ScriptOutcome {
  tables: ParsedTable[];
  foreignKeys: ParsedForeignKey[];
  /** Changes of the script's tables that are not followed. */
  ignoredChanges: string[];
  /** Others may be about tables that a model has. */
  strayChanges: StrayChange[];
}

/** The tables that bear a name, and the foreign keys that a table of this name has or is meant by. */
interface Namesakes {
  tables: ParsedTable[];
  keys: Set<ParsedForeignKey>;
}

/** How a foreign key names the table that has it, and the one that it refers to. */
const ENDS = [
  { schema: 'schema', table: 'table', columns: 'columns' },
  { schema: 'refSchema', table: 'refTable', columns: 'refColumns' },
] as const;

/**
 * Whether a key has this name, which is empty where the script has a variable. PostgreSQL names those that get no name.
 */
const isCalled = (key: NamedKey, name: string, { name: table }: TableName): boolean =>
  !!name &&
  [key.name, ...['key', 'fkey'].map((ending) => [table, ...key.columns, ending].join('_'))].some((other) =>
    isSameInScript(other, name),
  );

/** The tables of a script and their foreign keys, as each statement leaves them behind. */
export class ScriptTables {
  /** Changes of the script's tables that are not followed. */
  private readonly ignoredChanges: string[] = [];
  /** The names of partitions and the like in capitals: their tables are none of the design. */
  readonly leftOut = new Set<string>();
  /** The tables with their databases. */
  private readonly tables = new Map<ParsedTable, string>();
  private readonly foreignKeys = new Set<ParsedForeignKey>();
  /** Both by names in capitals. */
  private readonly byName = new Map<string, Namesakes>();
  /** Tables of other databases may bear the same names. */
  private database = '';
  /** Changes of tables that may only come later in the script. */
  private readonly later: (StrayChange & { change?: Change })[] = [];
  /** Tables that are dropped behind their CREATE, with the `useCount` of that moment. */
  private readonly dropped = new Map<ParsedTable, number>();
  /** How much has been made and changed. */
  private useCount = 0;

  private named(name: string): Namesakes {
    const id = name.toUpperCase();
    const known = this.byName.get(id) ?? { tables: [], keys: new Set() };
    this.byName.set(id, known);
    return known;
  }

  private isHere(table: ParsedTable): boolean {
    return this.tables.get(table) === this.database;
  }

  private find(wanted: TableName): ParsedTable | undefined {
    const { tables } = this.named(wanted.name);
    const here = tables.filter((table) => this.isHere(table));
    return findAmong(here, wanted) ?? findAmong(tables, wanted);
  }

  /** Finds the table that leaves no place for another one of this name. */
  private findSame(name: TableName): ParsedTable | undefined {
    return this.named(name.name).tables.find((table) => this.isHere(table) && isNameOf(table, name));
  }

  add(table: ParsedTable, parents: ParentTable[]): void {
    this.useCount += 1;
    const former = this.findSame(table);
    if (former && this.dropped.has(former)) this.remove(former);
    this.tables.set(table, this.database);
    this.named(table.name).tables.push(table);
    if (parents.length === 0) return;
    const change = () => inherit(table, parents, (of) => this.find(of));
    if (parents.every(({ of }) => this.find(of))) change();
    else this.later.push({ to: table, change });
  }

  addForeignKey(key: ParsedForeignKey): void {
    this.foreignKeys.add(key);
    for (const end of ENDS) this.named(key[end.table]).keys.add(key);
  }

  has(table: TableName): boolean {
    const found = this.findSame(table);
    return !!found && !this.dropped.has(found);
  }

  changeDatabase(name: string): void {
    this.database = name.toUpperCase();
  }

  /** `column` is the one that the change adds, and nothing else. */
  change(to: TableName, change: Change, column?: ParsedColumn): void {
    this.useCount += 1;
    const table = this.find(to);
    if (table) change(table);
    else this.later.push({ to, change, column });
  }

  describe(to: TableName, comment: string, column?: string): void {
    this.change(to, (table) =>
      Object.assign((column === undefined ? table : findColumn(table, column)) ?? {}, { comment }),
    );
  }

  /** Drops a unique or primary key, and answers whether one had this name. Without `of`, it may be any table's. */
  dropUniqueKey(name: string, of?: TableName): boolean {
    const owner = of && this.find(of);
    // MySQL names the others after their first column, and always says whose key it means.
    const isMeant = (key: NamedKey, table: ParsedTable) =>
      isCalled(key, name, table) || (!!owner && !key.name && isSameInScript(key.columns[0] ?? '', name));
    const owners = (owner ? [owner] : of ? [] : [...this.tables.keys()]).filter((table) =>
      table.uniqueKeys.some((key) => isMeant(key, table)),
    );
    for (const table of owners) table.uniqueKeys = table.uniqueKeys.filter((key) => !isMeant(key, table));
    const isPrimary = owner && isSameInScript(name, `${owner.name}_pkey`);
    if (isPrimary) setPrimaryKey(owner, []);
    return isPrimary || owners.length > 0;
  }

  dropForeignKey(name: string, of: TableName): boolean {
    const owner = this.find(of);
    const dropped = owner
      ? this.endsAt(owner).filter(({ key, end }) => end === ENDS[0] && isCalled(key, name, owner))
      : [];
    for (const { key } of dropped) this.foreignKeys.delete(key);
    return dropped.length > 0;
  }

  ignore(to: TableName, source: string): void {
    this.useCount += 1;
    if (this.find(to)) this.ignoredChanges.push(source);
    else this.later.push({ to });
  }

  /** Takes out a table that is none of the design. */
  leaveOut(to: TableName): void {
    this.leftOut.add(to.name.toUpperCase());
    this.change(to, (table) => this.remove(table));
  }

  /** Some dumps first make a table in the place of a view, for other views that need it, and drop it then. */
  makeView(view: TableName): void {
    this.useCount += 1;
    this.leftOut.add(view.name.toUpperCase());
    const table = this.find(view);
    if (table && this.dropped.has(table)) this.remove(table);
  }

  /** The ends of foreign keys that are at this table. */
  private endsAt(table: ParsedTable): { key: ParsedForeignKey; end: (typeof ENDS)[number] }[] {
    const keys = [...this.named(table.name).keys].filter((key) => this.foreignKeys.has(key));
    return keys.flatMap((key) =>
      ENDS.filter((end) => this.find({ schema: key[end.schema], name: key[end.table] }) === table).map(
        (end) => ({ key, end }),
      ),
    );
  }

  private unlist(table: ParsedTable): void {
    const namesakes = this.named(table.name);
    namesakes.tables = namesakes.tables.filter((other) => other !== table);
  }

  private remove(table: ParsedTable): void {
    for (const { key, end } of this.endsAt(table)) if (end === ENDS[0]) this.foreignKeys.delete(key);
    this.tables.delete(table);
    this.unlist(table);
  }

  drop(to: TableName): void {
    const table = this.find(to);
    if (!table) this.later.push({ to });
    // Some dumps name the schema only here.
    if (table && this.isHere(table) && (!table.schema || isNameOf(table, to)))
      this.dropped.set(table, this.useCount);
  }

  /** A table takes the place of the one that bears its new name: many are made anew beside the old one. */
  rename(from: TableName, { schema, name }: TableName): void {
    this.useCount += 1;
    const table = this.find(from);
    const next = { schema: schema || (table?.schema ?? ''), name };
    if (!table) this.later.push({ to: { ...from } });
    if (!table || isNameOf(table, next)) return;
    const replaced = this.findSame(next);
    if (replaced) this.remove(replaced);
    const ends = this.endsAt(table);
    this.unlist(table);
    Object.assign(table, next);
    this.named(name).tables.push(table);
    for (const { key, end } of ends) {
      Object.assign(key, { [end.schema]: next.schema, [end.table]: name });
      this.addForeignKey(key);
    }
  }

  renameColumn(to: TableName, from: string, name: string): void {
    if (from === name) return;
    const rename = (column: string) => (isSameInScript(column, from) ? name : column);
    this.change(to, (table) => {
      renameColumn(table, from, name);
      for (const { key, end } of this.endsAt(table)) key[end.columns] = key[end.columns].map(rename);
    });
  }

  dropColumn(to: TableName, name: string): void {
    this.change(to, (table) => {
      dropColumn(table, name);
      for (const { key, end } of this.endsAt(table)) {
        if (key[end.columns].some((column) => isSameInScript(column, name))) this.foreignKeys.delete(key);
      }
    });
  }

  finish(): ScriptOutcome {
    const strayChanges: StrayChange[] = [];
    for (const { to, column, change } of this.later) {
      const table = this.find(to);
      if (!table) strayChanges.push({ to, column });
      else change?.(table);
    }
    const tables = [...this.tables.keys()];
    // Many scripts end with taking back all that they have made.
    const isDropped = (table: ParsedTable) => (this.dropped.get(table) ?? this.useCount) < this.useCount;
    const drops = tables.filter(isDropped).map((table) => `DROP TABLE ${table.name}`);
    const foreignKeys = [...this.foreignKeys].filter(
      ({ schema, table }) => !this.leftOut.has(table.toUpperCase()) || this.find({ schema, name: table }),
    );
    return { tables, foreignKeys, ignoredChanges: [...this.ignoredChanges, ...drops], strayChanges };
  }
}
