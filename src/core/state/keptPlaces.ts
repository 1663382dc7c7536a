import { tellUser } from '@/core/bus/tellUser';
import { hasEntries, isUnchangedSince, partedAt } from '@/model/dictionary/standardDictionary';
import { identityOf, type ModelRecord } from '@/model/records/model';
import { listFirst, textOf } from '@/model/records/names';
import { type RecordMapName, recordMaps, workflowActions } from './daExtensionSlice';
import type { KeptName } from './keepers';
import { oldBatches } from './oldBatches';
import { keyOfProject } from './projectKey';
import { dictionaryActions } from './standardDictionarySlice';
import { keepers, listModels, store } from './store';

/** What the models of a project have in common. */
const SHARED: RecordMapName[] = ['standardAnalysisWorkflow', 'attributeBatchWorkflow'];

/**
 * Reads kept records, before a window works with them and not at the start: they are big, and few need them. False
 * when they can't be read now.
 */
export async function loadKept(...names: KeptName[]): Promise<boolean> {
  await oldBatches.whenMoved();
  const answers = await Promise.all(names.map((name) => keepers.get(name)?.start()));
  return !answers.includes(false);
}

/**
 * Changes what is in memory at once, before an open window goes on with it, and then what was still on the disk.
 */
export async function changeKept(change: () => void, names: KeptName[]): Promise<void> {
  const isAllThere = names.every((name) => keepers.get(name)?.isRead);
  change();
  if (!isAllThere && (await loadKept(...names))) change();
  // Without waiting for a pause: the program may end now.
  for (const name of names) void keepers.get(name)?.save();
}

/** Gives a project the dictionary and analyses that models share, except where it has its own already. */
const giveToProject = (from: string, projectNm: string, isCopy = false): Promise<void> =>
  changeKept(() => {
    const to = keyOfProject(projectNm);
    store.dispatch(dictionaryActions.renameDictionary({ from, to, isCopy }));
    store.dispatch(workflowActions.moveRecords({ maps: SHARED, from, to, isCopy }));
  }, ['standardDictionary', ...SHARED]);

/**
 * Moves what is kept for a project to its new name, or copies it where models keep the old one. To be called before the
 * others have the new name.
 */
export const renameKeptProject = (name: string, projectNm: string, isCopy = false): Promise<void> =>
  giveToProject(keyOfProject(name), projectNm, isCopy);

/**
 * Lets what is kept for projects follow a model that gets its first one, or that was the last open model of another. A
 * project whose models all were in the other one is the same: its name was corrected, of one model after the other. Models
 * that are closed may still have the old name, so that both keep the dictionary. A server has more models of a project than
 * are open: one alone doesn't tell that the name was corrected.
 */
async function followModel(
  old: ModelRecord,
  model: ModelRecord,
  formerOf: Map<string, string>,
): Promise<void> {
  const { projectNm } = model;
  const former = old.projectNm;
  const modelsOf = (name: string) =>
    listModels().filter((other) => other.key !== model.key && other.projectNm === name);
  if (former ? modelsOf(former).length > 0 : !projectNm) return;
  const others = modelsOf(projectNm);
  const isSame =
    !!projectNm &&
    (others.length > 0 || !canComeBack(old)) &&
    others.every(({ key }) => formerOf.get(key) === former);
  const from = former ? keyOfProject(former) : identityOf(old);
  const begunAt = new Date().toISOString();
  if (isSame || !former) await giveToProject(from, projectNm, !!former);
  // Waits for no less than a new name from the list does, which may be on its way.
  else await loadKept('standardDictionary', ...SHARED);

  const to = keyOfProject(projectNm);
  const { [from]: left, [to]: own } = store.getState().base.standardDictionary;
  if (!hasEntries(left)) return;
  const copiedAt = hasEntries(own) && partedAt(left, own);
  if (copiedAt && isUnchangedSince(left, copiedAt)) {
    // The same dictionary under its two names is nothing to tell of, but the copy is.
    if (copiedAt >= begunAt) {
      tellUser(`'${former}' 프로젝트의 표준사전을 '${projectNm}' 프로젝트에도 복사했습니다.`);
    }
    return;
  }
  tellUser(
    hasEntries(own)
      ? `'${projectNm}' 프로젝트에는 이미 표준사전이 있어 두 사전을 합치지 않았습니다. 다른 사전도 표준사전 창에 그대로 있습니다.`
      : `'${former}' 프로젝트의 표준사전은 그 이름으로 남아 있습니다. 프로젝트 이름만 바꾸려면 모델 목록의 '프로젝트명 변경'을 사용해주세요.`,
    'warning',
  );
}

/** Lets what is kept for projects follow their models, by whatever way these go from one to another. */
export function followProjects(): () => void {
  const openModels = () => store.getState().base.common.multiModelData;
  let known = openModels();
  /** The projects that models have left last. */
  const formerOf = new Map<string, string>();
  return store.subscribe(() => {
    const before = known;
    known = openModels();
    if (known === before) return;
    for (const model of Object.values(known)) {
      const old = before[model.key];
      if (!old || old.projectNm === model.projectNm) continue;
      void followModel(old, model, formerOf);
      formerOf.set(model.key, old.projectNm);
    }
  });
}

/** Where the records of a closed model have gone, by the key that it had. */
const left = new Map<string, string>();

/** The key under which the records of `model` stand, even if it has closed meanwhile. */
export const keptKeyOf = (model: ModelRecord): string => {
  const key = identityOf(model);
  return key in store.getState().base.common.multiModelData ? key : (left.get(key) ?? key);
};

/** A model that the server has comes back under its id there; any other one has a new key when it is opened again. */
export const canComeBack = ({ mdlrmdlId, sourceMdlrmdlId }: ModelRecord) => !!mdlrmdlId || !!sourceMdlrmdlId;

/** The maps that lose a record when these models are closed. */
export async function mapsThatLose(models: ModelRecord[]): Promise<RecordMapName[]> {
  const keys = new Set(models.filter((model) => !canComeBack(model)).map(identityOf));
  const kept = await Promise.all(recordMaps.map((map) => keepers.get(map)?.keys()));
  return recordMaps.filter((_, i) => kept[i]?.some((key) => keys.has(key)));
}

/** Whether one of these models has a dictionary of its own, or results of analyses that closing it would lose. */
export async function haveKept(models: ModelRecord[]): Promise<boolean> {
  if (models.length === 0) return false;
  const dictionaries = await keepers.get('standardDictionary')?.keys();
  return (
    models.some((model) => dictionaries?.includes(identityOf(model))) ||
    (await mapsThatLose(models)).length > 0
  );
}

/** What tells a model without a project again that comes back out of its file, besides its name. */
const markOf = ({ nodes: [first], modelDescription }: ModelRecord) =>
  first && `${first.id} ${modelDescription}`;

/**
 * Gives models that come out of their files the dictionaries that they had when they were closed, if only one can be that.
 * It may be that of another model made from the same file, such as a template: so the user is told.
 */
export async function takeBackDictionaries(models: ModelRecord[]): Promise<void> {
  const marked = models.filter((model) => !model.projectNm && markOf(model));
  if (marked.length === 0) return;
  const taken: string[] = [];
  await changeKept(() => {
    for (const model of marked) {
      const { common, standardDictionary } = store.getState().base;
      const mark = markOf(model);
      const found = Object.keys(standardDictionary).filter((key) => {
        const { modelName, modelMark } = standardDictionary[key];
        return modelName === model.modelName && modelMark === mark && !(key in common.multiModelData);
      });
      if (found.length !== 1) continue;
      const { modelName, sourceFileName } = standardDictionary[found[0]];
      taken.push(`'${sourceFileName ? `${modelName} (${sourceFileName})` : modelName}'`);
      store.dispatch(dictionaryActions.renameDictionary({ from: found[0], to: identityOf(model) }));
    }
  }, ['standardDictionary']);
  if (taken.length > 0) tellUser(`전에 닫은 ${listFirst(taken)} 모델의 표준사전을 이어서 사용합니다.`);
}

/**
 * Prepares the records of models that are about to close. A model that the server has comes back under its id there,
 * and finds them. For one that was never there only its dictionary stays on the disk.
 */
export function leaveKept(models: ModelRecord[]): void {
  for (const model of models) {
    const { mdlrmdlId, modelName } = model;
    const from = identityOf(model);
    const to = mdlrmdlId || from;
    const isMoved = to !== from;
    if (isMoved) left.set(from, to);
    void changeKept(
      () => {
        if (isMoved) {
          store.dispatch(dictionaryActions.renameDictionary({ from, to }));
          store.dispatch(workflowActions.followModel({ from, to }));
        }
        const modelMark = canComeBack(model) ? undefined : markOf(model);
        const sourceFileName = textOf(model.sourceFileName) || undefined;
        store.dispatch(dictionaryActions.noteClosed({ modelKey: to, modelName, sourceFileName, modelMark }));
      },
      isMoved ? ['standardDictionary', ...recordMaps] : ['standardDictionary'],
    );
    if (!canComeBack(model)) {
      const released = recordMaps.map((map) => keepers.get(map)?.release(from));
      // By then the model has closed: an open window would begin a new record for it.
      void Promise.all(released).then(() => store.dispatch(workflowActions.forgetModel(from)));
    }
  }
}
