/*
 * Lays out the diagram page of the settings as five rows. Four of them hold toggles imported from
 * the frame, which get no props here, so this component knows nothing of their state. The detail
 * area is wired up on the spot, with its value read from the common slice and written back by an
 * action.
 */
import { commonActions } from '@/core/state/commonSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { Switcher } from '@/ui/kit';
import {
  DiagramModeToggle,
  EdgeLabelToggle,
  RelationTypeToggle,
  ViewModeToggle,
} from '@/workspace/frame/modeToggles';
import { SettingsRow } from './SettingsRow';

/** The view switches of the header, with room to say what they do. */
export function DiagramSettings() {
  const dispatch = useAppDispatch();
  // The switch keeps no state of its own here: a change dispatches the opposite of this value,
  // which comes back through the selector.
  const isDetailVisible = useAppSelector((state) => state.base.common.isDetailVisible);
  return (
    <>
      <h4 className="mb-3">다이어그램 설정</h4>
      <SettingsRow title="Logical/Physical ERD" text="논리(L) 또는 물리(P) ERD 선택">
        <DiagramModeToggle />
      </SettingsRow>
      <SettingsRow title="Relationship Type" text="식별(IR) 또는 비식별(NR) 관계 선택">
        <RelationTypeToggle />
      </SettingsRow>
      <SettingsRow title="View Mode" text="상세 보기 또는 축약 보기 선택">
        <ViewModeToggle />
      </SettingsRow>
      <SettingsRow title="Edge Label" text="엣지 라벨 표시/숨김">
        <EdgeLabelToggle />
      </SettingsRow>
      <SettingsRow title="Detail Area" text="상세 영역 표시/숨김">
        <Switcher
          aria-label="상세 영역"
          checked={isDetailVisible}
          onChange={() => dispatch(commonActions.setIsDetailVisible(!isDetailVisible))}
        />
      </SettingsRow>
    </>
  );
}
