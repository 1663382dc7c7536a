/*
 * Applies inspection results to one entity in two passes and checks the summary over both.
 */
import { expect, test } from 'vitest';
import { buildNamed } from '../../../test/buildNamed';
import { applyQuality, summariseQuality } from './quality';

const column = (nullCount: number) => ({
  columnType: 'string',
  totalCount: 10,
  nullCount,
  blankCount: 1,
  zeroCount: 0,
  emptyRatio: (nullCount + 1) / 10,
});

test('an entity sums up what its attributes have now, whenever they were inspected', () => {
  const { attrs } = buildNamed({ '고객:TB_CUST': ['번호:NO', '이름:NM', '등급:GRADE'] });
  const [{ entityId, items }] = attrs;
  const inspect = (groups: typeof attrs, place: number, nullCount: number) =>
    applyQuality(groups, new Map([[entityId, new Map([[items[place].id, column(nullCount)]])]]));
  // The second pass must keep the first result: nulls are 2 + 5 = 7, and with one blank per column
  // 9 of 20 values are empty, hence 0.45.
  const [group] = inspect(inspect(attrs, 0, 2), 1, 5);
  expect(group.qualitySummary).toMatchObject({
    totalAttributes: 3,
    attributesWithQuality: 2,
    totalNullCount: 7,
    overallEmptyRatio: 0.45,
  });
  const [, ...others] = group.items;
  expect(summariseQuality(others)).toMatchObject({ totalAttributes: 2, totalNullCount: 5 });
  // Only 등급 is left, which was never inspected.
  expect(summariseQuality(others.slice(1))).toBeUndefined();
});
