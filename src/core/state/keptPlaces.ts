import { tellUser } from '@/core/bus/tellUser';
import { hasEntries } from '@/model/dictionary/standardDictionary';
import { identityOf, type ModelRecord } from '@/model/records/model';
import { type RecordMapName, recordMaps, workflowActions } from './daExtensionSlice';
import type { KeptName } from './keepers';
import { oldBatches } from './oldBatches';
import { keyOfProject } from './projectKey';
import { dictionaryActions } from './standardDictionarySlice';
import { keepers, store } from './store';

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

/** Moves the dictionary and analyses that models share to a project, except where it has its own already. */
async function moveToProject(from: string, projectNm: string): Promise<void> {
  const to = keyOfProject(projectNm);
  await changeKept(() => {
    store.dispatch(dictionaryActions.renameDictionary({ from, to }));
    store.dispatch(workflowActions.moveRecords({ maps: SHARED, from, to }));
  }, ['standardDictionary', ...SHARED]);
  const { [from]: left, [to]: own } = store.getState().base.standardDictionary;
  if (!hasEntries(left) || !hasEntries(own)) return;
  tellUser(
    `'${projectNm}' 프로젝트에는 이미 표준사전이 있어 두 사전을 합치지 않았습니다. 다른 사전도 표준사전 창에 그대로 있습니다.`,
    'warning',
  );
}

/** Moves what is kept for a project to its new name. To be called before its models have that name. */
export const renameKeptProject = (name: string, projectNm: string): Promise<void> =>
  moveToProject(keyOfProject(name), projectNm);

/**
 * A model that gets its first project, by whatever way, takes what is kept for projects along. One that goes from one
 * project to another leaves it to the models that stay.
 */
export function followProjects(): () => void {
  const openModels = () => store.getState().base.common.multiModelData;
  let known = openModels();
  return store.subscribe(() => {
    const before = known;
    known = openModels();
    if (known === before) return;
    for (const model of Object.values(known)) {
      const old = before[model.key];
      if (old && !old.projectNm && model.projectNm) void moveToProject(identityOf(model), model.projectNm);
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
const canComeBack = ({ mdlrmdlId, sourceMdlrmdlId }: ModelRecord) => !!mdlrmdlId || !!sourceMdlrmdlId;

/** The maps that lose a record when these models are closed. */
export async function mapsThatLose(models: ModelRecord[]): Promise<RecordMapName[]> {
  const keys = new Set(models.filter((model) => !canComeBack(model)).map(identityOf));
  const kept = await Promise.all(recordMaps.map((map) => keepers.get(map)?.keys()));
  return recordMaps.filter((_, i) => kept[i]?.some((key) => keys.has(key)));
}

/**
 * Prepares the records of models that are about to close. A model that the server has comes back under its id there,
 * and finds them. One that was never there can't come back: only its dictionary stays on the disk.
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
        store.dispatch(dictionaryActions.noteModelName({ modelKey: to, modelName }));
      },
      isMoved ? ['standardDictionary', ...recordMaps] : ['standardDictionary'],
    );
    if (!canComeBack(model)) {
      for (const map of recordMaps) void keepers.get(map)?.release(from);
    }
  }
}
