/*
 * Follows corrections by hand from one run to the next, and from a closed model to the same one
 * under a new key.
 */
import { expect, test } from 'vitest';
import { followModels, layCorrections, noteCorrections } from './corrections';

const row = (origin: string, name: string) => ({ origin, name, isGood: true });

test('what was changed by hand is laid over the rows of the next run, until it is taken back', () => {
  const first = [row('a', '고객'), row('b', '주문')];
  const edited = noteCorrections(first, [{ ...first[0], name: '손님' }, first[1]]);
  const [again, other] = layCorrections([row('a', '새고객'), row('b', '새주문')], edited);
  expect([again, other]).toMatchObject([{ name: '손님', isGood: true }, { name: '새주문' }]);

  // The second run made 새고객 the given value, so typing just that deletes the correction, and
  // nothing is left to lay over a third run.
  const [back] = noteCorrections([again], [{ ...again, name: '새고객' }]);
  expect(layCorrections([row('a', '고객')], [back])).toEqual([row('a', '고객')]);
  expect(layCorrections([row('renamed', '고객')], edited)).toEqual([row('renamed', '고객')]);
});

test('corrections find a model again that was closed and opened from its file, and no copy of it', () => {
  const about = (key: string, modelName: string) => ({ origin: JSON.stringify([key, '고객']), modelName });
  const old = [about('a', '판매'), about('b', '구매')];
  expect(followModels([about('a', '판매'), about('c', '구매')], old)).toEqual([old[0], about('c', '구매')]);
  // Model b is still open here, so c merely shares its name and gets none of its rows.
  expect(followModels([...old, about('c', '구매')], old)).toEqual(old);
});
