import { activeModel, store } from '@/core/state/store';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { historyDB } from '@/core/storage/historyDB';
import { stepsBlob } from '@/core/storage/modelBlob';
import { logError, logInfo, logWarn } from '@/core/support/logging';
import { whenResting } from '@/core/support/whenResting';
import type { ModelRecord } from '@/model/records/model';
import { type HistoryEntry, historyManager, type ModelHistory, newestOf, stateOf } from './historyManager';
import { isSameWork } from './isSameWork';
import { shareRecords } from './shareRecords';

const SAVE_DELAY_MS = 1000;

/** How to call off the saves that are still to come or being prepared, for each history. */
const waiting = new Map<string, () => void>();

const storageKeyOf = (historyId: string): string => {
  const { userId } = store.getState().auth.user;
  return userId ? `${userId}:${historyId}` : historyId;
};

/**
 * The model whose saved steps are just being read, for each history: to save now would replace them by those made
 * since.
 */
const reading = new Map<string, ModelRecord>();

async function saveHistory(historyId: string, isClosing = false): Promise<void> {
  if (reading.has(historyId)) return scheduleHistorySave(historyId);
  const key = storageKeyOf(historyId);
  const history = historyManager.get(historyId);
  const turn = waiting.get(historyId);
  try {
    const steps = history && !isClosing ? await stepsBlob(history) : history;
    // Meanwhile the page has closed, all steps were forgotten, or there are newer ones to be saved.
    if (waiting.get(historyId) !== turn) return;
    waiting.delete(historyId);
    if (!history || !steps) return;
    await historyDB.saveHistory(key, steps);
    const { past, future } = history;
    logInfo(`[Undo/Redo][자동저장] 모델 ${historyId}: past ${past.length}개, future ${future.length}개`);
  } catch (error) {
    logError('[Undo/Redo][자동저장]', error);
    // The next step tries again, at the latest the closing page: there may be room by then.
    if (historyManager.get(historyId) && !waiting.has(historyId)) waiting.set(historyId, () => {});
  }
}

/** Writes the steps of a model once nothing was added to them for a second. */
export function scheduleHistorySave(historyId: string): void {
  waiting.get(historyId)?.();
  waiting.set(
    historyId,
    whenResting(() => void saveHistory(historyId), SAVE_DELAY_MS),
  );
}

/** Writes at once what is still waiting: the page is about to close. */
export async function flushHistorySaves(): Promise<void> {
  const ids = [...waiting.keys()];
  for (const callOff of waiting.values()) callOff();
  await Promise.all(ids.map((id) => saveHistory(id, true)));
}

/** Forgets every step of these models, also those still waiting to be saved. */
export async function forgetHistories(historyIds: string[]): Promise<void> {
  const deleting = historyIds.map((id) => historyDB.deleteHistory(storageKeyOf(id)));
  for (const id of historyIds) {
    waiting.get(id)?.();
    for (const map of [waiting, historyManager.histories, reading]) map.delete(id);
    // Nothing is read again either: another window may keep steps of its own under this name.
    restored.set(id, Promise.resolve());
  }
  await Promise.all(deleting);
}

/** Forgets the steps of all models, also those saved by former runs. */
export async function forgetAllHistories(): Promise<void> {
  for (const callOff of waiting.values()) callOff();
  for (const map of [waiting, historyManager.histories, restored, reading]) map.clear();
  await historyDB.clearAllHistories();
}

forgetBetweenUsers('undo histories', forgetAllHistories);

/** Deletes the saved steps of all other models. The program may have ended before it could do so on closing them. */
export const keepHistories = (historyIds: string[]): Promise<void> =>
  historyDB.keepOnly(historyIds.map(storageKeyOf));

function hasDoubleNodes(history: ModelHistory): boolean {
  const newest = history.past.at(-1);
  const nodes = newest ? stateOf(newest).nodes : undefined;
  return !!nodes && new Set(nodes.map((node) => node.id)).size < nodes.length;
}

/** Models whose saved steps are in memory, or are just being looked for. */
const restored = new Map<string, Promise<void>>();

/** Brings back the steps saved for a model; those made since the start follow them. */
export function restoreHistory(historyId: string, model = activeModel()): Promise<void> {
  const known = restored.get(historyId) ?? readHistory(historyId, model);
  restored.set(historyId, known);
  return known;
}

async function readHistory(historyId: string, model: ModelRecord): Promise<void> {
  reading.set(historyId, model);
  const tag = `[Undo/Redo][로드] 모델 ${historyId}`;
  try {
    const key = storageKeyOf(historyId);
    // Only `saveHistory` writes there.
    const saved = (await historyDB.loadHistory(key)) as ModelHistory | null;
    // Meanwhile the steps were forgotten: another user has come, or the model was closed.
    if (reading.get(historyId) !== model) return;
    if (!saved || saved.past.length + saved.future.length === 0) {
      logInfo(`${tag}의 저장된 히스토리 없음 - 새로 시작`);
    } else if (hasDoubleNodes(saved)) {
      logWarn(`${tag}의 히스토리에 중복 노드 발견 — 히스토리를 초기화합니다.`);
      await historyDB.deleteHistory(key);
    } else {
      logInfo(`${tag}의 히스토리를 자동으로 복원`);
      const share = shareRecords(model);
      const lighten = (steps: HistoryEntry[]) =>
        steps.map((step) => ({ ...step, state: share(stateOf(step)) }));
      const made = historyManager.get(historyId);
      const past = lighten(saved.past);
      // The program ended when the newest step was saved, but its edit was not: there is nothing to take back.
      if (!made && past.length > 0 && isSameWork(past[past.length - 1].state, model)) past.pop();
      historyManager.restore(historyId, {
        past: newestOf([...past, ...(made?.past ?? [])], historyManager.maxHistorySize),
        future: made ? made.future : lighten(saved.future),
      });
    }
  } catch (error) {
    logError('[Undo/Redo][로드]', error);
  } finally {
    if (reading.get(historyId) === model) reading.delete(historyId);
  }
}
