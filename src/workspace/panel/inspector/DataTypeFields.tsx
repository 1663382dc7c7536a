/*
 * Edits the type, length and precision of one attribute. The values come in with `item` and go
 * back out through `onWrite`; the only state kept here is the message and the precision noted when
 * the length field is entered. What is typed goes through a rule of `dataType` first, and `take`
 * turns the answer into a message and, where the rule allows it, a write.
 */
import { useState } from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { sizeText } from '@/model/attributes/typeText';
import type { AttrItem } from '@/model/records/attributes';
import { Select } from '@/ui/kit';
import {
  DATA_TYPES,
  hasLength,
  hasPrecision,
  type SizeChange,
  typeLength,
  typePrecision,
  withType,
} from './dataType';
import { Field } from './Field';
import { SavedText } from './SavedText';

/** Scripts and files bring types that are not on offer here: the present one can always be kept. */
const choicesBeside = (type: string) =>
  [...new Set(['', type, ...DATA_TYPES])].map((value) => ({ value, label: value || '선택' }));

interface Props {
  item: AttrItem;
  onWrite: (fields: Partial<AttrItem>, visit?: string) => void;
}

export function DataTypeFields({ item, onWrite }: Props) {
  const [message, setMessage] = useState('');
  // With precision 8, typing 15 passes through 1, which writes an empty precision. The next letter
  // is judged against the noted 8, not the emptied value, so 15 brings the 8 back.
  const [enteredPrecision, setEnteredPrecision] = useState('');
  // Undo and redo change the values without passing `take`, so a message about the former text
  // would stay.
  useEvent('UNDO-REDO-APPLIED', () => setMessage(''));
  const type = item.dataType ?? '';
  const types = choicesBeside(type);
  const length = sizeText(item.dataLength);
  const precision = sizeText(item.dataPrecision);

  const take = (change: SizeChange | undefined, visit: string) => {
    // Text with anything but digits gives undefined: nothing is written and the message stays as
    // it was.
    if (!change) return;
    setMessage(change.message);
    // A refused precision has a message but no fields, so the stored value stays.
    if (change.fields) onWrite(change.fields, visit);
  };
  return (
    <>
      <Field label="타입">
        <Select
          size="xs"
          aria-label="데이터 타입"
          options={types}
          value={types.find(({ value }) => value === type)}
          onChange={(choice) => {
            setMessage('');
            onWrite(withType(item, choice?.value ?? ''));
          }}
        />
      </Field>
      <Field label="길이">
        <div className="flex items-center gap-2">
          <SavedText
            aria-label="길이"
            placeholder="-"
            inputMode="numeric"
            value={length}
            disabled={!hasLength(item.dataType)}
            onFocus={() => setEnteredPrecision(precision)}
            onType={(text, visit) => take(typeLength(text, enteredPrecision), visit)}
          />
          <span className="inspector-label">정밀도</span>
          <SavedText
            aria-label="정밀도"
            placeholder="-"
            inputMode="numeric"
            value={precision}
            disabled={!hasPrecision(item.dataType)}
            onType={(text, visit) => take(typePrecision(text, length), visit)}
          />
        </div>
      </Field>
      {message && (
        <p role="alert" className="text-xs text-red-600 dark:text-red-400">
          {message}
        </p>
      )}
    </>
  );
}
