import { Chip, type Tone } from '@/analysis/structure/frame/Chip';

const TYPES: Record<string, { tone: Tone; label: string }> = {
  string: { tone: 'blue', label: '문자' },
  number: { tone: 'green', label: '숫자' },
  date: { tone: 'purple', label: '일자' },
};

interface Props {
  type: string;
  title?: string;
  /** Makes it a button that leads to the next type. */
  onTurn?: () => void;
}

/** What kind of values a column holds. */
export function TypeBadge({ type, title, onTurn }: Props) {
  const { tone, label } = TYPES[type] ?? { tone: 'gray', label: type };
  const chip = (
    <Chip tone={tone} title={title}>
      {label}
    </Chip>
  );
  if (!onTurn) return chip;
  return (
    <button type="button" onClick={onTurn}>
      {chip}
    </button>
  );
}
