import { type AttrItem, isNamed } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import { duplicateName, isCarried, isMade } from './carriedKeys';
import { changeAttributes } from './changeAttributes';
import { changeColumns } from './changeColumns';
import type { KeyChange } from './keyChange';
import type { AttrMergeInfo } from './mergeAttributes';
import { ModelDraft } from './modelDraft';
import { haveOtherColumns, haveTellingName } from './oneColumn';

/**
 * Whether merging would lose a column that a table has, or make an entity's own key that of a line, which may only be
 * called the same. What a line has made is no loss: its column is called as in the parent until it gets a place here.
 */
export function isOwnAtStake({ sourceItem, targetItem, newValue, isPhysical }: AttrMergeInfo): boolean {
  const named = { ...sourceItem, [isPhysical ? 'physicalName' : 'text']: newValue };
  const isMadeKey = (item: AttrItem) => isCarried(item) && isMade(item);
  if (![sourceItem, targetItem].some(isMadeKey) && haveOtherColumns(named, targetItem)) return true;
  if (isCarried(sourceItem) === isCarried(targetItem)) return false;
  const own = isCarried(sourceItem) ? targetItem : sourceItem;
  // A row that gets its first name may become the key next: with the mouse nobody can mark it before.
  const isKey = !!own.isIdentifier || !isNamed(own);
  return isKey && !haveTellingName(named, targetItem);
}

/** Leaves both attributes: the one that was given the other's name gets it with a number. */
export function keepBoth(
  model: ModelRecord,
  { entityId, sourceItem, newValue, isPhysical }: AttrMergeInfo,
): KeyChange {
  const items = new ModelDraft(model).items(entityId);
  const others = items.filter(({ id }) => id !== sourceItem.id);
  const withNames = (names: Partial<AttrItem>) =>
    items.map((item) => (item.id === sourceItem.id ? { ...item, ...names } : item));
  if (isPhysical) {
    const columns = others.map((item) => ({ ...item, text: item.physicalName ?? '' }));
    return changeColumns(model, entityId, withNames({ physicalName: duplicateName(newValue, columns) }));
  }
  return changeAttributes(model, entityId, withNames({ text: duplicateName(newValue, others) }));
}
