/*
 * Runs the standalone start twice from the same saved empty model and compares the names of the
 * models that are open afterwards. The dictionary entry stored between the two runs is what makes
 * the second outcome differ.
 */
import { expect, test } from 'vitest';
import type { DesktopBridge } from '@/core/host/bridge';
import { listModels } from '@/core/state/store';
import { standardDB } from '@/core/storage/keyValueStore';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { createNewModel } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { startStandalone } from './startStandalone';

test('an empty model gives way to the samples until it has a dictionary', async () => {
  const data = buildModel({ 고객: ['#번호'] }, [], { modelName: '쇼핑몰' });
  const models = [{ fileName: '쇼핑몰.json', filePath: '', data, isMultiModel: false }];
  const getSampleModels = async () => ({ success: true, models });
  globalThis.desktopBridge = { getSampleModels } as unknown as DesktopBridge;
  const empty = createNewModel({ modelName: '새모델' });
  // The empty model is saved again before each start, so both runs begin alike whatever the one
  // before left in storage.
  const openAfterStart = async () => {
    await modelDataDB.saveModels([empty], empty.key);
    await startStandalone();
    return listModels().map((model) => model.modelName);
  };

  expect(await openAfterStart()).toEqual(['쇼핑몰']);
  // The dictionary's content does not matter here: an empty object stored under the model's key is
  // enough.
  await standardDB.store('dictionaries').set(empty.key, '{}');
  expect(await openAfterStart()).toEqual(['새모델']);
  globalThis.desktopBridge = undefined;
});
