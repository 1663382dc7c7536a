/*
 * Draws the lines of the cloud model list: the head of a project, the column names, and a single
 * model. None of them keeps state. Ticks, views and previews go back to the dialog through
 * callbacks, whereas stars are dispatched straight to the store and return as props. Column names
 * and model rows share one grid template, which keeps them in line.
 */
import { ChevronDown, ChevronRight, Folder, Image, Star } from 'lucide-react';
import type { CloudModelSummary } from '@/account/client/cloudModels';
import { useAppDispatch } from '@/core/state/store';
import { addFavMdlrmdl, addFavProject, removeFavMdlrmdl, removeFavProject } from '@/core/state/userSlice';
import { formatCompactDateTime } from '@/core/support/formatCompactDateTime';
import { Button, Checkbox, classNames } from '@/ui/kit';
import { type CloudModelGroup, DELETED, type Favorites, type GroupView, rowsOf } from './cloudModelGroups';
import { StatusPill } from './StatusPill';

interface ListActions {
  /**
   * Takes an update and not a finished list, so it works on the ticks as they are when it is
   * applied, and two quick clicks do not undo each other. An update has to keep the order, which
   * is the order of ticking.
   */
  onSelect: (update: (before: string[]) => string[]) => void;
  onPreview: (model: CloudModelSummary) => void;
  onDetails: (model: CloudModelSummary) => void;
}

interface HeadProps extends Pick<ListActions, 'onSelect'> {
  group: CloudModelGroup;
  view: GroupView;
  favorites: Favorites;
  /** Server ids. */
  ticked: ReadonlySet<string>;
  onView: (view: GroupView) => void;
}

const COLUMNS =
  'grid grid-cols-[1.5rem_1.75rem_3.25rem_minmax(0,1fr)_3rem_3.5rem] items-center gap-2 px-3 @2xl:grid-cols-[1.5rem_1.75rem_3.25rem_minmax(0,3fr)_minmax(0,3fr)_3rem_10.5rem_3.5rem]';
/** Beside a preview in a small window there is room for the names only; the preview says the rest. */
const IF_ROOM = 'hidden @2xl:block';

/** Folds, ticks and marks the models of a project. */
export function GroupHead({ group, view, favorites, ticked, onView, onSelect }: HeadProps) {
  const { project, models } = group;
  const dispatch = useAppDispatch();
  // All models of the group, even those that a folded or favorites-only view leaves out, so the
  // checkbox of the head also ticks models that have no row at the moment.
  const ids = models.map(({ mdlrmdlId }) => mdlrmdlId);
  const chosenCount = ids.filter((id) => ticked.has(id)).length;
  const isFavorite = favorites.projects.has(project);
  // Favorites-only counts as open here, as it does for `aria-expanded`.
  const Arrow = view === 'collapsed' ? ChevronRight : ChevronDown;

  // Clears the group when all of it is ticked, otherwise adds what is missing after the earlier
  // ticks. With the ids a, b, c and [x, b] before, the result is [x, b, a, c]; a second press
  // leaves [x]. Models of other groups are untouched, and filtering against `before` keeps an id
  // from being in the selection twice.
  const chooseAll = () =>
    onSelect((before) =>
      chosenCount === ids.length
        ? before.filter((id) => !ids.includes(id))
        : [...before, ...ids.filter((id) => !before.includes(id))],
    );

  // A press on the name leads from favorites-only to expanded, and from there to collapsed; no
  // press here leads back to favorites-only. In that view the label counts both, so 2 starred of 5
  // models reads "(2/5개 모델)". The group of models without a project has an empty name: it gets a
  // substitute text and no star, because favorite projects are kept by name.
  return (
    <div className="flex h-full items-center gap-2 border-b border-gray-200 bg-gray-50 px-3 dark:border-gray-600 dark:bg-gray-700">
      <Checkbox
        className="relative w-24 shrink-0 text-xs"
        checked={chosenCount === ids.length}
        indeterminate={chosenCount > 0}
        onChange={chooseAll}
      >
        {chosenCount > 0 ? `${chosenCount}개 선택` : '전체선택'}
      </Checkbox>
      <button
        type="button"
        className="-outline-offset-2 flex h-full min-w-0 grow items-center gap-2 text-start"
        aria-expanded={view !== 'collapsed'}
        onClick={() => onView(view === 'expanded' ? 'collapsed' : 'expanded')}
      >
        <Arrow size={16} className="shrink-0 text-gray-400" aria-hidden />
        <Folder size={16} className="shrink-0 text-amber-500" aria-hidden />
        <span className={classNames('truncate font-medium', !project && 'italic')}>
          {project || '프로젝트 없음'}
        </span>
        <span className="shrink-0 text-xs text-quiet">
          {view === 'favorites-only' && project
            ? `(${rowsOf(group, view, favorites).length}/${models.length}개 모델) ★ 즐겨찾기만`
            : `(${models.length}개 모델)`}
        </span>
      </button>
      {project && (
        <StarButton
          isOn={isFavorite}
          label={isFavorite ? '프로젝트 즐겨찾기 해제' : '프로젝트 즐겨찾기 추가'}
          onClick={() =>
            dispatch(isFavorite ? removeFavProject(project) : addFavProject({ projectNm: project }))
          }
        />
      )}
    </div>
  );
}

/** Names the columns of the rows that follow. */
export const ColumnNames = () => (
  <div
    className={`${COLUMNS} h-full border-b border-gray-200 text-xs text-quiet dark:border-gray-600`}
    aria-hidden
  >
    <span />
    <span />
    <span>상태</span>
    <span>모델명</span>
    <span className={IF_ROOM}>설명</span>
    <span>노드수</span>
    <span className={IF_ROOM}>최종변경</span>
    <span />
  </div>
);

interface RowProps extends ListActions {
  model: CloudModelSummary;
  isChosen: boolean;
  isFavorite: boolean;
  isPreviewed: boolean;
}

/**
 * Hands the whole model to `onPreview` and `onDetails`, so the dialog need not look it up, while
 * ticks go by id alone. A star also stores the name of the model beside its id.
 */
export function ModelRow({
  model,
  isChosen,
  isFavorite,
  isPreviewed,
  onSelect,
  onPreview,
  onDetails,
}: RowProps) {
  const { mdlrmdlId, modelNm, modelDc, mdlrmdlScd, nodesCnt, lastChgDtChar } = model;
  const dispatch = useAppDispatch();
  // A tick puts the id at the end and so keeps the order of ticking; taking it away leaves the
  // others in their order. From [b, a], ticking c gives [b, a, c], and unticking b then gives [a,
  // c]. A deleted model is dimmed, but its controls still work, since it must be ticked to be
  // reset.
  return (
    <div
      className={classNames(
        `${COLUMNS} h-full border-b border-gray-100 dark:border-gray-700`,
        isChosen ? 'bg-blue-50 dark:bg-blue-500/15' : 'hover:bg-gray-50 dark:hover:bg-gray-700/50',
        mdlrmdlScd === DELETED && 'opacity-50',
      )}
    >
      <Checkbox
        aria-label={`${modelNm} 선택`}
        checked={isChosen}
        onChange={(isNowChosen) =>
          onSelect((before) =>
            isNowChosen ? [...before, mdlrmdlId] : before.filter((id) => id !== mdlrmdlId),
          )
        }
      />
      <StarButton
        isOn={isFavorite}
        label={isFavorite ? '즐겨찾기 해제' : '즐겨찾기 추가'}
        onClick={() =>
          dispatch(isFavorite ? removeFavMdlrmdl(mdlrmdlId) : addFavMdlrmdl({ mdlrmdlId, modelNm }))
        }
      />
      <StatusPill code={mdlrmdlScd} />
      <button
        type="button"
        title="클릭하여 미리보기"
        aria-pressed={isPreviewed}
        className={classNames(
          'flex min-w-0 items-center gap-1.5 text-start hover:text-blue-600 dark:hover:text-blue-400',
          isPreviewed && 'font-semibold text-blue-600 dark:text-blue-400',
        )}
        onClick={() => onPreview(model)}
      >
        <span className="truncate">{modelNm}</span>
        <Image size={14} className="shrink-0 opacity-60" aria-hidden />
      </button>
      <span className={`${IF_ROOM} truncate text-quiet`} title={modelDc}>
        {modelDc || '-'}
      </span>
      <span>{nodesCnt}</span>
      <span className={`${IF_ROOM} truncate text-xs`}>{formatCompactDateTime(lastChgDtChar)}</span>
      <Button size="xs" onClick={() => onDetails(model)}>
        상세
      </Button>
    </div>
  );
}

/**
 * The label says what a press will do, `aria-pressed` what holds now. The icon is hidden from
 * screen readers, so the button needs the label as its name.
 */
function StarButton({ isOn, label, onClick }: { isOn: boolean; label: string; onClick: () => void }) {
  return (
    <button
      type="button"
      className="p-1"
      title={label}
      aria-label={label}
      aria-pressed={isOn}
      onClick={onClick}
    >
      <Star size={16} className={isOn ? 'fill-amber-400 text-amber-400' : 'text-gray-400'} aria-hidden />
    </button>
  );
}
