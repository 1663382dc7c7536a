import { Spline } from 'lucide-react';
import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { EventBus } from '@/core/bus/EventBus';
import { useEvent } from '@/core/bus/useEvent';
import { wrappedDispatch } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, useAppSelector } from '@/core/state/store';
import { useCanvasState } from '@/diagram/canvas/canvasState';
import type { DiagramEdge, EdgeData } from '@/model/records/edges';
import { findLine, findNode } from '@/model/records/lookups';
import type { Point } from '@/model/records/nodes';
import { setIdentifying, setNullable } from '@/model/relationships/relationshipOptions';
import { Button, Checkbox, CloseButton, Segment } from '@/ui/kit';
import { CardinalityPicture } from './CardinalityPicture';
import { runLineChange } from './keyQuestions';
import { closeLineMenu, type LineMenu, useLineMenu } from './lineMenu';
import { RelationshipAttributes } from './RelationshipAttributes';

const CARDINALITY_CHOICES = [
  { type: 'ZeroOneOrMore', name: 'Zero, One or More' },
  { type: 'OneOrMore', name: 'One or More' },
  { type: 'ZeroOrOne', name: 'Zero or One' },
];

const LABEL_VISIBILITY_CHOICES = [
  { id: 'default', name: '기본', hint: '글로벌 설정 따라감', visible: undefined },
  { id: 'show', name: '표시', hint: '이 관계선 라벨 항상 표시', visible: true },
  { id: 'hide', name: '숨김', hint: '이 관계선 라벨 항상 숨김', visible: false },
];

const shapeOf = (marker = ''): string | undefined => marker.split(/[_.]/).at(-1);

const markerEndOf = (data: EdgeData | undefined, type: string): string =>
  (data?.isIdenRel ? '_' : '..') + type;

/** Writes fields of a line's data as one undo step; a field without value goes. */
function changeLineData(lineId: string, fields: Partial<EdgeData>): void {
  const line = findLine(activeModel().edges, lineId);
  if (!line) return;
  const entries = Object.entries({ ...line.data, ...fields }).filter(([, value]) => value !== undefined);
  wrappedDispatch(commonActions.setModelInfoEdges({ id: lineId, data: Object.fromEntries(entries) }));
}

function useEntityName(id: string): string {
  return useAppSelector((state) => {
    const name = findNode(state.base.common.modelInfo.nodes, id)?.data.entityName;
    return typeof name === 'string' && name ? name : '없음';
  });
}

function Options({ line }: { line: DiagramEdge }) {
  const { isIdenRel = false, nullCheck = false, isConfirmed, ...data } = line.data ?? {};
  const isSuggestion = isConfirmed === false;
  return (
    <fieldset>
      <legend>관계 옵션</legend>
      <div className="flex justify-between">
        <Checkbox
          checked={isIdenRel}
          disabled={isSuggestion}
          onChange={(isTicked) => runLineChange((model) => setIdentifying(model, line.id, isTicked))}
        >
          식별관계
        </Checkbox>
        <Checkbox
          checked={nullCheck}
          disabled={isSuggestion || isIdenRel}
          onChange={(isTicked) => runLineChange((model) => setNullable(model, line.id, isTicked))}
        >
          널허용
        </Checkbox>
        <Checkbox
          checked={!isSuggestion}
          onChange={(isTicked) =>
            EventBus.emit(isTicked ? 'EDGE_CONFIRM' : 'EDGE_UNCONFIRM', { edgeId: line.id })
          }
        >
          확정
        </Checkbox>
      </div>
      {isSuggestion && (
        <p className="mt-1 text-xs text-amber-600 dark:text-amber-400">
          미확정 — 검토 후 확정하세요
          {data.matchedAttributeName &&
            ` (${data.matchedParentAttributeName ?? ''} → ${data.matchedAttributeName})`}
        </p>
      )}
    </fieldset>
  );
}

function NameVisibility({ line }: { line: DiagramEdge }) {
  const current = LABEL_VISIBILITY_CHOICES.find(({ visible }) => visible === line.data?.labelVisible);
  return (
    <fieldset>
      <legend>관계명 표시</legend>
      <Segment
        size="sm"
        value={current?.id ?? 'default'}
        onChange={([id]) => {
          const choice = LABEL_VISIBILITY_CHOICES.find((other) => other.id === id);
          changeLineData(line.id, { labelVisible: choice?.visible });
        }}
      >
        {LABEL_VISIBILITY_CHOICES.map(({ id, name, hint }) => (
          <Segment.Item key={id} value={id} title={hint}>
            {name}
          </Segment.Item>
        ))}
      </Segment>
    </fieldset>
  );
}

function Cardinality({ line }: { line: DiagramEdge }) {
  const { isIdenRel = false, nullCheck = false, markerEnd } = line.data ?? {};
  return (
    <fieldset>
      <legend>관계 타입</legend>
      <div className="grid grid-cols-3 gap-2">
        {CARDINALITY_CHOICES.map(({ type, name }) => (
          <button
            key={type}
            type="button"
            title={name}
            aria-label={name}
            aria-pressed={shapeOf(markerEnd) === type}
            className="relationship-cardinality"
            onClick={() => changeLineData(line.id, { markerEnd: markerEndOf(line.data, type) })}
          >
            <CardinalityPicture type={type} isIdentifying={isIdenRel} isNullable={nullCheck} />
          </button>
        ))}
      </div>
    </fieldset>
  );
}

/** Lets the pointer move the panel by its header. */
function useDraggedPlace(start: Point) {
  const [place, setPlace] = useState(start);
  const grab = useRef<Point>(undefined);
  return {
    place,
    handle: {
      onPointerDown(event: PointerEvent<HTMLElement>) {
        if (event.target instanceof Element && event.target.closest('button')) return;
        grab.current = { x: event.clientX - place.x, y: event.clientY - place.y };
        event.currentTarget.setPointerCapture(event.pointerId);
      },
      onPointerMove({ clientX, clientY }: PointerEvent) {
        if (grab.current) setPlace({ x: clientX - grab.current.x, y: clientY - grab.current.y });
      },
      onPointerUp() {
        grab.current = undefined;
      },
    },
  };
}

/** A press elsewhere closes the panel; one in a question that the panel raised does not. */
const KEEPS_OPEN = '.relationship-settings, [data-opens-line-settings], .dialog-overlay';

function Panel({ line, start }: { line: DiagramEdge; start: Point }) {
  const panel = useRef<HTMLDivElement>(null);
  const { place, handle } = useDraggedPlace(start);
  const [opened] = useState(line.data);
  const parentName = useEntityName(line.source);
  const childName = useEntityName(line.target);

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

  const { width = 0, height = 0 } = panel.current?.getBoundingClientRect() ?? { width: 380, height: 480 };
  const left = Math.max(8, Math.min(place.x, window.innerWidth - width - 8));
  const top = Math.max(8, Math.min(place.y, window.innerHeight - height - 8));
  return (
    <div
      ref={panel}
      role="dialog"
      aria-label="관계 설정"
      className="relationship-settings nokey"
      style={{ left, top }}
    >
      <header {...handle}>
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
