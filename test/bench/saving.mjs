import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright';

const EDITS = 40;
const SAVED = '[ModelDataDB] Saved';

/**
 * How many times all entities can be moved and saved before the browser gives up. It needs a profile on the disk:
 * what a private window stores stays in memory, where nothing of this ever goes wrong.
 * @param {(page: import('playwright').Page) => Promise<void>} open
 * @param {string} [executablePath]
 */
export async function survivedEdits(open, executablePath) {
  const profile = await mkdtemp(join(tmpdir(), 'bench-'));
  const context = await chromium.launchPersistentContext(profile, { executablePath });
  try {
    const [page] = context.pages();
    await open(page);
    await page.keyboard.press('Control+a');
    let survived = 0;
    try {
      while (survived < EDITS) {
        const saved = page.waitForEvent('console', (message) => message.text().startsWith(SAVED));
        await Promise.all([saved, page.keyboard.press('Control+ArrowRight')]);
        survived++;
      }
    } catch (error) {
      if (!page.isClosed()) throw error;
    }
    return survived;
  } finally {
    await context.close();
    await rm(profile, { recursive: true, force: true, maxRetries: 5 });
  }
}
