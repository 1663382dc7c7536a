/*
 * Searches users while the keyword is typed and gathers picks across searches until they are
 * handed over together. The keyword belongs to the caller; `useRested` delays it, and the delayed
 * text is what `useAnswer` asks the server for. The table puts the picked users before the
 * results, so a pick stays visible when the next search doesn't find it. Existing members are
 * shown but can't be picked.
 */
import { useEffect, useMemo, useState } from 'react';
import { type ModelerUser, searchModelerUsers } from '@/account/client/shareGroups';
import { userLoginLabel, userTypeLabel } from '@/collab/groups/codes';
import { emptyTextOf, useAnswer } from '@/collab/useAnswer';
import { Button, Checkbox, Dialog, Input } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';

interface Props {
  isOpen: boolean;
  keyword: string;
  onKeyword: (keyword: string) => void;
  onClose: () => void;
  /**
   * Gets the full user records, not just ids, since the caller makes rows of them.
   */
  onSelect: (users: ModelerUser[]) => void;
  /** Those who belong to the group and can't be chosen again. */
  existingUsers: { usrid: string }[];
  shareGroupName?: string;
  title?: string;
}

/**
 * How long the typing has to pause, in milliseconds, before a search is sent.
 */
const TYPING_MS = 300;

/** Finds users by their ids and nicknames, to be chosen over several searches. */
export function SearchUserPopup({ isOpen, title = '사용자 검색', ...rest }: Props) {
  return (
    <Dialog isOpen={isOpen} width={720} onClose={rest.onClose} onRequestClose={rest.onClose}>
      <h4 className="mb-4">{title}</h4>
      <UserSearch {...rest} />
    </Dialog>
  );
}

/** What `value` was before the user began to type on; empty for a start. */
function useRested(value: string): string {
  // Starts empty, so even a keyword kept from an earlier search is asked for only after the first
  // pause.
  const [rested, setRested] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => setRested(value), TYPING_MS);
    // Each change of the value cancels the timer before it. Typing "a" and then "ab" within 300 ms
    // lets only "ab" through.
    return () => clearTimeout(timer);
  }, [value]);
  return rested;
}

type SearchProps = Omit<Props, 'isOpen' | 'title'>;

function UserSearch({ keyword, onKeyword, onSelect, onClose, existingUsers, shareGroupName }: SearchProps) {
  // Holds whole users, because a later search may no longer return them.
  const [picked, setPicked] = useState<ModelerUser[]>([]);
  const asked = useRested(keyword);
  // An empty text becomes `undefined`, so there is no search for it.
  const found = useAnswer(asked || undefined, () => searchModelerUsers(asked));
  const members = useMemo(() => new Set(existingUsers.map(({ usrid }) => usrid)), [existingUsers]);
  const pickedIds = new Set(picked.map(({ usrid }) => usrid));
  // Tests the keyword as typed and not the delayed one, so clearing the input empties the results
  // at once. After a failure, older results aren't shown as if they matched.
  const results = keyword && !found.hasFailed ? (found.lastValue ?? []) : [];
  // Each user may appear once, as the id is the row's key. With A picked and A and B found, the
  // rows are A, B.
  const rows = [...picked, ...results.filter(({ usrid }) => !pickedIds.has(usrid))];

  // Picks a user or takes the pick back. Members are refused here because pressing a row calls
  // this too, even where no checkbox is drawn.
  const turn = (user: ModelerUser) => {
    if (members.has(user.usrid)) return;
    setPicked(
      pickedIds.has(user.usrid) ? picked.filter(({ usrid }) => usrid !== user.usrid) : [...picked, user],
    );
  };
  const columns: ResultColumn<ModelerUser>[] = [
    { key: 'id', header: '사용자ID', width: 18, text: ({ usrid }) => usrid },
    { key: 'login', header: '로그인ID/이메일', width: 25, text: userLoginLabel },
    { key: 'name', header: '닉네임', width: 18, text: ({ userKnme = '' }) => userKnme },
    { key: 'type', header: '가입유형', width: 15, text: ({ userTcd }) => userTypeLabel(userTcd) },
    {
      key: 'member',
      header: '참여',
      width: 12,
      cell: ({ usrid }) => (members.has(usrid) ? <Checkbox checked disabled aria-label="참여 중" /> : '-'),
    },
    {
      key: 'pick',
      header: '선택',
      width: 12,
      // For a member this gives `false`, which leaves the cell empty.
      cell: (user) =>
        !members.has(user.usrid) && (
          <Checkbox
            aria-label={`${userLoginLabel(user)} 선택`}
            checked={pickedIds.has(user.usrid)}
            onChange={() => turn(user)}
          />
        ),
    },
  ];

  return (
    <>
      <div className="mb-3 flex items-center gap-2">
        {shareGroupName && (
          <b className="max-w-45 shrink-0 truncate" title={shareGroupName}>
            [{shareGroupName}]
          </b>
        )}
        <Input
          size="sm"
          className="grow"
          autoFocus
          value={keyword}
          aria-label="사용자 검색"
          placeholder="로그인ID 또는 닉네임 검색 (1자 이상 입력)"
          onChange={(event) => onKeyword(event.target.value)}
        />
      </div>
      <div className="flex h-[min(24rem,45vh)] flex-col">
        <ResultTable
          label="찾은 사용자"
          rows={rows}
          columns={columns}
          rowKey={({ usrid }) => usrid}
          emptyText={keyword ? emptyTextOf(found, '검색 결과가 없습니다.') : ''}
          classOf={({ usrid }) => {
            // Being picked is tested first and so wins over the dimmed look of a member.
            if (pickedIds.has(usrid)) return 'bg-blue-50 dark:bg-blue-500/15';
            return members.has(usrid) && 'cursor-default opacity-50';
          }}
          onPress={turn}
        />
      </div>
      <div className="dialog-buttons">
        <Button onClick={onClose}>닫기</Button>
        <Button
          variant="solid"
          disabled={picked.length === 0}
          onClick={() => {
            // The picks are handed over before closing; the close button alone passes nothing on.
            onSelect(picked);
            onClose();
          }}
        >
          {picked.length > 0 ? `${picked.length}명 추가` : '추가'}
        </Button>
      </div>
    </>
  );
}
