/*
 * Checks the rules for data types without any rendering: how a type reads, which sizes it takes,
 * what a change of type keeps, and how length and precision limit each other.
 */
import { expect, test } from 'vitest';
import { typeText } from '@/model/attributes/typeText';
import { hasLength, hasPrecision, TOO_PRECISE, typeLength, typePrecision, withType } from './dataType';

// Sizes may be numbers or strings. A precision without a length is left out.
test.each([
  [{}, '-'],
  [{ dataType: 'VARCHAR', dataLength: 50 }, 'VARCHAR(50)'],
  [{ dataType: 'NUMERIC', dataLength: '10', dataPrecision: 2 }, 'NUMERIC(10,2)'],
  [{ dataType: 'VARCHAR2', dataPrecision: '2' }, 'VARCHAR2'],
])('%j reads %s', (item, expected) => {
  expect(typeText(item)).toBe(expected);
});

// Case does not matter, but a type with its size written into the name is not recognised.
test.each([
  ['VARCHAR2', true, false],
  ['number', true, true],
  ['TIMESTAMP', false, false],
  ['VARCHAR(20)', false, false],
  [undefined, false, false],
])('%s takes a length: %s, and a precision: %s', (type, length, precision) => {
  expect([hasLength(type), hasPrecision(type)]).toEqual([length, precision]);
});

// The numeric length 10 comes out as a string.
test.each([
  ['VARCHAR', '10', ''],
  ['NUMERIC', '10', '2'],
  ['DATE', '', ''],
])('%s keeps length "%s" and precision "%s"', (dataType, dataLength, dataPrecision) => {
  expect(withType({ dataLength: 10, dataPrecision: '2' }, dataType)).toEqual({
    dataType,
    dataLength,
    dataPrecision,
  });
});

// An empty length sets no bound, so 8 stays.
test.each([
  ['5', '8', { fields: { dataLength: '5', dataPrecision: '' }, message: TOO_PRECISE }],
  ['10', '8', { fields: { dataLength: '10', dataPrecision: '8' }, message: '' }],
  ['', '8', { fields: { dataLength: '', dataPrecision: '8' }, message: '' }],
  ['a', '8', undefined],
])('length "%s" beside precision "%s"', (text, precision, expected) => {
  expect(typeLength(text, precision)).toEqual(expected);
});

// The sizes are compared as numbers: as strings, 9 would be above 10.
test.each([
  ['9', '10', { fields: { dataPrecision: '9' }, message: '' }],
  ['11', '10', { message: TOO_PRECISE }],
  ['99', '', { fields: { dataPrecision: '99' }, message: '' }],
  ['1a', '', undefined],
])('precision "%s" beside length "%s"', (text, length, expected) => {
  expect(typePrecision(text, length)).toEqual(expected);
});
