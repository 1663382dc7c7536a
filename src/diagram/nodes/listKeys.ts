import { copyText } from '@/core/bus/copyText';
import { canBeStyled, changeStyle } from '@/editing/attributes';
import { physicalNameIn } from '@/model/attributes/nameColumns';
import type { AttrItem, AttrTextStyle } from '@/model/records/attributes';

interface ListState {
  entityId: string;
  items: AttrItem[];
  isPhysical: boolean;
  shown: AttrItem[];
  focusedId: string | undefined;
  selection: ReadonlySet<string>;
  list: HTMLElement | null;
  select: (ids: ReadonlySet<string>) => void;
}

/** By the place of the key: the letters are others while Korean is typed. */
const STYLE_KEYS: Record<string, keyof Omit<AttrTextStyle, 'fontColor'>> = {
  KeyB: 'bold',
  KeyI: 'italic',
  KeyU: 'strikethrough',
};

const NONE: ReadonlySet<string> = new Set();

/** Keys that mean the attribute list as a whole; true when `event` was one of them. */
function answer(event: KeyboardEvent, state: ListState): boolean {
  const { entityId, items, isPhysical, shown, focusedId, selection, list, select } = state;
  if (event.key === 'Escape' && selection.size > 0) select(NONE);
  // Whoever has marked attributes doesn't mean to move or delete the box that holds them.
  const isForRows = selection.size > 0 && event.target === document.body;
  if (isForRows && /^(Delete|Backspace|Arrow)/.test(event.key)) return true;
  if (!(event.ctrlKey || event.metaKey) || event.altKey) return false;

  if (event.code === 'KeyC' && selection.size > 0) {
    const nameOf = (item: AttrItem) => (isPhysical && physicalNameIn(items, item)) || item.text;
    const names = items.filter((item) => selection.has(item.id)).map(nameOf);
    const text = names.join('\n');
    if (text) void copyText(text);
    return true;
  }
  if (event.code === 'KeyA' && list?.contains(document.activeElement)) {
    select(new Set(items.map((item) => item.id)));
    (document.activeElement as HTMLElement).blur();
    return true;
  }
  const flag = STYLE_KEYS[event.code];
  if (!flag || !focusedId) return false;
  const item = shown.find((other) => other.id === focusedId);
  if (item && canBeStyled(item)) changeStyle(entityId, item.id, { [flag]: !item.style?.[flag] });
  return true;
}

export function handleListKey(event: KeyboardEvent, state: ListState): void {
  if (!answer(event, state)) return;
  event.preventDefault();
  event.stopPropagation();
}
