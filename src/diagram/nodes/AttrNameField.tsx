import {
  type ClipboardEvent,
  type CSSProperties,
  type FormEvent,
  type KeyboardEvent,
  useLayoutEffect,
  useRef,
} from 'react';
import { EventBus } from '@/core/bus/EventBus';
import { useEvent } from '@/core/bus/useEvent';
import {
  currentItems,
  insertRow,
  isPlainRename,
  moveAttribute,
  pasteNames,
  setSymbol,
} from '@/editing/attributes';
import { inStepNamed } from '@/editing/editModel';
import { onceAnswered, openQuestion } from '@/editing/questions';
import { raisesQuestion } from '@/editing/typedNames';
import { splitNames } from '@/model/attributes/editList';
import { toggledIdentifier, toggledMandatory } from '@/model/attributes/symbols';
import type { AttrItem } from '@/model/records/attributes';
import { useFieldKeys } from '@/ui/kit';
import { focusAttribute, holdField, insertInPlaceOf, stayInList } from './attributeFocus';
import { NameInput, pasteInto } from './NameInput';
import { removeRow } from './removeRow';
import { useReveal } from './useReveal';

/** The shown attribute `step` rows further down, if there is one. */
export type FindNeighbour = (itemId: string, step: 1 | -1) => AttrItem | undefined;

interface AttrNameFieldProps {
  entityId: string;
  item: AttrItem;
  isPhysical: boolean;
  value: string;
  /** The text is another one than that of the model. */
  isTyped: boolean;
  look: CSSProperties;
  onType: (name: string) => void;
  /** Writes what was typed; false when a question has to be answered first. */
  commit: () => boolean;
  findNeighbour: FindNeighbour;
}

/** The open name of the attribute in focus. Its keys are those of a list: typing never needs the mouse. */
export function AttrNameField({
  entityId,
  item,
  isPhysical,
  value,
  isTyped,
  look,
  onType,
  commit,
  findNeighbour,
}: AttrNameFieldProps) {
  const field = useRef<HTMLInputElement>(null);
  /** What the next paste was called by, if by key. */
  const pasteKey = useRef<'Ctrl' | 'Cmd'>(undefined);
  /** The row last typed in: it had a name, though the browser may have undone it since. */
  const typedId = useRef('');
  /** "#" or "*" whose key came while a syllable was open: the character follows and must not be typed. */
  const expectedMark = useRef('');

  /**
   * Nobody is there to answer a question. The saved work has the name as it is typed, and the question would only take it
   * out again. An emptied one is no name: the old one stays.
   */
  const commitUnasked = () => {
    if (!isTyped || !value || !raisesQuestion(entityId, item.id, value, isPhysical)) commit();
  };
  useEvent('FLOW-SAVE', (request) => (request?.isClosing ? commitUnasked() : void commit()));
  const reveal = useReveal();
  useLayoutEffect(() => {
    const { current: input } = field;
    return input ? holdField({ input, reveal: () => reveal(input) }) : undefined;
  }, [reveal]);

  const toggle = (mark: string) => {
    // The name first: keys that come of the new mark then bear it from the start.
    if (!commit() && !openQuestion()) return;
    onceAnswered(() => {
      const now = currentItems(entityId).find((other) => other.id === item.id) ?? item;
      setSymbol(entityId, item.id, mark === '#' ? toggledIdentifier(now) : toggledMandatory(now));
    });
  };

  /** Goes on once the name is written or, where it was taken, once the user has said what becomes of it. */
  const leaveTo = (findRow: () => AttrItem) => {
    if (commit() || openQuestion()) onceAnswered(() => focusAttribute(entityId, findRow()));
  };

  const go = (neighbour: AttrItem | undefined, event?: KeyboardEvent) => {
    if (!neighbour) return;
    event?.preventDefault();
    leaveTo(() => neighbour);
  };

  const addRow = () => {
    const isAtStart = field.current?.selectionEnd === 0;
    const rows = currentItems(entityId);
    leaveTo(() =>
      currentItems(entityId).some((other) => other.id === item.id)
        ? insertRow(entityId, item.id, isAtStart ? 'before' : 'after')
        : insertInPlaceOf(entityId, item.id, rows),
    );
  };

  const remove = () => {
    const next = findNeighbour(item.id, 1) ?? findNeighbour(item.id, -1);
    if (!removeRow(entityId, item.id)) return;
    onceAnswered(
      () => focusAttribute(entityId, next ?? currentItems(entityId)[0]),
      () => focusAttribute(entityId, item),
    );
  };

  const move = (step: 1 | -1) => {
    const neighbour = findNeighbour(item.id, step);
    if (!neighbour || !commit()) return;
    onceAnswered(() => {
      moveAttribute(entityId, item.id, neighbour.id);
      const moved = currentItems(entityId).find((other) => other.id === item.id);
      if (moved) focusAttribute(entityId, moved);
    });
  };

  const withControl = (key: string, event: KeyboardEvent) => {
    if (event.code === 'KeyZ' || event.code === 'KeyY') {
      // The browser undoes what is typed here; only then come the steps of the model.
      if (isTyped) return;
      event.preventDefault();
      const command = event.code === 'KeyY' || event.shiftKey ? 'REDO-EVENT' : 'UNDO-EVENT';
      stayInList(entityId, item.id, value !== '' || typedId.current === item.id, () =>
        EventBus.emit(command),
      );
      return;
    }
    pasteKey.current = event.code === 'KeyV' ? (event.ctrlKey ? 'Ctrl' : 'Cmd') : undefined;
    // The browser's own copying and pasting has to come: it alone may read the clipboard unasked.
    if (!/^Key[CXV]$/.test(event.code)) event.preventDefault();
    if (key === 'ArrowUp') move(-1);
    else if (key === 'ArrowDown') move(1);
    else if (key === 'Backspace' || key === 'Delete') remove();
  };

  const keys = useFieldKeys((key, event) => {
    const mark = event && markOf(event);
    if (event && !event.altKey && (event.ctrlKey || isCmdForList(event))) withControl(key, event);
    else if (mark) {
      event.preventDefault();
      toggle(mark);
    } else if (key === 'ArrowUp') go(findNeighbour(item.id, -1), event);
    else if (key === 'ArrowDown') go(findNeighbour(item.id, 1), event);
    else if (key === 'Tab') go(findNeighbour(item.id, event?.shiftKey ? -1 : 1), event);
    else if (key === 'Enter') {
      event?.preventDefault();
      addRow();
    }
  });

  const handlePaste = (event: ClipboardEvent<HTMLInputElement>) => {
    event.preventDefault();
    const text = event.clipboardData.getData('text/plain');
    // Who is at work on a name puts a text into it: a part that was cut out comes back to where the caret stands.
    // Cmd+V does so with every single name, as in any field of a Mac.
    const isForName = pasteKey.current === 'Cmd' || (isTyped && value);
    const isList = pasteKey.current && !(isForName && splitNames(text).length < 2);
    pasteKey.current = undefined;
    if (!text.trim()) return;
    const step = `속성명 붙여넣기: ${item.text || splitNames(text).join(', ')}`;
    if (isList) {
      // A name that was just cut out gets the pasted one: written first, none at all would cost it its keys.
      if (!value) onType((isPhysical ? item.physicalName : item.text) ?? '');
      const rows = [item.id];
      for (let next = findNeighbour(item.id, 1); next; next = findNeighbour(next.id, 1)) rows.push(next.id);
      if (commit())
        onceAnswered(() => inStepNamed(step, () => pasteNames(entityId, rows, splitNames(text), isPhysical)));
      return;
    }
    const { currentTarget: input } = event;
    pasteInto(input, text.replace(/\s*[\r\n]+\s*/g, ' '));
    onType(input.value);
    // A name that raises a question is written when the field is left.
    if (isPlainRename(entityId, item.id, input.value, isPhysical))
      queueMicrotask(() => inStepNamed(step, commit));
  };

  return (
    <NameInput
      ref={field}
      aria-label="속성명"
      look={look}
      value={value}
      onChange={(event) => {
        typedId.current = item.id;
        onType(event.currentTarget.value);
      }}
      onFocus={({ currentTarget: input }) => input.setSelectionRange(input.value.length, input.value.length)}
      onBlur={({ currentTarget }) => {
        // The field is still the active one when only the window goes behind another: the name isn't finished yet.
        if (document.activeElement !== currentTarget) commit();
      }}
      onWheel={(event) => event.currentTarget.blur()}
      onCopy={takeWhole}
      onCut={takeWhole}
      onPaste={handlePaste}
      onCompositionEnd={keys.onCompositionEnd}
      onKeyDown={(event) => {
        expectedMark.current = event.nativeEvent.isComposing ? markOf(event) : '';
        keys.onKeyDown(event);
      }}
      onBeforeInput={(event: FormEvent<HTMLInputElement>) => {
        const mark = expectedMark.current;
        if (!mark || (event.nativeEvent as InputEvent).data !== mark) return;
        expectedMark.current = '';
        event.preventDefault();
        toggle(mark);
      }}
    />
  );
}

/** With nothing marked, as after a click, the whole name is meant. */
function takeWhole({ currentTarget: input }: ClipboardEvent<HTMLInputElement>): void {
  if (input.selectionStart === input.selectionEnd) input.select();
}

/** On a Mac these keys are pressed with Cmd. Elsewhere the same flag is the Windows key, which is the system's. */
const isCmdForList = ({ metaKey, code }: KeyboardEvent): boolean =>
  metaKey && /^Key[VYZ]$/.test(code) && navigator.platform.startsWith('Mac');

/** Shift+3 and Shift+8, the star of the numeric keypad, or whatever types "#" and "*" on this keyboard. */
function markOf({ shiftKey, ctrlKey, key, code }: KeyboardEvent): '#' | '*' | '' {
  if (code === 'NumpadMultiply' && !ctrlKey) return '*';
  if (!shiftKey || ctrlKey) return '';
  if (key === '#' || code === 'Digit3') return '#';
  return key === '*' || code === 'Digit8' ? '*' : '';
}
