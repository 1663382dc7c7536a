/*
 * Checks that model files survive being written and read back, and that damaged or foreign input
 * is either repaired or refused with a message for the user. Models go out through the writers as
 * JSON text and return through `parseModelFile`, which tells a single model from a list by the
 * shape of the content. The last tests cover the steps around that: turning a file name into a
 * model name, and turning bytes in several encodings into composed text. Each test builds its own
 * input, so their order doesn't matter.
 */
import { expect, test } from 'vitest';
import { marksOf } from '@/model/records/attributes';
import { withOptionality } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import { createNewImageNode, createNewMemoNode } from '@/model/records/nodes';
import { buildModel, lineOf } from '../../../test/buildModel';
import { baseNameOf, parseModelFile } from './parseModelFile';
import { readText } from './readText';
import { stripModelIdentity, writeModelFile, writeMultiModelFile } from './writeModelFile';

const position = { x: 12.5, y: -3 };

/**
 * A model with something in many optional fields, so that a field lost on the way shows up in the
 * comparison. The ids and change flags are set to values that writing must drop, while
 * `ofAnotherWriter`, a field outside the usual set, must stay.
 */
function fullModel(): ModelRecord {
  const model = buildModel(
    { 고객: ['#고객ID:CUST_ID', '*이름'], 주문: ['#주문번호', '메모'], 배송: ['#배송번호'] },
    [
      ['고객', '주문', 'IR', { 고객ID: '주문고객ID' }],
      ['주문', '배송', 'NR'],
      ['고객', '배송', 'UR'],
    ],
  );
  // Both lines end at 배송, the group's target. The group needs two lines that exist, since the
  // reader drops one that is left with a single line.
  const edgeIds = [lineOf(model, '주문', '배송').id, lineOf(model, '고객', '배송').id];
  return {
    ...model,
    mdlrmdlId: 'server-1',
    dgrmVerNo: '7',
    changed: true,
    isModified: true,
    modelDescription: '두 줄\n설명 "따옴표"',
    projectNm: '영업',
    nodes: [
      ...model.nodes,
      createNewMemoNode({ position, content: '참고' }),
      createNewImageNode({ position, url: 'data:image/png;base64,AAAA' }),
    ],
    viewport: { x: 10, y: 20, zoom: 0.5 },
    modelConfig: { diagramMode: 'P', saveOption: { keep: [1, 2] } },
    exclusiveGroups: [
      {
        id: 'g1',
        edgeIds,
        targetEntityId: '배송',
        notation: 'BARKER',
        mergeAttributes: false,
        mergedAttributeName: '',
        createdAt: '2026-01-01T00:00:00.000Z',
      },
    ],
    ofAnotherWriter: { stays: true },
  };
}

test('a model that is written and read again holds the same', () => {
  const model = fullModel();
  const { isMultiModel, models } = parseModelFile(writeModelFile(model));
  expect(isMultiModel).toBe(false);
  // Both sides are stripped because the reader fills in fields such as `mdlrmdlId` and `changed`
  // again, with neutral values.
  expect(stripModelIdentity(models[0])).toEqual(stripModelIdentity(model));
  expect(models[0]).toMatchObject({ mdlrmdlId: '', changed: false });
  expect(models[0]).not.toHaveProperty('dgrmVerNo');
});

test('several models keep their order in one file', () => {
  const [first, second] = [fullModel(), buildModel({ 부서: ['#부서ID'] }, [], { modelName: '인사' })];
  // The fixed time makes `exportDate` predictable; `toISOString` adds the milliseconds.
  const text = writeMultiModelFile([first, second], new Date('2026-05-23T01:02:03Z'));
  expect(JSON.parse(text)).toMatchObject({
    version: '1.0',
    exportDate: '2026-05-23T01:02:03.000Z',
    modelCount: 2,
  });
  const { isMultiModel, models } = parseModelFile(text);
  expect(isMultiModel).toBe(true);
  expect(models.map(stripModelIdentity)).toEqual([first, second].map(stripModelIdentity));
});

// `null` is valid JSON, so it passes `JSON.parse` and gets the same message through a check of its
// own. The last three parse too, but have no `models` and yield no model.
test.each([
  ['text that is not JSON', '{"nodes": [', 'JSON 파싱 중 오류가 발생했습니다.'],
  ['null', 'null', 'JSON 파싱 중 오류가 발생했습니다.'],
  ['a list', '[1, 2]', '모델이 들어 있지 않은 파일입니다.'],
  ['a number', '7', '모델이 들어 있지 않은 파일입니다.'],
  ['some other record', '{"name": "package", "version": "1.0"}', '모델이 들어 있지 않은 파일입니다.'],
])('%s is refused with a reason', (_, text, message) => {
  expect(() => parseModelFile(text)).toThrow(message);
});

// A list counts if `version` is truthy or `nodes` is absent. In the third row version 0 is falsy
// and `nodes` is there, so the file is read as one model and its list is ignored.
test.each([
  ['a version and a list', { version: '1.0', models: [] }, true],
  ['a version without a list', { version: '1.0', nodes: [] }, false],
  ['a list beside a diagram of its own', { version: 0, nodes: [], models: [{}] }, false],
  ['a bare list', { models: [{ nodes: [] }] }, true],
])('a file with %s', (_, content, isMultiModel) => {
  expect(parseModelFile(JSON.stringify(content)).isMultiModel).toBe(isMultiModel);
});

// Either sign is enough by itself: the symbol on the inherited key or the optionality on the line.
// Both rows therefore expect the same result.
test.each([
  { when: 'its key may be empty, though it looks mandatory', symbol: 'o', isOptional: false },
  { when: 'it looks so, and its key bears no symbol', symbol: '', isOptional: true },
] as const)('a line of an older file is optional when $when', ({ symbol, isOptional }) => {
  const model = buildModel({ 고객: ['#고객ID'], 주문: [] }, [['고객', '주문', 'NR']]);
  // 주문 has no attributes of its own, so its first item is the key that came with the line. This
  // changes the model in place and must come before writing.
  Object.assign(model.attrs[1].items[0], marksOf(symbol));
  const edges = model.edges.map((line) => withOptionality(line, isOptional));
  const [read] = parseModelFile(writeModelFile({ ...model, edges })).models;
  expect(read.edges[0].data).toMatchObject({ nullCheck: true, markerStart: '_ZeroOrOne' });
});

test('a damaged model is completed, and what leads nowhere is left out', () => {
  const text = JSON.stringify({
    modelName: '옛 모델',
    nodes: [
      { id: 'a', data: { entityName: '고객', physicalName: null, columnCount: 0 } },
      { id: 'a', type: 'entityNode', position: { x: 1, y: 2 }, data: { entityName: '둘째', columnCount: 7 } },
      {
        id: 'b',
        type: 'entityNode',
        position: { x: 'left' },
        data: { entityId: 'old-b', entityName: '주문', columnCount: 3 },
      },
      { id: 'x', type: 'spaceship' },
      null,
    ],
    edges: [
      { id: 'e1', source: 'a', target: 'b', sourceHandle: 'source_right' },
      { id: 'e2', source: 'b', target: 'a' },
      { id: 'gone', source: 'a', target: 'nowhere' },
      'line',
    ],
    attrs: [
      {
        entityId: 'old-b',
        items: [
          { text: '번호', symbol: '#', edgeId: ['e1', 'gone'], dataLength: {}, qualityResult: [null] },
          5,
        ],
      },
      { entityId: 'nobody', items: [] },
    ],
    viewport: 'far',
    exclusiveGroups: [{ id: 'g', edgeIds: ['e1', 'gone'] }],
    subtypeGroups: [{ id: 's', edgeIds: ['e1', 'e2'], discriminator: {} }],
    modelConfig: {
      tableName: [2],
      columnName: 'columnName_option2',
      diagramMode: 'X',
      autoAdjustEdges: 'no',
    },
  });
  const [model] = parseModelFile(text).models;
  expect(model.nodes.map((node) => [node.type, node.data.entityName])).toEqual([
    ['entityNode', '고객'],
    ['entityNode', '둘째'],
    ['entityNode', '주문'],
  ]);
  // Counts of 0 and 7 are dropped, while 3 is kept.
  expect(model.nodes.map((node) => node.data.columnCount)).toEqual([undefined, undefined, 3]);
  // Two nodes came with the id `a`; one must get a new id, or lines and attributes could not tell
  // them apart.
  expect(new Set(model.nodes.map((node) => node.id)).size).toBe(3);
  expect(model.nodes[2].position).toEqual({ x: 600, y: 0 });
  // The length of the list is compared too, so this also proves that `gone` and the bare text are
  // left out.
  expect(model.edges).toMatchObject([
    { id: 'e1', type: 'custom', sourceHandle: 'source_right5', targetHandle: 'target_left5' },
    { id: 'e2' },
  ]);
  expect(model.attrs).toHaveLength(3);
  // The list named `old-b`, the `entityId` in the node's data, and now carries the node's own id.
  // The reference to `gone` has left `edgeId` with its line.
  expect(model.attrs[0]).toMatchObject({
    entityId: 'b',
    items: [{ text: '번호', isIdentifier: true, isNotNull: true, edgeId: ['e1'] }],
  });
  expect(model.attrs[0].items[0]).not.toHaveProperty('dataLength');
  expect(model.attrs[0].items[0]).not.toHaveProperty('qualityResult');
  expect(model.attrs[1].items).toHaveLength(1);
  expect(model).toMatchObject({ viewport: {}, exclusiveGroups: [] });
  // This group keeps both lines and stays, losing only its malformed `discriminator`; the
  // exclusive group had one valid line left and is gone.
  expect(model.subtypeGroups).toEqual([{ id: 's', edgeIds: ['e1', 'e2'] }]);
  expect(model.modelConfig).toEqual({ columnName: 'columnName_option2' });
});

// The pattern needs at least one character after the last dot, so "판매." stays whole, while ".json"
// becomes empty.
test.each([
  ['판매.json', '판매'],
  ['판매.v2.json', '판매.v2'],
  ['판매', '판매'],
  ['.json', ''],
  ['판매.', '판매.'],
])('%s is offered again as "%s"', (fileName, expected) => {
  expect(baseNameOf(fileName)).toBe(expected);
});

// The CP949 bytes are invalid as UTF-8, whose strict decoding throws, and so the second encoding
// gets its turn. The UTF-16 row relies on a little-endian machine, where its mark becomes the
// bytes ff fe.
test.each([
  ['UTF-8', new TextEncoder().encode('{"text":"고객"}')],
  [
    'UTF-8 with a mark and letters in parts',
    new TextEncoder().encode('\uFEFF{"text":"고객"}'.normalize('NFD')),
  ],
  [
    'UTF-16',
    new Uint8Array(new Uint16Array([...'\uFEFF{"text":"고객"}'].map((c) => c.charCodeAt(0))).buffer),
  ],
  [
    'CP949',
    Uint8Array.from([...'{"text":"'].map((c) => c.charCodeAt(0)).concat(0xb0, 0xed, 0xb0, 0xb4, 0x22, 0x7d)),
  ],
])('Korean in %s is read as it was written', async (_encoding, bytes) => {
  expect(JSON.parse(await readText(new Blob([bytes])))).toEqual({ text: '고객' });
});

// The final 0xff is invalid in both encodings, so the reading with fewer replacement marks wins.
// In the second row UTF-8 gives five marks and CP949 one.
test.each([
  ['UTF-8', [...new TextEncoder().encode('고객과 주문'), 0xff], '고객과 주문'],
  ['CP949', [0xb0, 0xed, 0xb0, 0xb4, 0x20, 0xff], '고객 '],
])('one damaged letter in %s spoils no other', async (_encoding, bytes, text) => {
  const file = new Blob([Uint8Array.from(bytes)]);
  expect(await readText(file, { isLenient: true })).toBe(`${text}\uFFFD`);
  await expect(readText(file)).rejects.toThrow();
});
