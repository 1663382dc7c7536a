/*
 * Checks that dictionaries and analysis records follow their models when these get a project,
 * change it, close or come back out of a file. The tests work on the real store, its keepers and
 * the browser's storage, with the subscription of `followProjects` running throughout. Each
 * dictionary carries the key that it was first stored under, so that `owners` can tell where it
 * has gone. What happens after a read of the disk is polled for, while changes that are made in
 * memory at once are checked directly.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { standardDB } from '@/core/storage/keyValueStore';
import { closeModels, openModels, renameProject } from '@/editing/models';
import { buildModel } from '../../../test/buildModel';
import { hearMessages } from '../../../test/hearMessages';
import { commonActions } from './commonSlice';
import { workflowActions } from './daExtensionSlice';
import { followProjects, loadKept, mapsThatLose } from './keptPlaces';
import { dictionaryActions } from './standardDictionarySlice';
import { keepers, listModels, store } from './store';

/**
 * The only word bears the name, which marks the dictionary: it still tells its origin after a move
 * or copy to another key.
 */
const dictionaryOf = (name: string) => ({
  termDictionary: [],
  wordDictionary: [{ physicalWord: name, logicalWordKr: name, logicalWordEn: '' }],
  domainDictionary: [],
});
const dictionaries = standardDB.store('dictionaries');
const storeDictionary = (modelKey: string) =>
  store.dispatch(dictionaryActions.storeDictionary({ modelKey, dictionary: dictionaryOf(modelKey) }));
/**
 * Gives the present key of each dictionary with the key that it began under: { project_판매: 'a' }
 * means that the one of model a now belongs to the project. It needs at least one word in each
 * dictionary.
 */
const owners = () => {
  const known = Object.entries(store.getState().base.standardDictionary);
  return Object.fromEntries(known.map(([key, { wordDictionary }]) => [key, wordDictionary[0].physicalWord]));
};
/**
 * Opening the same key again with another `projectNm` stands for a change of project, since
 * `followProjects` compares the models before and after by their key.
 */
const open = (key: string, given: object = {}) =>
  store.dispatch(commonActions.setModelInfo({ ...buildModel({ 고객: [] }), key, ...given }));

let messages: string[] = [];
// Subscribes once for all tests, so the former projects that it remembers outlive `resetState`.
// `void` drops the unsubscribe function, which Vitest would otherwise take for a teardown.
beforeAll(() => void followProjects());
beforeEach(async () => {
  messages = hearMessages();
  store.dispatch(commonActions.resetState());
  store.dispatch(workflowActions.resetWorkflows());
  store.dispatch(dictionaryActions.resetDictionaries());
  // Memory is emptied first, then the keepers are waited for, as all tests share them.
  await Promise.all([...keepers.values()].map((keeper) => keeper.forget()));
});

test('the dictionary of a model goes to its first project, also when it was only on the disk', async () => {
  // Written past the store: the first move in memory finds nothing, and `changeKept` repeats it
  // once the disk has been read.
  await dictionaries.set('a', JSON.stringify(dictionaryOf('a')));
  open('a');
  open('a', { projectNm: '판매' });
  await expect.poll(owners).toEqual({ project_판매: 'a' });

  // The next ones find it there, and it stays when one of them goes elsewhere.
  storeDictionary('b');
  open('b');
  open('b', { projectNm: '판매' });
  await expect.poll(() => messages).toEqual([expect.stringContaining("'판매' 프로젝트에는 이미 표준사전이")]);
  // Model a is still in 판매, so b leaves without taking anything along.
  open('b', { projectNm: '인사' });
  open('a', { projectNm: '' });
  expect(owners()).toEqual({ project_판매: 'a', b: 'b' });
  open('a', { projectNm: '판매' });
  renameProject('판매', '영업');
  // Needs no polling, because `changeKept` makes its change in memory before it first waits.
  expect(owners()).toEqual({ project_영업: 'a', b: 'b' });
});

test('a project whose name is corrected keeps its dictionary, and so do closed models that have the old name', async () => {
  const [typo, right] = ['project_판메', 'project_판매'];
  storeDictionary(typo);
  // The first model to change leaves the other one behind in 판메, so nothing happens yet. When c
  // follows, nobody is left there and a came from 판메 too, so the project counts as the same and
  // its dictionary is copied.
  for (const projectNm of ['판메', '판매']) for (const key of ['a', 'c']) open(key, { projectNm });
  await expect.poll(owners).toEqual({ [typo]: typo, [right]: typo });
  // One that was closed is corrected later, when the project has gone on with its dictionary.
  const dictionary = { ...store.getState().base.standardDictionary[right], domainDictionary: [] };
  store.dispatch(dictionaryActions.storeDictionary({ modelKey: right, dictionary }));
  // The copy is older than this change and the old dictionary hasn't been touched since, so no
  // further message comes: the list below still begins with a single one about copying.
  for (const projectNm of ['판메', '판매']) open('d', { projectNm });
  store.dispatch(commonActions.closeModels(['d']));
  await keepers.get('standardDictionary')?.flush();

  // Other projects have these names.
  storeDictionary('project_인사');
  open('b', { projectNm: '영업' });
  store.dispatch(commonActions.closeModels(['c']));
  open('a', { projectNm: '인사' });
  await expect
    .poll(() => messages)
    .toEqual([
      "'판메' 프로젝트의 표준사전을 '판매' 프로젝트에도 복사했습니다.",
      expect.stringContaining("'인사' 프로젝트에는 이미 표준사전이"),
    ]);
  // Model b is in 영업 already and did not come from 인사, so this is a move to another project and
  // not a corrected name.
  open('a', { projectNm: '영업' });
  await expect.poll(() => messages[2]).toMatch("'인사' 프로젝트의 표준사전은 그 이름으로 남아 있습니다");
  // Of the models that a server has one alone doesn't tell that its project was renamed.
  for (const projectNm of ['인사', '보험']) open('e', { mdlrmdlId: 'MDL1', projectNm });
  await expect.poll(() => messages[3]).toMatch("'인사' 프로젝트의 표준사전은 그 이름으로 남아 있습니다");
  expect(owners()).toEqual({ [typo]: typo, [right]: typo, project_인사: 'project_인사' });
});

test('a project that gets another name leaves others their models in it, with the dictionary and analyses', async () => {
  const [old, next] = ['project_판매', 'project_영업'];
  for (const key of ['own', 'theirs']) open(key, { projectNm: '판매' });
  storeDictionary(old);
  const records = { [old]: { currentStep: 1, step1: { rows: ['고객'] } } };
  store.dispatch(workflowActions.restoreRecords({ map: 'standardAnalysisWorkflow', records }));
  // The last argument picks the models that keep the old name. As one does, the records are copied
  // instead of moved.
  renameProject('판매', '영업', ({ key }) => key === 'theirs');
  expect(listModels().map(({ key, projectNm, changed }) => [key, projectNm, changed])).toEqual([
    ['own', '영업', true],
    ['theirs', '판매', false],
  ]);
  expect(owners()).toEqual({ [old]: old, [next]: old });
  const analyses = store.getState().base.daExtension.standardAnalysisWorkflow;
  expect(analyses).toEqual({ ...records, [next]: records[old] });
});

test('a name that was taken back leads to the dictionary that was used meanwhile, but not if another one has it', () => {
  const [old, next] = ['project_판매', 'project_영업'];
  const copy = (from: string, to: string) =>
    store.dispatch(dictionaryActions.renameDictionary({ from, to, isCopy: true }));
  storeDictionary(old);
  copy(old, next);
  const { [next]: before } = store.getState().base.standardDictionary;
  // The far date makes this word newer than the copy, so that the dictionary counts as used since
  // then.
  const wordDictionary = [{ ...before.wordDictionary[0], physicalWord: 'used', updatedAt: '9999-01-01' }];
  const dictionary = { ...before, wordDictionary };
  store.dispatch(dictionaryActions.storeDictionary({ modelKey: next, dictionary }));
  copy(next, old);
  expect(owners()).toEqual({ [old]: 'used', [next]: 'used' });
  // Now the old name has a dictionary of its own instead of the untouched original, and copying
  // back must not replace it.
  storeDictionary(old);
  copy(next, old);
  expect(owners()).toEqual({ [old]: old, [next]: 'used' });
});

test('a model without a project gets its dictionary back out of its file, if it is clear which', async () => {
  const file = (modelDescription: string) => ({ ...buildModel({ 고객: [] }), modelDescription });
  const [old] = openModels([file('2025')], { openMethod: '파일열기' });
  storeDictionary(old.key);
  closeModels([old.key]);
  // The first file differs in its description and gets nothing. The second one matches and takes
  // the dictionary, which leaves none for the third, although it has the same mark.
  const back = ['2026', '2025', '2025'].map(
    (description) => openModels([file(description)], { openMethod: '파일열기' })[0].key,
  );
  await expect.poll(owners).toEqual({ [back[1]]: old.key });
  // The older file must not take it out of the project again.
  open(back[1], { projectNm: '판매' });
  const again = openModels([file('2025')], { openMethod: '파일열기' })[0].key;
  await keepers.get('standardDictionary')?.flush();
  expect(owners()).toEqual({ project_판매: old.key });

  // Two closed models now have the same name and mark. With two candidates it isn't clear whose
  // dictionary the file should get, so both stay under their old keys.
  for (const key of [back[2], again]) storeDictionary(key);
  closeModels([back[2], again]);
  await keepers.get('standardDictionary')?.flush();
  openModels([file('2025')], { openMethod: '파일열기' });
  await loadKept('standardDictionary');
  expect(Object.keys(owners()).sort()).toEqual(['project_판매', back[2], again].sort());
});

test('a closed model of the server finds its analyses again; of another one only the dictionary is kept', async () => {
  const maps = ['namingRuleWorkflow', 'entitySummary'] as const;
  const records = { a: { currentStep: 1, step1: {} }, b: { currentStep: 1, step1: {} } };
  // A survey from before the last start that nobody has opened since.
  await standardDB.store('entityClassification').set('b', '{}');
  // `entityClassification` is not loaded here: `mapsThatLose` has to find its record through the
  // keys of the keeper.
  await loadKept(...maps, 'standardDictionary');
  for (const map of maps) store.dispatch(workflowActions.restoreRecords({ map, records }));
  storeDictionary('b');
  open('a', { mdlrmdlId: 'MDL1', projectNm: '판매' });
  open('b');
  expect(await mapsThatLose(listModels())).toEqual([
    'namingRuleWorkflow',
    'entityClassification',
    'entitySummary',
  ]);
  closeModels(['a', 'b']);
  // Polls because the records of b are forgotten only after the keepers have released them,
  // whereas those of a move to its server id at once.
  for (const map of maps) {
    await expect.poll(() => Object.keys(store.getState().base.daExtension[map])).toEqual(['MDL1']);
  }
  await Promise.all([...keepers.values()].map((keeper) => keeper.flush()));
  for (const map of maps) expect(await standardDB.store(map).keys()).toEqual(['MDL1']);
  expect(await dictionaries.keys()).toEqual(['b']);
});
