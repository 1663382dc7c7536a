import type { DetectedDialect } from './detectDialect';
import { parseDefinition } from './parseColumn';
import type { ParsedColumn } from './records';
import { SqlReader } from './SqlReader';
import { scanSql } from './scanSql';

/** Types that are something else in one database than in the others. */
const OWN_MEANINGS: Partial<Record<DetectedDialect, [name: string, meaning: string][]>> = {
  mysql: [
    ['SERIAL', 'BIGINT UNSIGNED NOT NULL'],
    ['JSON', 'LONGTEXT'],
  ],
  postgresql: [['MONEY', 'DECIMAL(19,2)']],
  oracle: [
    // Oracle's DATE has a time of day.
    ['DATE', 'DATETIME(0)'],
    // NCHAR and NVARCHAR2 count letters, whatever VARCHAR2 counts.
    ['NCHAR', 'NVARCHAR2'],
  ],
  mssql: [['TIMESTAMP', 'ROWVERSION']],
};

function parseMeaning(name: string, meaning: string): ParsedColumn {
  const [statement] = scanSql(meaning, false);
  return parseDefinition(new SqlReader(statement?.tokens ?? [], meaning), name).column;
}

/** What the types that a script makes, and those of its database alone, stand for. */
export class ScriptTypes {
  /** By their names in capitals. */
  private readonly columns: Map<string, ParsedColumn>;

  constructor(dialect: DetectedDialect) {
    const own = OWN_MEANINGS[dialect] ?? [];
    this.columns = new Map(own.map(([name, meaning]) => [name, parseMeaning(name, meaning)]));
  }

  define(column: ParsedColumn, isDomain: boolean): void {
    this.resolve(column);
    // Only a domain passes NOT NULL on to its columns.
    column.isNotNull &&= isDomain;
    this.columns.set(column.name.toUpperCase(), column);
  }

  defineAlias(name: string, meaning: string): void {
    this.define(parseMeaning(name, meaning), false);
  }

  /** A column whose type is written as `type`, with what that stands for. */
  read(type: string): ParsedColumn {
    const column = parseMeaning('', type);
    this.resolve(column);
    return column;
  }

  /** Replaces the type of a column by what it stands for, if this script or database gives it a meaning of its own. */
  resolve(column: ParsedColumn): void {
    const type = this.columns.get(column.typeName);
    if (!type) return;
    column.dataType = type.dataType;
    column.dataLength = type.dataLength || column.dataLength;
    column.defaultValue ||= type.defaultValue;
    column.isNotNull ||= type.isNotNull;
  }
}
