import { STANDARD_RECORDS } from '@/analysis/standard/records';
import { placeOf } from '@/analysis/workflow/records';
import { projectIn } from '@/core/state/projectKey';
import { store } from '@/core/state/store';
import { hasEntries } from '@/model/dictionary/standardDictionary';
import { identityOf, type ModelRecord } from '@/model/records/model';

const placeIn = (model: ModelRecord): string => placeOf(STANDARD_RECORDS, model).modelKey;

/**
 * The key of the dictionary that a workbook goes to. It names the one that the dictionary had when it was written, unless
 * somebody has written a name into it. Where nobody here bears that, it goes to the `chosen` dictionary. Without one it
 * goes to the model on show, but not to words that are there already or to a project, unless it names nobody: nothing takes
 * the words of others out again.
 */
export function findOwner(owner: string, writtenAt: string, chosen: string): string {
  const { common, standardDictionary } = store.getState().base;
  const { modelInfo, multiModelData } = common;
  if (!owner) return chosen || (modelInfo.key && placeIn(modelInfo));
  const models = Object.values(multiModelData);
  const places = models.map(placeIn);
  const keys = [...places, ...Object.keys(standardDictionary)];
  const hadIt = (key: string, time: string) => {
    const until = standardDictionary[key]?.formerKeys?.[owner];
    return until !== undefined && until >= time;
  };
  const findHeir = (time: string) => keys.find((key) => key !== owner && hadIt(key, time));
  const model = models.find((each) => identityOf(each) === owner);
  const namesakes = models.filter(({ projectNm, modelName }) => !projectNm && modelName === owner);
  const shown = identityOf(modelInfo);
  const mayBeIts = namesakes.length === 0 || modelInfo.modelName === owner;
  const isFree = mayBeIts && !modelInfo.projectNm && !hasEntries(standardDictionary[shown]);
  // The name of a project may be that of another one by now.
  const isSame = projectIn(owner) === undefined || hadIt(owner, writtenAt);
  return (
    places.find((key) => key === owner && isSame) ??
    findHeir(writtenAt) ??
    keys.find((key) => key === owner) ??
    (model && placeIn(model)) ??
    // Elsewhere a project may go on under its former name.
    findHeir('') ??
    keys.find((key) => projectIn(key) === owner) ??
    (projectIn(owner) !== undefined ? owner : undefined) ??
    (namesakes.length === 1 ? placeIn(namesakes[0]) : chosen || (isFree ? shown : ''))
  );
}
