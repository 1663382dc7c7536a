/*
 * Checks the reducer that keeps the steps of each analysis workflow, by workflow name and then by
 * model key. Most cases build a state with plain reducer calls, apply one action and compare the
 * outcome, often by identity, because untouched rows, records and workflows have to remain the
 * same objects. They cover storing and clearing steps, opening a workflow again, and what happens
 * to records when a model gets another key or a record moves.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import reducer, { isChangedSince, type WorkflowName, workflowActions } from './daExtensionSlice';

const { initWorkflow, storeStep, clearWorkflow, followModel, moveRecords, restoreRecords } = workflowActions;
/**
 * An undefined state with an action that no reducer knows yields the initial state.
 */
const fresh = () => reducer(undefined, { type: 'start' });
const at = (workflow: WorkflowName, modelKey = 'a') => ({ workflow, modelKey });
const word = at('wordCandidateWorkflow');
const batch = at('attributeBatchWorkflow');

beforeEach(() => void vi.spyOn(console, 'log').mockReturnValue());

test('a stored step gets its own time, and an edit shares every row it leaves alone', () => {
  const rows = [{ name: '고객' }, { name: '주문' }];
  const first = reducer(fresh(), storeStep({ ...word, step: 'step2', result: { rows, timestamp: 'old' } }));
  // The first row is the same object as before, the second a new one: an edit as the reducer
  // should receive it.
  const next = [...rows.slice(0, 1), { name: '계약' }];
  const second = reducer(first, storeStep({ ...word, step: 'step2', result: { rows: next } }));
  // The "old" time inside the result is replaced by the moment of storing, in ISO form.
  expect(first.wordCandidateWorkflow.a.step2?.timestamp).toMatch(/^\d{4}-.*Z$/);
  // `toHaveProperty` alone would accept an equal copy; the inner comparison demands the very same
  // row.
  expect(second.wordCandidateWorkflow.a).toHaveProperty(
    'step2.rows.0',
    expect.toSatisfy((row) => row === rows[0]),
  );
  expect(second.termCandidateWorkflow).toBe(first.termCandidateWorkflow);
});

test('a correction by hand is work, though the result is no newer by it', () => {
  // Here the time stands beside the result, not in it, and is kept as given. The record still
  // counts as changed since a later date, so that answer can't rest on the time of the step.
  const step = { ...word, step: 'step1' as const, result: {}, timestamp: '2026-01-01' };
  const { a } = reducer(fresh(), storeStep(step)).wordCandidateWorkflow;
  expect(a.step1?.timestamp).toBe('2026-01-01');
  expect(isChangedSince(a, '2026-02-01')).toBe(true);
});

test('opening anew empties a workflow, but keeps an uploaded batch', () => {
  // Both workflows then take the same path, a stored step followed by a second opening, and only
  // the batch still has its step.
  let state = reducer(fresh(), initWorkflow(batch));
  for (const place of [word, batch]) {
    state = reducer(state, storeStep({ ...place, step: 'step1', result: { rows: [] } }));
    state = reducer(state, initWorkflow(place));
  }
  expect(state.wordCandidateWorkflow.a).not.toHaveProperty('step1');
  expect(state.attributeBatchWorkflow.a).toMatchObject({ step1: { rows: [] } });
});

test('clearing takes one record, or without a key all of the workflow', () => {
  const state = ['a', 'b'].reduce(
    (before, key) => reducer(before, initWorkflow({ ...word, modelKey: key })),
    fresh(),
  );
  expect(Object.keys(reducer(state, clearWorkflow(word)).wordCandidateWorkflow)).toEqual(['b']);
  // An unknown key gives back the same state object, not just an equal one.
  expect(reducer(state, clearWorkflow(at('wordCandidateWorkflow', 'none')))).toBe(state);
  expect(reducer(state, clearWorkflow({ workflow: word.workflow })).wordCandidateWorkflow).toEqual({});
});

test('a model with a new key is found by it also in what other analyses know of it', () => {
  // The key also occurs inside JSON text: '["local","entity"]' has to become '["MDL1","entity"]'.
  const origin = (key: string) => JSON.stringify([key, 'entity']);
  // Builds the record as it should read for a given key, so one function supplies both the input
  // and the expected result. "local name" is there as text that merely contains the old key and
  // must not change.
  const recordOf = (key: string) => ({
    currentStep: 1,
    scope: { isProject: true, ticked: ['other', key] },
    step1: { target: { modelKey: key }, rows: [{ origin: origin(key), name: 'local name' }] },
  });
  const untouched = { currentStep: 1, step1: { modelName: 'locality' } };
  const records = { local: recordOf('local'), other: recordOf('local'), third: untouched };
  const before = reducer(fresh(), restoreRecords({ map: 'namingRuleWorkflow', records }));
  const after = reducer(before, followModel({ from: 'local', to: 'MDL1' }));
  // The record under "local" moves to "MDL1". The one under "other" keeps its place, but its
  // references inside follow the new key.
  expect(after.namingRuleWorkflow).toEqual({
    MDL1: recordOf('MDL1'),
    other: recordOf('MDL1'),
    third: untouched,
  });
  // "locality" only begins like the old key, so this record has no reference to follow and remains
  // the same object.
  expect(after.namingRuleWorkflow.third).toBe(untouched);
  expect(after.termCandidateWorkflow).toBe(before.termCandidateWorkflow);
});

test('a record moves into a place that was only looked at, never over another one', () => {
  const records = { model: { currentStep: 1, step1: {} } };
  const maps = ['attributeBatchWorkflow' as const];
  const moveTo = (project: object) => {
    const before = reducer(fresh(), restoreRecords({ map: maps[0], records: { ...records, project } }));
    return reducer(before, moveRecords({ maps, from: 'model', to: 'project' })).attributeBatchWorkflow;
  };
  // A target with a step number and a time but no stored step counts as empty: the record takes
  // its place, and the key "model" disappears.
  expect(moveTo({ currentStep: 1, lastUpdated: 'now' })).toEqual({ project: records.model });
  // Here the target holds a step of its own, so the record stays under "model".
  expect(moveTo({ currentStep: 1, step1: { file: 1 } })).toMatchObject(records);
});
