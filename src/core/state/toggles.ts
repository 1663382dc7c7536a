/*
 * Keeps the view toggles as one record in the browser's storage; a write is merged over the stored
 * record, so changing one toggle preserves the other.
 */
import { browserStorage } from '@/core/storage/browserStorage';

export interface Toggles {
  diagramMode?: 'L' | 'P';
  autoAdjustEdges?: boolean;
}

/** The view toggles that outlive the program. */
export const readToggles = (): Toggles => ({ ...(browserStorage.getRecord('tarlowe_toggles') as Toggles) });

export function writeToggles(toggles: Toggles): void {
  browserStorage.setRecord('tarlowe_toggles', { ...readToggles(), ...toggles });
}
