/*
 * Checks how colour names are completed, how their levels are stepped, how a name gets its colour
 * and how a caller's classes replace a control's.
 */
import { expect, test } from 'vitest';
import { withOverrides } from './classNames';
import { colorName, shiftColorLevel } from './colors';
import { classesByName } from './useColorByName';

const theme = { themeColor: 'blue', primaryColorLevel: 600 };

// A bare colour takes the theme's level, and a missing or unknown one falls back to the theme's
// colour and level.
test.each([
  ['red-500', 'red-500'],
  ['red', 'red-600'],
  [undefined, 'blue-600'],
  ['mauve-42', 'blue-600'],
])('the colour %s is drawn as %s', (color, expected) => {
  expect(colorName(color, theme)).toBe(expected);
});

// The next darker level comes first, then the next lighter. Both ends of the range stay where they
// are.
test.each([
  ['600', ['700', '500']],
  [600, ['700', '500']],
  ['50', ['50', '50']],
  ['900', ['900', '900']],
  ['42', ['50', undefined]],
])('the steps beside %s are %o', (level, expected) => {
  expect(shiftColorLevel(level)).toEqual(expected);
});

test.each([
  ['bg', 'abc', 'bg-pink-500 dark:bg-pink-500'],
  ['text', '', 'text-indigo-600 dark:text-indigo-600'],
])('the %s of "%s" is always the same', (prefix, name, expected) => {
  expect(classesByName(prefix, name)).toBe(expected);
});

// The hover background goes as well, since a plain background from the caller also displaces the
// hover, active and focus variants.
test("a screen's colour takes the place of the control's, and its spacing is added", () => {
  expect(withOverrides('button bg-blue-600 hover:bg-blue-500 text-white', 'bg-red-500 mt-2')).toBe(
    'button text-white bg-red-500 mt-2',
  );
});
