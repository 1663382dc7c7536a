/*
 * Takes one model through a chain of edits and checks after each that the stored text gives the
 * same model back, and the undo steps all states so far. Since most records are shared between the
 * states, it shows that reused pieces never bring back old text.
 */
import { expect, test } from 'vitest';
import type { ModelRecord } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { lightenModel } from './lightenModel';
import { modelBlob, readSteps, stepsBlob } from './modelBlob';

/**
 * With 100 records to a piece, 250 make two full pieces and one of 50.
 */
const names = Array.from({ length: 250 }, (_, i) => `고객${i}`);
const model = buildModel(Object.fromEntries(names.map((name) => [name, ['#번호', '이름']])));

type Groups = ModelRecord['attrs'];
/**
 * Only the named groups become new objects; the others stay the same ones and can be reused.
 */
const withoutFirstRow = (groups: Groups, ...places: number[]): Groups =>
  groups.map((group, i) => (places.includes(i) ? { ...group, items: group.items.slice(1) } : group));

const EDITS: ((groups: Groups) => Groups)[] = [
  (groups) => withoutFirstRow(groups, 120),
  // The last of a hundred, and the first.
  (groups) => withoutFirstRow(groups, 99, 200),
  (groups) => groups.toSpliced(110, 0, { entityId: '주문', items: [] }),
  (groups) => groups.toSpliced(50, 1),
  (groups) => groups.slice(100).reverse(),
  (groups) => withoutFirstRow(groups, ...groups.keys()),
  () => [],
];

test('a model comes back as it was saved after each edit, and so do its undo steps', async () => {
  // What is expected also goes through JSON, which drops undefined fields.
  const stored = (state: ModelRecord) => JSON.parse(JSON.stringify(lightenModel(state)));
  const past: { state: ModelRecord }[] = [];
  let state = model;
  for (const edit of EDITS) {
    past.push({ state });
    state = { ...state, attrs: edit(state.attrs) };
    expect(JSON.parse(await (await modelBlob(state)).text())).toEqual(stored(state));
    const steps = await readSteps(await stepsBlob({ past, future: [{ state }] }));
    expect(steps.past).toEqual(past.map((step) => ({ state: stored(step.state) })));
    expect(steps.future).toEqual([{ state: stored(state) }]);
  }
});
