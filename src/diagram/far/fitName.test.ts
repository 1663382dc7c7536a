/*
 * Checks how names are broken into lines and sized for a box: few lines while they reach the
 * wanted size, more where that lets the letters grow.
 */
import { expect, test } from 'vitest';
import { fitName, waysToBreak } from './fitName';

const BOX = { width: 160, height: 200 };

test.each([
  { name: '고객', wanted: 40, lines: ['고객'] },
  { name: '계약조건변경이력', wanted: 20, lines: ['계약조건변경이력'] },
  { name: '계약조건변경이력', wanted: 40, lines: ['계약조건', '변경이력'] },
  { name: '평가항목(내부)', wanted: 60, lines: ['평가', '항목', '(내부)'] },
  { name: 'TB_ORDER_DETAIL', wanted: 30, lines: ['TB_', 'ORDER_', 'DETAIL'] },
  { name: '', wanted: 30, lines: [] },
])('"$name" is written in $lines at size $wanted', ({ name, wanted, lines }) => {
  expect(fitName(waysToBreak(name), BOX, wanted).lines).toEqual(lines);
});

test('a name grows until its box is full', () => {
  const { fontSize } = fitName(waysToBreak('주문상세'), BOX, 200);
  expect(fontSize).toBeGreaterThan(70);
  // The height limits here: one line takes 1.2 times its size, so 28 allows at most about 23.3.
  expect(fitName(waysToBreak('주문상세'), { width: 160, height: 28 }, 200).fontSize).toBeLessThan(28);
});
