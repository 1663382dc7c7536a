/*
 * Draws the tree of copies as a flat, virtualized list, and offers the helpers that choose and
 * toggle ids in it. `shownRows` turns the nested nodes into rows with a depth, leaving out what
 * lies under folded nodes, and the virtualizer then draws only the rows near the visible part. The
 * component holds neither ticks nor folds: it gets both sets from its parent and reports clicks
 * through `onTick` and `onExpand`. Ids serve as React keys and as members of both sets, so they
 * must be unique across the whole tree.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import { ArrowRight, ChevronDown, ChevronRight, Minus, Plus } from 'lucide-react';
import { useMemo, useRef } from 'react';
import type { PropagationTreeNode } from '@/model/relationships/identifierRecords';
import { Checkbox, classNames, Tag } from '@/ui/kit';

type Mode = 'add' | 'remove' | 'rename';

interface Row {
  node: PropagationTreeNode;
  /**
   * 0 for a root. Both the indent and `aria-level`, which starts at 1, are worked out from it.
   */
  depth: number;
}

/**
 * In pixels. Rows are not measured, so the virtualizer's estimate and the height set on each row
 * must both come from this value, or rows would overlap or leave gaps.
 */
const ROW_HEIGHT = 32;

/** All nodes, each before its children. */
export const idsOf = (nodes: PropagationTreeNode[]): string[] =>
  nodes.flatMap((node) => [node.id, ...idsOf(node.children)]);

/** The keys that lines have made, as far as they reach: what was there before goes only when the user says so. */
export const idsMade = (nodes: PropagationTreeNode[]): string[] =>
  nodes.flatMap((node) => (node.isFound ? [] : [node.id, ...idsMade(node.children)]));

/** The keys that bear the name of their identifier, and those that they reach: a role the user named stays. */
export const idsCalled = (name: string, nodes: PropagationTreeNode[]): string[] =>
  nodes.flatMap((node) =>
    node.attrName === name || node.attrName.startsWith(`${name}_dup`)
      ? [node.id, ...idsCalled(name, node.children)]
      : [],
  );

/** `ids` without the node and all below it when it is in; with all of them at the end when it is not. */
export function toggleSubtree(
  ids: ReadonlySet<string>,
  node: Pick<PropagationTreeNode, 'id' | 'children'>,
): Set<string> {
  // A copy, because the given set is React state: changing it in place would leave the reference
  // the same and cause no new render.
  const next = new Set(ids);
  // The cast is sound since `idsOf` reads nothing but `id` and `children`. A caller can pass an
  // empty `children` to toggle the node alone.
  const subtree = idsOf([node as PropagationTreeNode]);
  // All are taken out first, even when they are to be added again: a set keeps an old member at
  // its old place, and this moves them to the end with parents before children. If `ids` is {B, C}
  // and A has the child B, toggling A gives {C, A, B}.
  for (const id of subtree) next.delete(id);
  // This asks `ids` and not `next`, from which the node is already gone. The node alone decides
  // for its subtree, so a mixed one becomes fully ticked or fully cleared.
  if (!ids.has(node.id)) for (const id of subtree) next.add(id);
  return next;
}

/**
 * A folded node keeps its own row and hides only what is below it. For A with the child B the rows
 * are A at 0 and B at 1; with A folded, just A.
 */
const shownRows = (nodes: PropagationTreeNode[], collapsed: ReadonlySet<string>, depth = 0): Row[] =>
  nodes.flatMap((node) => [
    { node, depth },
    ...(collapsed.has(node.id) ? [] : shownRows(node.children, collapsed, depth + 1)),
  ]);

const GREEN = 'text-emerald-700 dark:text-emerald-400';
const RED = 'text-red-600 dark:text-red-400';

const CHANGE = 'shared-row items-center gap-1';

/** As much of a name as there is room for. */
const Name = ({ text, className }: { text: string; className?: string }) => (
  <span className={classNames('truncate', className)} title={text}>
    {text}
  </span>
);

/**
 * Addition and removal show `attrName` alone. What is left is a rename, which puts the old name
 * beside the new one, or beside nothing if `newAttrName` is missing.
 */
function Change({ mode, node }: { mode: Mode; node: PropagationTreeNode }) {
  if (mode === 'add') {
    return (
      <span className={classNames(CHANGE, GREEN)}>
        <Plus size={14} className="shrink-0" aria-hidden />
        <Name text={node.attrName} />
      </span>
    );
  }
  if (mode === 'remove') {
    return (
      <span className={classNames(CHANGE, RED)}>
        <Minus size={14} className="shrink-0" aria-hidden />
        <Name text={node.attrName} className="line-through" />
      </span>
    );
  }
  // A conflict changes the colour of the old name only in a rename. The conflict tag at the end of
  // the row doesn't depend on the mode.
  const color = node.hasConflict ? 'text-amber-700 dark:text-amber-400' : 'text-blue-600 dark:text-blue-400';
  return (
    <span className={CHANGE}>
      <Name text={node.attrName} className={color} />
      <ArrowRight size={14} className="shrink-0" aria-hidden />
      <Name text={node.newAttrName ?? ''} className={GREEN} />
    </span>
  );
}

/**
 * The keys are the possible values of `conflictReason`. A conflict without a reason is shown as a
 * duplicate.
 */
const CONFLICTS = { merged: '병합됨', merge_existing: '기존 병합', duplicate: '중복' };
const AMBER_TAG = 'bg-amber-100 text-amber-700 dark:bg-amber-500/20 dark:text-amber-100';
const PURPLE_TAG = 'bg-purple-100 text-purple-700 dark:bg-purple-500/20 dark:text-purple-100';

interface PropagationTreeProps {
  nodes: PropagationTreeNode[];
  mode: Mode;
  ticked: ReadonlySet<string>;
  collapsed: ReadonlySet<string>;
  /**
   * Passes the whole node rather than its id, so that the receiver can reach the subtree.
   */
  onTick: (node: PropagationTreeNode) => void;
  onExpand: (node: PropagationTreeNode) => void;
}

/** The keys a change reaches, each under the one it is copied from. */
export function PropagationTree({ nodes, mode, ticked, collapsed, onTick, onExpand }: PropagationTreeProps) {
  const box = useRef<HTMLDivElement>(null);
  // Computed again only when the nodes or the folds change, so ticking and scrolling don't walk
  // the tree.
  const rows = useMemo(() => shownRows(nodes, collapsed), [nodes, collapsed]);
  const list = useVirtualizer({
    count: rows.length,
    // A function, because the box doesn't exist yet during the first render and the ref is filled
    // only afterwards.
    getScrollElement: () => box.current,
    estimateSize: () => ROW_HEIGHT,
    overscan: 10,
  });
  return (
    <div ref={box} className="max-h-[clamp(6rem,100vh-26rem,20rem)] overflow-auto py-1">
      <div role="tree" className="relative" style={{ height: list.getTotalSize() }}>
        {list.getVirtualItems().map(({ index, start }) => {
          // `index` points into `rows`, and `start` is the row's offset in pixels. Rows are placed
          // absolutely by that offset inside an element as high as the full list, which keeps the
          // scrollbar right. At depth 2 the content starts at 20 × 2 + 8 = 48 px, with guide lines
          // at 16 and 36 px.
          const { node, depth } = rows[index];
          // Also true for a node without children, which is why `aria-expanded` and the arrow
          // check for children first.
          const isOpen = !collapsed.has(node.id);
          return (
            <div
              key={node.id}
              role="treeitem"
              aria-level={depth + 1}
              aria-expanded={node.children.length > 0 ? isOpen : undefined}
              tabIndex={-1}
              className={classNames(
                'absolute inset-x-0 top-0 flex items-center gap-1.5 pe-2 text-sm whitespace-nowrap',
                !ticked.has(node.id) && 'opacity-50',
              )}
              style={{ height: ROW_HEIGHT, paddingLeft: 20 * depth + 8, transform: `translateY(${start}px)` }}
            >
              {Array.from({ length: depth }, (_, level) => (
                <span
                  // biome-ignore lint/suspicious/noArrayIndexKey: the rules differ only by their level
                  key={level}
                  className="absolute inset-y-0 border-l border-gray-200 dark:border-gray-600"
                  style={{ left: 20 * level + 16 }}
                />
              ))}
              {node.children.length > 0 ? (
                <button type="button" aria-label={isOpen ? '접기' : '펼치기'} onClick={() => onExpand(node)}>
                  {isOpen ? <ChevronDown size={16} /> : <ChevronRight size={16} />}
                </button>
              ) : (
                <span className="w-4 shrink-0" />
              )}
              <Checkbox
                className="shrink-0"
                aria-label={`${node.entityName}.${node.attrName}`}
                checked={ticked.has(node.id)}
                onChange={() => onTick(node)}
              />
              <span className="shared-row gap-1.5">
                <strong className="truncate" title={node.entityName}>
                  {node.entityName}
                </strong>
                <span className="text-gray-400">·</span>
                <Change mode={mode} node={node} />
              </span>
              {node.hasConflict && (
                <Tag className={`shrink-0 ${AMBER_TAG}`}>{CONFLICTS[node.conflictReason ?? 'duplicate']}</Tag>
              )}
              <Tag className={classNames('shrink-0', node.relationType === 'identifying' && PURPLE_TAG)}>
                {node.relationType === 'identifying' ? '식별' : '비식별'}
              </Tag>
            </div>
          );
        })}
      </div>
    </div>
  );
}
