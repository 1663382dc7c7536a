/*
 * Paints nodes and edges onto one canvas element and decides when the zoom is low enough for that.
 * Changes of data, theme or size pass through React and restart the effect, while panning and
 * zooming reach the painter through a store subscription, without a render.
 */
import { type Edge, type Node, useStore, useStoreApi } from '@xyflow/react';
import { useEffect, useRef } from 'react';
import { useAppSelector } from '@/core/state/store';
import type { ViewMode } from '@/model/layout/boxSize';
import type { DiagramEdge } from '@/model/records/edges';
import { useCanvasState } from './canvasState';
import { drawFarPicture } from './drawFarPicture';

/** From this zoom on downwards entities and lines are one picture. */
export const FAR_ZOOM = 0.5;

/**
 * A zoom of 0.49 counts as far and exactly 0.5 does not. While `captured` is set the answer is
 * false at any zoom.
 */
export function useIsFar(): boolean {
  const isCapturing = useCanvasState((state) => state.captured !== undefined);
  return useStore((state) => state.transform[2] < FAR_ZOOM) && !isCapturing;
}

export function FarPicture({ nodes, edges }: { nodes: Node[]; edges: Edge[] }) {
  const attrs = useAppSelector((state) => state.base.common.modelInfo.attrs);
  const diagramMode = useAppSelector((state) => state.base.common.diagramMode);
  const viewMode = useAppSelector((state) => state.base.common.viewMode) as ViewMode;
  const isDark = useAppSelector((state) => state.theme.mode === 'dark');
  const width = useStore((state) => state.width);
  const height = useStore((state) => state.height);
  const api = useStoreApi();
  const canvas = useRef<HTMLCanvasElement>(null);

  useEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    const input = { nodes, edges: edges as DiagramEdge[], attrs, diagramMode, viewMode, isDark };
    let frame = 0;
    const draw = () => {
      frame = 0;
      // The view is read when the frame runs, so several changes that share one frame end in a
      // single drawing of the latest one.
      const [x, y, zoom] = api.getState().transform;
      drawFarPicture(context, input, { x, y, zoom }, { width, height }, devicePixelRatio);
    };
    let { transform } = api.getState();
    // Drawn at once, because a new width or height attribute empties a canvas.
    draw();
    const unsubscribe = api.subscribe((state) => {
      // The store reports changes of every kind; comparing the array by identity drops those that
      // leave the view alone.
      if (state.transform === transform) return;
      transform = state.transform;
      // A pending frame has a non-zero id, so `||=` books no second one until `draw` sets it back
      // to 0.
      frame ||= requestAnimationFrame(draw);
    });
    return () => {
      unsubscribe();
      cancelAnimationFrame(frame);
    };
  }, [api, nodes, edges, attrs, diagramMode, viewMode, isDark, width, height]);

  return (
    <canvas
      ref={canvas}
      className="diagram-far-picture"
      width={width * devicePixelRatio}
      height={height * devicePixelRatio}
      style={{ width, height }}
    />
  );
}
