import type { AssignmentModel } from '@/account/client/shareGroups';
import { isSessionExpired, tellFailure } from '@/account/session/serverFailure';
import { isSharedBy, isWritableBy } from '@/collab/sharing/shareTypes';
import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { commonActions } from '@/core/state/commonSlice';
import { type LiveParticipation, NOT_LIVE } from '@/core/state/commonState';
import { listModels, store } from '@/core/state/store';
import { showModel } from '@/editing/models';
import type { ModelRecord } from '@/model/records/model';

export const participation = () => store.getState().base.common.liveParticipation;

/** Whether the user works live on somebody else's model, which its owner saves. */
export const isOthersLive = ({ openMethod, mdlrmdlId }: ModelRecord): boolean =>
  openMethod === '라이브모델열기' && mdlrmdlId === participation().mdlrmdlId;

/**
 * Whether a model is somebody else's: it was opened live, also where that has ended, or is a copy that was only looked
 * at. Edited, such a copy is the user's own.
 */
export const isOthersModel = ({ openMethod, changed }: ModelRecord): boolean =>
  openMethod === '라이브모델열기' || (openMethod === '공유그룹열기' && !changed);

/** Brings what the page knows of the others' work into the model that it takes part in. */
let keepStates = (): void => undefined;

export const keepLiveStates = (): void => keepStates();

/** `keep` is called until the participation ends. */
export function whileLive(keep: () => void): void {
  keepStates = keep;
}

function setParticipation(next: LiveParticipation): void {
  keepStates();
  // The model may be opened anew now, from another state.
  keepStates = () => undefined;
  store.dispatch(commonActions.setLiveParticipation(next));
}

export const leaveLiveModel = (): void => setParticipation(NOT_LIVE);

/** Opens a shared model as the others have it just now, and follows them from then on. */
export function openLiveModel(share: AssignmentModel): void {
  const { mdlrmdlId } = share;
  const open = listModels().find((model) => model.mdlrmdlId === mdlrmdlId);
  const { mdlrmdlId: formerId, isOpen: isLive } = participation();
  if (open && formerId === mdlrmdlId) return void showModel(open.key);

  const former = isLive && listModels().find((model) => model.mdlrmdlId === formerId);
  if (former) {
    const ended = `"${former.modelName}" 모델의 라이브 참여가 끝났습니다.`;
    tellUser(`${ended} 라이브로는 한 번에 한 모델에만 참여할 수 있습니다.`, 'warning');
  }
  const { userId } = store.getState().auth.user;
  const rights = { canWrite: isWritableBy(share, userId), isOwn: isSharedBy(share, userId) };
  const takePart = (isOpen: boolean) => setParticipation({ mdlrmdlId, ...rights, isOpen });
  takePart(false);
  EventBus.emit('MODEL-OPEN', [mdlrmdlId], undefined, (models, error) => {
    if (participation().mdlrmdlId === mdlrmdlId) {
      if (Array.isArray(models) && models.length > 0) takePart(true);
      else leaveLiveModel();
    }
    // The user has already heard of a session that has run out.
    if (error && !isSessionExpired(error)) tellFailure(error, '모델을 불러오는 중 오류가 발생하였습니다.');
  });
}
