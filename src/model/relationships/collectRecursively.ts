import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { attributesOf, entityNameOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { findKey, isConfirmed, isIdentifying, isMade, withoutLine } from './carriedKeys';
import { carryIdentifiers } from './carryIdentifiers';
import type { PropagationTreeNode } from './identifierRecords';
import type { IdentifierChange, PropagationQuestion } from './keyChange';
import { ModelDraft } from './modelDraft';
import { asBefore } from './symbolsBefore';
import { isHeld } from './takeKeysBack';

const MAX_DEPTH = 100;

type Mode = PropagationQuestion['mode'];

/** An identifier under the name that its keys know, and the one they are to know. */
export interface Followed extends Omit<IdentifierChange, 'tree'> {
  identifier: AttrItem;
}

/** What a change means for one key, and the identifier whose own keys the change reaches next, if any. */
interface Reached {
  key: Pick<
    PropagationTreeNode,
    'attrId' | 'attrName' | 'newAttrName' | 'conflictReason' | 'isAdd' | 'isRemove' | 'isFound'
  >;
  next?: AttrItem | false;
}

/** Every key that the changed identifiers of an entity reach, as trees along the lines. */
export function collectRecursively(
  model: ModelRecord,
  entityId: string,
  mode: Mode,
  followed: Followed[],
): IdentifierChange[] {
  const draft = new ModelDraft(model);
  /** By key, what is left of it without the lines that no longer bring it. While another one does, its copies stay. */
  const cutKeys = new Map<string, AttrItem>();
  let count = 0;

  const changeKey = (carried: AttrItem, newName: string, line: DiagramEdge): Reached => {
    const lineCount = toEdgeIdList(carried.edgeId).length;
    const rest = asBefore(draft, line.id, withoutLine(cutKeys.get(carried.id) ?? carried, line.id));
    cutKeys.set(carried.id, rest);
    const isRemove = mode === 'remove';
    const isLeft = !!rest.isIdentifier && isHeld(draft, line.target, rest);
    return {
      key: {
        attrId: carried.id,
        attrName: carried.text,
        newAttrName: isRemove ? null : newName,
        conflictReason: lineCount > 1 ? 'merged' : null,
        isRemove,
        isFound: isRemove && !isMade(carried),
      },
      next: !!carried.isIdentifier && (!isRemove || !isLeft) && carried,
    };
  };

  const collect = ({ identifier, newName }: Followed): PropagationTreeNode[] => {
    const visited = new Set<string>();
    const visit = (parent: string, identifier: AttrItem, depth: number): PropagationTreeNode[] => {
      const place = `${parent}-${identifier.text}`;
      if (depth > MAX_DEPTH || visited.has(place)) return [];
      visited.add(place);
      return draft.linesFrom(parent).flatMap((line) => {
        if (!isConfirmed(line) || !draft.hasItems(line.target)) return [];
        const items = draft.items(line.target);
        const carried = findKey(line, items, identifier);
        if ((mode === 'add') === !!carried) return [];
        if (mode === 'rename' && carried?.text === newName) return [];
        // In a tree, an identifier may be its own key.
        if (carried?.id === identifier.id) return [];

        const reached = carried ? changeKey(carried, newName, line) : addKey(model, draft, line, identifier);
        if (!reached) return [];
        const { key, next } = reached;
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

/** The key that a line is to bring. The draft gets it at once: another line may share it, or need one of its own. */
function addKey(
  model: ModelRecord,
  draft: ModelDraft,
  { id, target }: DiagramEdge,
  identifier: AttrItem,
): Reached | undefined {
  carryIdentifiers(draft, id, { identifierId: identifier.id });
  const line = draft.line(id);
  const key = line && findKey(line, draft.items(target), identifier);
  if (!key || key.id === identifier.id) return undefined;
  const isThere = attributesOf(model, target).some((item) => item.id === key.id);
  return {
    key: {
      attrId: isThere ? key.id : null,
      attrName: key.text,
      newAttrName: key.text,
      conflictReason: isThere ? 'merge_existing' : null,
      isAdd: true,
    },
    next: isIdentifying(line) && key,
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
