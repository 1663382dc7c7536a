/*
 * Offers groups and assignments as dropdowns that differ only in how records become options. Each
 * one filters its records by status, maps them to a value and a label, and hands the remaining
 * props to one shared select. That select passes plain strings out, so callers never handle option
 * objects.
 */
import type { ShareGroupAssignment } from '@/account/client/shareGroups';
import { managerName, PROJECT, shareGroupTypeLabel } from '@/collab/groups/codes';
import type { ShareGroup } from '@/core/state/userSlice';
import { Select } from '@/ui/kit';

interface Option {
  value: string;
  label: string;
}

interface Props {
  className: string;
  /** Empty for none. */
  value: string;
  onChange: (value: string) => void;
}

const NONE: Option = { value: '', label: '선택하세요' };

function TargetSelect({
  options,
  value,
  onChange,
  ...select
}: Props & { 'aria-label': string; isDisabled?: boolean; options: Option[] }) {
  // A value that no option carries is shown as NONE, while the caller's own value stays as it was.
  return (
    <Select<Option>
      {...select}
      options={[NONE, ...options]}
      value={options.find((option) => option.value === value) ?? NONE}
      onChange={(option) => onChange(option?.value ?? '')}
    />
  );
}

interface GroupProps extends Props {
  groups: ShareGroup[];
  /** Lists the groups of this status, and the chosen one. */
  status: string;
  /** Users by their ids, to tell who manages each group. */
  names?: ReadonlyMap<string, string>;
}

export function GroupSelect({ groups, status, names, ...select }: GroupProps) {
  // The chosen group stays listed whatever its status; without that, switching `status` would show
  // NONE for a group that is still chosen.
  const options = groups
    .filter(({ mdlrmdlShrgrpId, shrgrpScd }) => mdlrmdlShrgrpId === select.value || shrgrpScd === status)
    .map((group) => {
      // A group without a type counts as PROJECT. With `names`, a label reads like 모델링 교육 (교육) —
      // 관리자: 김하나.
      const label = `${group.shrgrpNm} (${shareGroupTypeLabel(group.shrgrpTcd || PROJECT)})`;
      return {
        value: group.mdlrmdlShrgrpId,
        label: names ? `${label} — 관리자: ${managerName(group, names)}` : label,
      };
    });
  return <TargetSelect {...select} aria-label="그룹명" options={options} />;
}

interface AssignmentProps extends Props {
  assignments: ShareGroupAssignment[] | undefined;
  /** Lists the assignments of this status, and the chosen one. */
  status: string;
  isDisabled: boolean;
}

export function AssignmentSelect({ assignments = [], status, ...select }: AssignmentProps) {
  // Assignments are told apart by name, which is both value and label. An undefined list leaves
  // just NONE.
  const options = assignments
    .filter(({ shrgrpAsmtNm, shrgrpAsmtScd }) => shrgrpAsmtNm === select.value || shrgrpAsmtScd === status)
    .map(({ shrgrpAsmtNm }) => ({ value: shrgrpAsmtNm, label: shrgrpAsmtNm }));
  return <TargetSelect {...select} aria-label="과제명" options={options} />;
}
