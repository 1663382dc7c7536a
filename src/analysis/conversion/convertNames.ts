import { isEqual } from '@/core/history/isSameWork';
import type { DictionaryCache, DomainGroup, Infotype } from '@/core/state/commonState';
import {
  firstPhysicalName,
  isFirstComplete,
  type NameSuggestion,
  type NamingRule,
  optionOf,
} from '@/model/attributes/decomposeName';
import { typeText } from '@/model/attributes/typeText';
import { type AttrItem, isNamed } from '@/model/records/attributes';
import { findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { textOf, toSqlName } from '@/model/records/names';
import { type DiagramNode, isEntity } from '@/model/records/nodes';
import { takenNames } from '@/model/records/takenNames';
import { correctAttributes } from '@/model/relationships/correctAttributes';

/** A logical name of the model, and the physical one that it has now. */
export interface NameToConvert {
  key: string;
  entityId: string;
  /** Missing for the name of a table. */
  attrId?: string;
  entityName: string;
  name: string;
  physicalName: string;
  dataType: string;
}

/** What a conversion proposes. */
export interface Conversion {
  /** The logical name that was converted: once the model has another, this is of no use. */
  name: string;
  /** The physical name that it had then. One typed since isn't replaced. */
  formerName: string;
  physicalName: string;
  /** False when the dictionary doesn't know a part of the name. Such a name never enters the model. */
  isComplete: boolean;
  dataType?: string;
  domainGroup?: string;
  /** The rule of the model by which a run over all names made it. */
  rule?: NamingRule;
  /** Put together by the user: neither a run over all names nor another rule changes it. */
  isByHand?: boolean;
}

export interface ConversionRow extends NameToConvert {
  result?: Conversion;
}

export const listTables = ({ nodes }: Pick<ModelRecord, 'nodes'>): NameToConvert[] =>
  nodes.filter(isEntity).map(({ id, data: { entityName, physicalName = '' } }) => ({
    key: id,
    entityId: id,
    entityName,
    name: entityName,
    physicalName,
    dataType: '',
  }));

const typeOf = (item: AttrItem): string => (item.dataType ? typeText(item) : (item.dataTypeCn ?? ''));

export const listColumns = ({ nodes, attrs }: Pick<ModelRecord, 'nodes' | 'attrs'>): NameToConvert[] =>
  attrs.flatMap(({ entityId, items }) => {
    const entity = findNode(nodes, entityId);
    if (!entity || !isEntity(entity)) return [];
    return items.filter(isNamed).map((item) => ({
      key: `${entityId} ${item.id}`,
      entityId,
      attrId: item.id,
      entityName: entity.data.entityName,
      name: item.text,
      physicalName: item.physicalName ?? '',
      dataType: typeOf(item),
    }));
  });

export const infotypeText = ({ datpNm, datpLen, dataPrisLen }: Infotype): string =>
  typeText({ dataType: datpNm, dataLength: datpLen, dataPrecision: dataPrisLen });

/** Finds the group with the longest name that another name ends with. */
export function domainGroupFinder(groups: DomainGroup[]) {
  // Of two groups with one name the first counts.
  const byName = new Map(groups.toReversed().map((group) => [group.dmnGrpNm.toLowerCase(), group]));
  return (name: string): DomainGroup | undefined => {
    const lower = name.toLowerCase();
    for (let start = 0; start < lower.length; start++) {
      const group = byName.get(lower.slice(start));
      if (group) return group;
    }
    return undefined;
  };
}

/** Converts names one by one; columns also get the usual type of their domain group. */
export function converter(
  decompose: (name: string) => NameSuggestion[],
  { domainGroup, infotype }: Pick<DictionaryCache, 'domainGroup' | 'infotype'>,
) {
  const findGroup = domainGroupFinder(domainGroup);
  const infotypes = new Map(infotype.toReversed().map((each) => [each.inftpNm, each]));
  return ({ name, physicalName: formerName, attrId }: NameToConvert): Conversion => {
    const suggestions = decompose(name);
    const result = {
      name,
      formerName,
      physicalName: firstPhysicalName(suggestions),
      isComplete: isFirstComplete(suggestions),
    };
    const group = attrId === undefined ? undefined : findGroup(name);
    const usual = infotypes.get(group?.repInftpNm ?? '');
    return { ...result, domainGroup: group?.dmnGrpNm, dataType: usual && infotypeText(usual) };
  };
}

/** Whether a result still belongs to the name that it was made for, and to the rule that the model has. */
export const isCurrent = (
  { name, physicalName }: NameToConvert,
  result: Conversion,
  rule: NamingRule,
): boolean =>
  result.name === name &&
  [result.formerName, result.physicalName].includes(physicalName) &&
  (!!result.isByHand || isEqual(result.rule, rule));

/** Whether a run takes a name as long as the user hasn't said: no logical name replaces a physical one by itself. */
export const isTargetAtFirst = ({ physicalName }: NameToConvert, rule: NamingRule): boolean =>
  !physicalName || optionOf(rule) !== 'option1';

/**
 * The rows whose physical name changes, and those that keep theirs because another table, or another column of the table,
 * has the new one, or gets it first.
 */
export function planNames(
  model: Pick<ModelRecord, 'nodes' | 'attrs'>,
  rows: ConversionRow[],
): Record<'changed' | 'refused', ConversionRow[]> {
  const wanted = rows.filter(
    ({ result, physicalName }) => result?.isComplete && result.physicalName !== physicalName,
  );
  const schemas = new Map(model.nodes.filter(isEntity).map(({ id, data }) => [id, textOf(data.schemaName)]));
  const inScript = ({ entityId, attrId }: NameToConvert, name = '') =>
    `${attrId === undefined ? schemas.get(entityId) : entityId} ${toSqlName(name)}`;
  // Two entities with the same names show one table, which gets one name.
  const idOf = (row: NameToConvert) =>
    row.attrId === undefined ? `${inScript(row, row.physicalName)} ${toSqlName(row.name)}` : row.key;
  const names = new Map(
    [...listTables(model), ...listColumns(model)].map((row) => [idOf(row), inScript(row, row.physicalName)]),
  );
  const taken = takenNames(
    [...names].map(([id, name]) => ({ id, name })),
    new Map(wanted.map((row) => [idOf(row), inScript(row, row.result?.physicalName)])),
  );
  return {
    changed: wanted.filter((row) => !taken.has(idOf(row))),
    refused: wanted.filter((row) => taken.has(idOf(row))),
  };
}

/** Writes the physical names of tables and columns; the same model when there is nothing to write. */
export function writeNames(model: ModelRecord, rows: ConversionRow[]): ModelRecord {
  const { changed } = planNames(model, rows);
  const names = new Map(changed.map((row) => [row.key, row.result?.physicalName ?? '']));
  if (names.size === 0) return model;
  const rename = (node: DiagramNode) => {
    const physicalName = names.get(node.id);
    return physicalName && physicalName !== node.data.physicalName
      ? ({ ...node, data: { ...node.data, physicalName } } as DiagramNode)
      : node;
  };
  const corrections = rows.flatMap(({ key, entityId, attrId }) => {
    const physicalName = names.get(key);
    return attrId !== undefined && physicalName ? [{ entityId, attrId, fields: { physicalName } }] : [];
  });
  const corrected = corrections.length > 0 ? correctAttributes(model, corrections).model : model;
  const nodes = corrected.nodes.map(rename);
  const isSame = nodes.every((node, i) => node === corrected.nodes[i]);
  return isSame ? corrected : { ...corrected, nodes };
}
