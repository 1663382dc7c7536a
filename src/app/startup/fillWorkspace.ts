import { keepHistories } from '@/core/history/historyStorage';
import { commonActions } from '@/core/state/commonSlice';
import { listModels, store } from '@/core/state/store';
import { browserStorage } from '@/core/storage/browserStorage';
import { modelDataDB, type WorkingSet } from '@/core/storage/modelDataDB';
import { createNewModel, identityOf, type ModelRecord } from '@/model/records/model';
import { EMPTY_NAME } from './sampleModels';

const emptyModel = () =>
  createNewModel({ modelName: EMPTY_NAME, additionalData: { key: crypto.randomUUID(), isModified: false } });

/**
 * Fills the workspace with `models` and makes one of them active: the one of `activeKey`, else the first. The one with
 * which the page has just failed only waits in the list: it may have been the reason.
 */
export function fillWorkspace(models: ModelRecord[], activeKey?: string | null): void {
  if (models.length === 0) return;
  const failedKey = browserStorage.get('failed-model');
  browserStorage.remove('failed-model');
  const others = models.filter(({ key }) => key !== failedKey);
  const active = others.find(({ key }) => key === activeKey) ?? others[0] ?? emptyModel();
  store.dispatch(commonActions.setMultiModelData(Object.fromEntries(models.map((each) => [each.key, each]))));
  store.dispatch(commonActions.setModelInfo(active));
}

/** From now on the canvas shows the open models, and their changes are saved. */
export function announceModels(): void {
  // The steps of closed models, and of samples that have new keys, are in nobody's reach.
  if (!modelDataDB.isOff) {
    void keepHistories([...listModels().map(identityOf), ...modelDataDB.unreadableKeys]);
  }
  store.dispatch(commonActions.setPersistLoaded(true));
  store.dispatch(commonActions.setModelDataRestored(true));
}

export const createEmptyModel = (): void => fillWorkspace([emptyModel()]);

const UNREADABLE =
  '저장된 모델을 읽지 못했습니다. 지워진 것은 아니니 프로그램을 다시 시작해 보세요. 지금 만드는 모델은 자동 저장되지 않습니다.';

const WAY_BACK = `모델을 저장한 브라우저보다 오래된 브라우저에서는 읽지 못합니다. 그렇다면 이렇게 되살리세요.
1. 그동안 만든 모델을 파일로 내보냅니다. 3번에서 사라집니다.
2. 브라우저를 업데이트하고 프로그램을 닫습니다.
3. 보관한 폴더 옆의 browser/Default/IndexedDB 폴더를 지우고, 보관한 폴더를 그 이름으로 옮깁니다.`;

/** What to tell the user about stored models that could not be read, if there are any. */
export async function damageNotice(stored: WorkingSet | null): Promise<string | null> {
  if (!stored) return modelDataDB.isOff ? UNREADABLE : null;
  if (stored.damaged.length === 0) return null;
  const place = await globalThis.desktopBridge?.keepDamagedWork();
  const excluded = `저장된 모델을 읽을 수 없어 제외했습니다: ${stored.damaged.join(', ')}.`;
  return place ? `${excluded}\n지우지 않고 보관했습니다: ${place}\n\n${WAY_BACK}` : excluded;
}
