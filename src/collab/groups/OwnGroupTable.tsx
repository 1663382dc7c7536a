/*
 * Draws the groups handed in as a table of five columns, as plain text or as a badge for a code;
 * it loads nothing and keeps no state.
 */
import type { ShareGroup } from '@/core/state/userSlice';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { GroupStatusBadge, JoinStatusBadge, ShareGroupTypeBadge } from './badges';
import { IN_USE } from './codes';

/**
 * `joinScd` is the user's standing in the group, while `shrgrpScd` is the state of the group
 * itself: 001 means taking part in the one and in use in the other.
 */
type OwnGroup = ShareGroup & { joinScd: string };

interface Props {
  groups: OwnGroup[];
  userId: string;
  emptyText: string;
}

/** The groups that the user belongs to, or has asked to. */
export function OwnGroupTable({ groups, userId, emptyText }: Props) {
  const columns: ResultColumn<OwnGroup>[] = [
    { key: 'name', header: '그룹명', width: 36, text: ({ shrgrpNm }) => shrgrpNm },
    {
      key: 'type',
      header: '유형',
      width: 16,
      cell: ({ shrgrpTcd }) => <ShareGroupTypeBadge code={shrgrpTcd} />,
    },
    {
      key: 'joined',
      header: '참여상태',
      width: 16,
      cell: ({ joinScd }) => <JoinStatusBadge code={joinScd} />,
    },
    {
      key: 'role',
      header: '역할',
      width: 16,
      // The role is worked out by comparing ids, whatever `joinScd` says.
      text: ({ mgtUsrid }) => (mgtUsrid === userId ? '관리자' : '참여자'),
    },
    {
      key: 'status',
      header: '상태',
      width: 16,
      cell: ({ shrgrpScd }) => <GroupStatusBadge isInUse={shrgrpScd === IN_USE} />,
    },
  ];
  return (
    <ResultTable
      label="내 참여 현황"
      rows={groups}
      columns={columns}
      rowKey={({ mdlrmdlShrgrpId }) => mdlrmdlShrgrpId}
      rowHeight={42}
      emptyText={emptyText}
    />
  );
}
