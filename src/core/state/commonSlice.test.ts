/*
 * Drives the real slice through a small store and reads the state after each run of actions. The
 * cases cover which open models survive when one arrives without a key, the limits of the list of
 * visited places, and the rule that the active model and its entry among the open ones are the
 * same object. `start` opens models in the given order, so the last one is on show.
 */
import { configureStore } from '@reduxjs/toolkit';
import { beforeEach, expect, test, vi } from 'vitest';
import type { ModelRecord } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import reducer, { commonActions as act } from './commonSlice';

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});

const shop = (fields: Partial<ModelRecord> = {}) =>
  buildModel({ 고객: ['#고객번호'], 주문: ['#주문번호'], 상품: ['#상품번호'] }, [], fields);

const viewport = { x: 1, y: 2, zoom: 1 };

function start(...models: ModelRecord[]) {
  const store = configureStore({ reducer });
  // Each model that is set becomes the active one, so the order of the arguments matters to the
  // tests.
  for (const model of models) store.dispatch(act.setModelInfo(model));
  return store;
}

test('a model without a key takes the place of the active one, and of other copies of the same server model', () => {
  const server = { mdlrmdlId: 'M1' };
  const store = start(shop({ key: 'a', ...server }), shop({ key: 'b', ...server }), shop({ key: 'c' }));
  store.dispatch(act.setModelInfo(shop({ key: '', ...server })));
  const { multiModelData, modelInfo } = store.getState();
  // The newcomer takes over key "c" from the active model. "a" and "b" go because they carry the
  // same server id M1.
  expect([Object.keys(multiModelData), modelInfo.key]).toEqual([['c'], 'c']);

  // Models that bring their own key don't push each other out, even with the same server id.
  const untouched = start(shop({ key: 'a', ...server }), shop({ key: 'b', ...server }));
  expect(Object.keys(untouched.getState().multiModelData)).toEqual(['a', 'b']);
});

test('visited places: the same one once, ten at most, and a new one ends the way forward', () => {
  const store = start();
  const visit = (entityId: string) =>
    store.dispatch(
      act.pushLocationHistory({
        modelKey: 'a',
        modelName: '쇼핑몰',
        entityId,
        entityName: entityId,
        attrId: null,
        attrName: null,
        type: 'entity',
        displayText: entityId,
      }),
    );
  const shown = () => {
    const { items, currentIndex } = store.getState().locationHistory;
    return [items.map((item) => item.entityId).join(''), currentIndex];
  };
  // Twelve visits: the repeated "a" counts once, which leaves eleven places, and the limit of ten
  // then drops "a". The index 9 points at "k", the newest.
  for (const id of 'aabcdefghijk') visit(id);
  expect(shown()).toEqual(['bcdefghijk', 9]);
  // Three steps back lead from index 9 to 6, which is "h". Visiting "h" again adds no second entry
  // but still cuts off "i", "j" and "k".
  for (let i = 0; i < 3; i++) store.dispatch(act.goBackLocation());
  visit('h');
  expect(shown()).toEqual(['bcdefgh', 6]);
  // At the newest place there is nothing ahead, so the index stays.
  store.dispatch(act.goForwardLocation());
  expect(shown()).toEqual(['bcdefgh', 6]);
});

test.each([
  { what: 'saved', action: act.markModelSaved('a') },
  { what: 'seen elsewhere', action: act.addMultiModelData({ ...shop({ key: 'a' }), viewport }) },
])('the model on show and its entry stay one when it is $what', ({ action }) => {
  const store = start(shop({ key: 'b' }), shop({ key: 'a' }));
  const before = store.getState().modelInfo;
  store.dispatch(action);
  const { modelInfo, multiModelData } = store.getState();
  // Without this check an action that did nothing could pass, since the two may have been one
  // object before.
  expect(modelInfo).not.toBe(before);
  // `toBe` asks for the same object; two equal copies would fail.
  expect(multiModelData.a).toBe(modelInfo);
});
