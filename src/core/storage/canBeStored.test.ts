/*
 * Pins the limit of 120,000,000 bytes from both sides.
 */
import { expect, test } from 'vitest';
import { buildModel } from '../../../test/buildModel';
import { canBeStored } from './canBeStored';

test.each([
  [59, true],
  [61, false],
])('a model with %i million Korean letters can be stored: %s', (millions, expected) => {
  // Two bytes a letter: 118 million bytes fit, 122 million don't.
  const modelDescription = '가'.repeat(millions * 1e6);
  expect(canBeStored(buildModel({}, [], { modelDescription }))).toBe(expected);
});
