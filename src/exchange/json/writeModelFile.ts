import { type ModelRecord, withoutOrigin } from '@/model/records/model';

/** A model as it stands in a file: without what ties it to this workspace or to a server. */
export function stripModelIdentity(model: ModelRecord): Partial<ModelRecord> {
  const {
    mdlrmdlId,
    dgrmVerNo,
    openMethod,
    key,
    changed,
    isModified,
    isOnlyHere,
    isCurrent,
    isSample,
    ...content
  } = withoutOrigin(model);
  return content;
}

export const writeModelFile = (model: ModelRecord): string =>
  JSON.stringify(stripModelIdentity(model), null, 2);

/** Several models in one file, in the given order. */
export const writeMultiModelFile = (models: ModelRecord[], now = new Date()): string =>
  JSON.stringify(
    {
      version: '1.0',
      exportDate: now.toISOString(),
      modelCount: models.length,
      models: models.map(stripModelIdentity),
    },
    null,
    2,
  );
