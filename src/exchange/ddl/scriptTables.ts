import {
  dropColumn,
  findColumn,
  followColumn,
  followTable,
  isNameOf,
  isOf,
  renameColumn,
} from './changeTables';
import { canBeSame, findAmong, type ParsedForeignKey, type ParsedTable, type TableName } from './records';

type Change = (table: ParsedTable, find: (name: TableName) => ParsedTable | undefined) => void;

/** The tables of a script as it leaves them behind. */
export class ScriptTables {
  foreignKeys: ParsedForeignKey[] = [];
  /** Changes of the script's tables that are not followed. */
  readonly ignoredChanges: string[] = [];
  /** The names of partitions and the like in capitals: their tables are none of the design. */
  readonly leftOut = new Set<string>();
  private tables: ParsedTable[] = [];
  /** The same by their names in capitals. */
  private readonly byName = new Map<string, ParsedTable[]>();
  private readonly changes: { to: TableName; change: Change }[] = [];
  /** Tables that are dropped behind their CREATE, with the `useCount` of that moment. */
  private readonly dropped = new Map<ParsedTable, number>();
  /** How much has been made and changed. */
  private useCount = 0;
  /** Which tables there are in the present database, and which it had: their names in capitals. */
  private readonly present = new Set<string>();
  private readonly gone = new Set<string>();

  add(table: ParsedTable): void {
    const name = table.name.toUpperCase();
    this.useCount += 1;
    this.tables.push(table);
    this.byName.set(name, [...this.namesakes(table), table]);
    this.present.add(name);
    // What is made anew has only its own foreign keys.
    if (this.gone.delete(name)) this.foreignKeys = this.foreignKeys.filter((key) => !isOf(table, key));
  }

  has(table: TableName): boolean {
    const isPresent = this.present.has(table.name.toUpperCase());
    return isPresent && this.namesakes(table).some((other) => isNameOf(other, table));
  }

  /** Tables of other databases may bear the same names. */
  changeDatabase(): void {
    this.present.clear();
    this.gone.clear();
  }

  /** Changes a table once all are known: it may only come later in the script. */
  change(to: TableName, change: Change): void {
    this.useCount += 1;
    this.changes.push({ to, change });
  }

  /** Tells the tables made so far from later ones of the same name. */
  private madeByNow(): (table: ParsedTable) => boolean {
    const { tables } = this;
    const { length } = tables;
    return (table) => tables.indexOf(table) < length;
  }

  describe(to: TableName, comment: string, column?: string): void {
    this.change(to, (table) =>
      Object.assign((column === undefined ? table : findColumn(table, column)) ?? {}, { comment }),
    );
  }

  ignore(to: TableName, source: string): void {
    const isMade = this.madeByNow();
    this.change(to, (table) => isMade(table) && this.ignoredChanges.push(source));
  }

  /** Takes out a table that is none of the design. */
  leaveOut(to: TableName): void {
    this.leftOut.add(to.name.toUpperCase());
    this.change(to, (table) => this.remove(table));
  }

  /** Some dumps first make a table in the place of a view, for other views that need it, and drop it then. */
  makeView(view: TableName): void {
    this.leftOut.add(view.name.toUpperCase());
    this.change(view, (table) => this.dropped.has(table) && this.remove(table));
  }

  private namesakes({ name }: TableName): ParsedTable[] {
    return this.byName.get(name.toUpperCase()) ?? [];
  }

  private unlist(table: ParsedTable): void {
    this.byName.set(
      table.name.toUpperCase(),
      this.namesakes(table).filter((other) => other !== table),
    );
  }

  private remove(unwanted: ParsedTable): void {
    this.tables = this.tables.filter((table) => table !== unwanted);
    this.unlist(unwanted);
  }

  drop(to: TableName): void {
    const { useCount } = this;
    const isMade = this.madeByNow();
    const isPresent = this.present.delete(to.name.toUpperCase());
    if (isPresent) this.gone.add(to.name.toUpperCase());
    this.changes.push({
      to,
      change: (table) => {
        if (!isMade(table)) return;
        this.dropped.set(table, useCount);
        const isNewer = (other: ParsedTable) => isNameOf(other, table) && !isMade(other);
        // All that follows is meant for the one that has been made anew.
        if (isPresent && this.namesakes(table).some(isNewer)) this.remove(table);
      },
    });
  }

  /** A table takes the place of the one that bears its new name: many are made anew beside the old one. */
  rename(from: TableName, { schema, name }: TableName): void {
    const to = { schema: schema || from.schema, name };
    if (canBeSame(from, to)) return;
    this.foreignKeys = followTable(this.foreignKeys, from, to);
    if (this.present.delete(from.name.toUpperCase())) this.present.add(name.toUpperCase());
    const isMade = this.madeByNow();
    this.change(from, (renamed) => {
      const next = { schema: schema || renamed.schema, name };
      for (const table of this.namesakes(next)) {
        if (table !== renamed && isNameOf(table, next) && isMade(table)) this.remove(table);
      }
      this.unlist(renamed);
      Object.assign(renamed, next);
      // Those that have the name already are made later.
      this.byName.set(name.toUpperCase(), [renamed, ...this.namesakes(next)]);
    });
  }

  renameColumn(to: TableName, from: string, name: string): void {
    this.foreignKeys = followColumn(this.foreignKeys, to, from, name);
    this.change(to, (table) => renameColumn(table, from, name));
  }

  dropColumn(to: TableName, name: string): void {
    this.foreignKeys = followColumn(this.foreignKeys, to, name);
    this.change(to, (table) => dropColumn(table, name));
  }

  finish(): { tables: ParsedTable[]; foreignKeys: ParsedForeignKey[]; ignoredChanges: string[] } {
    const find = (wanted: TableName) => findAmong(this.namesakes(wanted), wanted);
    for (const { to, change } of this.changes) {
      const table = find(to);
      if (table) change(table, find);
    }
    const { tables, ignoredChanges } = this;
    // Many scripts end with taking back all that they have made.
    const isDropped = (table: ParsedTable) => (this.dropped.get(table) ?? this.useCount) < this.useCount;
    ignoredChanges.push(...tables.filter(isDropped).map((table) => `DROP TABLE ${table.name}`));
    const foreignKeys = this.foreignKeys.filter(
      ({ schema, table }) => !this.leftOut.has(table.toUpperCase()) || find({ schema, name: table }),
    );
    return { tables, foreignKeys, ignoredChanges };
  }
}
