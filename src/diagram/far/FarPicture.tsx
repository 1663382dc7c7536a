import { type Edge, type Node, useStore, useStoreApi } from '@xyflow/react';
import { useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { useAppSelector } from '@/core/state/store';
import { useCanvasState } from '@/diagram/view/canvasState';
import type { DiagramEdge } from '@/model/records/edges';
import { useDarkMode } from '@/ui/useDarkMode';
import { drawFarPicture } from './drawFarPicture';
import { prepareLines } from './farLines';

/** From this zoom on downwards entities and lines are one picture. */
export const FAR_ZOOM = 0.5;

export function useIsFar(): boolean {
  const isCapturing = useCanvasState((state) => state.captured !== undefined);
  return useStore((state) => state.transform[2] < FAR_ZOOM) && !isCapturing;
}

export function FarPicture({ nodes, edges }: { nodes: Node[]; edges: Edge[] }) {
  const attrs = useAppSelector((state) => state.base.common.modelInfo.attrs);
  const diagramMode = useAppSelector((state) => state.base.common.diagramMode);
  const viewMode = useAppSelector((state) => state.base.common.viewMode);
  const [isDark] = useDarkMode();
  const width = useStore((state) => state.width);
  const height = useStore((state) => state.height);
  const api = useStoreApi();
  const canvas = useRef<HTMLCanvasElement>(null);
  const painter = useRef<{ draw: () => void; drawSoon: () => void }>(undefined);
  const lines = useMemo(() => prepareLines(nodes, edges as DiagramEdge[]), [nodes, edges]);
  const input = { nodes, lines, attrs, diagramMode, viewMode, isDark };
  const latest = useRef(input);
  latest.current = input;

  // Whatever happens within a frame is drawn once.
  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    let frame = 0;
    const draw = () => {
      cancelAnimationFrame(frame);
      frame = 0;
      const { transform, width, height } = api.getState();
      const [x, y, zoom] = transform;
      drawFarPicture(context, latest.current, { x, y, zoom }, { width, height }, devicePixelRatio);
    };
    const drawSoon = () => {
      frame ||= requestAnimationFrame(draw);
    };
    painter.current = { draw, drawSoon };
    let { transform } = api.getState();
    const unsubscribe = api.subscribe((state) => {
      if (state.transform === transform) return;
      transform = state.transform;
      drawSoon();
    });
    return () => {
      unsubscribe();
      cancelAnimationFrame(frame);
    };
  }, [api]);

  // A canvas of a new size is empty until it is drawn.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the size empties the canvas
  useLayoutEffect(() => painter.current?.draw(), [width, height]);
  useEffect(() => painter.current?.drawSoon());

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
