/*
 * Flattens the groups into one array of lines of equal height and lets a virtualizer pick the ones
 * to draw. A project gives its head, then column names and model rows if its view lets any
 * through. The views, ticks and preview belong to the caller: a click goes up through a callback,
 * and the new props lead to new lines.
 */
import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import { useRef } from 'react';
import type { CloudModelSummary } from '@/account/client/cloudModels';
import { Blank } from '@/ui/kit';
import { ColumnNames, GroupHead, ModelRow } from './CloudModelRows';
import { type CloudModelGroup, type Favorites, type GroupView, rowsOf } from './cloudModelGroups';

/**
 * In pixels. It is both the estimate for the virtualizer and the real height of a line; lines are
 * not measured, so content that needs more would not push the next line down.
 */
const ROW_HEIGHT = 40;

interface Props {
  groups: CloudModelGroup[];
  views: ReadonlyMap<string, GroupView>;
  favorites: Favorites;
  /** Server ids, in the order in which they were ticked. */
  selected: string[];
  previewed: string | undefined;
  onView: (project: string, view: GroupView) => void;
  onSelect: (update: (before: string[]) => string[]) => void;
  onPreview: (model: CloudModelSummary) => void;
  onDetails: (model: CloudModelSummary) => void;
}

/**
 * Which key is present tells the kind of line. `draw` tests for `group`, then `project`, and takes
 * the rest for models.
 */
type Line = { group: CloudModelGroup } | { project: string } | { model: CloudModelSummary };

/** Models by project, of which only those in view are drawn. The head of a project stays while its models pass. */
export function CloudModelList({ groups, views, favorites, selected, previewed, onView, ...actions }: Props) {
  const scroller = useRef<HTMLDivElement>(null);
  // A project without an entry in the map counts as folded.
  const viewOf = (project: string) => views.get(project) ?? 'collapsed';
  const lines = groups.flatMap((group): Line[] => {
    const models = rowsOf(group, viewOf(group.project), favorites);
    const columns = models.length > 0 ? [{ project: group.project }] : [];
    return [{ group }, ...columns, ...models.map((model) => ({ model }))];
  });
  // The last head at or above a line: with heads at 0 and 5, position 3 gives 0 and position 7
  // gives 5. Without lines it is -1, which matches no index.
  const headBefore = (position: number) => lines.findLastIndex((line, i) => i <= position && 'group' in line);
  const list = useVirtualizer({
    count: lines.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => ROW_HEIGHT,
    overscan: 6,
    rangeExtractor: (range) => [
      ...new Set([headBefore(range.startIndex), ...defaultRangeExtractor(range)].sort((a, b) => a - b)),
    ],
  });
  // `startIndex` is the first line in view, without the overscan; before there is a range, the
  // first line stands in.
  const pinned = headBefore(list.range?.startIndex ?? 0);
  const ticked = new Set(selected);

  const draw = (line: Line) => {
    if ('group' in line) {
      const { project } = line.group;
      return (
        <GroupHead
          group={line.group}
          view={viewOf(project)}
          favorites={favorites}
          ticked={ticked}
          onView={(view) => onView(project, view)}
          onSelect={actions.onSelect}
        />
      );
    }
    if ('project' in line) return <ColumnNames />;
    const { mdlrmdlId } = line.model;
    return (
      <ModelRow
        model={line.model}
        isChosen={ticked.has(mdlrmdlId)}
        isFavorite={favorites.models.has(mdlrmdlId)}
        isPreviewed={previewed === mdlrmdlId}
        {...actions}
      />
    );
  };

  // The pinned head is the one line in the normal flow, which `sticky` needs. The others are
  // placed by `start` within a box as tall as the whole list, so the scrollbar fits all lines and
  // not just the drawn ones.
  return (
    <div
      ref={scroller}
      className="@container min-w-0 grow overflow-y-auto rounded-lg border border-gray-200 dark:border-gray-600"
    >
      {lines.length === 0 && <Blank lines={['표시할 모델이 없습니다']} />}
      <div className="relative" style={{ height: list.getTotalSize() }}>
        {list.getVirtualItems().map(({ index, start }) => (
          <div
            key={index}
            className={index === pinned ? 'sticky top-0 z-10' : 'absolute inset-x-0'}
            style={{ height: ROW_HEIGHT, top: index === pinned ? undefined : start }}
          >
            {draw(lines[index])}
          </div>
        ))}
      </div>
    </div>
  );
}
