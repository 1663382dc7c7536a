/*
 * Lists groups with the way to join each, which depends on the type of the group: a number to type
 * in, a request to send, or only a note. It keeps no state: typed numbers go up through `onCode`
 * and come back in `codes`.
 */
import type { ShareGroup } from '@/core/state/userSlice';
import { Button, Input } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { ShareGroupTypeBadge } from './badges';
import { COURSE, isJoinCode, joinCodeOf, managerName, PROJECT, TEAM } from './codes';

interface Props {
  groups: ShareGroup[];
  names: ReadonlyMap<string, string> | undefined;
  /**
   * By group id. A group without an entry shows an empty field.
   */
  codes: Record<string, string>;
  emptyText: string;
  onCode: (group: ShareGroup, code: string) => void;
  onJoin: (group: ShareGroup) => void;
  onRequest: (group: ShareGroup) => void;
}

/**
 * Stands in while the names are undefined; being outside the component, it is the same map at each
 * render.
 */
const NO_NAMES = new Map<string, string>();

/**
 * Takes the first eight characters as year, month and day: '20240315' becomes '2024-03-15'. A
 * missing or shorter value gives '-'.
 */
const dayOf = ({ frstRegDtChar = '' }: ShareGroup): string =>
  /^(.{4})(..)(..)/.exec(frstRegDtChar)?.slice(1).join('-') ?? '-';

/** Groups that the user doesn't belong to yet, each with the way into it. */
export function JoinableGroupTable(props: Props) {
  const { groups, names = NO_NAMES, codes, emptyText, onCode, onJoin, onRequest } = props;

  const joiningOf = (group: ShareGroup) => {
    const { mdlrmdlShrgrpId, shrgrpNm, shrgrpTcd } = group;
    const code = codes[mdlrmdlShrgrpId] ?? '';
    // Nobody can join a project by himself, so there is only a note.
    if (shrgrpTcd === PROJECT) return '관리자가 직접 등록해야 합니다';
    // A course is joined by number. The input passes through `joinCodeOf` before it is stored, and
    // the button waits for a complete one.
    if (shrgrpTcd === COURSE) {
      return (
        <div className="flex items-center gap-2">
          <Input
            size="xs"
            className="w-28"
            inputMode="numeric"
            aria-label={`${shrgrpNm} 참여번호`}
            placeholder="6자리숫자"
            value={code}
            onChange={(event) => onCode(group, joinCodeOf(event.target.value))}
            onEnter={() => onJoin(group)}
          />
          <Button size="xs" variant="solid" disabled={!isJoinCode(code)} onClick={() => onJoin(group)}>
            참여
          </Button>
        </div>
      );
    }
    // A type that is none of the three gets an empty cell.
    if (shrgrpTcd !== TEAM) return null;
    return (
      <div className="flex items-center gap-2">
        승인 필요
        <Button size="xs" onClick={() => onRequest(group)}>
          참여 신청
        </Button>
      </div>
    );
  };
  const columns: ResultColumn<ShareGroup>[] = [
    { key: 'name', header: '그룹명', width: 28, text: ({ shrgrpNm }) => shrgrpNm },
    {
      key: 'type',
      header: '유형',
      width: 12,
      cell: ({ shrgrpTcd }) => <ShareGroupTypeBadge code={shrgrpTcd} />,
    },
    { key: 'date', header: '등록일', width: 14, text: dayOf },
    { key: 'manager', header: '관리자', width: 16, text: (group) => managerName(group, names) },
    { key: 'joining', header: '참여방식', width: 30, cell: joiningOf },
  ];

  return (
    <ResultTable
      label="참여 가능 그룹"
      rows={groups}
      columns={columns}
      rowKey={({ mdlrmdlShrgrpId }) => mdlrmdlShrgrpId}
      rowHeight={42}
      emptyText={emptyText}
    />
  );
}
