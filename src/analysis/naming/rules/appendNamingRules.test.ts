/*
 * Checks that merging compares pattern and expression together: the same pattern with another
 * expression is a new rule, a repeated one is added once, and the earlier copy keeps its example.
 */
import { expect, test } from 'vitest';
import { appendNamingRules } from './appendNamingRules';

test('a later survey adds the rules that are not there yet, once each', () => {
  const code = { pattern: '코드', regex: '코드$' };
  const other = { pattern: '코드', regex: '^코드' };
  const rules = appendNamingRules(
    { entityLogicalName: [{ ...code, example: '처음' }] },
    { entityLogicalName: [code, other, other], attributePhysicalName: [code] },
  );
  expect(rules).toEqual({
    entityLogicalName: [{ ...code, example: '처음' }, other],
    entityPhysicalName: [],
    attributeLogicalName: [],
    attributePhysicalName: [code],
  });
});
