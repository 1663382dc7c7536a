import { type AttrItem, createEmptyAttr, toEdgeIdList } from '@/model/records/attributes';
import {
  buildEdgeLabels,
  createNewEdge,
  type DiagramEdge,
  EDGE_ID_PREFIX,
  type RelType,
} from '@/model/records/edges';
import { createNewModel, type ModelRecord } from '@/model/records/model';
import { createNewNode } from '@/model/records/nodes';

/** Parent, child, kind ("IR" when left out; "UR" is a suggestion without keys) and new names for carried keys. */
export type Relation = [parent: string, child: string, kind?: RelType, renamed?: Record<string, string>];

/**
 * A small model in a few words:
 *
 *     buildModel({ 고객: ['#고객ID:CUST_ID', '*이름'], 주문: ['#주문번호', '메모'] }, [['고객', '주문', 'NR']])
 *
 * "#" makes an identifier, "*" a mandatory attribute; a physical name may follow a colon. Carried keys are
 * filled in; one that is also written out in the child was there before its line, and keeps its place. An
 * entity's id is its name, an attribute's id is "주문.고객ID" after the entity that holds it, and `lineOf` finds
 * a line.
 */
export function buildModel(
  entities: Record<string, string[]>,
  relations: Relation[] = [],
  fields: Partial<ModelRecord> = {},
): ModelRecord {
  const itemsOf = new Map(
    Object.entries(entities).map(([name, rows]) => [name, rows.map((row) => readAttribute(name, row))]),
  );
  const edges = relations.map(buildLine);
  for (const index of parentsFirst(relations)) {
    const items = itemsOf.get(relations[index][1]);
    const parentItems = itemsOf.get(relations[index][0]);
    if (!items || !parentItems) throw new Error(`No such entity: ${relations[index].slice(0, 2).join(', ')}`);
    carryKeys(parentItems, items, edges[index], relations[index][3]);
  }
  const attrs = [...itemsOf].map(([entityId, items]) => ({
    entityId,
    items: items.length > 0 ? items : [createEmptyAttr(`${entityId}.`)],
  }));
  const nodes = attrs.map(({ entityId: name, items }, i) => ({
    ...createNewNode({
      id: name,
      entityName: name,
      position: { x: (i % 5) * 400, y: Math.floor(i / 5) * 400 },
    }),
    measured: { width: 200, height: 28 + 24 * items.length },
  }));
  return {
    ...createNewModel({ modelName: '시험 모델', additionalData: { key: 'test-model', nodes, edges, attrs } }),
    ...fields,
  };
}

/** The line from `parent` to `child`. */
export function lineOf(model: Pick<ModelRecord, 'edges'>, parent: string, child: string): DiagramEdge {
  const line = model.edges.find((edge) => edge.source === parent && edge.target === child);
  if (!line) throw new Error(`No line from ${parent} to ${child}`);
  return line;
}

/** `model` with another name for the attribute `id`, which may be one that its entity has already. */
export const withName = (model: ModelRecord, id: string, text: string): ModelRecord => ({
  ...model,
  attrs: model.attrs.map((group) => ({
    ...group,
    items: group.items.map((item) => (item.id === id ? { ...item, text } : item)),
  })),
});

/** The attributes of `entity` as they are written for `buildModel`: "#고객ID", "*이름", "메모". */
export const rowsOf = (model: Pick<ModelRecord, 'attrs'>, entity: string): string[] =>
  (model.attrs.find((group) => group.entityId === entity)?.items ?? []).map(
    ({ symbol, text }) => (symbol === 'o' ? '' : (symbol ?? '')) + text,
  );

function readAttribute(entity: string, row: string): AttrItem {
  const symbol = row[0] === '#' || row[0] === '*' ? row[0] : 'o';
  const [text, physicalName = ''] = row.slice(symbol === 'o' ? 0 : 1).split(':');
  return {
    ...createEmptyAttr(`${entity}.${text}`),
    text,
    physicalName,
    symbol,
    isIdentifier: symbol === '#',
    isNotNull: symbol !== 'o',
  };
}

function buildLine([source, target, kind = 'IR']: Relation, index: number): DiagramEdge {
  const ends = { source, target, sourceHandle: 'source_right5', targetHandle: 'target_left5' };
  const line = createNewEdge(ends, kind, { isConfirmed: kind !== 'UR', nameMaps: [] });
  const number = String(index + 1).padStart(6, '0');
  return { ...line, id: `${EDGE_ID_PREFIX}${source}source_right5-${target}target_left5-${number}` };
}

/** Positions of the relations, each after all identifying ones that bring keys into its parent. */
function parentsFirst(relations: Relation[]): number[] {
  const linesInto = new Map<string, number[]>();
  for (const [index, [, child, kind = 'IR']] of relations.entries()) {
    if (kind === 'IR') linesInto.set(child, [...(linesInto.get(child) ?? []), index]);
  }
  const ordered = new Set<number>();
  const entered = new Set<number>();
  const visit = (index: number) => {
    if (entered.has(index)) return;
    entered.add(index);
    linesInto.get(relations[index][0])?.forEach(visit);
    ordered.add(index);
  };
  for (const index of relations.keys()) visit(index);
  return [...ordered];
}

function carryKeys(
  parentItems: AttrItem[],
  items: AttrItem[],
  line: DiagramEdge,
  renamed: Record<string, string> = {},
): void {
  const data = line.data ?? {};
  if (!data.isConfirmed) return;
  const isIdentifier = !!data.isIdenRel;
  const carried = parentItems
    .filter((item) => item.isIdentifier)
    .map((source) => {
      const text = renamed[source.text] ?? source.text;
      data.nameMaps?.push({ [source.text]: text });
      const existing = items.find((item) => item.text === text);
      const key: AttrItem = {
        ...source,
        sourceText: existing ? existing.sourceText : source.text,
        id: `${line.target}.${text}`,
        text,
        physicalName: existing?.physicalName || source.physicalName,
        edgeId: [...toEdgeIdList(existing?.edgeId), line.id],
        isWithEdge: true,
        isIdentifier: isIdentifier || !!existing?.isIdentifier,
      };
      key.symbol = key.isIdentifier ? '#' : '*';
      return existing ? Object.assign(existing, key) : key;
    });
  const added = carried.filter((key) => !items.includes(key));
  if (isIdentifier) items.unshift(...added);
  else items.push(...added);
  Object.assign(data, buildEdgeLabels(items.filter((item) => carried.includes(item))));
}
