import { Check, Pencil, X } from 'lucide-react';
import { type KeyboardEvent, useMemo, useState } from 'react';
import { activeModel, useAppSelector } from '@/core/state/store';
import { tellUnmergeable } from '@/editing/attributes';
import { askToMerge } from '@/editing/questions';
import { renameLineKey, restoreLine } from '@/editing/relationships';
import { physicalNameIn } from '@/model/attributes/nameColumns';
import type { AttrItem } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { findAttrGroup } from '@/model/records/lookups';
import { nameInView } from '@/model/records/names';
import {
  carriesLine,
  findByColumn,
  findByName,
  findKey,
  isConfirmed,
} from '@/model/relationships/carriedKeys';
import { resolveParentAttributes, staysBehind } from '@/model/relationships/renameKey';
import { classNames, Input, isEcho } from '@/ui/kit';

const NO_ITEMS: AttrItem[] = [];

const useItems = (entityId: string): AttrItem[] =>
  useAppSelector((state) => findAttrGroup(state.base.common.modelInfo.attrs, entityId)?.items) ?? NO_ITEMS;

/** A key whose name is being edited, and what stands in its field. */
export interface EditedKey {
  id: string;
  text: string;
  /** The name is that of its column. */
  isPhysical?: boolean;
}

/** Gives a key its new name, or asks when another attribute of the child bears it. */
export function renameEditedKey(line: DiagramEdge, { id, text, isPhysical = false }: EditedKey): void {
  const items = findAttrGroup(activeModel().attrs, line.target)?.items ?? NO_ITEMS;
  const item = items.find((other) => other.id === id);
  const newValue = text.trim();
  const oldValue = item && nameInView(isPhysical, item.text, item.physicalName);
  if (!item || !oldValue || !newValue || newValue === oldValue) return;
  const others = items.filter((other) => other !== item);
  const namesake = (isPhysical ? findByColumn : findByName)(others, newValue);
  if (namesake) {
    const clash = {
      entityId: line.target,
      sourceItem: item,
      targetItem: namesake,
      oldValue,
      newValue,
      isPhysical,
    };
    // Where both attributes stay, nothing is merged: only this line itself can't have one of them twice.
    const isMerge = !staysBehind(activeModel(), line, item, namesake);
    if ((isMerge || carriesLine(namesake, line.id)) && tellUnmergeable(clash)) return;
    if (isMerge) {
      askToMerge(clash);
      return;
    }
  }
  renameLineKey(line.id, item.id, newValue, isPhysical);
}

interface NameFieldProps {
  item: AttrItem;
  items: AttrItem[];
  nameOf: (item: AttrItem) => string;
  text: string;
  onType: (text: string) => void;
  onCommit: () => void;
  onCancel: () => void;
}

/** The name of a key while it is edited, with the child's other names to pick from. */
function NameRow({ item, items, nameOf, text, onType, onCommit, onCancel }: NameFieldProps) {
  const [isListOpen, setListOpen] = useState(true);
  const wanted = text === nameOf(item) ? '' : text.toLowerCase();
  const names = items.filter(
    (other) => other !== item && other.text && nameOf(other).toLowerCase().includes(wanted),
  );
  const handleKey = (event: KeyboardEvent) => {
    event.stopPropagation();
    if (event.key === 'Escape') onCancel();
  };
  return (
    <>
      <td className="relative">
        <Input
          autoFocus
          size="sm"
          aria-label="타겟속성명"
          value={text}
          onChange={({ target }) => {
            onType(target.value);
            setListOpen(true);
          }}
          onEnter={onCommit}
          onKeyDown={handleKey}
          onBlur={() => setListOpen(false)}
        />
        {isListOpen && names.length > 0 && (
          <ul className="relationship-names">
            {names.map((other) => (
              <li key={other.id}>
                <button
                  type="button"
                  tabIndex={-1}
                  // A press would take the focus from the field, and with it the list.
                  onMouseDown={(event) => {
                    event.preventDefault();
                    onType(nameOf(other));
                    setListOpen(false);
                  }}
                >
                  {nameOf(other)}
                </button>
              </li>
            ))}
          </ul>
        )}
      </td>
      <td className="whitespace-nowrap">
        <button type="button" aria-label="적용" title="적용" onClick={onCommit}>
          <Check size={14} />
        </button>
        <button type="button" aria-label="취소" title="취소" onClick={onCancel}>
          <X size={14} />
        </button>
      </td>
    </>
  );
}

/** What a suggestion would carry. */
const PreviewRow = ({ parentName = '', name = '추정 속성' }: { parentName?: string; name?: string }) => (
  <tr className="text-quiet italic">
    <td>{parentName}</td>
    <td>{name}</td>
    <td title="미확정 상태 (확정 시 추가됨)">?</td>
  </tr>
);

/**
 * The end of an edit takes its field away, a merge the whole row. Without the keyboard on what comes in their place, the
 * next key would be for the diagram behind, where Delete means the line.
 */
function takeFreeKeyboard(button: HTMLButtonElement | null): void {
  if (document.activeElement === document.body) button?.focus({ preventScroll: true });
}

interface RelationshipAttributesProps {
  line: DiagramEdge;
  edited: EditedKey | undefined;
  onEdit: (key: EditedKey | undefined) => void;
}

/** The keys that a line put into its child, each beside the attribute it came from. */
export function RelationshipAttributes({ line, edited, onEdit }: RelationshipAttributesProps) {
  const items = useItems(line.target);
  const parentItems = useItems(line.source);
  const model = useAppSelector((state) => state.base.common.modelInfo);
  const keys = useMemo(() => {
    // In the order of the parent: a new name may bring a new row, and must not change the places of the others.
    const placeOf = (key: AttrItem) =>
      parentItems.findIndex((item) => item.isIdentifier && findKey(line, items, item) === key);
    return items.filter((item) => carriesLine(item, line.id)).sort((a, b) => placeOf(a) - placeOf(b));
  }, [items, parentItems, line]);
  const isSuggestion = !isConfirmed(line);
  const isPhysical = useAppSelector((state) => state.base.common.diagramMode === 'P');
  const nameOf = ({ text, physicalName }: AttrItem) => nameInView(isPhysical, text, physicalName);
  const nameAmong = (all: AttrItem[], name?: string) => {
    const item = name && findByName(all, name);
    return item ? nameInView(isPhysical, item.text, physicalNameIn(all, item)) : name;
  };

  if (keys.length === 0 && !isSuggestion) {
    const hasIdentifiers = parentItems.some((item) => item.isIdentifier);
    return (
      <fieldset>
        <legend>관계 속성</legend>
        {hasIdentifiers ? (
          <p className="flex items-center justify-between text-xs">
            이 관계에 의해 복제된 속성이 없습니다.
            <button
              type="button"
              className="text-blue-600 hover:underline dark:text-blue-400"
              onClick={() => restoreLine(line.id)}
            >
              복구
            </button>
          </p>
        ) : (
          <p className="text-xs text-red-600 dark:text-red-400">
            원천 엔터티에 식별자가 없어 복제할 속성이 없습니다.
          </p>
        )}
      </fieldset>
    );
  }
  return (
    <fieldset>
      <legend>관계 속성</legend>
      <div className={classNames('relationship-keys', edited && 'is-editing')}>
        <table>
          <thead>
            <tr>
              <th>원천속성명</th>
              <th>타겟속성명</th>
              <th className="w-12" />
            </tr>
          </thead>
          <tbody>
            {keys.length === 0 && (
              <PreviewRow
                parentName={nameAmong(parentItems, line.data?.matchedParentAttributeName)}
                name={nameAmong(items, line.data?.matchedAttributeName)}
              />
            )}
            {keys.map((item) => (
              <tr key={item.id} className={item.isIdentifier ? 'font-semibold' : undefined}>
                <td>
                  {resolveParentAttributes(model, line.id, item.text)
                    .map((name) => nameAmong(parentItems, name))
                    .join(', ')}
                </td>
                {item.id === edited?.id ? (
                  <NameRow
                    item={item}
                    items={items}
                    nameOf={nameOf}
                    text={edited.text}
                    onType={(text) => onEdit({ ...edited, text })}
                    onCancel={() => onEdit(undefined)}
                    onCommit={() => {
                      onEdit(undefined);
                      renameEditedKey(line, edited);
                    }}
                  />
                ) : (
                  <>
                    <td>{nameAmong(items, item.text)}</td>
                    <td>
                      <button
                        ref={takeFreeKeyboard}
                        type="button"
                        aria-label="수정"
                        title="수정"
                        onKeyDown={(event) => {
                          // The Enter that ended the name may still be held down, or come twice after a Korean one.
                          if (event.key === 'Enter' && (event.repeat || isEcho(event)))
                            event.preventDefault();
                        }}
                        onClick={() => {
                          if (edited) renameEditedKey(line, edited);
                          onEdit({ id: item.id, text: nameOf(item), isPhysical });
                        }}
                      >
                        <Pencil size={13} />
                      </button>
                    </td>
                  </>
                )}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </fieldset>
  );
}
