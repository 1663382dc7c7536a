/*
 * Tries the claim on the open models with the browser's own locks and channels; the module keeps
 * its claim from one test to the next.
 */
import { expect, onTestFinished, test } from 'vitest';
import { claimModels, releaseModels } from './modelsLock';

test('a page that is busy while it starts does not take itself for a second window', async () => {
  const claim = claimModels();
  const start = performance.now();
  // Blocks the thread for longer than all ten pauses of 100 ms together.
  while (performance.now() - start < 1500);
  expect(await claim).toBe(true);
});

test('only the last one named hears that another window has taken the models', async () => {
  await claimModels();
  const heard: string[] = [];
  releaseModels(() => heard.push('first'));
  releaseModels(() => heard.push('last'));
  const other = new BroadcastChannel('open-models');
  onTestFinished(() => other.close());
  other.postMessage('taken');
  await expect.poll(() => heard).toEqual(['last']);
});
