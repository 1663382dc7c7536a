import { type Node, useReactFlow, useStore, useStoreApi } from '@xyflow/react';
import { type PointerEvent, useDeferredValue, useEffect, useMemo, useRef, type WheelEvent } from 'react';
import { useAppSelector } from '@/core/state/store';
import { useGroupEdit } from '@/diagram/relationships/groupEdit';
import { boundsOf } from '@/model/layout/area';
import { headerColor } from '@/model/notation/entityColors';
import type { EntityNodeData, Point, Size, Viewport } from '@/model/records/nodes';
import { useDarkMode } from '@/ui/useDarkMode';

const SIZE: Size = { width: 200, height: 140 };
/** Where the diagram has little room, the map leaves more of it free. */
const SMALL_SIZE: Size = { width: 140, height: 98 };
const NARROW_CANVAS = 800;
/** With the chat and the side panel open nothing else fits beside the zoom buttons. */
const NARROWEST_CANVAS = 280;
const MARGIN = 8;
/** From the map to the edge of the canvas. */
const INSET = 12;

const clamp = (value: number, most: number) => Math.min(Math.max(value, 0), most);

const cornersOf = ({ position, measured }: Node): Point[] => [
  position,
  { x: position.x + (measured?.width ?? 0), y: position.y + (measured?.height ?? 0) },
];

interface Bounds {
  left: number;
  top: number;
  /** Map pixels for one unit of the diagram. */
  scale: number;
}

function placeOnMap(nodes: Node[], map: Size): Bounds | undefined {
  if (nodes.length === 0) return undefined;
  const { left, top, right, bottom } = boundsOf(nodes.flatMap(cornersOf));
  const width = map.width - 2 * MARGIN;
  const height = map.height - 2 * MARGIN;
  const scale = Math.min(width / (right - left || 1), height / (bottom - top || 1), 0.1);
  return {
    left: left - (map.width / scale - (right - left)) / 2,
    top: top - (map.height / scale - (bottom - top)) / 2,
    scale,
  };
}

/**
 * Whether the map only hides boxes: some lie under it, and none outside the view that it would lead to.
 * `view` is where the canvas stands on its diagram.
 */
function isInTheWay(nodes: Node[], map: Size, view: Viewport & Size): boolean {
  let isCovering = false;
  for (const { position, measured } of nodes) {
    const left = position.x * view.zoom + view.x;
    const top = position.y * view.zoom + view.y;
    const right = left + (measured?.width ?? 0) * view.zoom;
    const bottom = top + (measured?.height ?? 0) * view.zoom;
    if (left < 0 || top < 0 || right > view.width || bottom > view.height) return false;
    isCovering ||= right > view.width - map.width - INSET && bottom > view.height - map.height - INSET;
  }
  return isCovering;
}

/** The whole diagram in the corner. Press or drag to go there, turn the wheel to zoom. */
export function DiagramMap({ nodes: newest }: { nodes: Node[] }) {
  // The map may lag behind: an edit is to be seen on the diagram first.
  const nodes = useDeferredValue(newest);
  const canvas = useRef<HTMLCanvasElement>(null);
  const frame = useRef<HTMLDivElement>(null);
  const api = useStoreApi();
  const { setCenter, zoomTo } = useReactFlow();
  const diagramMode = useAppSelector((state) => state.base.common.diagramMode);
  const [isDark] = useDarkMode();
  // The panel for grouping lines stands on the diagram, and so under the map.
  const isGrouping = useGroupEdit() !== undefined;
  const width = useStore((state) => state.width);
  const height = useStore((state) => state.height);
  const map = width < NARROW_CANVAS ? SMALL_SIZE : SIZE;
  const scale = devicePixelRatio;
  const bounds = useMemo(() => placeOnMap(nodes, map), [nodes, map]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another scale of the page empties the picture
  useEffect(() => {
    const context = canvas.current?.getContext('2d');
    if (!context) return;
    const draw = () => {
      context.setTransform(scale, 0, 0, scale, 0, 0);
      context.clearRect(0, 0, map.width, map.height);
      if (!bounds) return;
      // What lies behind on the canvas must not hide entities here.
      const fromBehind = nodes.toSorted((a, b) => (a.zIndex ?? 0) - (b.zIndex ?? 0));
      for (const { position, measured, type, data, selected } of fromBehind) {
        context.fillStyle = selected ? '#3b82f6' : isDark ? '#6b7280' : '#cbd5e1';
        if (!selected && type === 'entityNode') {
          context.fillStyle = headerColor(data as EntityNodeData, diagramMode, isDark);
        }
        context.fillRect(
          (position.x - bounds.left) * bounds.scale,
          (position.y - bounds.top) * bounds.scale,
          Math.max((measured?.width ?? 0) * bounds.scale, 1),
          Math.max((measured?.height ?? 0) * bounds.scale, 1),
        );
      }
    };
    draw();
    // A graphics driver that started anew has emptied the canvas.
    context.canvas.addEventListener('contextrestored', draw);
    return () => context.canvas.removeEventListener('contextrestored', draw);
  }, [nodes, bounds, map, scale, diagramMode, isDark]);

  // The frame follows the view without a redraw of the map.
  useEffect(() => {
    const place = () => {
      if (!frame.current || !bounds) return;
      const [x, y, zoom] = api.getState().transform;
      const left = (-x / zoom - bounds.left) * bounds.scale;
      const top = (-y / zoom - bounds.top) * bounds.scale;
      // A view larger than the map is framed by the map's own edge.
      const [from, to] = [clamp(left, map.width), clamp(left + (width / zoom) * bounds.scale, map.width)];
      const [head, foot] = [clamp(top, map.height), clamp(top + (height / zoom) * bounds.scale, map.height)];
      const { style } = frame.current;
      style.transform = `translate(${from}px, ${head}px)`;
      style.width = `${to - from}px`;
      style.height = `${foot - head}px`;
      const isAway = isInTheWay(nodes, map, { x, y, zoom, width, height });
      frame.current.parentElement?.classList.toggle('is-away', isAway);
    };
    place();
    let { transform } = api.getState();
    return api.subscribe((state) => {
      if (state.transform === transform) return;
      transform = state.transform;
      place();
    });
  }, [api, nodes, bounds, map, width, height]);

  const goTo = (event: PointerEvent<HTMLDivElement>) => {
    // Only a press that began on the map counts: a line or a box may be dragged across it.
    if (!bounds || !event.currentTarget.hasPointerCapture(event.pointerId)) return;
    const box = event.currentTarget.getBoundingClientRect();
    // Dragging on beyond the map doesn't lead away from the diagram.
    const x = clamp(event.clientX - box.left, map.width) / bounds.scale + bounds.left;
    const y = clamp(event.clientY - box.top, map.height) / bounds.scale + bounds.top;
    void setCenter(x, y, { zoom: api.getState().transform[2], duration: 0 });
  };

  const zoom = (event: WheelEvent) => {
    const factor = event.deltaY < 0 ? 1.15 : 1 / 1.15;
    void zoomTo(api.getState().transform[2] * factor);
  };

  return (
    <div
      className="diagram-map nopan nowheel"
      style={{ ...map, display: isGrouping || width < NARROWEST_CANVAS ? 'none' : undefined }}
      onPointerDown={(event) => {
        event.currentTarget.setPointerCapture(event.pointerId);
        goTo(event);
      }}
      onPointerMove={goTo}
      onWheel={zoom}
    >
      <canvas ref={canvas} width={map.width * scale} height={map.height * scale} />
      <div ref={frame} className="diagram-map-frame" />
    </div>
  );
}
