/*
 * Checks that rows of menus, whole, damaged or missing, turn into the short codes of the
 * favourites they switch off.
 */
import { expect, test } from 'vitest';
import { initialUserState } from '@/core/state/userSlice';
import { disabledFavorites } from './disabledFavorites';

const off = '{"disabled":"Y"}';

test.each<[string, unknown, string[]]>([
  ['switches one off by its label', [{ mnuNm: '저장', mnuOptCn: off }], ['S']],
  ['names no favourite', [{ mnuNm: '파일 내보내기', mnuOptCn: off }], []],
  ['leaves it on', [{ mnuNm: '저장', mnuOptCn: '{"disabled":"N"}' }], []],
  [
    'is damaged in part',
    [null, { mnuNm: '저장', mnuOptCn: '{' }, { mnuNm: '열기' }, { mnuNm: '신규', mnuOptCn: off }],
    ['N'],
  ],
  ['is missing', undefined, []],
])('a list of menus that %s', (_, rows, expected) => {
  // The set is spread into an array, so the order of its codes is compared as well.
  expect([...disabledFavorites(rows, initialUserState.favoriteList)]).toEqual(expected);
});
