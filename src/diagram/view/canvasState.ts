import { createViewState, useViewState } from '@/core/state/viewState';
import type { Point, Size } from '@/model/records/nodes';

/** A box that is being moved or resized, until its new place is written into the model. */
export interface Draft {
  position?: Point;
  size?: Size;
}

/** What belongs to the view alone. Nodes, lines and attributes are in the store. */
export interface CanvasState {
  selectedNodes: ReadonlySet<string>;
  selectedEdges: ReadonlySet<string>;
  drafts: ReadonlyMap<string, Draft>;
  /** Boxes as wide as their text, as they were drawn. */
  fittedWidths: ReadonlyMap<string, number>;
  isNodeDragging: boolean;
  isViewportMoving: boolean;
  /** The entity under or next to the pointer: the one that offers its handles. */
  nearNode: string | undefined;
  /** The line under the pointer, where lines are only a picture. */
  nearLine: string | undefined;
}

const INITIAL: CanvasState = {
  selectedNodes: new Set(),
  selectedEdges: new Set(),
  drafts: new Map(),
  fittedWidths: new Map(),
  isNodeDragging: false,
  isViewportMoving: false,
  nearNode: undefined,
  nearLine: undefined,
};

const state = createViewState(INITIAL);

export const canvasState = {
  get: state.get,

  set(patch: Partial<CanvasState>): void {
    const now = state.get();
    const keys = Object.keys(patch) as (keyof CanvasState)[];
    if (keys.some((key) => now[key] !== patch[key])) state.set({ ...now, ...patch });
  },

  reset: (): void => canvasState.set(INITIAL),
};

export const useCanvasState = <T>(select: (view: CanvasState) => T): T => useViewState(state, select);
