import { type HistoryEntry, historyManager, isListed, stateOf } from '@/core/history/historyManager';
import { restoreHistory } from '@/core/history/historyStorage';
import { identityOf, type ModelRecord } from '@/model/records/model';

/** The undo steps of a model, oldest first, those of earlier sittings included. */
export async function readSteps(model: ModelRecord): Promise<HistoryEntry[]> {
  const id = identityOf(model);
  await restoreHistory(id, model);
  const past = historyManager.get(id)?.past ?? [];
  return past
    .filter(isListed)
    .map((step) => ({ ...step, state: stateOf(step), action: step.action || '변경' }));
}
