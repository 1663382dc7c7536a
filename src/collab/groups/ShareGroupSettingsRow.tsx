/*
 * Draws one group as a card that can be made the default and opened to pick an assignment. The
 * choice belongs to the caller: the card reads it from `chosen` and hands every change to
 * `onChoose`, and nothing is saved here. Its own state is only whether it is open and whether it
 * ever was, which decides when the assignments are loaded.
 */
import { Star } from 'lucide-react';
import { useState } from 'react';
import { getShareGroupAssignments } from '@/account/client/shareGroups';
import { useAnswer } from '@/collab/useAnswer';
import type { ShareGroup } from '@/core/state/userSlice';
import { Button, classNames, Tag } from '@/ui/kit';
import { GroupStatusBadge } from './badges';
import { IN_USE, shareGroupTypeLabel } from './codes';
import type { Participation } from './participation';

interface Props {
  group: ShareGroup;
  userId: string;
  /** What the user works for once he saves. */
  chosen: Participation;
  /**
   * Gets group and assignment together, since an assignment is known by its name and means nothing
   * without its group.
   */
  onChoose: (chosen: Participation) => void;
}

const StarMark = ({ title }: { title: string }) => (
  <Star size={14} className="shrink-0 fill-amber-400 text-amber-400" aria-label={title} />
);

/** One group, with the assignments that the user can work for. */
export function ShareGroupSettingsRow({ group, userId, chosen, onChoose }: Props) {
  const { mdlrmdlShrgrpId: id, shrgrpNm, shrgrpScd, shrgrpTcd, mgtUsrid, shrgrpDscr } = group;
  const isDefault = chosen.groupId === id;
  // A card whose assignment is already chosen starts open. This is read on mount only; later
  // changes of `chosen` neither open nor close the card.
  const [isOpen, setIsOpen] = useState(isDefault && !!chosen.assignment);
  const [wasOpen, setWasOpen] = useState(isOpen);
  // Set while rendering, which makes React render again at once; the check of `wasOpen` keeps that
  // from repeating. It never turns back to false, so closing the card leaves the key of the answer
  // as it is.
  if (isOpen && !wasOpen) setWasOpen(true);
  const assignments = useAnswer(wasOpen ? id : undefined, () => getShareGroupAssignments(id));
  // Empty until an answer is there.
  const list = assignments.value ?? [];

  const turnDefault = () => {
    // The assignment is emptied both ways, as it may belong to the group chosen before. With G1
    // and A chosen, pressing this in G2 gives G2 without an assignment, and pressing it again
    // gives neither.
    onChoose({ groupId: isDefault ? '' : id, assignment: '' });
    if (!isDefault) setIsOpen(true);
  };
  const hintOf = (isChosen: boolean) => {
    // Comes first because the assignment buttons are disabled until the group is the default.
    if (!isDefault) return '먼저 기본 그룹으로 설정하세요';
    return isChosen ? '기본 과제 해제' : '기본 과제로 설정';
  };

  return (
    <section
      aria-label={shrgrpNm}
      className={classNames(
        'rounded-lg border p-3',
        isDefault
          ? 'border-blue-400 bg-blue-50/60 dark:border-blue-500 dark:bg-blue-500/10'
          : 'border-gray-200 dark:border-gray-600',
      )}
    >
      <div className="flex items-center gap-2">
        {isDefault && <StarMark title="기본 공유그룹" />}
        <b className="truncate" title={shrgrpNm}>
          {shrgrpNm}
        </b>
        <GroupStatusBadge isInUse={shrgrpScd === IN_USE} />
        {isDefault && <Tag>기본</Tag>}
        <div className="ms-auto flex shrink-0 gap-2">
          <Button size="xs" title={isDefault ? '기본 설정 해제' : '기본으로 설정'} onClick={turnDefault}>
            {isDefault ? '기본 해제' : '기본으로 설정'}
          </Button>
          <Button size="xs" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
            {isOpen ? '과제 접기' : '과제 보기'}
          </Button>
        </div>
      </div>
      <p className="mt-1 text-xs text-quiet">
        유형: {shareGroupTypeLabel(shrgrpTcd)} · 역할: {mgtUsrid === userId ? '관리자' : '참여자'}
      </p>
      {shrgrpDscr && <p className="mt-1 text-xs text-quiet">설명: {shrgrpDscr}</p>}
      {isOpen && (
        <div className="mt-3 border-t border-gray-200 pt-2 dark:border-gray-600">
          <p className="mb-2 text-xs">기본 과제 선택 (선택 사항):</p>
          {assignments.isLoading && <p>과제 목록 로딩 중...</p>}
          {!assignments.isLoading && list.length === 0 && (
            <p className="text-quiet">등록된 과제가 없습니다.</p>
          )}
          <div className="flex flex-wrap gap-2">
            {list
              .filter(({ shrgrpAsmtScd }) => shrgrpAsmtScd === IN_USE)
              .map(({ shrgrpAsmtNm: name }) => {
                // The name alone is not enough, as two groups can have assignments of the same
                // name. With A of G1 chosen, an A in G2 stays unmarked.
                const isChosen = isDefault && chosen.assignment === name;
                return (
                  <Button
                    key={name}
                    size="xs"
                    disabled={!isDefault}
                    active={isChosen}
                    aria-pressed={isChosen}
                    title={hintOf(isChosen)}
                    icon={isChosen && <StarMark title="기본 과제" />}
                    onClick={() => onChoose({ groupId: id, assignment: isChosen ? '' : name })}
                  >
                    {name}
                  </Button>
                );
              })}
          </div>
        </div>
      )}
    </section>
  );
}
