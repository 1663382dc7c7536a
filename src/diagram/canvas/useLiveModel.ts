import { useEffect, useRef } from 'react';
import { fetchLiveModelInfo, sendLiveModelInfo } from '@/account/client/liveAgent';
import { isSameWork } from '@/core/history/isSameWork';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store, useAppSelector } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { readModel } from '@/model/records/readModel';

const POLL_MS = 5000;

/** Fetches the model the user takes part in, as the others have it. */
function useLiveModelPoller(): void {
  const participation = useAppSelector((state) => state.base.common.liveParticipation.mdlrmdlId);
  useEffect(() => {
    if (!participation) return;
    const poll = async () => {
      try {
        const asked = activeModel();
        const model = readModel(await fetchLiveModelInfo(participation));
        // What was done here meanwhile is not in this answer, and must not be lost to it.
        if (model && activeModel() === asked) store.dispatch(commonActions.setLiveModel(model));
      } catch (error) {
        logError('Error updating data:', error);
      }
    };
    void poll();
    const timer = setInterval(() => void poll(), POLL_MS);
    return () => clearInterval(timer);
  }, [participation]);
}

/** Passes the model on that this window shares, and takes in what the others made of it. */
export function useLiveModel(): void {
  useLiveModelPoller();
  const sharedId = useAppSelector((state) => state.base.common.liveMdlrmdlId);
  const liveModel = useAppSelector((state) => state.base.common.liveModel);
  const model = useAppSelector((state) => state.base.common.modelInfo);
  /** What came from the others need not go back to them. */
  const received = useRef(model);

  useEffect(() => {
    const active = activeModel();
    if (!sharedId || liveModel.mdlrmdlId !== sharedId || active.mdlrmdlId !== sharedId) return;
    const next = { ...active, ...liveModel, key: active.key };
    if (isSameWork(active, next)) return;
    store.dispatch(commonActions.setModelInfo(next));
    received.current = activeModel();
  }, [liveModel, sharedId]);

  useEffect(() => {
    if (model === received.current) return;
    received.current = model;
    const { liveMdlrmdlId } = store.getState().base.common;
    if (!liveMdlrmdlId || model.mdlrmdlId !== liveMdlrmdlId) return;
    sendLiveModelInfo(model).catch((error: unknown) => logError('에이전트 Error sending model info:', error));
  }, [model]);
}
