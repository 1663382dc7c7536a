/*
 * Shows a code as its label in a small select and reports the bare code when another is chosen. A
 * value that isn't among the codes is shown as it stands, and a cleared choice isn't reported.
 */
import type { Label } from '@/collab/groups/codes';
import { Select } from '@/ui/kit';

interface Props {
  label: string;
  codes: readonly Label[];
  value: string;
  isDisabled?: boolean;
  onChange: (code: string) => void;
}

/** One of the server's codes, by its label. */
export const CodeSelect = ({ label, codes, value, isDisabled, onChange }: Props) => (
  <Select<Label>
    size="xs"
    className="w-28 max-w-full"
    aria-label={label}
    isSearchable={false}
    isDisabled={isDisabled}
    options={codes}
    getOptionValue={({ code }) => code}
    value={codes.find(({ code }) => code === value) ?? { code: value, label: value }}
    onChange={(option) => option && onChange(option.code)}
  />
);
