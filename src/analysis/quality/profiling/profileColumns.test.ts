/*
 * Feeds rows cell by cell into a column profiler and compares the finished figures by rule code.
 * The table of cases covers string, number and date columns with empty and missing cells, numbers
 * with units or thousands separators, and columns without a value. A last test puts many similar
 * texts through the distinct count.
 */
import { expect, test } from 'vitest';
import { profileColumns } from './profileColumns';
import { type ColumnType, columnTypeRuleApplicability, type RuleResult } from './qualityProfilingRules';

/**
 * The cell stands at index 1 behind a filler, so undefined becomes a row of one entry, which is
 * how a row that is too short reaches the rules.
 */
function profile(columnType: ColumnType, cells: (string | undefined)[]): Record<string, RuleResult> {
  const rules = columnTypeRuleApplicability(columnType);
  const profiles = profileColumns([{ csvIndex: 1, columnType, rules }]);
  for (const cell of cells) profiles.accumulate(cell === undefined ? ['x'] : ['x', cell]);
  return Object.fromEntries(profiles.finalize()[0].map(({ rule, result }) => [rule.code, result]));
}

const most = (value: string | number, count: number) => ({ value, count });

test.each<[ColumnType, (string | undefined)[], Record<string, RuleResult>]>([
  [
    'string',
    ['김하나', '이둘', '', '   ', undefined],
    {
      cmm1: 5,
      cmm2: 2,
      cmm3: most('   ', 1),
      cmm4: most('이둘', 1),
      char1: 1,
      char2: 3,
      char3: most(2, 1),
      char4: most(3, 2),
    },
  ],
  [
    'number',
    ['9', '10', '10.0', '1,234', '없음', '-0', '-3kg', '0원', ''],
    { cmm1: 9, cmm2: 1, cmm3: most('-3kg', 1), cmm4: most('1,234', 1), numb1: 2, numb2: 1 },
  ],
  [
    'number',
    ['9', '10', '10'],
    { cmm1: 2, cmm2: 0, cmm3: most('9', 1), cmm4: most('10', 2), numb1: 0, numb2: 0 },
  ],
  [
    'number',
    ['900000000000000003', '900000000000000001', '900,000,000,000,000,002', '7.5'],
    { cmm1: 4, cmm2: 0, cmm3: most('7.5', 1), cmm4: most('900000000000000003', 1), numb1: 0, numb2: 0 },
  ],
  [
    'date',
    ['2024-02-01', '2023-12-31'],
    { cmm1: 2, cmm2: 0, cmm3: most('2023-12-31', 1), cmm4: most('2024-02-01', 1) },
  ],
  ['date', ['', undefined], { cmm1: null, cmm2: 2, cmm3: null, cmm4: null }],
  ['number', [], { cmm1: null, cmm2: 0, cmm3: null, cmm4: null, numb1: null, numb2: null }],
])('a %s column of %j is profiled', (type, cells, found) => {
  // An extra rule code fails the comparison too, so a date column is held to the four common
  // rules.
  expect(profile(type, cells)).toEqual(found);
});

test('distinct texts are counted exactly, also when they are many and alike', () => {
  // The remainder by 150,000 makes the first 50,000 texts come twice, and the repeats must not
  // raise the count.
  const cells = Array.from({ length: 200_000 }, (_, i) => `010-${String(i % 150_000).padStart(8, '0')}`);
  expect(profile('date', cells).cmm1).toBe(150_000);
});
