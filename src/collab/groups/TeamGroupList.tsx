/*
 * Lists the team groups out of an answer that the caller has loaded, with a button for applying to
 * each; the request, the busy state and the closing are left to the caller.
 */
import type { useAnswer } from '@/collab/useAnswer';
import type { ShareGroup } from '@/core/state/userSlice';
import { Button } from '@/ui/kit';
import { TEAM } from './codes';

interface Props {
  /** All groups that may be joined. */
  found: Pick<ReturnType<typeof useAnswer<ShareGroup[]>>, 'value' | 'isLoading' | 'hasFailed'>;
  /**
   * A group that is already his stays in the list, with its button disabled.
   */
  isOwn: (group: ShareGroup) => boolean;
  isBusy: boolean;
  onRequest: (group: ShareGroup) => void;
  onClose: () => void;
}

/** The groups that the user may ask to let him in. */
export function TeamGroupList({ found, isOwn, isBusy, onRequest, onClose }: Props) {
  // Until there is a value, the filter below works on an empty list.
  const { value = [], isLoading, hasFailed } = found;
  const groups = value.filter(({ shrgrpTcd }) => shrgrpTcd === TEAM);
  // Failure is tested before emptiness, so a list that could not be had is not called empty. With
  // groups to show this is false, and no text is drawn.
  const text = isLoading
    ? '로딩 중...'
    : hasFailed
      ? '협업 그룹 목록 조회 실패'
      : groups.length === 0 && '참여 가능한 협업 그룹이 없습니다.';
  return (
    <section className="rounded-lg border border-gray-200 p-3 dark:border-gray-600">
      <header className="mb-2 flex items-center justify-between">
        <h6>참여 가능한 협업 그룹</h6>
        <Button size="xs" onClick={onClose}>
          닫기
        </Button>
      </header>
      {text && <p className="text-quiet">{text}</p>}
      <ul className="max-h-60 overflow-y-auto">
        {groups.map((group) => (
          <li key={group.mdlrmdlShrgrpId} className="flex items-center justify-between gap-2 py-1">
            <span className="truncate">{group.shrgrpNm}</span>
            <Button size="xs" disabled={isBusy || isOwn(group)} onClick={() => onRequest(group)}>
              {isOwn(group) ? '참여중' : '신청'}
            </Button>
          </li>
        ))}
      </ul>
    </section>
  );
}
