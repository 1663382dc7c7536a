import { useEffect } from 'react';
import { EventBus } from '@/core/bus/EventBus';
import { redoAloud, undoAloud } from '@/core/history/undoAloud';
import { activeModel } from '@/core/state/store';
import { getEditionConfig } from '@/core/support/edition';
import { cancelGroupEdit } from '@/diagram/relationships/groupEdit';
import {
  clearAllSelection,
  deleteSelection,
  moveSelectedNodes,
  selectAllElements,
} from '@/diagram/selection/selection';
import { boxElement } from '@/diagram/view/boxElement';
import { canvasState } from '@/diagram/view/canvasState';
import { isBesideDiagram, isOnDiagram, isTypedElsewhere } from '@/diagram/view/isTypedElsewhere';
import { bringIntoView, bringToName } from '@/diagram/view/wantedPlace';
import { findNode } from '@/model/records/lookups';
import { isEntity } from '@/model/records/nodes';
import { isInTextField, isPageCovered } from '@/ui/kit';
import { isFlying } from './useVisibleArea';

const ARROWS: Record<string, [x: number, y: number]> = {
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
};

function stepOf(event: KeyboardEvent): number {
  if (event.shiftKey) return 1;
  return event.ctrlKey || event.metaKey ? 50 : 10;
}

function save(): void {
  if (getEditionConfig().isStandalone) EventBus.emit('toolBarSelect', 'S');
  else EventBus.emit('SAVE-MODEL-TO-CLOUD');
}

/** What Ctrl and a key do, by the place of the key: the letters are others while Korean is typed. */
const COMMANDS: Record<string, (event: KeyboardEvent) => void> = {
  KeyA: selectAllElements,
  KeyZ: (event) => EventBus.emit(event.shiftKey ? 'REDO-EVENT' : 'UNDO-EVENT'),
  KeyY: () => EventBus.emit('REDO-EVENT'),
};

function consume(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

/** Enter and the space bar press the box or line that was reached with Tab. */
function pressFocused({ key, target, ctrlKey, metaKey }: KeyboardEvent): boolean {
  if (key !== 'Enter' && key !== ' ') return false;
  if (!(target instanceof Element && target.matches('.react-flow__node, .react-flow__edge'))) return false;
  return target.dispatchEvent(new MouseEvent('click', { bubbles: true, ctrlKey, metaKey }));
}

/**
 * F2 opens the name of the selected entity. Where there is none to open, the entity comes near first; pressed again on
 * the way, it means the name all the same.
 */
function comeNear(): void {
  const { selectedNodes } = canvasState.get();
  const [id] = selectedNodes;
  const node = selectedNodes.size === 1 && findNode(activeModel().nodes, id);
  if (!node || !isEntity(node) || boxElement(id)?.querySelector('.entity-name')) return;
  if (isFlying()) bringToName(id);
  else bringIntoView(id);
}

/** The keyboard commands of the diagram. They work wherever the focus is, except where text is typed. */
export function useCanvasKeyboardShortcuts(): void {
  useEffect(() => {
    const answer = (event: KeyboardEvent) => {
      const isCommand = event.ctrlKey || event.metaKey;
      if (isCommand && event.code === 'KeyS') {
        consume(event);
        if (!isInTextField(event) && !isPageCovered()) save();
        return;
      }
      if (isTypedElsewhere(event)) {
        // The browser would mark the text of the whole page, or undo what was typed into a field behind the dialog.
        if (isCommand && COMMANDS[event.code] && !isInTextField(event)) event.preventDefault();
        // What a window beside the diagram has done to the model is undone like an edit by hand.
        if (isCommand && isBesideDiagram(event)) {
          if (event.code === 'KeyY' || (event.code === 'KeyZ' && event.shiftKey)) redoAloud();
          else if (event.code === 'KeyZ') undoAloud();
        }
        return;
      }
      const arrow = ARROWS[event.key];
      if (arrow && isOnDiagram(event) && canvasState.get().selectedNodes.size > 0) {
        consume(event);
        const step = stepOf(event);
        moveSelectedNodes(arrow[0] * step, arrow[1] * step);
      } else if (event.key === 'Delete' || event.key === 'Backspace') {
        if (isOnDiagram(event)) deleteSelection();
      } else if (pressFocused(event)) {
        consume(event);
      } else if (event.key === 'F2') {
        comeNear();
      } else if (event.key === 'Escape') {
        clearAllSelection();
        cancelGroupEdit();
      } else if (isCommand && COMMANDS[event.code]) {
        consume(event);
        COMMANDS[event.code](event);
      } else if (isCommand && event.code === 'KeyC' && canvasState.get().isNodeDragging) {
        // With Ctrl held a drag duplicates; a C pressed meanwhile is a slip.
        consume(event);
      }
    };
    document.addEventListener('keydown', answer, true);
    return () => document.removeEventListener('keydown', answer, true);
  }, []);
}
