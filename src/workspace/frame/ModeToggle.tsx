import { Check, ChevronDown } from 'lucide-react';
import { useRef, useState } from 'react';
import { classNames } from '@/ui/kit';
import { useOutsidePress } from '@/ui/kit/useOutsidePress';
import type { ToggleOption } from './modeOptions';

interface Props<Value> {
  /** What is switched, for the arrow that opens the list. */
  name: string;
  options: ToggleOption<Value>[];
  value: Value;
  /** The hover text, from the present option and the one a click leads to. */
  hint: (present: ToggleOption<Value>, next: ToggleOption<Value>) => string;
  onChange: (value: Value) => void;
}

/** A chip that steps to the next option, with an arrow for the list of all. */
export function ModeToggle<Value>({ name, options, value, hint, onChange }: Props<Value>) {
  const [isOpen, setIsOpen] = useState(false);
  const box = useRef<HTMLDivElement>(null);
  useOutsidePress([box], () => setIsOpen(false), isOpen);

  const index = options.findIndex((option) => option.value === value);
  const present = options[Math.max(index, 0)];
  const next = options[(index + 1) % options.length];

  return (
    <div
      ref={box}
      role="group"
      aria-label={name}
      className="mode-toggle"
      onKeyDown={(event) => {
        if (event.key === 'Escape') setIsOpen(false);
      }}
    >
      <button
        type="button"
        className={`mode-chip mode-${present.color}`}
        title={hint(present, next)}
        onClick={() => onChange(next.value)}
      >
        <present.icon size={14} aria-hidden />
        {present.label}
      </button>
      <button
        type="button"
        className="mode-arrow"
        aria-label={`${name} 선택`}
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        <ChevronDown
          size={12}
          className={classNames('transition-transform', isOpen && 'rotate-180')}
          aria-hidden
        />
      </button>
      {isOpen && (
        <div className="mode-list" role="listbox" aria-label={name}>
          {options.map((option) => (
            <button
              key={option.label}
              type="button"
              role="option"
              aria-selected={option === present}
              className="mode-option"
              onClick={() => {
                onChange(option.value);
                setIsOpen(false);
              }}
            >
              <option.icon size={14} className={`mode-${option.color}`} aria-hidden />
              {option.label}
              {option === present && <Check size={14} className="ms-auto" aria-hidden />}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
