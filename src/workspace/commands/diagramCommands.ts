import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';

const { setAutoAdjustEdges, setDiagramMode, setRelType } = commonActions;

/** What the commands of the diagram menu do, by code. A command that is not here is not offered. */
export const diagramCommands: Partial<Record<string, () => void>> = {
  E: () => EventBus.emit('ENTITY-ADD'),
  IR: () => store.dispatch(setRelType('IR')),
  NR: () => store.dispatch(setRelType('NR')),
  UR: () => store.dispatch(setRelType('UR')),
  LD: () => store.dispatch(setDiagramMode('L')),
  PD: () => store.dispatch(setDiagramMode('P')),
  MD: () => EventBus.emit('MEMO-ADD'),
  DT: () => EventBus.emit('SHOW-TEST-MODE'),
  AA: () => {
    const isOn = !store.getState().base.common.autoAdjustEdges;
    store.dispatch(setAutoAdjustEdges(isOn));
    EventBus.emit('SHOW-MSG', `관계선 자동 조정 모드 ${isOn ? '켜짐' : '꺼짐'}`);
  },
};
