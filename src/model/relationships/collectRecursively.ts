import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import { entityNameOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { duplicateName, findKey, isConfirmed, isIdentifying, mappedName } from './carriedKeys';
import type { PropagationTreeNode } from './identifierRecords';
import { ModelDraft } from './modelDraft';

const MAX_DEPTH = 100;

export interface PropagationRequest {
  entityId: string;
  /** The identifier under the name that its keys know. */
  identifier: Pick<AttrItem, 'text' | 'physicalName'>;
  mode: 'add' | 'remove' | 'rename';
  newName?: string;
}

/** Why the user should look twice at `key` before it follows. */
function conflictOf(
  key: AttrItem | undefined,
  items: AttrItem[],
  { mode, newName }: Pick<PropagationRequest, 'mode' | 'newName'>,
): PropagationTreeNode['conflictReason'] {
  if (mode === 'add') return key ? 'merge_existing' : null;
  if (toEdgeIdList(key?.edgeId).length > 1) return 'merged';
  const isTaken = mode === 'rename' && items.some((item) => item !== key && item.text === newName);
  return isTaken ? 'duplicate' : null;
}

/** Every key that a changed identifier reaches, as a tree along the lines. */
export function collectRecursively(
  model: ModelRecord,
  { entityId, identifier, mode, newName }: PropagationRequest,
): PropagationTreeNode[] {
  const draft = new ModelDraft(model);
  const visited = new Set<string>();
  let count = 0;

  const visit = (
    parent: string,
    followed: PropagationRequest['identifier'],
    depth: number,
  ): PropagationTreeNode[] => {
    const key = `${parent}-${followed.text}`;
    if (depth > MAX_DEPTH || visited.has(key)) return [];
    visited.add(key);
    return draft.linesFrom(parent).flatMap((line) => {
      if (!isConfirmed(line) || !draft.hasItems(line.target)) return [];
      const items = draft.items(line.target);
      const carried = findKey(line, items, followed);
      if (mode === 'add' ? carried : !carried) return [];
      if (mode === 'rename' && carried?.text === newName) return [];

      const isOwnParent = line.source === line.target;
      const wanted = mappedName(line, followed.text) ?? followed.text;
      const namesake = items.find((item) => item.text === wanted);
      const existing = carried ?? (isOwnParent ? undefined : namesake);
      const attrName = existing?.text ?? (namesake ? duplicateName(wanted, items) : wanted);
      const conflictReason = conflictOf(existing, items, { mode, newName });
      const node: PropagationTreeNode = {
        id: `prop_${count++}`,
        entityId: line.target,
        entityName: entityNameOf(model.nodes, line.target),
        attrId: existing?.id ?? null,
        attrName,
        newAttrName: mode === 'rename' ? (newName ?? null) : mode === 'add' ? attrName : null,
        edgeId: line.id,
        hasConflict: conflictReason !== null,
        conflictReason,
        relationType: isIdentifying(line) ? 'identifying' : 'non-identifying',
        ...(mode === 'add' ? { isAdd: true } : { isRemove: mode === 'remove' }),
        children: [],
      };
      const isPassedOn = carried
        ? carried.isIdentifier
        : isIdentifying(line) && (!existing || existing.isIdentifier);
      if (isPassedOn) {
        const next = existing ?? { text: attrName, physicalName: followed.physicalName };
        node.children = visit(line.target, next, depth + 1);
      }
      return [node];
    });
  };
  return visit(entityId, identifier, 0);
}
