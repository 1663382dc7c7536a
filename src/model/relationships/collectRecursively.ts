import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { entityNameOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import {
  carriesLine,
  duplicateName,
  findByName,
  findKey,
  isConfirmed,
  isIdentifying,
  mappedName,
} from './carriedKeys';
import type { PropagationTreeNode } from './identifierRecords';
import type { IdentifierChange, PropagationQuestion } from './keyChange';
import { ModelDraft } from './modelDraft';

const MAX_DEPTH = 100;

type Identifier = Pick<AttrItem, 'text' | 'physicalName'>;
type Mode = PropagationQuestion['mode'];

/** An identifier under the name that its keys know, and the one they are to know. */
export interface Followed extends Omit<IdentifierChange, 'tree'> {
  identifier: Identifier;
}

/** What a change means for one key, and the identifier whose own keys the change reaches next, if any. */
interface Reached {
  key: Pick<
    PropagationTreeNode,
    'attrId' | 'attrName' | 'newAttrName' | 'conflictReason' | 'isAdd' | 'isRemove'
  >;
  next?: Identifier | false;
}

/** Every key that the changed identifiers of an entity reach, as trees along the lines. */
export function collectRecursively(
  model: ModelRecord,
  entityId: string,
  mode: Mode,
  followed: Followed[],
): IdentifierChange[] {
  const draft = new ModelDraft(model);
  /** By key, how many lines no longer bring it. While another one does, the key stays, and its copies with it. */
  const cutLines = new Map<string, number>();
  let count = 0;

  const changeKey = (carried: AttrItem, newName: string): Reached => {
    const lineCount = toEdgeIdList(carried.edgeId).length;
    const cut = (cutLines.get(carried.id) ?? 0) + 1;
    cutLines.set(carried.id, cut);
    const isRemove = mode === 'remove';
    return {
      key: {
        attrId: carried.id,
        attrName: carried.text,
        newAttrName: isRemove ? null : newName,
        conflictReason: lineCount > 1 ? 'merged' : null,
        isRemove,
      },
      next: !!carried.isIdentifier && (!isRemove || cut >= lineCount) && carried,
    };
  };

  const collect = ({ identifier, newName }: Followed): PropagationTreeNode[] => {
    const visited = new Set<string>();
    const visit = (parent: string, identifier: Identifier, depth: number): PropagationTreeNode[] => {
      const place = `${parent}-${identifier.text}`;
      if (depth > MAX_DEPTH || visited.has(place)) return [];
      visited.add(place);
      return draft.linesFrom(parent).flatMap((line) => {
        if (!isConfirmed(line) || !draft.hasItems(line.target)) return [];
        const items = draft.items(line.target);
        const carried = findKey(line, items, identifier);
        if ((mode === 'add') === !!carried) return [];
        if (mode === 'rename' && carried?.text === newName) return [];

        const { key, next } = carried ? changeKey(carried, newName) : addKey(line, items, identifier);
        const node: PropagationTreeNode = {
          id: `prop_${count++}`,
          entityId: line.target,
          entityName: entityNameOf(model.nodes, line.target),
          ...key,
          edgeId: line.id,
          hasConflict: !!key.conflictReason,
          relationType: isIdentifying(line) ? 'identifying' : 'non-identifying',
          children: [],
        };
        if (next) node.children = visit(line.target, next, depth + 1);
        return [node];
      });
    };
    return visit(entityId, identifier, 0);
  };

  const changes = followed.map((change) => {
    const { itemId, oldName, newName } = change;
    return { itemId, oldName, newName, tree: collect(change) };
  });
  return mode === 'rename' ? markDuplicates(draft, changes) : changes;
}

/**
 * The key that a line is to bring: an attribute of its name becomes it, except in the identifier's own entity and
 * where the line brings that one already, for another identifier.
 */
function addKey(line: DiagramEdge, items: AttrItem[], { text, physicalName }: Identifier): Reached {
  const wanted = mappedName(line, text) ?? text;
  const namesake = findByName(items, wanted);
  const isTaken = line.source === line.target || (!!namesake && carriesLine(namesake, line.id));
  const merged = isTaken ? undefined : namesake;
  const attrName = namesake && !merged ? duplicateName(wanted, items) : wanted;
  return {
    key: {
      attrId: merged?.id ?? null,
      attrName,
      newAttrName: attrName,
      conflictReason: merged ? 'merge_existing' : null,
      isAdd: true,
    },
    next: isIdentifying(line) && (merged ?? { text: attrName, physicalName }),
  };
}

/** Every node of some trees, each before those below it. */
export const nodesOf = (trees: PropagationTreeNode[]): PropagationTreeNode[] =>
  trees.flatMap((node) => [node, ...nodesOf(node.children)]);

/** Why the user should look twice: another attribute bears the new name, and keeps it. */
function markDuplicates(draft: ModelDraft, changes: IdentifierChange[]): IdentifierChange[] {
  const all = changes.flatMap(({ tree }) => nodesOf(tree));
  const newNames = new Map(changes.map(({ itemId, newName }) => [itemId, newName]));
  for (const { attrId, newAttrName } of all) newNames.set(attrId ?? '', newAttrName ?? '');
  const mark = (node: PropagationTreeNode): PropagationTreeNode => {
    const children = node.children.map(mark);
    const isTaken =
      !node.conflictReason &&
      draft
        .items(node.entityId)
        .some(({ id, text }) => id !== node.attrId && (newNames.get(id) ?? text) === node.newAttrName);
    return isTaken
      ? { ...node, hasConflict: true, conflictReason: 'duplicate', children }
      : { ...node, children };
  };
  return changes.map((change) => ({ ...change, tree: change.tree.map(mark) }));
}
