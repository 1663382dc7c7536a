import { tellUser } from '@/core/bus/tellUser';
import { requireCurrentModel } from '@/core/state/requireCurrentModel';
import { activeModel } from '@/core/state/store';

/** For commands that work on the model on show. */
export const openModel = (): boolean => requireCurrentModel() !== undefined;

/** For commands that need something in the model; `purpose` says what for, as in "분석할". */
export const modelWithContent = (purpose: string) => (): boolean => {
  if (activeModel().nodes.length > 0) return true;
  tellUser(`${purpose} 모델이 없습니다. 먼저 모델을 열어주세요.`, 'warning');
  return false;
};
