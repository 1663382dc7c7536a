/*
 * Checks the colours and texts that show data quality, with results worked out by hand. The cases
 * cover both themes, the ends and the middle of the empty ratio, and input that is missing or
 * can't be read.
 */
import { expect, test } from 'vitest';
import { dominantColumnType, qualityBorderColor, qualityFillColor } from './qualityColors';
import { formatInspectionDate, formatQualityCount, formatQualityPercent } from './qualityTexts';

// At 0.5 the type's colour weighs 0.15 + 0.85 × 0.5 = 0.575, so red is 59 × 0.575 + 255 × 0.425 =
// 142.3, written as 142. The type `toString` must not find the method that objects inherit.
test.each([
  { ratio: 0, type: 'string', isDark: false, fill: 'rgb(59, 130, 246)' },
  { ratio: 0.5, type: 'string', isDark: false, fill: 'rgb(142, 183, 250)' },
  { ratio: 1, type: 'number', isDark: false, fill: 'rgb(222, 246, 231)' },
  { ratio: 1, type: 'number', isDark: true, fill: 'rgb(37, 68, 66)' },
  { ratio: 0, type: 'toString', isDark: false, fill: 'rgb(59, 130, 246)' },
])('a $type column that is $ratio empty is drawn in $fill', ({ ratio, type, isDark, fill }) => {
  expect(qualityFillColor(ratio, type, isDark)).toBe(fill);
});

test('borders are darker, and the most frequent type gives the colour of a table', () => {
  expect(qualityBorderColor('string', false)).toBe('rgb(47, 104, 197)');
  expect(dominantColumnType({ string: 2, number: 2, date: 0 })).toBe('string');
  expect(dominantColumnType({ string: 1, number: 3, date: 3 })).toBe('number');
});

test('counts, shares and days are written the Korean way', () => {
  // A missing count reads as zero.
  expect([formatQualityCount(1500000), formatQualityCount(undefined)]).toEqual(['1,500,000', '0']);
  expect([formatQualityPercent(0.2468), formatQualityPercent(0), formatQualityPercent(undefined)]).toEqual([
    '24.7%',
    '0.0%',
    '0%',
  ]);
  // The time has no zone and is read as local, so the day is the same wherever the test runs.
  expect([formatInspectionDate('2025-03-07T12:00:00'), formatInspectionDate('어제')]).toEqual([
    '2025-03-07',
    '어제',
  ]);
});
