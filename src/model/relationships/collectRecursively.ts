import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import { entityNameOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { duplicateName, findKey, isConfirmed, isIdentifying, mappedName } from './carriedKeys';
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

/** Every key that the changed identifiers of an entity reach, as trees along the lines. */
export function collectRecursively(
  model: ModelRecord,
  entityId: string,
  mode: Mode,
  followed: Followed[],
): IdentifierChange[] {
  const draft = new ModelDraft(model);
  /** The lines that bring a key no longer. One that comes by another line as well stays, and its copies with it. */
  const cutLines = new Map<string, number>();
  let count = 0;

  const collect = ({ identifier, newName }: Followed): PropagationTreeNode[] => {
    const visited = new Set<string>();
    const visit = (parent: string, identifier: Identifier, depth: number): PropagationTreeNode[] => {
      const key = `${parent}-${identifier.text}`;
      if (depth > MAX_DEPTH || visited.has(key)) return [];
      visited.add(key);
      return draft.linesFrom(parent).flatMap((line) => {
        if (!isConfirmed(line) || !draft.hasItems(line.target)) return [];
        const items = draft.items(line.target);
        const carried = findKey(line, items, identifier);
        if (mode === 'add' ? carried : !carried) return [];
        if (mode === 'rename' && carried?.text === newName) return [];

        const isOwnParent = line.source === line.target;
        const wanted = mappedName(line, identifier.text) ?? identifier.text;
        const namesake = items.find((item) => item.text === wanted);
        const existing = carried ?? (isOwnParent ? undefined : namesake);
        const attrName = existing?.text ?? (namesake ? duplicateName(wanted, items) : wanted);
        const lineCount = toEdgeIdList(carried?.edgeId).length;
        const conflictReason = mode === 'add' ? existing && 'merge_existing' : lineCount > 1 && 'merged';
        const node: PropagationTreeNode = {
          id: `prop_${count++}`,
          entityId: line.target,
          entityName: entityNameOf(model.nodes, line.target),
          attrId: existing?.id ?? null,
          attrName,
          newAttrName: mode === 'rename' ? newName : mode === 'add' ? attrName : null,
          edgeId: line.id,
          hasConflict: !!conflictReason,
          conflictReason: conflictReason || null,
          relationType: isIdentifying(line) ? 'identifying' : 'non-identifying',
          ...(mode === 'add' ? { isAdd: true } : { isRemove: mode === 'remove' }),
          children: [],
        };
        let isPassedOn = isIdentifying(line) && (!existing || !!existing.isIdentifier);
        if (carried) {
          const cut = (cutLines.get(carried.id) ?? 0) + 1;
          cutLines.set(carried.id, cut);
          isPassedOn = !!carried.isIdentifier && (mode !== 'remove' || cut >= lineCount);
        }
        if (isPassedOn) {
          const next = existing ?? { text: attrName, physicalName: identifier.physicalName };
          node.children = visit(line.target, next, depth + 1);
        }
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
