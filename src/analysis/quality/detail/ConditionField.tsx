/*
 * Holds the text of a condition and offers the earlier ones in a list under the field. Both the
 * text and the history belong to the parent: typing or picking goes out through onChange, and
 * removing entries through onHistory. The component itself keeps just the wish to see the list,
 * which focus and the history button set and which typing, Enter, a pick or a press outside takes
 * back.
 */
import { History, Trash2 } from 'lucide-react';
import { useRef, useState } from 'react';
import { Button, CloseButton, Input, useEscape, useOutsidePress } from '@/ui/kit';

interface Props {
  value: string;
  onChange: (condition: string) => void;
  onEnter: () => void;
  /** The last conditions, the newest first. */
  history: string[];
  /**
   * Takes the whole new list, not the entry that was removed; an empty array clears it.
   */
  onHistory: (history: string[]) => void;
}

/** The field for a condition, with those that were used before. */
export function ConditionField({ value, onChange, onEnter, history, onHistory }: Props) {
  const [isWanted, setIsWanted] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  // Derived from both, so focus with an empty history opens nothing, and removing the last entry
  // hides the list without a call to close.
  const isOpen = isWanted && history.length > 0;
  const close = () => setIsWanted(false);
  useOutsidePress([box], close, isOpen);
  useEscape(box, close, isOpen);

  return (
    <div ref={box} className="detail-condition">
      <Input
        size="xs"
        aria-label="조건절"
        placeholder="예: column1 = 'value' AND column2 > 100"
        value={value}
        onChange={({ target }) => {
          // The list of earlier conditions would lie over the button that is pressed next.
          close();
          onChange(target.value);
        }}
        onFocus={() => setIsWanted(true)}
        onBlur={({ relatedTarget }) => {
          // Focus that moves to a button of the list stays inside the box and must not close it,
          // or the button would be gone before its click. Without a relatedTarget the list is left
          // to useOutsidePress.
          if (relatedTarget && !box.current?.contains(relatedTarget)) close();
        }}
        onKeyDown={(event) => {
          // With the list open, Escape closes the list and goes no further up; with it closed, the
          // key is passed on to whatever surrounds the field.
          if (event.key !== 'Escape' || !isOpen) return;
          event.stopPropagation();
          close();
        }}
        onEnter={() => {
          close();
          onEnter();
        }}
      />
      {history.length > 0 && (
        <Button
          size="xs"
          variant="plain"
          title="이전 검색 기록"
          icon={<History />}
          aria-expanded={isOpen}
          onClick={() => setIsWanted(!isOpen)}
        />
      )}
      {isOpen && (
        <div className="detail-history">
          <header>
            최근 검색 기록
            <Button
              size="xs"
              variant="plain"
              title="기록 전체 삭제"
              icon={<Trash2 />}
              onClick={() => {
                onHistory([]);
                close();
              }}
            />
          </header>
          <ul>
            {history.map((condition) => (
              <li key={condition}>
                <button
                  type="button"
                  onClick={() => {
                    // Picking fills the field but runs no query, so the condition can still be
                    // edited.
                    onChange(condition);
                    close();
                  }}
                >
                  {condition}
                </button>
                <CloseButton
                  title="삭제"
                  onClick={() => onHistory(history.filter((other) => other !== condition))}
                />
              </li>
            ))}
          </ul>
        </div>
      )}
    </div>
  );
}
