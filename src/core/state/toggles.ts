export interface Toggles {
  diagramMode?: 'L' | 'P';
  autoAdjustEdges?: boolean;
}

const TOGGLES_KEY = 'tarlowe_toggles';

/** The view toggles that outlive the program. Storage that can't be read counts as empty. */
export function readToggles(): Toggles {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(TOGGLES_KEY) ?? '{}');
    return stored && typeof stored === 'object' ? stored : {};
  } catch {
    return {};
  }
}

export function writeToggle<Name extends keyof Toggles>(name: Name, value: Toggles[Name]): void {
  try {
    localStorage.setItem(TOGGLES_KEY, JSON.stringify({ ...readToggles(), [name]: value }));
  } catch {
    // The toggle still holds for this run.
  }
}
