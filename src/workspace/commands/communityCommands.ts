import { fetchPublicModels } from '@/account/client/publicModels';
import { getAssignmentModels } from '@/account/client/shareGroups';
import { tellFailure } from '@/account/session/serverFailure';
import { publishFault } from '@/collab/publishing/publishFault';
import { tellUser } from '@/core/bus/tellUser';
import { activeModel, findModel, store } from '@/core/state/store';
import { lazyPart } from '@/ui/lazyPart';
import { savesUnderWay } from '@/workspace/cloud/saveToServer';
import { openWindow } from './openWindow';

const GroupModelShareDialog = lazyPart(() => import('@/collab/sharing/GroupModelShareDialog'));
const PublicModelSearchDialog = lazyPart(() => import('@/collab/publishing/PublicModelSearchDialog'));
const PublishDialog = lazyPart(() => import('@/collab/publishing/PublishDialog'));

/** Asks whether the model on show may be published. */
export async function askToPublish(): Promise<void> {
  const { key } = activeModel();
  // What is published is the version that the server has then.
  await savesUnderWay();
  const model = findModel(key);
  if (!model) return tellUser('공개할 모델이 선택되지 않았습니다.', 'warning');
  const fault = publishFault(model);
  if (fault) tellUser(fault, 'warning');
  else openWindow(PublishDialog, { model });
}

/** Shows what others have published. */
export async function searchPublicModels(): Promise<void> {
  try {
    const models = await fetchPublicModels(store.getState().auth.user.userId);
    openWindow(PublicModelSearchDialog, { models });
  } catch (error) {
    tellFailure(error, '공개데이터모델 목록을 가져오는 중 오류가 발생하였습니다.');
  }
}

/** The model that the user wanted to share last. */
let asked = '';

/** Shares the model on show into a group. */
export async function shareModel(): Promise<void> {
  const model = activeModel();
  const { key, mdlrmdlId } = model;
  if (!key) return tellUser('현재 작성 중인 모델이 없습니다.', 'warning');
  if (!mdlrmdlId) return tellUser('현재 모델을 클라우드에 저장해주세요.', 'warning');
  try {
    asked = key;
    const shares = await getAssignmentModels('', '', mdlrmdlId);
    // The user has asked for another model since.
    if (asked !== key) return;
    if (!findModel(key)) {
      return tellUser(`"${model.modelName}" 모델이 닫혀 있어 공유 창을 열지 않았습니다.`, 'warning');
    }
    openWindow(GroupModelShareDialog, { model, shares });
  } catch (error) {
    tellFailure(error, '공유그룹과제 조회 중 오류가 발생했습니다.');
  }
}
