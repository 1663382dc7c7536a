import { Tag } from '@/ui/kit';
import { JOIN_STATUSES, labelOf, shareGroupTypeLabel } from './codes';

const GREY = 'border-0 bg-gray-100 text-gray-600 dark:bg-gray-700 dark:text-gray-300';
const BLUE = 'border-0 bg-blue-100 text-blue-700 dark:bg-blue-500/20 dark:text-blue-200';
const GREEN = 'border-0 bg-emerald-100 text-emerald-700 dark:bg-emerald-500/20 dark:text-emerald-200';
const PURPLE = 'border-0 bg-purple-100 text-purple-700 dark:bg-purple-500/20 dark:text-purple-200';
const AMBER = 'border-0 bg-amber-100 text-amber-700 dark:bg-amber-500/20 dark:text-amber-200';
const RED = 'border-0 bg-red-100 text-red-700 dark:bg-red-500/20 dark:text-red-200';

const TYPE_TINTS: Record<string, string> = { '001': BLUE, '002': GREEN, '003': PURPLE };
const JOIN_TINTS: Record<string, string> = { '001': GREEN, '002': AMBER, '003': RED, '004': GREY };

interface Props {
  code: string | undefined;
}

/** The kind of a group. */
export const ShareGroupTypeBadge = ({ code = '' }: Props) => (
  <Tag className={TYPE_TINTS[code] ?? GREY}>{shareGroupTypeLabel(code)}</Tag>
);

/** How far a user has come into a group. Whom its manager has sent away he sees in red. */
export const JoinStatusBadge = ({ code = '', isForManager }: Props & { isForManager?: boolean }) => (
  <Tag className={isForManager && code === '004' ? RED : (JOIN_TINTS[code] ?? GREY)}>
    {labelOf(JOIN_STATUSES, code)}
  </Tag>
);

/** Whether a group is in use. */
export const GroupStatusBadge = ({ isInUse }: { isInUse: boolean }) => (
  <Tag className={isInUse ? GREEN : GREY}>{isInUse ? '사용중' : '사용중지'}</Tag>
);

export const NewBadge = () => <Tag className={BLUE}>추가</Tag>;
