import { STANDARD_RECORDS } from '@/analysis/standard/records';
import { placeOf } from '@/analysis/workflow/records';
import { projectIn } from '@/core/state/projectKey';
import { store } from '@/core/state/store';
import { identityOf, type ModelRecord } from '@/model/records/model';

const placeIn = (model: ModelRecord): string => placeOf(STANDARD_RECORDS, model).modelKey;

/**
 * The key of the dictionary that a workbook goes to. It names that key, or one that the dictionary had before, unless
 * somebody has written a name into it. Where nobody here bears that, it goes to the `chosen` dictionary, if any. Only one
 * that names nobody goes to the model on show: nothing takes the words of others out again.
 */
export function findOwner(owner: string, chosen: string): string {
  const { common, standardDictionary } = store.getState().base;
  const { modelInfo, multiModelData } = common;
  if (!owner) return chosen || (modelInfo.key && placeIn(modelInfo));
  const hadKey = (key: string) => !!standardDictionary[key]?.formerKeys?.includes(owner);
  // Beside a project whose name was corrected there is one with the old name.
  if (hadKey(chosen)) return chosen;
  const models = Object.values(multiModelData);
  const places = [...models.map(placeIn), ...Object.keys(standardDictionary)];
  if (places.includes(owner)) return owner;
  const model = models.find((each) => identityOf(each) === owner);
  if (model) return placeIn(model);
  const known = places.find(hadKey) ?? places.find((key) => projectIn(key) === owner);
  if (known !== undefined) return known;
  if (projectIn(owner) !== undefined) return owner;
  const [namesake, ...others] = models.filter(
    ({ projectNm, modelName }) => !projectNm && modelName === owner,
  );
  return namesake && others.length === 0 ? placeIn(namesake) : chosen;
}
