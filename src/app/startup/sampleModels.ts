import { isSameWork } from '@/core/history/isSameWork';
import type { SampleModelFile } from '@/core/host/bridge';
import { lightenModel } from '@/core/storage/lightenModel';
import { logError } from '@/core/support/logging';
import { EMPTY_MODEL, type ModelRecord } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';

const isFilled = (list: unknown) => Array.isArray(list) && list.length > 0;

function readSample(value: unknown, names: { model: string; project: string }): ModelRecord[] {
  const source = (value ?? {}) as Record<string, unknown>;
  if (source.isModified === true || !(isFilled(source.nodes) || isFilled(source.edges))) return [];
  const model = readModel(source);
  if (!model) return [];
  const { nodes, edges, attrs, exclusiveGroups, subtypeGroups, modelDescription, viewport } = model;
  return [
    {
      ...EMPTY_MODEL,
      key: typeof source.key === 'string' && source.key.trim() ? source.key : crypto.randomUUID(),
      modelName: model.modelName || names.model,
      projectNm: model.projectNm || names.project,
      ...{ nodes, edges, attrs, exclusiveGroups, subtypeGroups, modelDescription, viewport },
      isModified: false,
      isSample: true,
    },
  ];
}

/** The models of the sample folder, ready to be opened. A file that can't be used is left out. */
export function readSamples(files: SampleModelFile[]): ModelRecord[] {
  return files.flatMap(({ fileName, data, isMultiModel }) => {
    try {
      const project = fileName.replace('.json', '');
      if (!isMultiModel) return readSample(data, { model: project, project });
      const { models } = data as { models: unknown[] };
      return models.flatMap((model) => readSample(model, { model: '샘플 모델', project }));
    } catch (error) {
      logError(`[AppInitializer] ${fileName}`, error);
      return [];
    }
  });
}

/** The samples under the keys that they had in the last run: by them their analyses and undo steps are found. */
export function withStoredKeys(samples: ModelRecord[], stored: ModelRecord[]): ModelRecord[] {
  const left = stored.map((model) => ({ key: model.key, work: lightenModel(model) }));
  return samples.map((sample) => {
    const light = lightenModel(sample);
    const place = left.findIndex(({ work }) => isSameWork(light, work));
    const [known] = place < 0 ? [] : left.splice(place, 1);
    return known ? { ...sample, key: known.key } : sample;
  });
}

export const EMPTY_NAME = '새모델';

/** Whether nobody has done anything in the model, not even in its settings. */
export const isBlank = (model: ModelRecord): boolean =>
  !model.mdlrmdlId &&
  model.nodes.length === 0 &&
  model.modelName === EMPTY_NAME &&
  !model.changed &&
  isSameWork(model, { ...model, modelConfig: {} });

/** Whether the user has changed or added anything that opening the samples afresh would lose. */
export function hasOwnWork(stored: ModelRecord[], samples: ModelRecord[] = []): boolean {
  const untouched = samples.map(lightenModel);
  return stored.some(
    (model) => !isBlank(model) && !untouched.some((sample) => isSameWork(sample, lightenModel(model))),
  );
}
