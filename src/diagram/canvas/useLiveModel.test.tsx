/*
 * Runs the hook in an empty component against a replaced fetch. The stages build on one another
 * through the store and the recorded calls: without a shared id nothing is asked or sent, with one
 * the agent's model is taken in and a local edit passed on, and once another model is open it
 * neither changes nor is sent.
 */
import { expect, onTestFinished, test } from 'vitest';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { renderInStore } from '../../../test/renderInStore';
import { useLiveModel } from './useLiveModel';

function Live() {
  useLiveModel();
  return null;
}

/** Stands in for the service that passes models between the people who work on them. */
function startAgent(held: ModelRecord) {
  const agent = { held, asked: [] as string[], received: [] as ModelRecord[] };
  const { fetch } = window;
  // Registered before the replacement, so the real fetch comes back even when an expectation
  // fails.
  onTestFinished(() => {
    window.fetch = fetch;
  });
  window.fetch = async (input, options) => {
    if (!String(input).startsWith('/api/model-info')) return fetch(input, options);
    if (options?.method === 'POST') agent.received.push(JSON.parse(String(options.body)));
    else agent.asked.push(String(input));
    // A POST is recorded but doesn't change what is held, so the answer is the same model each
    // time.
    return Response.json(agent.held);
  };
  return agent;
}

test('a shared model follows the others and passes on what is done here, but only while it is on show', async () => {
  const local = buildModel({ 고객: [] }, [], { key: 'local', mdlrmdlId: 'M1' });
  const agent = startAgent(buildModel({ 고객: [], 주문: [] }, [], { key: 'theirs', mdlrmdlId: 'M1' }));
  store.dispatch(commonActions.setModelInfo(local));
  await renderInStore(<Live />);
  store.dispatch(commonActions.setModelInfo({ ...local, modelName: '혼자' }));
  // There is no condition to poll for when nothing should happen; the wait gives an unwanted
  // request time to show up.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect([agent.asked, agent.received]).toEqual([[], []]);

  store.dispatch(commonActions.setLiveMdlrmdlId('M1'));
  const participation = { mdlrmdlId: 'M1', shareGroupId: '', assignmentName: '' };
  store.dispatch(commonActions.setLiveParticipation(participation));
  await expect.poll(() => activeModel().nodes).toHaveLength(2);
  // The boxes are those of the others, but the key stays that of this window.
  expect(activeModel().key).toBe('local');
  expect(agent.asked).toEqual(['/api/model-info/M1']);
  // The model just taken in must not be sent back as if it were an edit.
  expect(agent.received).toEqual([]);

  store.dispatch(commonActions.setModelInfo({ ...activeModel(), modelName: '함께' }));
  await expect.poll(() => agent.received.map((model) => model.modelName)).toEqual(['함께']);

  const other = buildModel({ 부서: [] }, [], { key: 'other', mdlrmdlId: 'M2' });
  store.dispatch(commonActions.setModelInfo(other));
  // The copy is a new object, so the hook looks at it again. It carries M1 while M2 is open, and
  // so must leave the boxes alone.
  store.dispatch(commonActions.setLiveModel({ ...agent.held }));
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(activeModel().nodes.map((node) => node.id)).toEqual(['부서']);
  // Still the one edit from before: opening the other model has sent nothing.
  expect(agent.received).toHaveLength(1);
});
