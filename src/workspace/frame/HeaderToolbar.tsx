import { Redo2, Settings, Undo2 } from 'lucide-react';
import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { openSettings } from '@/core/state/settingsSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { HeaderButton } from './HeaderButton';
import {
  AutoAdjustToggle,
  DiagramModeToggle,
  EdgeLabelToggle,
  RelationTypeToggle,
  ViewModeToggle,
} from './modeToggles';

/** How the diagram is drawn and shown, and the way back and forth through its changes. */
export function HeaderToolbar() {
  const dispatch = useAppDispatch();
  const canUndo = useAppSelector((state) => state.base.common.canUndo);
  const canRedo = useAppSelector((state) => state.base.common.canRedo);

  const undo = () => {
    EventBus.emit('UNDO-EVENT');
    tellUser('실행이 취소되었습니다.');
  };
  const redo = () => {
    EventBus.emit('REDO-EVENT');
    tellUser('실행을 되돌렸습니다.');
  };

  return (
    <div className="flex items-center gap-1">
      <RelationTypeToggle />
      <EdgeLabelToggle />
      <DiagramModeToggle />
      <ViewModeToggle />
      <AutoAdjustToggle />
      <span className="header-divider" />
      <HeaderButton icon={Undo2} label="되돌리기" disabled={!canUndo} onClick={undo} />
      <HeaderButton icon={Redo2} label="다시실행" disabled={!canRedo} onClick={redo} />
      <HeaderButton
        icon={Settings}
        label="설정"
        onClick={() => dispatch(openSettings({ menu: 'diagram' }))}
      />
    </div>
  );
}
