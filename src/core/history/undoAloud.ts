import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { store } from '@/core/state/store';

/** Undo and redo where the user may not look at the diagram: he hears what was done. */
export function undoAloud(): void {
  if (!store.getState().base.common.canUndo) return;
  EventBus.emit('UNDO-EVENT');
  tellUser('실행이 취소되었습니다.');
}

export function redoAloud(): void {
  if (!store.getState().base.common.canRedo) return;
  EventBus.emit('REDO-EVENT');
  tellUser('실행을 되돌렸습니다.');
}
