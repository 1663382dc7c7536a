import { getCloudModels } from '@/account/client/cloudModels';
import { isSessionExpired, tellFailure } from '@/account/session/serverFailure';
import { useEvent } from '@/core/bus/useEvent';
import { commonActions } from '@/core/state/commonSlice';
import { requireCurrentModel } from '@/core/state/requireCurrentModel';
import { store } from '@/core/state/store';
import { lazyPart } from '@/ui/lazyPart';
import { openWindow } from '@/workspace/commands/openWindow';
import { openCloudModels } from './openCloudModels';
import { saveProjectToServer, saveToServer } from './saveToServer';

const CloudModelOpenDialog = lazyPart(() => import('./CloudModelOpenDialog'));

/** Answers the events by which other screens open and save models of the server. Shows nothing. */
export function CloudRequests() {
  useEvent('MODEL-OPEN', (ids, options, reply) => {
    openCloudModels([ids].flat(), options).then(
      (models) => reply?.(models),
      (error: unknown) => {
        // Whoever waits for the reply has words of his own, but none for a session that has run out.
        if (!reply || isSessionExpired(error))
          tellFailure(error, '모델을 불러오는 중 오류가 발생하였습니다.');
        reply?.(null, error);
      },
    );
  });
  useEvent('SAVE-MODEL-TO-CLOUD', () => {
    const model = requireCurrentModel();
    if (model) void saveToServer(model.key);
  });
  useEvent(
    'SAVE-PROJECT-TO-CLOUD',
    ({ projectName, models }) => void saveProjectToServer(projectName, models),
  );
  return null;
}

/** Shows the user's models on the server. */
export async function chooseCloudModels(): Promise<void> {
  const { dispatch } = store;
  dispatch(commonActions.setModelLoading(true));
  try {
    openWindow(CloudModelOpenDialog, { models: await getCloudModels(store.getState().auth.user.userId) });
  } catch (error) {
    tellFailure(error, '모델 목록을 가져오는 중 오류가 발생하였습니다.');
  } finally {
    dispatch(commonActions.setModelLoading(false));
  }
}
