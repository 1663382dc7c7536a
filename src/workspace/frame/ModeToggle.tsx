import { Check, ChevronDown } from 'lucide-react';
import { Dropdown } from '@/ui/kit';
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
  const index = options.findIndex((option) => option.value === value);
  const present = options[Math.max(index, 0)];
  const next = options[(index + 1) % options.length];

  return (
    <div role="group" aria-label={name} className="mode-toggle">
      <button
        type="button"
        className={`mode-chip mode-${present.color}`}
        title={hint(present, next)}
        data-leaves-keys
        onClick={() => onChange(next.value)}
      >
        <present.icon size={14} aria-hidden />
        {present.label}
      </button>
      <Dropdown
        aria-label={`${name} 선택`}
        toggleClassName="mode-arrow"
        renderTitle={<ChevronDown size={12} aria-hidden />}
        placement="bottom-end"
        menuStyle={{ width: 120 }}
        activeKey={present.label}
      >
        {options.map((option) => (
          <Dropdown.Item key={option.label} eventKey={option.label} onClick={() => onChange(option.value)}>
            <option.icon size={14} className={`mode-${option.color}`} aria-hidden />
            {option.label}
            {option === present && <Check size={14} className="ms-auto" aria-hidden />}
          </Dropdown.Item>
        ))}
      </Dropdown>
    </div>
  );
}
