import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { carriesLine, findKey, isMade, isOwnIdentifier, withoutLine } from './carriedKeys';
import type { ModelDraft } from './modelDraft';
import { asBefore } from './symbolsBefore';

/**
 * Takes from the child of `line` the keys that `chosen` picks, and their copies further down. A key that
 * another line carries too only loses this line, and so does what `isTheirs` spares: by default, what was there before.
 * `leave` says what stays of the others, if anything.
 */
export function takeKeysBack(
  draft: ModelDraft,
  line: DiagramEdge,
  chosen: (item: AttrItem) => boolean = () => true,
  leave: (item: AttrItem, through: DiagramEdge) => AttrItem[] = () => [],
  isTheirs: (item: AttrItem) => boolean = isMade,
): void {
  const open = draft
    .items(line.target)
    .filter((item) => carriesLine(item, line.id) && chosen(item))
    .map((item) => ({ line, itemId: item.id }));
  const lineIds = new Set<string>();
  for (let next = open.pop(); next; next = open.pop()) {
    const { line: through, itemId } = next;
    lineIds.add(through.id);
    const items = draft.items(through.target);
    const key = items.find((item) => item.id === itemId);
    if (!key || !carriesLine(key, through.id)) continue;
    const rest = asBefore(draft, through.id, withoutLine(key, through.id));
    const stays = isHeld(draft, through.target, rest) || !isTheirs(key) || isOwnIdentifier(through, key);
    if (!stays || !!rest.isIdentifier !== !!key.isIdentifier) {
      for (const below of draft.linesFrom(through.target)) {
        const copy = findKey(below, draft.items(below.target), key);
        if (copy) open.push({ line: below, itemId: copy.id });
      }
    }
    const kept = stays ? [rest] : leave(rest, through);
    draft.setItems(
      through.target,
      items.flatMap((item) => (item === key ? kept : [item])),
    );
  }
  for (const id of lineIds) draft.relabel(id);
}

/** Whether a line still brings the key. In a tree, its own line passes on what others have brought: it alone holds nothing. */
export const isHeld = (draft: ModelDraft, entityId: string, key: AttrItem): boolean =>
  toEdgeIdList(key.edgeId).some((id) => {
    const line = draft.line(id);
    if (line?.source !== entityId) return !!id;
    const items = draft.items(entityId);
    return draft
      .identifiers(entityId)
      .some((each) => each.id !== key.id && findKey(line, items, each)?.id === key.id);
  });
