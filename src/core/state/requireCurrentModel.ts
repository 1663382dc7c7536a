import { tellUser } from '@/core/bus/tellUser';
import type { ModelRecord } from '@/model/records/model';
import { activeModel } from './store';

/** The active model; without one the user is told what to do first. */
export function requireCurrentModel(): ModelRecord | undefined {
  const model = activeModel();
  if (model?.key) return model;
  tellUser('먼저 새 모델을 작성해주세요.', 'warning');
  return undefined;
}
