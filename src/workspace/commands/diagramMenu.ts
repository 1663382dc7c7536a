/*
 * Lists the rows of the diagram menu as data. Choosing one changes the store, calls into the
 * diagram's selection code, emits an event or opens a lazily loaded dialog. The relationship types
 * sit together in a submenu, whose own row has neither `run` nor `window`. The three dialogs have
 * an open model as their precondition.
 */
import {
  ArrowRightLeft,
  CircleDashed,
  Database,
  FileOutput,
  FlaskConical,
  Image,
  Link,
  Route,
  Spline,
  SquarePlus,
  StickyNote,
  Type,
  Unlink,
} from 'lucide-react';
import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import { addSelectedEntity, addSelectedMemo } from '@/diagram/selection/addBoxes';
import { lazyPart } from '@/ui/lazyPart';
import { MAKERS, type MenuEntry } from './command';
import { openModel } from './needs';

const { setAutoAdjustEdges, setDiagramMode, setRelType } = commonActions;

/**
 * The new value is worked out once, before the dispatch, so the store and the message agree: a
 * stored false gives true, which is dispatched and announced as 켜짐. Negating the flag again after
 * the dispatch would announce the opposite.
 */
function switchAutoAdjust(): void {
  const isOn = !store.getState().base.common.autoAdjustEdges;
  store.dispatch(setAutoAdjustEdges(isOn));
  tellUser(`관계선 자동 조정 모드 ${isOn ? '켜짐' : '꺼짐'}`);
}

/**
 * `editions` and `authority` must both let a row through. DT names MAKERS and ADMIN, so an
 * administrator with the viewer finds AA straight after PF.
 */
export const diagramMenu: readonly MenuEntry[] = [
  {
    code: 'E',
    label: '엔터티 추가',
    icon: SquarePlus,
    run: () => addSelectedEntity(),
  },
  {
    code: 'REL',
    label: '관계선',
    icon: Spline,
    commands: [
      {
        code: 'IR',
        label: '식별 관계선',
        icon: Link,
        // The dispatch waits inside the arrow function until the row is chosen; called directly,
        // it would change the store while the menu is being built.
        run: () => store.dispatch(setRelType('IR')),
      },
      {
        code: 'NR',
        label: '비식별 관계선',
        icon: Unlink,
        run: () => store.dispatch(setRelType('NR')),
      },
      {
        code: 'UR',
        label: '미확정 관계선',
        icon: CircleDashed,
        run: () => store.dispatch(setRelType('UR')),
      },
    ],
  },
  {
    code: 'LD',
    label: '논리 ERD',
    icon: Type,
    run: () => store.dispatch(setDiagramMode('L')),
  },
  {
    code: 'PD',
    label: '물리 ERD',
    icon: Database,
    run: () => store.dispatch(setDiagramMode('P')),
  },
  {
    code: 'MD',
    label: '메모 추가',
    icon: StickyNote,
    run: () => addSelectedMemo(),
  },
  {
    code: 'PC',
    label: '물리 전환',
    icon: ArrowRightLeft,
    needs: openModel,
    window: lazyPart(() => import('@/analysis/conversion/PhysicalConversionDialog')),
  },
  {
    code: 'IM',
    label: '이미지다운로드',
    icon: Image,
    needs: openModel,
    window: lazyPart(() => import('@/diagram/export/ImageExportDialog')),
  },
  {
    code: 'PF',
    label: 'PDF내보내기',
    icon: FileOutput,
    needs: openModel,
    window: lazyPart(() => import('@/diagram/export/PdfExportDialog')),
  },
  {
    code: 'DT',
    label: '다이어그램테스트',
    icon: FlaskConical,
    editions: MAKERS,
    authority: ['ADMIN'],
    run: () => EventBus.emit('SHOW-TEST-MODE'),
  },
  {
    code: 'AA',
    label: '관계선 자동조정',
    icon: Route,
    run: switchAutoAdjust,
  },
];
