/*
 * Shows the settings of the line whose menu is open and closes them once that line is deselected
 * or gone. Changes to the line are applied to the model at once, while the key name being edited
 * stays in local state until the panel goes away. Leaving by the confirm button or a press outside
 * keeps that name; cancelling or closing discards it.
 */
import { Spline } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { activeModel, useAppSelector } from '@/core/state/store';
import { boxElement } from '@/diagram/view/boxElement';
import { useCanvasState } from '@/diagram/view/canvasState';
import { closeLineMenu, type LineMenu, useLineMenu } from '@/diagram/view/lineMenu';
import { changeLine } from '@/editing/relationships';
import type { DiagramEdge } from '@/model/records/edges';
import { randomId } from '@/model/records/ids';
import { findLine } from '@/model/records/lookups';
import { Button, FloatingBox, LAYERS } from '@/ui/kit';
import { Cardinality, markerEndOf, NameVisibility, Options, shapeOf } from './LineOptions';
import { type EditedKey, RelationshipAttributes, renameEditedKey } from './RelationshipAttributes';
import { useEntityName } from './useEntityName';

function Panel({ line, menu }: { line: DiagramEdge; menu: LineMenu }) {
  // The data as it was when the panel opened. The state has no setter, so later edits to the line
  // leave it alone and cancel can go back to it.
  const [opened] = useState(line.data);
  const [child] = useState(() => boxElement(line.target));
  const parentName = useEntityName(line.source);
  const childName = useEntityName(line.target);
  const [edited, setEdited] = useState<EditedKey>();
  // Remembered so that a name typed for one model is not written into another that has become
  // active before the panel goes.
  const [modelKey] = useState(() => activeModel().key);
  // One id for the whole time the panel is open. The changes to name visibility and cardinality
  // carry it, and so does their reversal in cancel.
  const [visit] = useState(randomId);
  const isGivenUp = useRef(false);

  /** However the panel goes, what stands in its field counts unless the user gives it up. */
  const leave = useEffectEvent(() => {
    if (edited && !isGivenUp.current && activeModel().key === modelKey) renameEditedKey(line, edited);
  });
  // The empty list makes the cleanup run when the panel is unmounted, not after each keystroke.
  // The effect event still sees the latest edited name and line at that moment.
  useEffect(() => () => leave(), []);
  // The flag has to be set before the menu closes, because closing unmounts the panel and the
  // cleanup then reads it. It is a ref, so it takes effect without another render.
  const giveUp = () => {
    isGivenUp.current = true;
    closeLineMenu();
  };

  /** Only what has no effect on attributes goes back: the rest has its own undo steps. */
  const cancel = () => {
    // The old shape is applied to the present line data, so changes made since to other settings
    // are taken into account. If the shape was not recognised, the present marker stays.
    const type = shapeOf(opened?.markerEnd);
    const fields = {
      labelVisible: opened?.labelVisible,
      markerEnd: type ? markerEndOf(line.data, type) : line.data?.markerEnd,
    };
    // Shapes are compared instead of markers, so a marker that differs but has the same shape
    // causes no change.
    const isSame = fields.labelVisible === line.data?.labelVisible && type === shapeOf(line.data?.markerEnd);
    if (!isSame) changeLine(line.id, fields, visit);
    giveUp();
  };

  return (
    <FloatingBox
      at={menu}
      opener={menu.opener}
      keepsFree={child}
      onClose={giveUp}
      onPressOutside={closeLineMenu}
      // Below the questions that a setting may raise.
      layer={LAYERS.dialog - 1}
      className="relationship-settings"
      label="관계 설정"
      title={
        <>
          <Spline size={16} aria-hidden />
          <span className="grow">관계 설정</span>
        </>
      }
    >
      <dl>
        <dt>원천엔터티</dt>
        <dd>{parentName}</dd>
        <dt>타겟엔터티</dt>
        <dd>{childName}</dd>
      </dl>
      <Options line={line} />
      <NameVisibility line={line} visit={visit} />
      <Cardinality line={line} visit={visit} />
      <RelationshipAttributes line={line} edited={edited} onEdit={setEdited} />
      <footer>
        <Button size="sm" onClick={cancel}>
          취소
        </Button>
        <Button size="sm" variant="solid" onClick={closeLineMenu}>
          확인
        </Button>
      </footer>
    </FloatingBox>
  );
}

/** Closes the panel when its line is no longer the one in hand. */
function useClosing(menu: LineMenu | undefined): void {
  const isSelected = useCanvasState((state) => !!menu && state.selectedEdges.has(menu.lineId));
  // The menu may open before its line is selected. Only the step from selected to not selected
  // closes the panel; a line that has not been selected yet leaves it open.
  const wasSelected = useRef(false);
  useEffect(() => {
    if (wasSelected.current && !isSelected) closeLineMenu();
    wasSelected.current = isSelected;
  }, [isSelected]);
  // Returns closeLineMenu as the cleanup, so the menu does not stay open in shared state once this
  // component is gone.
  useEffect(() => closeLineMenu, []);
}

/** The settings of one relationship, floating beside it. */
export function RelationshipSettings() {
  const menu = useLineMenu();
  const line = useAppSelector((state) => menu && findLine(state.base.common.modelInfo.edges, menu.lineId));
  useClosing(menu);
  if (!menu || !line) return null;
  return <Panel key={line.id} line={line} menu={menu} />;
}
