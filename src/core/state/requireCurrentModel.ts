import { EventBus } from '@/core/bus/EventBus';
import type { ModelRecord } from '@/model/records/model';
import { activeModel } from './store';

/** The active model; without one the user is told what to do first. */
export function requireCurrentModel(): ModelRecord | undefined {
  const model = activeModel();
  if (model?.key) return model;
  EventBus.emit('SHOW-MSG', '먼저 새 모델을 작성해주세요.', 'warning');
  return undefined;
}
