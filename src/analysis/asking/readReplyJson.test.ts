/*
 * Pins down which replies give a record or a list and which ones make the reader throw. The cases
 * cover talk and code fences around the JSON, brackets inside strings and replies cut off halfway,
 * of which only whole elements may survive.
 */
import { expect, test } from 'vitest';
import { readReplyJson } from './readReplyJson';

test.each([
  ['Gerne:\n```json\n{"a":[1]}\n```', { a: [1] }],
  ['{이름}별 결과:\n```json\n{"a":[1]}\n```\n{끝}', { a: [1] }],
  ['{"a":["],}",{"b":1},{"b":2,"c"', { a: ['],}', { b: 1 }] }],
  ['{"a":1,"b":{"c":2,"d', { a: 1 }],
  ['{"a":[{"b":[1,2]},{"b":[3,4', { a: [{ b: [1, 2] }] }],
  ['{"a":[{"b":1},{"b":"2]},', { a: [{ b: 1 }] }],
])('%j', (reply, value) => {
  expect(readReplyJson(reply, 'record')).toEqual(value);
});

test.each(['', 'nein', '{"a', '{]', '[1]', '{"a":1} oder {"a":2}'])('%j holds no record', (reply) => {
  expect(() => readReplyJson(reply, 'record')).toThrow('언어 모델의 응답');
});

test.each([
  ['[{"a":1},{"a":2}]', [{ a: 1 }, { a: 2 }]],
  ['Gerne:\n```json\n{"a":{"b":1}}\n```', [{ a: { b: 1 } }]],
])('%j is a list', (reply, list) => {
  expect(readReplyJson(reply, 'list')).toEqual(list);
});

// A lone record is otherwise wrapped into a list, but not one that begins with an error.
test.each(['nein', '{"error":"429"}', '{"a":1', '[{"a":1,"b', '[{"a":{"b":1},"c'])(
  '%j holds no list',
  (reply) => {
    expect(() => readReplyJson(reply, 'list')).toThrow('언어 모델의 응답');
  },
);
