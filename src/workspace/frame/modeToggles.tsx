import { commonActions } from '@/core/state/commonSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { ModeToggle } from './ModeToggle';
import {
  AUTO_ADJUST_OPTIONS,
  DIAGRAM_MODE_OPTIONS,
  EDGE_LABEL_OPTIONS,
  RELATION_TYPE_OPTIONS,
  VIEW_MODE_OPTIONS,
} from './modeOptions';

export function DiagramModeToggle() {
  const dispatch = useAppDispatch();
  return (
    <ModeToggle
      name="다이어그램 모드"
      options={DIAGRAM_MODE_OPTIONS}
      value={useAppSelector((state) => state.base.common.diagramMode)}
      hint={(_, next) => `클릭하여 ${next.label} 모드로 전환`}
      onChange={(mode) => dispatch(commonActions.setDiagramMode(mode))}
    />
  );
}

/** The kind of the lines drawn from now on. */
export function RelationTypeToggle() {
  const dispatch = useAppDispatch();
  return (
    <ModeToggle
      name="관계선 유형"
      options={RELATION_TYPE_OPTIONS}
      value={useAppSelector((state) => state.base.common.relType)}
      hint={(_, next) => `클릭하여 ${next.label} 모드로 전환`}
      onChange={(type) => dispatch(commonActions.setRelType(type))}
    />
  );
}

export function ViewModeToggle() {
  const dispatch = useAppDispatch();
  return (
    <ModeToggle
      name="속성 보기"
      options={VIEW_MODE_OPTIONS}
      value={useAppSelector((state) => state.base.common.viewMode)}
      hint={(_, next) => `클릭하여 ${next.label} 보기로 전환`}
      onChange={(mode) => dispatch(commonActions.setViewMode(mode))}
    />
  );
}

export function EdgeLabelToggle() {
  const dispatch = useAppDispatch();
  return (
    <ModeToggle
      name="관계선 라벨"
      options={EDGE_LABEL_OPTIONS}
      value={useAppSelector((state) => state.base.common.edgeLabelVisible)}
      hint={(_, next) => `클릭하여 라벨 ${next.label}으로 전환`}
      onChange={(isVisible) => dispatch(commonActions.setEdgeLabelVisible(isVisible))}
    />
  );
}

export function AutoAdjustToggle() {
  const dispatch = useAppDispatch();
  return (
    <ModeToggle
      name="관계선 자동조정"
      options={AUTO_ADJUST_OPTIONS}
      value={useAppSelector((state) => state.base.common.autoAdjustEdges)}
      hint={(present) => present.tooltip ?? ''}
      onChange={(isOn) => dispatch(commonActions.setAutoAdjustEdges(isOn))}
    />
  );
}
