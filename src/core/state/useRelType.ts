import type { RelType } from '@/model/records/edges';
import { commonActions } from './commonSlice';
import { useAppDispatch, useAppSelector } from './store';

/** The kind of line that the next connection draws, and how to choose it. */
export function useRelType(): [relType: RelType, setRelType: (relType: RelType) => void] {
  const relType = useAppSelector((state) => state.base.common.relType);
  const dispatch = useAppDispatch();
  return [relType, (next) => dispatch(commonActions.setRelType(next))];
}
