import { activeModel } from '@/core/state/store';
import { createViewState, useViewState } from '@/core/state/viewState';

/** An entity, or one of its rows, that the user wants to see. */
export interface WantedPlace {
  modelKey: string;
  nodeId: string;
  attrIndex?: number;
  /** There is no time for a flight. */
  isUrgent?: boolean;
}

const wanted = createViewState<WantedPlace | undefined>(undefined);

/** Selects an entity and brings it into the middle of the view as soon as the canvas shows it. */
export function bringIntoView(nodeId: string, attrIndex?: number): void {
  wanted.set({ modelKey: activeModel().key, nodeId, attrIndex });
}

/** The entity whose name opens as soon as it is drawn. */
let toBeNamed: string | undefined;

/** Brings an entity into view for a user who is about to type its name. */
export function bringToName(nodeId: string): void {
  toBeNamed = nodeId;
  wanted.set({ modelKey: activeModel().key, nodeId, isUrgent: true });
}

export function takeNaming(nodeId: string): boolean {
  if (toBeNamed !== nodeId) return false;
  toBeNamed = undefined;
  return true;
}

export const useWantedPlace = () => useViewState(wanted, (place) => place);

let reached: string | undefined;

export function reachWantedPlace(): void {
  reached = wanted.get()?.modelKey;
  wanted.set(undefined);
}

/** Whoever came to a model for one of its entities doesn't want to see where he was when he left it. */
export const hasJumpedTo = (modelKey: string): boolean => reached === modelKey;
