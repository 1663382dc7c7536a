/*
 * Lines up the diagram's mode switches, undo and redo, and the way into the settings. The switches
 * take no props from here; only undo and redo depend on state read in this component, and the
 * settings button dispatches an action that names the page to open.
 */
import { Redo2, Settings, Undo2 } from 'lucide-react';
import { redoAloud, undoAloud } from '@/core/history/undoAloud';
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
  // Selected one by one, so that the toolbar renders again only when one of the two flags flips,
  // not at each change of the store.
  const canUndo = useAppSelector((state) => state.base.common.canUndo);
  const canRedo = useAppSelector((state) => state.base.common.canRedo);

  return (
    <div className="flex items-center gap-1">
      <RelationTypeToggle />
      <EdgeLabelToggle />
      <DiagramModeToggle />
      <ViewModeToggle />
      <AutoAdjustToggle />
      <span className="header-divider" />
      <HeaderButton icon={Undo2} label="되돌리기" disabled={!canUndo} onClick={undoAloud} />
      <HeaderButton icon={Redo2} label="다시실행" disabled={!canRedo} onClick={redoAloud} />
      <HeaderButton
        icon={Settings}
        label="설정"
        onClick={() => dispatch(openSettings({ menu: 'diagram' }))}
      />
    </div>
  );
}
