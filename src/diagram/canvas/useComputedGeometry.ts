import { type NodeChange, useStoreApi } from '@xyflow/react';
import { useEffect, useState } from 'react';
import { useAppSelector } from '@/core/state/store';

/**
 * Boxes come with computed sizes and handle places. The canvas would measure each box again when it comes
 * into view and keep only the handles it finds on the page, which leaves most lines undrawn. So measuring
 * is replaced: it only reports sizes that differ, which is how a box that fits its text gets its width.
 * Call it before the canvas is first drawn.
 */
export function useComputedGeometry(): void {
  const api = useStoreApi();
  useState(() => {
    api.setState({
      updateNodeInternals: (updates) => {
        const { nodeLookup, triggerNodeChanges } = api.getState();
        const changes: NodeChange[] = [];
        for (const { id, nodeElement } of updates.values()) {
          const node = nodeLookup.get(id);
          // Reading a size makes the browser lay out the page at once, for every box that comes into view.
          if (!node || node.width !== undefined) continue;
          const { measured } = node;
          const { offsetWidth: width, offsetHeight: height } = nodeElement;
          if (!width || !height) continue;
          if (measured.width === width && measured.height === height) continue;
          changes.push({ id, type: 'dimensions', dimensions: { width, height } });
        }
        if (changes.length > 0) triggerNodeChanges(changes);
      },
    });
  });

  // A box of the next model that is drawn as wide as one of the last, under the same id, changes nothing on the
  // page, so nobody would measure it.
  const modelKey = useAppSelector((state) => state.base.common.modelInfo.key);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another model has boxes of its own
  useEffect(() => {
    const frame = requestAnimationFrame(() => {
      const { domNode, updateNodeInternals } = api.getState();
      const boxes = domNode?.querySelectorAll<HTMLDivElement>('.react-flow__node') ?? [];
      const updates = Array.from(boxes, (nodeElement) => {
        const id = nodeElement.dataset.id ?? '';
        return [id, { id, nodeElement }] as const;
      });
      updateNodeInternals(new Map(updates));
    });
    return () => cancelAnimationFrame(frame);
  }, [api, modelKey]);
}
