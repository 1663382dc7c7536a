/*
 * Builds five toggles for settings in the common state. Each hands its field, options, texts and
 * action creator to one shared component, which reads the field from the store and dispatches the
 * action made from the chosen value. No toggle keeps a value of its own, so it also follows a
 * change made elsewhere.
 */
import type { UnknownAction } from '@reduxjs/toolkit';
import { commonActions } from '@/core/state/commonSlice';
import type { CommonState } from '@/core/state/commonState';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { ModeToggle } from './ModeToggle';
import {
  AUTO_ADJUST_OPTIONS,
  DIAGRAM_MODE_OPTIONS,
  EDGE_LABEL_OPTIONS,
  RELATION_TYPE_OPTIONS,
  type ToggleOption,
  VIEW_MODE_OPTIONS,
} from './modeOptions';

/**
 * `Field` binds the options, the hint and the action to the type of one field, so options of
 * another type don't compile.
 */
interface SettingProps<Field extends keyof CommonState> {
  name: string;
  field: Field;
  options: ToggleOption<CommonState[Field]>[];
  hint: (present: ToggleOption<CommonState[Field]>, next: ToggleOption<CommonState[Field]>) => string;
  set: (value: CommonState[Field]) => UnknownAction;
}

/** Shows and changes one setting of the workspace. */
function SettingToggle<Field extends keyof CommonState>({ field, set, ...rest }: SettingProps<Field>) {
  const dispatch = useAppDispatch();
  const value = useAppSelector((state) => state.base.common[field]);
  return <ModeToggle {...rest} value={value} onChange={(next) => dispatch(set(next))} />;
}

export const DiagramModeToggle = () => (
  <SettingToggle
    name="다이어그램 모드"
    field="diagramMode"
    options={DIAGRAM_MODE_OPTIONS}
    hint={(_, next) => `클릭하여 ${next.label} 모드로 전환`}
    set={commonActions.setDiagramMode}
  />
);

/** The kind of the lines drawn from now on. */
export const RelationTypeToggle = () => (
  <SettingToggle
    name="관계선 유형"
    field="relType"
    options={RELATION_TYPE_OPTIONS}
    hint={(_, next) => `클릭하여 ${next.label} 모드로 전환`}
    set={commonActions.setRelType}
  />
);

export const ViewModeToggle = () => (
  <SettingToggle
    name="속성 보기"
    field="viewMode"
    options={VIEW_MODE_OPTIONS}
    hint={(_, next) => `클릭하여 ${next.label} 보기로 전환`}
    set={commonActions.setViewMode}
  />
);

/**
 * The particle after the label differs, 표시로 but 숨김으로, so the hint goes by the value instead of
 * adding one ending to `next.label`.
 */
export const EdgeLabelToggle = () => (
  <SettingToggle
    name="관계선 라벨"
    field="edgeLabelVisible"
    options={EDGE_LABEL_OPTIONS}
    hint={(_, next) => `클릭하여 라벨 ${next.value ? '표시로' : '숨김으로'} 전환`}
    set={commonActions.setEdgeLabelVisible}
  />
);

/**
 * The hint tells the present state, where the other toggles name the one that a click leads to.
 */
export const AutoAdjustToggle = () => (
  <SettingToggle
    name="관계선 자동조정"
    field="autoAdjustEdges"
    options={AUTO_ADJUST_OPTIONS}
    hint={(present) => present.tooltip ?? ''}
    set={commonActions.setAutoAdjustEdges}
  />
);
