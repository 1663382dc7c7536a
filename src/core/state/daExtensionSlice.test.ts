import { beforeEach, expect, test, vi } from 'vitest';
import reducer, { type WorkflowName, workflowActions } from './daExtensionSlice';

const { initWorkflow, storeStep, keepWorkflow, clearWorkflow } = workflowActions;
const fresh = () => reducer(undefined, { type: 'start' });
const at = (workflow: WorkflowName, modelKey = 'a') => ({ workflow, modelKey });
const word = at('wordCandidateWorkflow');
const batch = at('attributeBatchWorkflow');

beforeEach(() => void vi.spyOn(console, 'log').mockReturnValue());

test('a stored step gets its own time, and an edit shares every row it leaves alone', () => {
  const rows = [{ name: '고객' }, { name: '주문' }];
  const first = reducer(fresh(), storeStep({ ...word, step: 'step2', result: { rows, timestamp: 'old' } }));
  const next = [...rows.slice(0, 1), { name: '계약' }];
  const second = reducer(first, storeStep({ ...word, step: 'step2', result: { rows: next } }));
  expect(first.wordCandidateWorkflow.a.step2?.timestamp).toMatch(/^\d{4}-.*Z$/);
  expect(second.wordCandidateWorkflow.a).toHaveProperty(
    'step2.rows.0',
    expect.toSatisfy((row) => row === rows[0]),
  );
  expect(second.termCandidateWorkflow).toBe(first.termCandidateWorkflow);
});

test('opening anew empties a workflow, but keeps an uploaded batch', () => {
  let state = reducer(fresh(), initWorkflow(batch));
  state = reducer(state, keepWorkflow({ ...batch, persist: true }));
  expect(reducer(state, initWorkflow(batch)).attributeBatchWorkflow.a).not.toHaveProperty('persistWorkflow');
  for (const place of [word, batch]) {
    state = reducer(state, storeStep({ ...place, step: 'step1', result: { rows: [] } }));
    state = reducer(state, initWorkflow(place));
  }
  expect(state.wordCandidateWorkflow.a).not.toHaveProperty('step1');
  expect(state.attributeBatchWorkflow.a).toMatchObject({ persistWorkflow: true, step1: { rows: [] } });
});

test('clearing takes one record, or without a key all of the workflow', () => {
  const state = ['a', 'b'].reduce(
    (before, key) => reducer(before, initWorkflow({ ...word, modelKey: key })),
    fresh(),
  );
  expect(Object.keys(reducer(state, clearWorkflow(word)).wordCandidateWorkflow)).toEqual(['b']);
  expect(reducer(state, clearWorkflow(at('wordCandidateWorkflow', 'none')))).toBe(state);
  expect(reducer(state, clearWorkflow({ workflow: word.workflow })).wordCandidateWorkflow).toEqual({});
});
