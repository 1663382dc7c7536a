/*
 * Lets the user choose a group and an assignment, lists the models shared there, and opens ticked
 * ones as copies or a single one live. Each step feeds the next: the group decides which
 * assignments are fetched, the assignment which models, and the search text narrows those. The
 * focused row supplies the preview and the comment beside the table. Choosing an assignment clears
 * ticks and focus, so that neither points into the former list.
 */
import { useDeferredValue, useMemo, useState } from 'react';
import { fetchModelPreview } from '@/account/client/cloudModels';
import {
  type AssignmentModel,
  getAssignmentModels,
  getShareGroupAssignments,
} from '@/account/client/shareGroups';
import { IN_USE } from '@/collab/groups/codes';
import { useParticipation } from '@/collab/groups/participation';
import { openLiveModel } from '@/collab/live/participation';
import { PreviewPicture } from '@/collab/PreviewPicture';
import { emptyTextOf, useAnswer } from '@/collab/useAnswer';
import { EventBus } from '@/core/bus/EventBus';
import { useAppSelector } from '@/core/state/store';
import type { ShareGroup } from '@/core/state/userSlice';
import { formatCompactDateTime } from '@/core/support/formatCompactDateTime';
import { Button, FormContainer, FormItem, Input, Loading, Tag } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { ResultTable } from '@/ui/table/ResultTable';
import { StatusFilter } from './StatusFilter';
import { findSharedModels } from './sharedModels';
import { AssignmentSelect, GroupSelect } from './TargetSelect';

interface Props {
  groups: ShareGroup[];
  onClose: () => void;
}

/**
 * Serves as the start and as the value to return to when the assignment changes.
 */
const NOTHING: ReadonlySet<string> = new Set();

/**
 * Outside the component, since no column needs its state. A model without a name is listed by its
 * id.
 */
const COLUMNS: ResultColumn<AssignmentModel>[] = [
  { key: 'user', header: '작성자(닉네임)', width: 20, cell: ({ userKnme }) => userKnme },
  { key: 'model', header: '모델명', width: 34, text: ({ modelNm, mdlrmdlId }) => modelNm || mdlrmdlId },
  { key: 'type', header: '공유유형', width: 16, cell: ({ shareTcd }) => shareTcd && <Tag>{shareTcd}</Tag> },
  {
    key: 'changed',
    header: '최종상태변경일시',
    width: 30,
    text: ({ lastChgDtChar = '' }) => formatCompactDateTime(lastChgDtChar),
  },
];

/** The models of one assignment, with what each looks like. */
export function SharedModelSearch({ groups, onClose }: Props) {
  const userId = useAppSelector((state) => state.auth.user.userId);
  const participation = useParticipation();
  const findGroup = (id: string) => groups.find(({ mdlrmdlShrgrpId }) => mdlrmdlShrgrpId === id);
  // The group that the user takes part in is preselected only if it is among the given groups and
  // in use. This is decided once, when the window is mounted.
  const [groupId, setGroupId] = useState(() =>
    findGroup(participation.groupId)?.shrgrpScd === IN_USE ? participation.groupId : '',
  );
  /** Until the user has chosen an assignment, the one that he works for is meant. */
  const [chosenAssignment, setChosenAssignment] = useState<string>();
  // These narrow what the selects offer. Unlike in the share form, changing one leaves the chosen
  // group and assignment alone.
  const [filters, setFilters] = useState({ group: IN_USE, assignment: IN_USE });
  const [text, setText] = useState('');
  const [selected, setSelected] = useState(NOTHING);
  // The whole row is kept, since the comment and the preview path are read from it. It therefore
  // stays on show when the search hides the row.
  const [focused, setFocused] = useState<AssignmentModel>();

  const group = findGroup(groupId);
  const assignments = useAnswer(groupId || undefined, () => getShareGroupAssignments(groupId));
  // Undefined until the assignments have come, which counts as not running, so no models are
  // requested for an assignment whose status isn't known yet.
  const isRunning = (name: string) =>
    assignments.value?.some((each) => each.shrgrpAsmtNm === name && each.shrgrpAsmtScd === IN_USE);
  // Only undefined falls back to the participation; an empty string means that the user has
  // changed the group and not yet chosen. If he works for 'A1' and it is running, 'A1' is
  // preselected, but after a change of group the empty string stays.
  const assignment =
    chosenAssignment ?? (isRunning(participation.assignment) ? participation.assignment : '');
  // The pair is written as JSON to keep keys distinct: plain joining would make '123' of both '1'
  // with '23' and '12' with '3'.
  const models = useAnswer(assignment ? JSON.stringify([groupId, assignment]) : undefined, () =>
    getAssignmentModels(groupId, assignment, ''),
  );
  const picture = useAnswer(focused?.mdlrmdlId, async () => {
    // The focus may be undefined as far as the types go, hence the defaults.
    const { mdlrmdlId = '', prvwFlpth } = focused ?? {};
    return (await fetchModelPreview(userId, mdlrmdlId, prvwFlpth)).imageUrl;
  });
  const sought = useDeferredValue(text);
  // The fallback list is made inside the callback. As a dependency, a new empty array at each
  // render would defeat the memo.
  const rows = useMemo(
    () => findSharedModels(models.value ?? [], sought, group, userId),
    [models.value, sought, group, userId],
  );
  // Covers both steps of loading, and holds back all three buttons below the table as well as the
  // table itself.
  const isBusy = assignments.isLoading || models.isLoading;

  // Ticks and focus are ids and rows of the former list. Left in place, they would let the user
  // open models that are no longer shown.
  const chooseAssignment = (name: string) => {
    setChosenAssignment(name);
    setSelected(NOTHING);
    setFocused(undefined);
  };
  const tick = (next: ReadonlySet<string>) => {
    // Finds the visible rows whose tick has changed. From A ticked to A and B ticked, only B
    // differs, so B gets the focus. Unticking a single row focuses it too, while ticking several
    // at once leaves the focus where it was.
    const turned = rows.filter(({ mdlrmdlId: id }) => next.has(id) !== selected.has(id));
    setSelected(next);
    if (turned.length === 1) setFocused(turned[0]);
  };
  // The ticks are those of the current render, so closing the window first doesn't lose them.
  // Ticked models that the search hides are opened as well.
  const open = () => {
    onClose();
    EventBus.emit('MODEL-OPEN', [...selected], { isClone: true });
  };
  const openLive = () => {
    // Searched in all models of the assignment and not in the filtered rows, so a ticked model is
    // found even while the search text hides it. The button asks for exactly one tick, so the
    // first match is the one meant.
    const share = models.value?.find(({ mdlrmdlId }) => selected.has(mdlrmdlId));
    if (!share) return;
    onClose();
    openLiveModel(share);
  };

  return (
    <>
      <FormContainer layout="horizontal" labelWidth={70} size="sm" className="[&_.form-item]:mb-2">
        <FormItem label="그룹명">
          <div className="flex items-center gap-3">
            <GroupSelect
              className="w-96"
              groups={groups}
              status={filters.group}
              value={groupId}
              onChange={(id) => {
                // An assignment belongs to its group, so it is dropped with it. The empty string,
                // unlike undefined, keeps the assignment of the participation from being
                // preselected in another group.
                setGroupId(id);
                chooseAssignment('');
              }}
            />
            <StatusFilter
              label="그룹 상태"
              names={['사용중', '종료']}
              value={filters.group}
              onChange={(status) => setFilters({ ...filters, group: status })}
            />
          </div>
        </FormItem>
        <FormItem label="과제명">
          <div className="flex items-center gap-3">
            <AssignmentSelect
              className="w-96"
              isDisabled={!groupId}
              assignments={assignments.value}
              status={filters.assignment}
              value={assignment}
              onChange={chooseAssignment}
            />
            <StatusFilter
              label="과제 상태"
              names={['진행중', '종료']}
              value={filters.assignment}
              onChange={(status) => setFilters({ ...filters, assignment: status })}
            />
          </div>
        </FormItem>
      </FormContainer>
      <div className="mt-2 flex h-[min(400px,50vh)] gap-4">
        <section className="flex min-w-0 grow flex-col gap-2">
          <Input
            size="sm"
            value={text}
            aria-label="모델 검색"
            placeholder="모델명, 참여자 닉네임으로 필터링"
            onChange={(event) => setText(event.target.value)}
          />
          <Loading
            isCover
            loading={isBusy}
            className="flex min-h-0 flex-1 flex-col *:flex *:min-h-0 *:grow *:flex-col"
          >
            <ResultTable
              label="공유 모델"
              rows={rows}
              columns={COLUMNS}
              rowKey={({ mdlrmdlId }) => mdlrmdlId}
              emptyText={emptyTextOf(
                assignments.hasFailed ? assignments : models,
                assignment ? '검색 결과가 없습니다.' : '그룹과 과제를 선택해주세요.',
              )}
              ticks={{ ticked: selected, onTick: tick }}
              shownKey={focused?.mdlrmdlId}
              onShow={(row) => setFocused(row.mdlrmdlId === focused?.mdlrmdlId ? undefined : row)}
            />
          </Loading>
          <p className="text-xs text-quiet">선택된 모델: {selected.size}개</p>
        </section>
        <section aria-label="미리보기" className="flex w-80 shrink-0 flex-col gap-2 max-lg:w-56">
          <PreviewPicture picture={picture} />
          <div className="min-h-16 text-xs">
            {focused ? (
              <>
                <b className="block truncate text-sm">{focused.modelNm}</b>
                <p className="line-clamp-3 whitespace-pre-line" title={focused.cmtsCn}>
                  {focused.cmtsCn || '주석 내용이 없습니다.'}
                </p>
              </>
            ) : (
              <p className="text-quiet">모델을 선택하면 주석이 표시됩니다.</p>
            )}
          </div>
        </section>
      </div>
      <div className="dialog-buttons">
        <Button disabled={isBusy} onClick={onClose}>
          닫기
        </Button>
        <Button variant="solid" disabled={isBusy || selected.size === 0} onClick={open}>
          {isBusy ? '로딩 중...' : `복제 열기 (${selected.size}개)`}
        </Button>
        <Button variant="solid" disabled={isBusy || selected.size !== 1} onClick={openLive}>
          라이브열기
        </Button>
      </div>
    </>
  );
}
