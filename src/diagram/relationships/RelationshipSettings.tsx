import { Spline } from 'lucide-react';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useEvent } from '@/core/bus/useEvent';
import { useAppSelector } from '@/core/state/store';
import { useCanvasState } from '@/diagram/canvas/canvasState';
import type { DiagramEdge } from '@/model/records/edges';
import { findLine, findNode } from '@/model/records/lookups';
import type { Point } from '@/model/records/nodes';
import { Button, CloseButton, moveByHeader } from '@/ui/kit';
import { Cardinality, changeLineData, markerEndOf, NameVisibility, Options, shapeOf } from './LineOptions';
import { closeLineMenu, type LineMenu, useLineMenu } from './lineMenu';
import { RelationshipAttributes } from './RelationshipAttributes';

function useEntityName(id: string): string {
  return useAppSelector((state) => {
    const name = findNode(state.base.common.modelInfo.nodes, id)?.data.entityName;
    return typeof name === 'string' && name ? name : '없음';
  });
}

/** A press elsewhere closes the panel; one in a question that the panel raised does not. */
const KEEPS_OPEN = '.relationship-settings, [data-opens-line-settings], .dialog-overlay';

function Panel({ line, start }: { line: DiagramEdge; start: Point }) {
  const panel = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState(start);
  const [opened] = useState(line.data);
  const parentName = useEntityName(line.source);
  const childName = useEntityName(line.target);

  // Its content grows and shrinks with what is set.
  useLayoutEffect(() => {
    const { width = 0, height = 0 } = panel.current?.getBoundingClientRect() ?? {};
    const x = Math.max(8, Math.min(place.x, window.innerWidth - width - 8));
    const y = Math.max(8, Math.min(place.y, window.innerHeight - height - 8));
    if (x !== place.x || y !== place.y) setPlace({ x, y });
  });

  useEffect(() => {
    const closeOutside = ({ target }: globalThis.PointerEvent) => {
      if (!(target instanceof Element && target.closest(KEEPS_OPEN))) closeLineMenu();
    };
    window.addEventListener('pointerdown', closeOutside, true);
    return () => window.removeEventListener('pointerdown', closeOutside, true);
  }, []);

  /** Only what has no effect on attributes goes back: the rest has its own undo steps. */
  const cancel = () => {
    const type = shapeOf(opened?.markerEnd);
    const fields = {
      labelVisible: opened?.labelVisible,
      markerEnd: type ? markerEndOf(line.data, type) : line.data?.markerEnd,
    };
    const isSame = fields.labelVisible === line.data?.labelVisible && type === shapeOf(line.data?.markerEnd);
    if (!isSame) changeLineData(line.id, fields);
    closeLineMenu();
  };

  return (
    <div
      ref={panel}
      role="dialog"
      aria-label="관계 설정"
      className="relationship-settings nokey"
      style={{ left: place.x, top: place.y }}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a handle for the mouse only */}
      <header
        onMouseDown={(press) =>
          moveByHeader(press, (dx, dy) => setPlace({ x: place.x + dx, y: place.y + dy }))
        }
      >
        <Spline size={16} aria-hidden />
        <h6 className="grow">관계 설정</h6>
        <CloseButton title="닫기" aria-label="닫기" onClick={closeLineMenu} />
      </header>
      <dl>
        <dt>원천엔터티</dt>
        <dd>{parentName}</dd>
        <dt>타겟엔터티</dt>
        <dd>{childName}</dd>
      </dl>
      <Options line={line} />
      <NameVisibility line={line} />
      <Cardinality line={line} />
      <RelationshipAttributes line={line} />
      <footer>
        <Button size="sm" onClick={cancel}>
          취소
        </Button>
        <Button size="sm" variant="solid" onClick={closeLineMenu}>
          확인
        </Button>
      </footer>
    </div>
  );
}

/** Closes the panel when its line is no longer the one in hand. */
function useClosing(menu: LineMenu | undefined): void {
  const isSelected = useCanvasState((state) => !!menu && state.selectedEdges.has(menu.lineId));
  const wasSelected = useRef(false);
  useEffect(() => {
    if (wasSelected.current && !isSelected) closeLineMenu();
    wasSelected.current = isSelected;
  }, [isSelected]);
  useEvent('EDGE_MENU_CLOSE_ALL', closeLineMenu);
  useEffect(() => closeLineMenu, []);
}

/** The settings of one relationship, floating beside it. */
export function RelationshipSettings() {
  const menu = useLineMenu();
  const line = useAppSelector((state) => menu && findLine(state.base.common.modelInfo.edges, menu.lineId));
  useClosing(menu);
  if (!menu || !line) return null;
  return createPortal(<Panel key={line.id} line={line} start={menu} />, document.body);
}
