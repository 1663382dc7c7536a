/*
 * Checks deriveNamingCriteria from its two ends: names with an empty reply, where the patterns in
 * the names decide, and a partly malformed reply without names, where the reply is sifted.
 */
import { expect, test } from 'vitest';
import { deriveNamingCriteria } from './deriveNamingCriteria';

const namesOf = (...physicalNames: string[]) => [
  {
    logicalName: '',
    physicalName: '',
    attributes: physicalNames.map((physicalName) => ({ logicalName: '', physicalName })),
  },
];

test('without an answer the names tell how they are written', () => {
  // USR_ begins two of the three names, well over the fifth that is needed. ORD_ occurs once, and
  // single fragments are dropped.
  const snake = deriveNamingCriteria(namesOf('USR_ID', 'USR_NM', 'ORD_NO'), {});
  expect(snake).toMatchObject({
    physical: { separators: ['snake_case'] },
    logical: { enabled: false },
    physicalHasPrefix: true,
    prefix: { physical: { patterns: ['USR_'] } },
    isPhysicalOpen: true,
  });
  // One name in three has an underscore and two have a small letter before a capital, so both
  // notations pass the 0.2 threshold.
  const mixed = deriveNamingCriteria(namesOf('vName', 'dDate', 'CUST_NO'), {}).physical;
  expect(mixed.separators).toEqual(['snake_case', 'camelCase']);
  expect(mixed.wordExclusionRules[2]).toMatchObject({
    pattern: '^[a-z](?=[A-Z])',
    description: '데이터 타입을 나타내는 1글자 소문자 접두사 (v, d)',
    examples: ['vName → Name', 'dDate → Date'],
  });
});

test('of an answer only known notations and whole rules count, each once', () => {
  const pattern = { type: 'pattern', pattern: '^x' };
  const { physical, logical, isPhysicalOpen, isLogicalOpen } = deriveNamingCriteria([], {
    namingRuleCase: 'physical',
    physical: {
      separators: ['kebab', 7, 'underscore', 'Hungarian'],
      wordExclusionRules: [null, pattern, {}],
    },
    logical: { enabled: true, separators: 'none' },
    postfix: { physical: { hasPostfix: true, patterns: ['_CD', null, '_NM'] } },
    wordExclusionRules: [{ ...pattern, patternType: 'regex' }, 'x'],
  });
  expect(physical.separators).toEqual(['snake_case', 'Hungarian']);
  expect(physical.wordExclusionRules.map(({ pattern: text }) => text)).toEqual(['', '_CD, _NM', '^x']);
  // The text in `namingRuleCase` outranks `logical.enabled`, so the logical side stays off despite
  // the `true` above.
  expect(logical).toMatchObject({ enabled: false, separators: ['none'] });
  expect([isPhysicalOpen, isLogicalOpen]).toEqual([false, false]);
});
