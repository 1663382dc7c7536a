import type { AttrItem } from '@/model/records/attributes';
import { findKey, isConfirmed, shareKey, withoutLine } from './carriedKeys';
import { findKeyColumns } from './findKeyColumns';
import type { ModelDraft } from './modelDraft';

/**
 * The upper department in a tree is one of the same company, whose code is its own key there as long as it identifies. Sees
 * to that in `entityId` and wherever the draft has changed attributes.
 */
export function settleOwnKeys(draft: ModelDraft, entityId: string): void {
  for (const id of new Set([entityId, ...draft.changedEntities()])) {
    for (const line of draft.linesFrom(id)) {
      if (line.target !== id || !isConfirmed(line)) continue;
      const items = draft.items(id);
      const keyOf = (item: AttrItem) => findKey(line, items, item);
      const leadsUp = draft.identifiers(id).some((item) => (keyOf(item) ?? item) !== item);
      const columns = leadsUp ? findKeyColumns(draft, line) : undefined;
      const next = items.map((item) => {
        if (!item.isIdentifier && keyOf(item) === item) return withoutLine(item, line.id);
        return columns?.get(item)?.item === item ? shareKey(item, line) : item;
      });
      if (next.every((item, i) => item === items[i])) continue;
      draft.setItems(id, next);
      for (const [item, column] of columns ?? [])
        if (column.item === item) draft.mapName(line.id, item.text, item.text);
      draft.relabel(line.id);
    }
  }
}
