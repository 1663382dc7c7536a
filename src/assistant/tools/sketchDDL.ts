/*
 * Writes a model as an SQL script: a header of comments, a CREATE TABLE for each entity, then the
 * foreign keys. The tables are worked out first because that step also settles the final column
 * names, which the foreign keys look up. Foreign keys come last in the text too, so that a table
 * exists before a constraint refers to it.
 */
import { columnIn } from '@/model/attributes/nameColumns';
import type { AttrItem } from '@/model/records/attributes';
import { attributesOf, findNode, namedAttributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import type { EntityBox } from '@/model/records/nodes';
import { findKey, isConfirmed } from '@/model/relationships/carriedKeys';
import { sharesItsKeys } from '@/model/relationships/exclusiveKeys';
import { readType } from '@/model/sql/dataTypes';
import type { DatabaseKind } from '@/model/sql/reservedWords';
import { quoteName } from '@/model/sql/writeSql';
import { entitiesOf } from './queries';

/** Language models name databases as they like; only the quotes around unusual names hang on it. */
function kindOf(dbType: string): DatabaseKind {
  // A name that fits none of the tests counts as MySQL.
  const name = dbType.toLowerCase();
  if (name.includes('oracle')) return 'oracle';
  if (name.includes('postgres')) return 'postgresql';
  return /ms ?sql|sql ?server/.test(name) ? 'mssql' : 'mysql';
}

const tableOf = ({ data }: EntityBox): string => data.physicalName || data.entityName || 'UNNAMED';

function writeType(item: AttrItem): string {
  const { dataType } = item;
  const { name, size, scale } = readType(item);
  // A scale counts only together with a size: 10 and 2 give `10,2`.
  const length = size && scale ? `${size},${scale}` : size;
  if (name === 'VARCHAR' || name === 'CHAR') return `${name}(${length || 255})`;
  // Other types get a length only if it is written in the type's own text, which is why the type
  // is read again without the item's separate length.
  const takesLength = /^(NUMBER|DECIMAL|BIT)$/.test(name) || readType({ dataType }).size;
  return takesLength && length ? `${name}(${length})` : name;
}

/** A script to talk about: the same tables, keys and relationships for every database. */
export function sketchDDL(model: ModelRecord, dbType = 'MySQL', now = new Date()): string {
  const quote = (name: string) => quoteName(name, kindOf(dbType));
  const quoteAll = (names: string[]) => names.map(quote).join(', ');
  // A line break would end the SQL comment and turn the rest of the name into a statement.
  const inOneLine = (text: string) => text.replace(/[\r\n]+/g, ' ');
  const header = [
    `-- DDL Generated for ${inOneLine(dbType)}`,
    `-- Model: ${inOneLine(model.modelName || 'Unnamed')}`,
    `-- Generated: ${now.toISOString()}`,
  ];

  // Keyed by the attribute object itself, so lookups need the model's own items, not copies.
  const names = new Map<AttrItem, string>();
  const columnOf = (item: AttrItem): string => names.get(item) ?? item.text;

  const tables = entitiesOf(model).map((node) => {
    const items = namedAttributesOf(model, node.id);
    // All names of a table must be settled before `columnOf` is used on it. With buyer_no and
    // BUYER_NO the second becomes BUYER_NO_2.
    for (const item of items) names.set(item, columnIn(items, item));
    const identifiers = items.filter((item) => item.isIdentifier).map(columnOf);
    const lines = items.map(
      (item) => `  ${quote(columnOf(item))} ${writeType(item)}${item.isIdentifier ? ' NOT NULL' : ''}`,
    );
    // No database takes a table without columns.
    if (items.length === 0) lines.push('  UNNAMED VARCHAR(255)');
    // Added as one more entry of the list, so that the join sets the commas correctly.
    if (identifiers.length > 0) lines.push(`  PRIMARY KEY (${quoteAll(identifiers)})`);
    return [`CREATE TABLE ${quote(tableOf(node))} (`, lines.join(',\n'), ');'];
  });

  // Constraint names in use: a second line between the same two tables gets `_2` at its end.
  const taken = new Map<string, number>();
  const foreignKeys = model.edges.flatMap((line) => {
    const [parent, child] = [findNode(model.nodes, line.source), findNode(model.nodes, line.target)];
    if (parent?.type !== 'entityNode' || child?.type !== 'entityNode') return [];
    const identifiers = namedAttributesOf(model, parent.id).filter((item) => item.isIdentifier);
    if (identifiers.length === 0) return [];
    const childItems = attributesOf(model, child.id);
    if (!isConfirmed(line) || sharesItsKeys(line, childItems, model.exclusiveGroups)) return [];
    // Kept in the order of the parent's identifiers, because SQL pairs the two column lists by
    // position.
    const keys = identifiers.map((identifier) => findKey(line, childItems, identifier) ?? identifier);
    const name = `FK_${tableOf(child)}_${tableOf(parent)}`;
    const number = (taken.get(name) ?? 0) + 1;
    taken.set(name, number);
    return [
      [
        `ALTER TABLE ${quote(tableOf(child))}`,
        `  ADD CONSTRAINT ${quote(number > 1 ? `${name}_${number}` : name)}`,
        `  FOREIGN KEY (${quoteAll(keys.map(columnOf))})`,
        `  REFERENCES ${quote(tableOf(parent))} (${quoteAll(identifiers.map(columnOf))});`,
      ],
    ];
  });
  // Each block ends with a blank line; a model without entities gives the header alone.
  return [header, ...tables, ...foreignKeys].map((lines) => `${lines.join('\n')}\n\n`).join('');
}
