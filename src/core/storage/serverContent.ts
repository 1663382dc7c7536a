import type { ModelRecord } from '@/model/records/model';
import { listsText } from './modelText';
import { packStates, withStates } from './packedModels';
import { unveil, veil } from './veiledTexts';

/**
 * What a model consists of, without its names and ids, as JSON: the form in which the server keeps it. Whoever may read
 * the model there, or anybody once it is public, finds nothing in it that was deleted.
 */
export async function contentText(model: ModelRecord): Promise<string> {
  const { exclusiveGroups = [], subtypeGroups = [], viewport = null, modelConfig = {} } = model;
  const sharedStates = model.sharedStates && (await veilStates(model));
  const rest = JSON.stringify({ exclusiveGroups, subtypeGroups, viewport, modelConfig, sharedStates });
  return `{${listsText(model)},${rest.slice(1)}`;
}

async function veilStates(model: ModelRecord) {
  const packed = packStates(model);
  const states = await veil(
    packed.map(({ state }) => state),
    model,
  );
  return packed.map(({ names }, i) => ({ names, state: states[i] }));
}

/** `model` from the server with shared states that can be compared with `theirs`. */
export const withClearStates = async (
  model: ModelRecord,
  theirs: ModelRecord,
  signal: AbortSignal,
): Promise<ModelRecord> => withStates(model, await unveil(packStates(model), [model, theirs], signal));
