/*
 * Paints the given nodes and edges on one canvas as large as the React Flow pane. Settings and
 * prepared lines are bundled into one memoized input, whose identity tells whether anything but
 * the view has changed. A mount or a new size draws at once, while a new input or a moved view
 * only asks for the next frame. The effect that sets up the painter must stay ahead of the other
 * two, since they reach it through a shared ref.
 */
import { type Edge, type Node, useStore, useStoreApi } from '@xyflow/react';
import { useEffect, useLayoutEffect, useMemo, useRef } from 'react';
import { useAppSelector } from '@/core/state/store';
import type { DiagramEdge } from '@/model/records/edges';
import type { Viewport } from '@/model/records/nodes';
import { useDarkMode } from '@/ui/useDarkMode';
import { drawFarPicture, type FarPictureInput } from './drawFarPicture';
import { prepareLines } from './farLines';

export function FarPicture({ nodes, edges }: { nodes: Node[]; edges: Edge[] }) {
  const attrs = useAppSelector((state) => state.base.common.modelInfo.attrs);
  const diagramMode = useAppSelector((state) => state.base.common.diagramMode);
  const viewMode = useAppSelector((state) => state.base.common.viewMode);
  const [isDark] = useDarkMode();
  const width = useStore((state) => state.width);
  const height = useStore((state) => state.height);
  const api = useStoreApi();
  const canvas = useRef<HTMLCanvasElement>(null);
  const painter = useRef<{ drawSoon: () => void; drawAnew: () => void }>(undefined);
  const lines = useMemo(() => prepareLines(nodes, edges as DiagramEdge[]), [nodes, edges]);
  const input = useMemo(
    () => ({ nodes, lines, attrs, diagramMode, viewMode, isDark }),
    [nodes, lines, attrs, diagramMode, viewMode, isDark],
  );
  // The painter is set up once per store, so it reads the input through this ref; otherwise it
  // would go on drawing the input of the first render.
  const latest = useRef(input);
  latest.current = input;

  // Whatever happens within a frame is drawn once.
  useLayoutEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    let frame = 0;
    let shown: { input: FarPictureInput; view: Viewport } | undefined;
    const draw = () => {
      cancelAnimationFrame(frame);
      frame = 0;
      const [x, y, zoom] = api.getState().transform;
      const view = { x, y, zoom };
      // The old view counts only while the input is the very same object. Otherwise the canvas
      // shows something out of date, which must not be shifted.
      const before = shown?.input === latest.current ? shown.view : undefined;
      drawFarPicture(context, latest.current, view, devicePixelRatio, before);
      shown = { input: latest.current, view };
    };
    const drawSoon = () => {
      // A request id is never zero, so a pending frame is kept and several calls end in one
      // drawing.
      frame ||= requestAnimationFrame(draw);
    };
    const drawAnew = () => {
      shown = undefined;
      draw();
    };
    painter.current = { drawSoon, drawAnew };
    // A graphics driver that started anew has emptied the canvas.
    context.canvas.addEventListener('contextrestored', drawAnew);
    // Text on a canvas does not change by itself when its font arrives.
    if (document.fonts.status === 'loading') void document.fonts.ready.then(drawAnew);
    let { transform } = api.getState();
    const unsubscribe = api.subscribe((state) => {
      if (state.transform === transform) return;
      transform = state.transform;
      drawSoon();
    });
    return () => {
      unsubscribe();
      context.canvas.removeEventListener('contextrestored', drawAnew);
      cancelAnimationFrame(frame);
    };
  }, [api]);

  // A canvas of a new size is empty until it is drawn.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the size empties the canvas
  useLayoutEffect(() => painter.current?.drawAnew(), [width, height, devicePixelRatio]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: something else is to be seen
  useEffect(() => painter.current?.drawSoon(), [input]);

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
