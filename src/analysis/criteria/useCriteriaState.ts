import { useStateFor } from '@/analysis/structure/frame/useStateFor';
import { useAppSelector } from '@/core/state/store';
import type { ModelConfig } from '@/model/records/model';
import type { CriteriaKey } from './wantsLlm';

/** A state that begins as the criteria of the model on show want it, and anew whenever these change. */
export function useCriteriaState<Value>(
  key: CriteriaKey,
  read: (config: ModelConfig) => Value,
): [Value, (next: Value) => void] {
  const modelKey = useAppSelector((state) => state.base.common.modelInfo.key);
  const config = useAppSelector((state) => state.base.common.modelInfo.modelConfig);
  const of = config[key];
  const [kept, keep] = useStateFor<{ of: unknown; value: Value } | undefined>(modelKey, undefined);
  return [kept && kept.of === of ? kept.value : read(config), (value) => keep({ of, value })];
}
