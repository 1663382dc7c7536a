/*
 * Applies random edits to a model of seven unconnected entities and checks after every step that
 * keys and lines still agree.
 */
import { expect, test } from 'vitest';
import { buildModel } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { EDITS, freeze, randomNumbers, settle } from '../../../test/randomEdits';

const SEEDS = Array.from({ length: 30 }, (_, i) => i + 1);
const STEPS = 60;
const ENTITIES = ['가', '나', '다', '라', '마', '바', '사'];

test.each(SEEDS)('keys agree with lines after every step of random walk %i', (seed) => {
  const random = randomNumbers(seed);
  // Edits and answers draw from the same seeded numbers as the steps, so a seed stands for one
  // walk.
  const pick = <Item>(list: readonly Item[]): Item => list[Math.floor(random() * list.length)];
  let model = freeze(
    buildModel(
      Object.fromEntries(ENTITIES.map((name) => [name, [`#${name}ID:${name}_ID`, `${name}명`, '비고']])),
    ),
  );
  const log: string[] = [];
  for (let step = 0; step < STEPS; step += 1) {
    const [name, edit] = pick(EDITS);
    log.push(name);
    model = settle(edit(model, pick), pick);
    // The names of all edits so far go into the message.
    expect(faultsOf(model), `after ${log.join(', ')}`).toEqual([]);
  }
});
