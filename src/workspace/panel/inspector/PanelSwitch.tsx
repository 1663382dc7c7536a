import { classNames, Switcher } from '@/ui/kit';

interface Props {
  label: string;
  checked: boolean;
  color: 'amber' | 'red' | 'green';
  disabled?: boolean;
  onChange: (isOn: boolean) => void;
}

/** A small switch with its name. */
export const PanelSwitch = ({ label, checked, color, disabled = false, onChange }: Props) => (
  <span className={classNames('panel-switch', disabled && 'opacity-50')}>
    <Switcher
      aria-label={label}
      checked={checked}
      disabled={disabled}
      color={`${color}-500`}
      // A `Switcher` that is given `checked` reports the state before the press; a panel wants the new one.
      onChange={(wasOn) => onChange(!wasOn)}
    />
    <span aria-hidden>{label}</span>
  </span>
);
