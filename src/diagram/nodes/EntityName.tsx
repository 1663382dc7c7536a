/*
 * Shows an entity's name in its header and edits it in place. EntityName decides which name
 * applies: logical, physical, or a guess made from the logical one. NameField holds the typed text
 * and makes sure it is written when the field closes, is scrolled over, leaves the view or the
 * model is saved. Its ref tracks what was last written, which keeps a rename by somebody else from
 * being overwritten by an untouched field.
 */
import { type ClipboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { useNameDecomposition } from '@/core/state/useNameDecomposition';
import { isTypedElsewhere } from '@/diagram/view/isTypedElsewhere';
import { takeNaming } from '@/diagram/view/wantedPlace';
import { inStepNamed } from '@/editing/editModel';
import { updateEntity } from '@/editing/entities';
import { forgetTypedName, keepTypedEntity } from '@/editing/typedNames';
import { firstPhysicalName, isFirstComplete } from '@/model/attributes/decomposeName';
import type { EntityNodeData } from '@/model/records/nodes';
import { classNames, useFieldKeys } from '@/ui/kit';
import { focusFirstAttribute } from './entityCommands';
import { NameInput, pasteInto } from './NameInput';
import { NameText } from './NameText';

interface EntityNameProps {
  id: string;
  data: EntityNodeData;
  isPhysical: boolean;
  /** Keys mean this entity: it alone is selected. */
  hasKeys: boolean;
  color: string;
  /** What stands before the name. */
  children: ReactNode;
}

/** The header with the entity's name; a double click anywhere in it or F2 opens the name. */
export function EntityName({ id, data, isPhysical, hasKeys, color, children }: EntityNameProps) {
  const { decomposeTableName } = useNameDecomposition();
  const { entityName = '', physicalName = '' } = data;
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    if (takeNaming(id)) setOpen(true);
  }, [id]);
  useEffect(() => {
    if (!hasKeys) return;
    const open = (event: KeyboardEvent) => {
      // A key press meant for another field must not open this name.
      if (event.key === 'F2' && !isTypedElsewhere(event)) setOpen(true);
    };
    document.addEventListener('keydown', open);
    return () => document.removeEventListener('keydown', open);
  }, [hasKeys]);
  // A physical name of nothing but spaces counts as missing.
  const isGuess = isPhysical && !physicalName.trim();

  // Needed only for a guess, so the logical name is not decomposed otherwise.
  const suggestions = isGuess ? decomposeTableName(entityName) : [];
  const guessed = firstPhysicalName(suggestions);
  // The field edits whichever name the view shows; the other one is left out of the change and
  // stays as it is.
  const asNamed = (name: string) => (isPhysical ? { physicalName: name } : { entityName: name });
  // With no physical name the guess is shown, or the logical name itself if the decomposition
  // yields nothing.
  const shown = isGuess ? guessed || entityName : isPhysical ? physicalName : entityName;
  // Letters that stand for unknown words are no name until somebody has completed them.
  const isUnfinished = (name: string) => name !== '' && name === guessed && !isFirstComplete(suggestions);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: F2 does the same
    <div className="entity-header" style={{ background: color }} onDoubleClick={() => setOpen(true)}>
      {children}
      <span className="entity-name">
        <span className="attr-name-copy">{isPhysical ? entityName : physicalName}</span>
        {isOpen ? (
          <NameField
            name={shown}
            onType={(name) => (name === shown ? forgetTypedName() : keepTypedEntity(id, asNamed(name)))}
            onCommit={(name) => updateEntity(id, asNamed(isUnfinished(name) ? '' : name))}
            onClose={(isTab) => {
              // After Tab the work goes on in the first attribute; leaving in another way just
              // closes the field.
              setOpen(false);
              if (isTab) focusFirstAttribute(id);
            }}
          />
        ) : (
          <span className={classNames('entity-name-text', !shown && 'is-missing', isGuess && 'is-guess')}>
            {shown ? <NameText name={shown} /> : '엔터티명 입력!'}
          </span>
        )}
      </span>
    </div>
  );
}

interface NameFieldProps {
  name: string;
  onType: (name: string) => void;
  onCommit: (name: string) => void;
  onClose: (isTab: boolean) => void;
}

function NameField({ name, onType, onCommit, onClose }: NameFieldProps) {
  // The name is taken over only when the field opens. Later changes to it do not replace what is
  // being typed.
  const [text, setText] = useState(name);
  const field = useRef<HTMLInputElement>(null);
  /** `written`: the name as this field found or last wrote it. Others may rename the entity meanwhile. */
  const latest = useRef({ text, name, onCommit, written: name, isDone: false });
  // The spread carries written and isDone over from the last render; the other values are renewed.
  latest.current = { ...latest.current, text, name, onCommit };

  // Notes the text as written before passing it on, so later comparisons already count it as done.
  const write = useRef((typed: string) => {
    latest.current.written = typed;
    forgetTypedName();
    latest.current.onCommit(typed);
  }).current;
  // Suppose the field opened with A and somebody renames the entity to B. If the text is still A,
  // it equals written but not the current name, so nothing is written and B stands. Text that
  // differs from written is always stored.
  const commit = useRef(() => {
    // Closing by Tab removes the input, which can bring a blur and the cleanup after it; only the
    // first of them may write.
    if (latest.current.isDone) return;
    latest.current.isDone = true;
    forgetTypedName();
    // The input has the newest text. After unmounting the ref is empty, and the text of the last
    // render takes its place.
    const typed = field.current?.value ?? latest.current.text;
    // Left as it is, the name is written too: one that was only guessed becomes the entity's own.
    if (typed !== latest.current.written || latest.current.name === typed) write(typed);
  }).current;
  const close = (isTab: boolean) => {
    commit();
    onClose(isTab);
  };

  // A box that leaves the view takes its field along, but not what was typed.
  useEffect(() => {
    // The whole name is selected, so typing replaces it.
    field.current?.select();
    return () => {
      // Untouched text is not written here, so a guess does not become the stored name merely
      // because the box went out of view.
      if (latest.current.text !== latest.current.written) commit();
    };
  }, [commit]);
  useEvent('FLOW-SAVE', () => {
    // Saving writes the unfinished text but leaves the field open and does not set isDone, so
    // typing can go on.
    if (text !== latest.current.written) write(text);
  });

  const paste = (event: ClipboardEvent<HTMLInputElement>) => {
    // The text is inserted by pasteInto; the browser's own paste would add it a second time.
    event.preventDefault();
    const pasted = event.clipboardData.getData('text/plain').trim();
    if (!pasted) return;
    const { currentTarget: input } = event;
    pasteInto(input, pasted);
    // pasteInto changes the input directly, so the state has to follow or the next render would
    // put back the old text.
    setText(input.value);
    // A paste is written at once, as a named editing step of its own, without waiting for the
    // field to close.
    inStepNamed(`엔터티명 붙여넣기: ${name || pasted}`, () => write(input.value));
  };

  const keys = useFieldKeys((key, event) => {
    if (key !== 'Tab') return;
    // Otherwise the browser would also move the focus, to whatever comes next on the page.
    event?.preventDefault();
    close(true);
  });

  return (
    <NameInput
      ref={field}
      autoFocus
      aria-label="엔터티명"
      value={text}
      onChange={(event) => {
        setText(event.currentTarget.value);
        onType(event.currentTarget.value);
      }}
      onBlur={() => close(false)}
      onWheel={() => close(false)}
      onPaste={paste}
      onCompositionEnd={keys.onCompositionEnd}
      onKeyDown={keys.onKeyDown}
      onDoubleClick={(event) => event.stopPropagation()}
    />
  );
}
