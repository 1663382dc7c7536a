/*
 * Covers the way of a sample from its file into the workspace, the question whether stored models
 * hold work of the user, and the return of a sample to its earlier key. The cases are copies of
 * one small model with single fields replaced, so each shows what that field alone brings about.
 */
import { expect, test } from 'vitest';
import { lightenModel } from '@/core/storage/lightenModel';
import { buildModel } from '../../../test/buildModel';
import { hasOwnWork, readSamples, withStoredKeys } from './sampleModels';

/**
 * The round trip through JSON leaves plain data, as if it had been read from a file.
 */
const fileOf = (fileName: string, data: object) => ({
  fileName,
  filePath: `/samples/${fileName}`,
  data: JSON.parse(JSON.stringify(data)) as unknown,
  isMultiModel: 'models' in data,
});
const shop = buildModel({ 고객: ['#고객ID'], 주문: ['#주문번호'] }, [['고객', '주문']], { key: '' });

test('only unchanged models with something in them are opened as samples', () => {
  const models = [shop, { ...shop, isModified: true }, { ...shop, nodes: [], edges: [] }];
  const files = [fileOf('쇼핑몰.json', { models }), fileOf('빈 파일.json', {})];
  // The last file throws, because `models` can't be taken out of null. Errors are caught file by
  // file, so the good model of the first file still arrives; its two neighbours are dropped as
  // modified and as empty.
  const samples = readSamples([...files, { ...files[0], data: null }]);
  expect(samples).toMatchObject([{ modelName: '시험 모델', projectNm: '쇼핑몰', isSample: true }]);
  expect(samples[0].key).toHaveLength(36);
});

// A file with a single model lends its name to the model and the project. In a file with a
// `models` list only the project takes it, and the model gets a general name.
test('a sample without names takes those of its file', () => {
  const nameless = { ...shop, modelName: '', projectNm: '' };
  expect(readSamples([fileOf('은행.json', nameless)])).toMatchObject([
    { modelName: '은행', projectNm: '은행' },
  ]);
  expect(readSamples([fileOf('은행.json', { models: [nameless] })])).toMatchObject([
    { modelName: '샘플 모델', projectNm: '은행' },
  ]);
});

const samples = readSamples([fileOf('쇼핑몰.json', shop)]);
const [sample] = samples;
/**
 * Counts as blank because it has no nodes and bears the name `EMPTY_NAME`; the cases below change
 * one thing at a time.
 */
const blank = { ...sample, nodes: [], edges: [], attrs: [], modelName: '새모델' };
const [first, ...others] = sample.nodes;

// Not every setting is work: `diagramMode` and `lastModified` change by mere looking, while
// `tableName` is a choice of the user.
test.each([
  { when: 'nothing was touched', stored: [sample], expected: false },
  {
    when: 'it only went through the storage',
    stored: [lightenModel(sample)],
    expected: false,
  },
  { when: 'a sample was closed', stored: [], expected: false },
  { when: 'an empty model was left over', stored: [blank], expected: false },
  {
    when: 'an empty model was looked at in the physical view',
    stored: [{ ...blank, modelConfig: { diagramMode: 'P' as const, lastModified: '2026-01-01' } }],
    expected: false,
  },
  {
    when: 'an empty model has settings',
    stored: [{ ...blank, modelConfig: { tableName: 'TB_' } }],
    expected: true,
  },
  { when: 'an empty model was given a name', stored: [{ ...blank, modelName: '인사' }], expected: true },
  {
    when: 'a box was moved',
    stored: [{ ...sample, nodes: [{ ...first, position: { x: 9, y: 9 } }, ...others] }],
    expected: true,
  },
  { when: 'a project was renamed', stored: [{ ...sample, projectNm: '우리 가게' }], expected: true },
  { when: 'a model was added', stored: [sample, { ...sample, modelName: '인사' }], expected: true },
])('the last run is worth restoring when $when: $expected', ({ stored, expected }) => {
  expect(hasOwnWork(stored, samples)).toBe(expected);
});

test('a sample that nobody has changed goes by the same key at every start', () => {
  const [fresh, twin] = readSamples([fileOf('쇼핑몰.json', { models: [shop, shop] })]);
  // `fresh` passes over the renamed model and takes the key of the second. That entry is then used
  // up, so `twin`, though equal in content, finds only the renamed one and keeps its own key. Two
  // open models never share a stored entry this way.
  const opened = withStoredKeys([fresh, twin], [{ ...sample, modelName: '인사' }, lightenModel(sample)]);
  expect(opened.map(({ key }) => key)).toEqual([sample.key, twin.key]);
});
