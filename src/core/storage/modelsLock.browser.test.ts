import { expect, test } from 'vitest';
import { claimModels } from './modelsLock';

test('a page that is busy while it starts does not take itself for a second window', async () => {
  const claim = claimModels();
  const start = performance.now();
  while (performance.now() - start < 1500);
  expect(await claim).toBe(true);
});
