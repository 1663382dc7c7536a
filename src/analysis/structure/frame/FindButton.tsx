/*
 * Renders a button that looks its entity up in the active model on a click, and only then closes
 * the window and sends the id over the event bus.
 */
import { LocateFixed } from 'lucide-react';
import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { activeModel } from '@/core/state/store';
import { findNode } from '@/model/records/lookups';
import { Button } from '@/ui/kit';

/** Closes the window and shows the entity in the middle of the diagram. */
export function FindButton({ entityId, onClose }: { entityId: string; onClose: () => void }) {
  const find = () => {
    // An id the model lacks leaves the window open.
    if (!findNode(activeModel().nodes, entityId)) {
      tellUser('엔터티를 찾을 수 없습니다.', 'warning');
      return;
    }
    onClose();
    EventBus.emit('NODE_SELECTED_FROM_MENU', entityId);
  };
  return (
    <Button size="xs" icon={<LocateFixed />} onClick={find}>
      다이어그램에서 찾기
    </Button>
  );
}
