import { logError } from '@/core/support/logging';
import type { Viewport } from '@/model/records/nodes';
import { modelNotesDB } from './keyValueStore';

const records = modelNotesDB.store('metadata');
const keyOf = (modelKey: string): string => `viewport_${modelKey}`;

/** Remembers where a model was last looked at. */
export async function saveViewport(modelKey: string, { x, y, zoom }: Viewport): Promise<void> {
  try {
    await records.set(keyOf(modelKey), { x, y, zoom, updatedAt: new Date().toISOString() });
  } catch (error) {
    logError('[Viewport]', error);
  }
}

/** The place where the model was left; undefined when none is known. */
export async function loadViewport(modelKey: string): Promise<Viewport | undefined> {
  try {
    // Only `saveViewport` writes there.
    return (await records.get(keyOf(modelKey))) as Viewport | undefined;
  } catch (error) {
    logError('[Viewport]', error);
    return undefined;
  }
}
