import { callApi, fetchApiList } from '@/account/client/apiRegistry';
import { isExpiredStatus, isSuccess, isTimeout, keepSession } from '@/account/client/keepSession';
import { getShareGroups } from '@/account/client/shareGroups';
import { leftWorkOf, takeUpWork } from '@/account/session/leftWork';
import { commonActions } from '@/core/state/commonSlice';
import { haveKept } from '@/core/state/keptPlaces';
import { loadApiList } from '@/core/state/loadApiList';
import { store } from '@/core/state/store';
import { setShareGroups } from '@/core/state/userSlice';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { logError, logWarn } from '@/core/support/logging';
import { messageFor, UserError } from '@/core/support/UserError';
import { announceModels, damageNotice, fillWorkspace } from './fillWorkspace';
import { hasOwnWork } from './sampleModels';

export interface InitProgress {
  step: number;
  message: string;
}

export const TOTAL_STEPS = 6;

/** What the start ends with: a message for the user, after which he may have to sign in again. */
export interface StartResult {
  notice: string | null;
  mustSignOut: boolean;
}

const EXPIRED = '세션이 만료되었습니다. 다시 로그인해주세요.';

/** Only a plain "no" of the server counts: a slow or failing one lets the start go on. */
async function checkSessionValid(): Promise<boolean> {
  try {
    const status = await keepSession(10_000);
    if (isExpiredStatus(status)) return false;
    if (!isSuccess(status)) logWarn(`[AppInitializer] 세션 확인 응답: ${status}`);
  } catch (error) {
    logWarn(
      isTimeout(error) ? '[AppInitializer] 세션 확인 시간 초과. 유효한 세션으로 보고 계속합니다.' : error,
    );
  }
  return true;
}

async function optional(name: string, step: () => Promise<unknown>): Promise<void> {
  try {
    await step();
  } catch (error) {
    logWarn(`[AppInitializer] ${name} (동작에는 영향 없음)`, error);
  }
}

/** The steps with which a workspace starts once its user is known. `signal` ends them when another user comes. */
export async function startCloud(
  userId: string,
  onProgress: (progress: InitProgress) => void,
  signal: AbortSignal,
): Promise<StartResult> {
  const { dispatch } = store;
  const begin = (step: number, message: string) => {
    signal.throwIfAborted();
    onProgress({ step, message });
  };
  let notice: string | null = null;
  try {
    dispatch(commonActions.setModelDataRestored(false));
    begin(2, '세션 확인 중...');
    if (!(await checkSessionValid())) throw new UserError(EXPIRED);

    begin(3, 'API 목록 로드 중...');
    const apis = await dispatch(loadApiList(fetchApiList)).unwrap();
    if (apis.length === 0) {
      throw new UserError('API 목록을 로드할 수 없습니다. 관리자에게 문의하세요.');
    }

    begin(4, '메뉴 로드 중...');
    const menus = await callApi('selectUserMnu', { usrid: userId });
    if (!Array.isArray(menus) || menus.length === 0) {
      throw new UserError('메뉴 목록을 로드할 수 없습니다. 관리자에게 문의하세요.');
    }

    begin(5, '공유그룹 로드 중...');
    await optional('공유그룹 로드 실패', async () => {
      const groups = await getShareGroups(userId);
      if (!signal.aborted) dispatch(setShareGroups(groups));
    });

    begin(6, '모델 데이터 복구 중...');
    await optional('모델 데이터 복구 실패', async () => {
      const left = leftWorkOf(userId);
      const stored = left?.isWhole ? null : await modelDataDB.loadModels(userId);
      // What could not be written is newer than what the disk has of it.
      const byKey = new Map(stored?.multiModelData.map((model) => [model.key, model]));
      for (const model of left?.models ?? []) byKey.set(model.key, model);
      const models = [...byKey.values()];
      const hasWork = hasOwnWork(models) || (await haveKept(models));
      if (signal.aborted) return;
      takeUpWork();
      // Without a model he is greeted, which may be his only way to those on the server.
      if (hasWork) fillWorkspace(models, stored?.currentModelKey ?? left?.activeKey);
      if (stored || !left) notice = await damageNotice(stored);
    });
    signal.throwIfAborted();
    announceModels();
    return { notice, mustSignOut: false };
  } catch (error) {
    if (signal.aborted) return { notice: null, mustSignOut: false };
    logError('[AppInitializer]', error);
    // What the store hands on of a failure is a plain record with its message.
    const isExpired = /401|403|Unauthorized|Forbidden/.test((error as Error).message);
    const failure = isExpired ? EXPIRED : '초기화 중 오류가 발생했습니다. 다시 로그인해주세요.';
    return { notice: messageFor(error, failure), mustSignOut: true };
  }
}
