import { EventBus } from '@/core/bus/EventBus';
import { canvasState } from '@/diagram/view/canvasState';
import { clearAllSelection, leaveAttribute, setSelectionMode } from './selection';

/** The selection being drawn is to become a picture. */
let isPicture = false;

/** The key held when the box is begun says what its content is for. */
export function handleSelectionStart(event: { altKey: boolean; ctrlKey: boolean; metaKey: boolean }): void {
  canvasState.set({ selectedNodes: new Set(), selectedEdges: new Set() });
  leaveAttribute();
  isPicture = event.altKey;
  if (isPicture) return;
  const mode = event.ctrlKey || event.metaKey ? 'align' : 'copy';
  setSelectionMode(mode);
}

export function handleSelectionEnd(): void {
  if (!isPicture) {
    // Whoever draws a selection means the boxes in it; their lines would only cover the diagram in red.
    canvasState.set({ selectedEdges: new Set() });
    return;
  }
  isPicture = false;
  turnSelectionIntoPicture();
}

export function turnSelectionIntoPicture(): void {
  const { selectedNodes } = canvasState.get();
  EventBus.emit('COPY-PICTURE', () => {
    // Something else may have been selected meanwhile.
    if (canvasState.get().selectedNodes === selectedNodes) clearAllSelection();
  });
}
