import { EDGE_STROKE_STATES, type EdgeStrokeState } from '@/model/notation/markers';
import type { EdgeData } from '@/model/records/edges';

export function getEdgeColorState(data: EdgeData | undefined, isActive: boolean): EdgeStrokeState {
  if (data?.isConfirmed === false) return isActive ? 'unconfirmed-selected' : 'unconfirmed';
  return isActive ? 'selected' : 'default';
}

/** Dash and gap; a solid line has none. A suggestion is told from a non-identifying line by longer dashes. */
export function dashOf(data: EdgeData | undefined): [number, number] | undefined {
  if (data?.isConfirmed === false) return [8, 4];
  return data?.isIdenRel === true ? undefined : [4, 4];
}

export const strokeOf = (state: EdgeStrokeState): string => EDGE_STROKE_STATES[state];
