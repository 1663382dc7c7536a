/*
 * Checks that buildModel passes identifiers from parent to child across generations and records
 * them on both the line and the carried attribute.
 */
import { expect, test } from 'vitest';
import { buildModel, lineOf, rowsOf } from './buildModel';

test('keys travel down identifying lines, whatever the order of the lines', () => {
  // The line from 주문 to 주문상세 is listed first but must be worked out after the one from 고객, or 고객ID
  // would not reach 주문상세.
  const model = buildModel(
    { 고객: ['#고객ID:CUST_ID', '*이름'], 주문: ['#주문번호'], 주문상세: ['수량'], 배송: [] },
    [
      ['주문', '주문상세'],
      ['고객', '주문'],
      ['주문', '배송', 'NR', { 고객ID: '수령인ID' }],
    ],
  );
  expect(rowsOf(model, '주문상세')).toEqual(['#고객ID', '#주문번호', '수량']);
  expect(rowsOf(model, '배송')).toEqual(['*수령인ID', '*주문번호']);

  const line = lineOf(model, '주문', '배송');
  expect(line.data?.nameMaps).toEqual([{ 고객ID: '수령인ID' }, { 주문번호: '주문번호' }]);
  expect(model.attrs.find((group) => group.entityId === '배송')?.items[0]).toMatchObject({
    id: '배송.수령인ID',
    physicalName: 'CUST_ID',
    edgeId: [line.id],
    isWithEdge: true,
    isIdentifier: false,
  });
});
