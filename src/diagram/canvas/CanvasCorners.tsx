import { type FitViewOptions, useReactFlow } from '@xyflow/react';
import { Maximize, Minus, Plus } from 'lucide-react';
import { useAppSelector } from '@/core/state/store';

export const LEAST_ZOOM = 0.1;

/** Fits the diagram between its title and the buttons below it. */
export const WHOLE_DIAGRAM = {
  padding: { x: '24px', top: '40px', bottom: '56px' },
} as const satisfies FitViewOptions;

/** Project and model. */
export function DiagramTitle() {
  const title = useAppSelector(({ base: { common } }) => {
    const { projectNm, modelName } = common.modelInfo;
    return projectNm ? `${projectNm} / ${modelName}` : modelName;
  });
  return title ? <div className="diagram-title">{title}</div> : null;
}

export function ZoomButtons() {
  const { zoomIn, zoomOut, fitView } = useReactFlow();
  return (
    <div className="diagram-zoom">
      <button type="button" title="확대" aria-label="확대" onClick={() => zoomIn({ duration: 800 })}>
        <Plus size={16} />
      </button>
      <button type="button" title="축소" aria-label="축소" onClick={() => zoomOut({ duration: 800 })}>
        <Minus size={16} />
      </button>
      <button
        type="button"
        title="전체 보기"
        aria-label="전체 보기"
        onClick={() => fitView({ ...WHOLE_DIAGRAM, duration: 1000 })}
      >
        <Maximize size={15} />
      </button>
    </div>
  );
}
