/*
 * Draws one share group as a foldable branch, with its running tasks below it and the shared
 * models below each task. Whether a branch is open is kept by the parent under a key from
 * branchOf; a click reports that key through onToggle. Rows are loaded by useLoaded once a branch
 * is open, through track so that the parent knows of the request, and Hint speaks for a list that
 * is loading, empty or failed.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import {
  type AssignmentModel,
  getAssignmentModels,
  getShareGroupAssignments,
  type ShareGroupAssignment,
} from '@/account/client/shareGroups';
import { GROUP_TYPES, IN_USE } from '@/collab/groups/codes';
import { useParticipation } from '@/collab/groups/participation';
import { isReadableBy } from '@/collab/sharing/shareTypes';
import { useAppSelector } from '@/core/state/store';
import type { ShareGroup } from '@/core/state/userSlice';
import { classNames } from '@/ui/kit';
import { branchOf } from './branchOf';
import { SharedModelRow, useOpenCopies } from './SharedModelRow';
import { useLoaded } from './useLoaded';

interface Props {
  group: ShareGroup;
  /** The branches that are open. */
  open: ReadonlySet<string>;
  /**
   * A new number makes open branches load their rows again.
   */
  round: number;
  onToggle: (branch: string) => void;
  /** Shows that something is on its way. */
  track: <Rows>(request: Promise<Rows>) => Promise<Rows>;
}

export function GroupBranch({ group, ...tree }: Props) {
  const { mdlrmdlShrgrpId: id, shrgrpNm, shrgrpTcd } = group;
  const { open, round, onToggle, track } = tree;
  // The key of a group has null for the task, as in ["GRP00000001",null], so it differs from the
  // keys of the tasks in it.
  const branch = branchOf(id);
  const isOpen = open.has(branch);
  const isOwn = useParticipation().groupId === id;
  // The request sits in a function because useLoaded decides when to send it; a promise made here
  // would ask the server at each drawing.
  const { rows, error } = useLoaded(isOpen, round, () => track(getShareGroupAssignments(id)));
  // Stays undefined until an answer comes, which Hint tells apart from an empty list.
  const running = rows?.filter(({ shrgrpAsmtScd }) => shrgrpAsmtScd === IN_USE);
  return (
    <div>
      <BranchRow isOpen={isOpen} isMarked={isOwn} name={shrgrpNm} onClick={() => onToggle(branch)}>
        {GROUP_TYPES.find(({ code }) => code === shrgrpTcd)?.label}
      </BranchRow>
      {isOpen && (
        <div className="ps-4">
          <Hint rows={running} error={error} ifEmpty="과제 없음" />
          {running?.map((task) => (
            <TaskBranch key={task.shrgrpAsmtNm} group={group} task={task} {...tree} />
          ))}
        </div>
      )}
    </div>
  );
}

interface TaskProps extends Props {
  task: ShareGroupAssignment;
}

function TaskBranch({ group, task: { shrgrpAsmtNm: name }, open, round, onToggle, track }: TaskProps) {
  const groupId = group.mdlrmdlShrgrpId;
  const userId = useAppSelector((state) => state.auth.user.userId);
  const branch = branchOf(groupId, name);
  const isOpen = open.has(branch);
  const own = useParticipation();
  // Both must match, so a task of the same name in another group is not marked.
  const isOwn = own.groupId === groupId && own.assignment === name;
  const { rows: models, error } = useLoaded<AssignmentModel>(isOpen, round, () =>
    track(getAssignmentModels(groupId, name, '')),
  );
  // Asked once here for the whole task; the rows get plain booleans.
  const copies = useOpenCopies();
  // Models that isReadableBy turns down for this user are dropped here, so the count in the row
  // leaves them out too.
  const rows = models?.filter((model) => isReadableBy(model, group, userId));
  return (
    <div>
      <BranchRow isOpen={isOpen} isMarked={isOwn} name={name} onClick={() => onToggle(branch)}>
        {isOpen && rows && `${rows.length}개`}
      </BranchRow>
      {isOpen && (
        <div className="ps-4">
          <Hint rows={rows} error={error} ifEmpty="모델 없음" />
          {rows?.map((model) => (
            <SharedModelRow
              key={model.mdlrmdlId}
              model={model}
              groupId={groupId}
              task={name}
              isOpen={copies.isOpen(model.mdlrmdlId)}
              isActive={copies.activeId === model.mdlrmdlId}
            />
          ))}
        </div>
      )}
    </div>
  );
}

interface RowProps {
  isOpen: boolean;
  /** The user takes part here. */
  isMarked: boolean;
  name: string;
  onClick: () => void;
  children: ReactNode;
}

function BranchRow({ isOpen, isMarked, name, onClick, children }: RowProps) {
  const Arrow = isOpen ? ChevronDown : ChevronRight;
  return (
    <div className={classNames('panel-row', isMarked && 'bg-amber-50 font-semibold dark:bg-amber-500/15')}>
      <button type="button" className="panel-row-name" aria-expanded={isOpen} onClick={onClick}>
        <Arrow size={15} className="shrink-0 text-gray-400" aria-hidden />
        <span className="truncate" title={name}>
          {name}
        </span>
        <span className="shrink-0 text-xs font-normal text-quiet">{children}</span>
      </button>
    </div>
  );
}

/** Stands where there are no rows, and says why. */
function Hint({ rows, error, ifEmpty }: { rows?: unknown[]; error?: string; ifEmpty: string }) {
  // Rows win, then an error, then loading while rows is undefined, and ifEmpty for an empty list.
  // A refresh keeps the old rows until its answer comes, but a failed one replaces them by the
  // error.
  if (rows && rows.length > 0) return null;
  return (
    <p
      className={`px-2 py-1.5 text-xs ${error ? 'text-red-600 dark:text-red-400' : 'text-quiet'}`}
      role={error ? 'alert' : undefined}
    >
      {error ?? (rows ? ifEmpty : '로딩 중...')}
    </p>
  );
}
