/*
 * Runs the theme reducer without a store to pin how the navigation style and the card borders
 * react to a change of mode or of layout.
 */
import { expect, test } from 'vitest';
import reducer, { type LayoutType, type NavMode, setLayout, setMode } from './themeSlice';

const initial = reducer(undefined, { type: '' });

// Classic passes the new mode on to its navigation unless that is themed; modern leaves the
// navigation as it was.
test.each<{ type: LayoutType; navMode: NavMode; expected: NavMode }>([
  { type: 'classic', navMode: 'light', expected: 'dark' },
  { type: 'classic', navMode: 'themed', expected: 'themed' },
  { type: 'modern', navMode: 'transparent', expected: 'transparent' },
])('going dark in layout $type turns $navMode navigation $expected', ({ type, navMode, expected }) => {
  const state = reducer({ ...initial, navMode, layout: { ...initial.layout, type } }, setMode('dark'));
  expect(state).toMatchObject({ mode: 'dark', navMode: expected });
});

test('each layout brings its own navigation and cards', () => {
  // A themed navigation outlasts a change of mode but not one of layout: classic replaces it with
  // the current mode, dark.
  const classic = reducer({ ...initial, mode: 'dark', navMode: 'themed' }, setLayout('classic'));
  expect(classic).toMatchObject({ navMode: 'dark', cardBordered: false });
  expect(reducer(classic, setLayout('modern'))).toMatchObject({ navMode: 'transparent', cardBordered: true });
});
