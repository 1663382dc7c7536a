import { textOf } from '@/model/records/names';
import { canRefer } from '@/model/sql/canRefer';
import type { TypeFields } from '@/model/sql/dataTypes';
import type { DatabaseKind } from '@/model/sql/reservedWords';
import { writeDefault } from '@/model/sql/writeDefault';
import { writeType } from '@/model/sql/writeType';
import type { Column, Reference } from './planTables';

/** The fields that tell the type of a column. A key without a type has that of the identifier it refers to. */
export function typeFieldsOf(column: Column): TypeFields {
  if (column.isLong) return { dataType: 'TEXT' };
  const passed = new Set<Column>();
  let typed: Column | undefined = column;
  while (typed && !typed.item.dataType?.trim() && !passed.has(typed)) {
    passed.add(typed);
    typed = typed.refersTo;
  }
  return (typed ?? column).item;
}

export const typeOf = (column: Column, kind: DatabaseKind): string =>
  writeType(typeFieldsOf(column), kind, column.keyLength);

export const hasDefault = ({ item }: Column): boolean => !!textOf(item.defaultValue).trim();

/** The default as it stands in SQL; nothing when there is none, or the database refuses it. */
export function defaultOf(column: Column, kind: DatabaseKind): string | undefined {
  if (!hasDefault(column)) return undefined;
  const value = writeDefault(textOf(column.item.defaultValue), typeFieldsOf(column), kind);
  return column.isRequired && value === 'NULL' ? undefined : value;
}

/** The first column of a foreign key that can't refer to its identifier, and that identifier. */
export const findMismatch = ({ columns, keys }: Reference, kind: DatabaseKind): Column[] | undefined =>
  columns
    .map((column, i) => [column, keys[i]])
    .find(([column, key]) => !canRefer(typeOf(column, kind), typeOf(key, kind), kind));
