/*
 * Shows one floating tool beside the selected boxes: a popup of commands, a toolbar for aligning,
 * or a knob for moving. The selection mode in the app store picks the tool, and the popup switches
 * to the others by changing that mode. Positions are worked out in canvas units and turned into
 * pixels with the current view, so a tool follows panning and zooming while keeping its own size.
 * Changes to boxes go through the selection commands or, for the knob, through drafts that are
 * committed at the end of a drag.
 */
import { type Node, useReactFlow, useStore, useStoreApi } from '@xyflow/react';
import {
  AlignCenterHorizontal,
  AlignCenterVertical,
  AlignEndHorizontal,
  AlignEndVertical,
  AlignHorizontalSpaceAround,
  AlignStartHorizontal,
  AlignStartVertical,
  AlignVerticalSpaceAround,
  Camera,
  Copy,
  CopyPlus,
  LayoutGrid,
  type LucideIcon,
  Move,
  Shrink,
  Trash2,
  X,
} from 'lucide-react';
import { type PointerEvent, type ReactNode, useRef } from 'react';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store, useAppSelector } from '@/core/state/store';
import type { Alignment } from '@/model/layout/alignNodes';
import type { Point } from '@/model/records/nodes';
import { classNames } from '@/ui/kit';
import { canvasState, useCanvasState } from './canvasState';
import { copyNode, duplicateNodes } from './clipboard';
import { confirmNodeDelete } from './deletion';
import { commitDrafts, holdDrafts, placeNodes } from './drafts';
import { alignSelection, clearAllSelection, toggleSelectedEntitySizeMode } from './selection';
import { copySelectionToClipboard } from './selectionPicture';

/**
 * Null hides whichever tool is on show, without touching the selection itself.
 */
const setMode = (mode: 'align' | 'move' | null) => store.dispatch(commonActions.setSelectionMode(mode));

/** The canvas neither drags nor pans from a tool, and sees no click on it. */
const OWN_POINTER = {
  onPointerDown: (event: PointerEvent) => event.stopPropagation(),
  onClick: (event: { stopPropagation(): void }) => event.stopPropagation(),
};

/**
 * `at` is in pixels of the canvas container, already converted from canvas units by the caller.
 */
function Tool({ at, className, children }: { at: Point; className?: string; children: ReactNode }) {
  return (
    <div
      className={classNames('selection-tool nodrag nopan', className)}
      style={{ left: at.x, top: at.y }}
      {...OWN_POINTER}
    >
      {children}
    </div>
  );
}

interface ToolButtonProps {
  title: string;
  Icon: LucideIcon;
  /**
   * Without a label the button shows its icon alone, and the title serves as its accessible name.
   */
  label?: string;
  isDanger?: boolean;
  onClick: () => void;
}

function ToolButton({ title, Icon, label, isDanger, onClick }: ToolButtonProps) {
  return (
    <button
      type="button"
      title={title}
      aria-label={label ?? title}
      className={classNames(isDanger && 'text-red-600 dark:text-red-400')}
      onClick={onClick}
    >
      <Icon size={16} aria-hidden />
      {label && <span>{label}</span>}
    </button>
  );
}

/** What can be done with a fresh selection. */
function SelectionPopup({ at }: { at: Point }) {
  const canvas = useReactFlow();
  // The store is read with `getState` at the moment of the click, so the popup does not render
  // again when the store changes.
  const api = useStoreApi();
  // Wraps a command so that the popup goes away once it has been called. Aligning and moving do
  // without the wrapper, since they set a mode of their own that the null would overwrite. The
  // picture command instead clears the selection when its promise settles, after a failure too.
  const finish = (command: () => void) => () => {
    command();
    setMode(null);
  };
  return (
    <Tool at={at} className="selection-popup">
      <ToolButton title="복사 (Ctrl+C)" label="복사" Icon={Copy} onClick={finish(copyNode)} />
      <ToolButton
        title="복제 (Ctrl+C + Ctrl+V)"
        label="복제"
        Icon={CopyPlus}
        onClick={finish(() => duplicateNodes(canvas, api.getState()))}
      />
      <ToolButton
        title="정렬 (Ctrl+드래그)"
        label="정렬"
        Icon={LayoutGrid}
        onClick={() => setMode('align')}
      />
      <ToolButton
        title="이미지 복사 (Alt+드래그)"
        label="이미지"
        Icon={Camera}
        onClick={() => void copySelectionToClipboard().finally(clearAllSelection)}
      />
      <ToolButton
        title="속성 크기에 맞춤 (각 엔터티 fit 토글)"
        label="fit"
        Icon={Shrink}
        onClick={() => toggleSelectedEntitySizeMode(canvas)}
      />
      <ToolButton
        title="이동 — 클릭하면 이동 핸들이 표시됩니다"
        label="이동"
        Icon={Move}
        onClick={() => setMode('move')}
      />
      <ToolButton
        title="삭제 (Del)"
        label="삭제"
        Icon={Trash2}
        isDanger
        onClick={finish(() => confirmNodeDelete([...canvasState.get().selectedNodes]))}
      />
      <ToolButton title="취소 (Esc)" Icon={X} onClick={clearAllSelection} />
    </Tool>
  );
}

/**
 * Each inner list becomes one block of the toolbar, keyed by the kind of its first entry, so no
 * list may be empty and no kind may occur twice. The icons are named after the direction of their
 * guide line, which is why 'left' goes with a vertical one.
 */
const ALIGNMENTS: [title: string, kind: Alignment, Icon: LucideIcon][][] = [
  [
    ['좌측 정렬', 'left', AlignStartVertical],
    ['수평 중앙', 'center-horizontal', AlignCenterVertical],
    ['우측 정렬', 'right', AlignEndVertical],
  ],
  [
    ['상단 정렬', 'top', AlignStartHorizontal],
    ['수직 중앙', 'center-vertical', AlignCenterHorizontal],
    ['하단 정렬', 'bottom', AlignEndHorizontal],
  ],
  [
    ['수평 분산', 'distribute-horizontal', AlignHorizontalSpaceAround],
    ['수직 분산', 'distribute-vertical', AlignVerticalSpaceAround],
  ],
];

function AlignToolbar({ at }: { at: Point }) {
  const canvas = useReactFlow();
  return (
    <Tool at={at} className="align-toolbar">
      {ALIGNMENTS.map((group) => (
        <div key={group[0][1]}>
          {group.map(([title, kind, Icon]) => (
            <ToolButton key={kind} title={title} Icon={Icon} onClick={() => alignSelection(canvas, kind)} />
          ))}
        </div>
      ))}
    </Tool>
  );
}

/** A knob that moves the whole selection, for boxes too small or too crowded to take hold of. */
function MoveHandle({ at }: { at: Point }) {
  const { getZoom } = useReactFlow();
  const start = useRef<{ pointer: Point; boxes: [string, Point][] }>(undefined);

  // Remembers where the pointer and the selected boxes are. `move` measures from this record and
  // not from the previous event, so the steps of a long drag add up no rounding errors.
  const begin = (event: PointerEvent<HTMLButtonElement>) => {
    event.preventDefault();
    event.currentTarget.setPointerCapture(event.pointerId);
    // Has to come before the positions are read below, or the record could miss drafts that are
    // still waiting.
    commitDrafts();
    const { selectedNodes } = canvasState.get();
    start.current = {
      pointer: { x: event.clientX, y: event.clientY },
      boxes: activeModel()
        .nodes.filter((node) => selectedNodes.has(node.id))
        .map((node) => [node.id, node.position]),
    };
  };
  const move = (event: PointerEvent) => {
    // Moves also arrive when the pointer merely hovers over the knob; without a record there is
    // nothing to drag.
    if (!start.current) return;
    const { pointer, boxes } = start.current;
    const zoom = getZoom() || 1;
    // From a press at 100 to a pointer at 150, zoom 2 gives (150 - 100) / 2 = 25 canvas units.
    const dx = (event.clientX - pointer.x) / zoom;
    const dy = (event.clientY - pointer.y) / zoom;
    holdDrafts();
    placeNodes(boxes.map(([id, { x, y }]) => [id, { x: x + dx, y: y + dy }] as const));
  };
  // Serves release and cancel alike, so an interrupted drag keeps the places reached so far. A
  // second call finds no record and commits nothing.
  const end = () => {
    if (start.current) commitDrafts();
    start.current = undefined;
  };

  return (
    <Tool at={at} className="move-handle">
      <button
        type="button"
        className="move-handle-knob"
        title="잡고 드래그하면 선택 엔터티가 함께 이동합니다"
        aria-label="선택 이동"
        onPointerDown={begin}
        onPointerMove={move}
        onPointerUp={end}
        onPointerCancel={end}
      >
        <Move size={28} aria-hidden />
      </button>
      <button
        type="button"
        className="move-handle-close"
        title="이동 모드 종료 (Esc)"
        aria-label="이동 모드 종료"
        onClick={clearAllSelection}
      >
        <X size={14} aria-hidden />
      </button>
    </Tool>
  );
}

/**
 * Distances in screen pixels, independent of the zoom. The half widths keep a tool inside the
 * canvas and have to fit the widths that the tools are drawn with.
 */
const POPUP_HALF_WIDTH = 292;
const POPUP_DISTANCE = 88;
const POPUP_MIN_TOP = 40;
const TOOLBAR_OFFSET = 280;
const TOOLBAR_HALF_WIDTH = 140;

/** The middle nearest to `x` at which a tool lies wholly on the canvas. */
const within = (x: number, width: number, halfWidth: number): number =>
  Math.max(halfWidth, Math.min(x, width - halfWidth));

/** The floating tool for the selected boxes; which one depends on how they were selected. */
export function SelectionOverlays({ nodes }: { nodes: Node[] }) {
  const mode = useAppSelector((state) => state.base.common.selectionMode);
  const selectedIds = useCanvasState((state) => state.selectedNodes);
  const isSelecting = useStore((state) => state.userSelectionActive);
  // Hidden while a selection box is still being drawn, as the set of boxes may change with each
  // movement.
  const isShown = mode !== null && selectedIds.size > 0 && !isSelecting;
  // Only a tool on show has to follow the view.
  const [x, y, zoom] = useStore((state) => (isShown ? state.transform : undefined)) ?? [0, 0, 1];
  const width = useStore((state) => state.width);
  const selected = isShown ? nodes.filter((node) => node.selected) : [];
  // The ids and the `selected` flags come from different places and may disagree for a moment.
  // Leaving here also keeps the averages below from dividing by zero.
  if (selected.length === 0) return null;

  // Adds up the centres of the boxes and finds the highest upper edge. A box not measured yet
  // counts with size 0, so its position stands in for its centre.
  const sum = { x: 0, y: 0, top: Number.POSITIVE_INFINITY };
  for (const { position, measured } of selected) {
    sum.x += position.x + (measured?.width ?? 0) / 2;
    sum.y += position.y + (measured?.height ?? 0) / 2;
    sum.top = Math.min(sum.top, position.y);
  }
  // Centres at 50 and 350 average 200; with zoom 0.5 and a view shifted by 20 that lands at 200 *
  // 0.5 + 20 = 120 pixels.
  const middle = { x: (sum.x / selected.length) * zoom + x, y: (sum.y / selected.length) * zoom + y };
  if (mode === 'move') return <MoveHandle at={middle} />;
  if (mode === 'align') {
    // The toolbar stands to the right of the middle. On a canvas 1000 wide, a middle at 700 asks
    // for 980 and is held at 1000 - 140 = 860.
    const at = { ...middle, x: within(middle.x + TOOLBAR_OFFSET, width, TOOLBAR_HALF_WIDTH) };
    return selected.length > 1 ? <AlignToolbar at={at} /> : null;
  }
  // The popup goes above the highest box: an edge at pixel 100 would put it at 12, so the minimum
  // of 40 applies. On a canvas narrower than the popup the left limit wins, and the overhang falls
  // on the right.
  const at = {
    x: within(middle.x, width, POPUP_HALF_WIDTH),
    y: Math.max(POPUP_MIN_TOP, sum.top * zoom + y - POPUP_DISTANCE),
  };
  return <SelectionPopup at={at} />;
}
