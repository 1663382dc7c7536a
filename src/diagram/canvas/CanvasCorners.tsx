import { type FitViewOptions, useReactFlow, useStoreApi } from '@xyflow/react';
import { Maximize, Minus, Plus } from 'lucide-react';
import { useRef } from 'react';
import { useAppSelector } from '@/core/state/store';

export const LEAST_ZOOM = 0.1;

/** Fits the diagram between its title and the buttons below it. */
export const WHOLE_DIAGRAM = {
  padding: { x: '24px', top: '40px', bottom: '56px' },
} as const satisfies FitViewOptions;

/** The names of the project and the model on show. */
export function DiagramTitle() {
  const title = useAppSelector(({ base: { common } }) => {
    const { projectNm, modelName } = common.modelInfo;
    return projectNm ? `${projectNm} / ${modelName}` : modelName;
  });
  return title ? <div className="diagram-title">{title}</div> : null;
}

const STEP = 1.2;
const STEP_MS = 800;

/** Zooms step by step: a press that comes before the last one has had its effect goes on from where that one leads. */
function useZoomSteps(): (factor: number) => void {
  const { zoomTo } = useReactFlow();
  const api = useStoreApi();
  const last = useRef({ from: 1, to: 1, arrives: 0 });
  return (factor) => {
    const { transform, minZoom, maxZoom } = api.getState();
    const zoom = transform[2];
    const now = performance.now();
    const { from, to, arrives } = last.current;
    // The wheel and the button beside these may have led elsewhere since.
    const isOnItsWay = now < arrives && (zoom - from) * (to - zoom) >= 0;
    const next = Math.min(Math.max((isOnItsWay ? to : zoom) * factor, minZoom), maxZoom);
    last.current = { from: zoom, to: next, arrives: now + STEP_MS };
    void zoomTo(next, { duration: STEP_MS });
  };
}

export function ZoomButtons() {
  const { fitView } = useReactFlow();
  const zoomBy = useZoomSteps();
  return (
    <div className="diagram-zoom">
      <button type="button" title="확대" aria-label="확대" onClick={() => zoomBy(STEP)}>
        <Plus size={16} />
      </button>
      <button type="button" title="축소" aria-label="축소" onClick={() => zoomBy(1 / STEP)}>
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
