/*
 * Derives the boxes and lines for the canvas from the store and the canvas state. The visible
 * parts of the model are picked first, and both lists are built from them in separate memos: new
 * drafts or fitted widths leave the lines alone, newly selected lines leave the boxes alone. The
 * lines then pass a comparison with the list before, so that an unchanged result keeps its
 * identity.
 */
import { useMemo, useRef, useState } from 'react';
import { useAppSelector } from '@/core/state/store';
import { useCanvasState } from '@/diagram/view/canvasState';
import { plainLines, visibleParts } from '@/model/layout/shownParts';
import { createNodeView, forCanvas } from './canvasView';

const NOTHING: ReadonlySet<string> = new Set();

/** The list from before as long as it holds the same: ReactFlow goes through all lines of a new one. */
export function useKept<Item>(list: Item[]): Item[] {
  const kept = useRef(list);
  // Items are compared by identity and order, so equal but newly made items count as a change.
  const isSame = list.length === kept.current.length && list.every((item, i) => item === kept.current[i]);
  // Written during the render, so that the caller gets the new list in the same pass.
  if (!isSame) kept.current = list;
  return kept.current;
}

/** The active model's boxes and lines as the canvas shows them. */
export function useCanvasLists() {
  const modelNodes = useAppSelector((state) => state.base.common.modelInfo.nodes);
  const modelEdges = useAppSelector((state) => state.base.common.modelInfo.edges);
  const attrs = useAppSelector((state) => state.base.common.modelInfo.attrs);
  const subtypeGroups = useAppSelector((state) => state.base.common.modelInfo.subtypeGroups);
  const diagramMode = useAppSelector((state) => state.base.common.diagramMode);
  const viewMode = useAppSelector((state) => state.base.common.viewMode);
  // Outside the compact view this stays undefined, so a move of the focus there doesn't build the
  // boxes anew.
  const edited = useAppSelector(({ base: { common } }) =>
    common.viewMode === 'compact' ? common.focusInfo : undefined,
  );
  const selectedNodes = useCanvasState((state) => state.selectedNodes);
  // One set stands for every empty selection: for a new one all lines would be made anew.
  const selectedEdges = useCanvasState(({ selectedEdges: lines }) => (lines.size === 0 ? NOTHING : lines));
  const drafts = useCanvasState((state) => state.drafts);
  const fittedWidths = useCanvasState((state) => state.fittedWidths);
  // The initializer runs once for the component, so the function keeps its identity and is no
  // cause for the memo below to run again.
  const [viewNodes] = useState(createNodeView);

  const visible = useMemo(
    () => visibleParts(modelNodes, modelEdges, diagramMode),
    [modelNodes, modelEdges, diagramMode],
  );
  const nodes = useMemo(
    () =>
      viewNodes({
        nodes: visible.nodes,
        attrs,
        viewMode,
        edited,
        state: { selectedNodes, drafts, fittedWidths },
      }),
    [viewNodes, visible, attrs, viewMode, edited, selectedNodes, drafts, fittedWidths],
  );
  const edges = useMemo(() => {
    // Names are looked up among the visible boxes. A line from 고객 to 주문 is called "고객 - 주문 관계선".
    const names = new Map(visible.nodes.map((node) => [node.id, node.data.entityName]));
    return plainLines(visible.edges, subtypeGroups).map((edge) => {
      const name = `${names.get(edge.source)} - ${names.get(edge.target)} 관계선`;
      return forCanvas(edge, selectedEdges.has(edge.id), name);
    });
  }, [visible, subtypeGroups, selectedEdges]);
  const keptEdges = useKept(edges);
  return { nodes, edges: keptEdges };
}
