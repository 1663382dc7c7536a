/*
 * Checks how settings stored in a model combine with the defaults, for the entity summary and the
 * term rules.
 */
import { expect, test } from 'vitest';
import { defaultModelConfig, entitySummaryOf, termRulesOf } from './defaultModelConfig';

const { entitySummary } = defaultModelConfig;

// Zero and an empty prefix give way to 20 and '[SM]', but `false` is a choice and stays.
test.each([
  [{}, entitySummary],
  [{ maxAttributeCount: 30 }, { ...entitySummary, maxAttributeCount: 30 }],
  [
    { appendDataType: false, maxAttributeCount: 0, entityPrefix: '' },
    { ...entitySummary, appendDataType: false },
  ],
])('the summary settings %j are completed', (stored, expected) => {
  expect(entitySummaryOf({ entitySummary: stored })).toEqual(expected);
});

test('term rules run in their order, without those switched off', () => {
  const rules = [
    { id: 'b', enabled: true, order: 2 },
    { id: 'off', enabled: false, order: 0 },
    { id: 'a', enabled: true, order: 1 },
  ];
  // The rule that is off has the lowest order, yet must not appear.
  expect(termRulesOf({ termCandidateRules: { rules } }).map((rule) => rule.id)).toEqual(['a', 'b']);
  // Without stored rules the four defaults apply, all switched on.
  expect(termRulesOf({}).map((rule) => rule.order)).toEqual([1, 2, 3, 4]);
});
