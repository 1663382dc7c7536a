import { IN_USE, STOPPED } from '@/collab/groups/codes';
import { Radio } from '@/ui/kit';

interface Props {
  label: string;
  /** What the user reads for what goes on, and for what has ended. */
  names: [string, string];
  value: string;
  onChange: (status: string) => void;
}

/** Lists what goes on, or what has ended. */
export const StatusFilter = ({ label, names, value, onChange }: Props) => (
  <Radio.Group className="shrink-0" aria-label={label} value={value} onChange={onChange}>
    <Radio value={IN_USE}>{names[0]}</Radio>
    <Radio value={STOPPED}>{names[1]}</Radio>
  </Radio.Group>
);
