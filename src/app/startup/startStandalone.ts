import { haveKept } from '@/core/state/keptPlaces';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { logError, logWarn } from '@/core/support/logging';
import type { ModelRecord } from '@/model/records/model';
import { announceModels, createEmptyModel, damageNotice, fillWorkspace } from './fillWorkspace';
import { hasOwnWork, isBlank, readSamples, withStoredKeys } from './sampleModels';

async function loadSamples(): Promise<ModelRecord[]> {
  const answer = await globalThis.desktopBridge?.getSampleModels?.();
  if (answer && !answer.success) logWarn('[AppInitializer] 샘플 모델을 읽지 못했습니다.', answer.error);
  return answer?.success ? readSamples(answer.models) : [];
}

/**
 * Opens the models of the last run when the user has work of his own among them, else the samples, else an
 * empty one. The result is a notice for the user, if there is one.
 */
export async function startStandalone(): Promise<string | null> {
  let notice: string | null = null;
  try {
    const [stored, samples] = await Promise.all([
      modelDataDB.loadModels(),
      loadSamples().catch((error: unknown) => {
        logError('[AppInitializer]', error);
        return [];
      }),
    ]);
    const models = stored?.multiModelData ?? [];
    // A dictionary or a survey is work as well, also of a model that has nothing in it.
    if (stored && (hasOwnWork(models, samples) || (await haveKept(models.filter(isBlank))))) {
      fillWorkspace(models, stored.currentModelKey);
    } else if (samples.length > 0) {
      fillWorkspace(withStoredKeys(samples, models));
    } else {
      createEmptyModel();
    }
    notice = await damageNotice(stored);
  } catch (error) {
    logError('[AppInitializer]', error);
    createEmptyModel();
  }
  announceModels();
  return notice;
}
