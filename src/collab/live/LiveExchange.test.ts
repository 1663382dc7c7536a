/*
 * Runs `LiveExchange` against a mocked service that holds a single text: sending replaces `held`,
 * and fetching answers with it. Several users are played in one real store, by showing the model
 * of one of them before his exchange runs, since an exchange finds its model there by id. What
 * `held` contains is what the others would get, and the number of sends tells whether an exchange
 * stayed quiet when it had nothing to pass on.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { fetchLiveModel, sendLiveModel } from '@/account/client/liveAgent';
import { undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { NOT_LIVE } from '@/core/state/commonState';
import { activeModel, store } from '@/core/state/store';
import { modelText } from '@/core/storage/modelText';
import { renameAttribute } from '@/editing/attributes';
import { deleteNodes } from '@/editing/entities';
import { forgetTypedName, keepTypedAttribute } from '@/editing/typedNames';
import type { ModelRecord } from '@/model/records/model';
import { buildModel, rowsOf } from '../../../test/buildModel';
import { LiveExchange } from './LiveExchange';

vi.mock('@/account/client/liveAgent');

/** What the service between the users holds. */
let held: string | undefined;
const send = vi.mocked(sendLiveModel);
const isHeld = (id: string) => JSON.parse(held ?? '').nodes.some((node: { id: string }) => node.id === id);
const { signal } = new AbortController();

const takePart = (isOwn: boolean) =>
  store.dispatch(commonActions.setLiveParticipation({ ...NOT_LIVE, canWrite: true, isOwn }));

// `mockReset` drops the calls and one-time answers of the test before, which would spoil the
// counts of sends. The fetch mock is set again because a test replaces it.
beforeEach(() => {
  held = undefined;
  takePart(false);
  vi.mocked(fetchLiveModel).mockImplementation(async () => held);
  send.mockReset().mockImplementation(async (model) => {
    held = modelText(model);
  });
  store.dispatch(
    commonActions.setModelInfo(
      buildModel({ 고객: ['#고객번호', '이름'], 주문: [] }, [], { mdlrmdlId: 'live' }),
    ),
  );
});

test('what was sent and then undone comes back for everybody, though the answer to sending it was lost', async () => {
  const exchange = new LiveExchange(activeModel(), true);
  // The text arrives and only the answer fails, so the service holds a state whose arrival was
  // never noted here.
  send.mockImplementationOnce(async (model) => {
    held = modelText(model);
    throw new TypeError('Failed to fetch');
  });
  deleteNodes(['고객']);
  await expect(exchange.exchange(signal)).rejects.toThrow('Failed to fetch');
  expect(isHeld('고객')).toBe(false);

  // The state that comes back is known by its name, since it was noted before it was sent.
  // Compared with it, 고객 is an addition made here, not something that the others removed.
  undo();
  await exchange.exchange(signal);
  expect([activeModel().nodes.length, isHeld('고객')]).toEqual([2, true]);
  // With nothing new there is nothing to send.
  await exchange.exchange(signal);
  expect(send).toHaveBeenCalledTimes(2);
});

test('what the service forgets before anybody has asked for it is sent again, at the second attempt if need be', async () => {
  const exchange = new LiveExchange(activeModel(), true);
  deleteNodes(['고객']);
  await exchange.exchange(signal);
  held = undefined;
  send.mockRejectedValueOnce(new Error('HTTP 500'));
  await expect(exchange.exchange(signal)).rejects.toThrow('HTTP 500');
  // Nothing has changed and nothing new is held, yet the failed attempt left the exchange marked
  // as unsent, so it tries again.
  await exchange.exchange(signal);
  expect([isHeld('고객'), isHeld('주문')]).toEqual([false, true]);
});

test('a model that the service forgets each time, since nobody else asks for it, is sent ever more seldom', async () => {
  const exchange = new LiveExchange(activeModel(), true);
  const ask = async () => {
    held = undefined;
    await exchange.exchange(signal);
  };
  deleteNodes(['고객']);
  for (let count = 0; count < 30; count++) await ask();
  // The pauses grow to 1, 3, 7 and 15 questions, so of these 30 it is the 1st, 2nd, 4th, 8th and
  // 16th that send.
  expect(send).toHaveBeenCalledTimes(5);
  deleteNodes(['주문']);
  await ask();
  expect(isHeld('주문')).toBe(false);

  // The service still has the model, so somebody else has asked for it: the pauses end.
  await exchange.exchange(signal);
  // One question was still left of the longest pause. The text found just before has reset it, so
  // this one sends at once.
  await ask();
  expect(send).toHaveBeenCalledTimes(7);
});

test('an entity that others remove stays while somebody types in it, and comes back with what he typed', async () => {
  const exchange = new LiveExchange(activeModel(), true);
  const model = activeModel();
  const others = { ...model, nodes: model.nodes.slice(1), attrs: model.attrs.slice(1), liveStates: ['a'] };
  held = JSON.stringify(others);
  keepTypedAttribute('고객', '고객.이름', '이름과 주소', false);
  // Ends early: it neither sends nor counts the others' text as taken in, so the next exchange
  // takes it up again.
  await exchange.exchange(signal);
  expect([activeModel().nodes.length, isHeld('고객')]).toEqual([2, false]);

  forgetTypedName();
  renameAttribute('고객', '고객.이름', '이름과 주소');
  await exchange.exchange(signal);
  expect([rowsOf(activeModel(), '고객'), isHeld('고객')]).toEqual([['#고객번호', '이름과 주소'], true]);
});

test('a page that still runs a former version is understood, and finds all states by the names it knows', async () => {
  const exchange = new LiveExchange(activeModel(), true);
  const rename = (name: string) => renameAttribute('고객', '고객.이름', name);
  const known: string[] = [];
  for (const [mine, theirs] of [
    ['성', '성명'],
    ['성함', '존함'],
  ]) {
    rename(mine);
    await exchange.exchange(signal);
    // Plays the other page's edit. With the quotes only whole strings are replaced, so 성 isn't
    // found within 성명.
    const sent = JSON.parse(held?.replaceAll(`"${mine}"`, `"${theirs}"`) ?? '');
    expect(sent.liveStates).toEqual(expect.arrayContaining(known));
    // The last name is that of the sender's own state. In the second round this page has sent two
    // states, yet the name of the first and 성명 must both still be listed.
    known.push(sent.liveStates.at(-1), theirs);
    // What is no name counts nothing.
    held = JSON.stringify({ ...sent, liveStates: [{ toString: null }, ...known] });
    await exchange.exchange(signal);
    expect(rowsOf(activeModel(), '고객')).toEqual(['#고객번호', theirs]);
  }
});

test('what an owner saved while others were working live is joined with their work, and theirs with hers', async () => {
  const saved = buildModel({ 고객: ['#고객번호', '이름'], 주문: [], 상품: [] }, [], {
    mdlrmdlId: 'live',
    dgrmVerNo: '100',
  });
  const open = (model: ModelRecord) => {
    store.dispatch(commonActions.setModelInfo(model));
    return new LiveExchange(activeModel(), true);
  };
  const other = open(saved);
  renameAttribute('고객', '고객.이름', '성명');
  deleteNodes(['주문']);
  await other.exchange(signal);
  const theirs = activeModel();

  open(saved);
  renameAttribute('고객', '고객.고객번호', '고객ID');
  deleteNodes(['상품']);
  // As if she had saved: one version higher and without changes. Her edits are told from the
  // others' by save 100, which comes along with their model.
  const owner = open({ ...activeModel(), dgrmVerNo: '101', changed: false });
  await owner.exchange(signal);
  expect(activeModel().nodes.map(({ id }) => id)).toEqual(['고객']);
  expect(rowsOf(activeModel(), '고객')).toEqual(['#고객ID', '성명']);

  store.dispatch(commonActions.setModelInfo(theirs));
  await other.exchange(signal);
  expect(rowsOf(activeModel(), '고객')).toEqual(['#고객ID', '성명']);
  expect(send).toHaveBeenCalledTimes(2);
});

test('what others do is for the owner to save, until one of them has, and his next save goes on from that', async () => {
  const show = (model: ModelRecord) => void store.dispatch(commonActions.setModelInfo(model));
  const start = { ...activeModel(), dgrmVerNo: '100' };
  show(start);
  const other = new LiveExchange(start, true);
  renameAttribute('고객', '고객.이름', '성명');
  await other.exchange(signal);
  const edited = activeModel();

  const join = async (isOwn: boolean) => {
    takePart(isOwn);
    show(start);
    const joined = new LiveExchange(start, true);
    await joined.exchange(signal);
    expect(activeModel()).toMatchObject({ dgrmVerNo: '100', changed: isOwn });
    return joined;
  };
  await join(false);
  const exchange = await join(true);
  let own = activeModel();

  const fewer = edited.attrs.map((group) => ({ ...group, items: group.items.slice(0, 1) }));
  // The first save holds just what the owner has already, so only his version and mark change. The
  // second also takes attributes away, so the model itself is replaced.
  for (const saved of [
    { ...edited, dgrmVerNo: '101', changed: false },
    { ...edited, attrs: fewer, dgrmVerNo: '102', changed: false },
  ]) {
    show(saved);
    await other.exchange(signal);
    show(own);
    await exchange.exchange(signal);
    own = activeModel();
    expect(own).toMatchObject({ dgrmVerNo: saved.dgrmVerNo, changed: false });
  }
  // One send for the renaming and one for each save; the owner's exchange sends nothing.
  expect(send).toHaveBeenCalledTimes(3);
});

test('a model that is opened anew from the server while an answer is on its way takes nothing from the others', async () => {
  const older = activeModel();
  const exchange = new LiveExchange(older, true);
  const [node] = buildModel({ 상품: [] }).nodes;
  store.dispatch(commonActions.setModelInfo({ ...older, nodes: [...older.nodes, node] }));
  await exchange.exchange(signal);
  // The participation changes between the two looks that `exchange` takes at it, so it stops
  // before merging. Otherwise 상품, missing in the reopened model, would pass for deleted here.
  vi.mocked(fetchLiveModel).mockImplementation(async () => {
    store.dispatch(commonActions.setLiveParticipation({ ...NOT_LIVE }));
    store.dispatch(commonActions.setModelInfo(older));
    return held;
  });
  await exchange.exchange(signal);
  expect([isHeld('상품'), activeModel()]).toEqual([true, older]);
});

test('what has been saved since is soon before whoever was there first, and stays before whoever joins with it', async () => {
  const join = (model: ModelRecord, canWrite: boolean) => {
    store.dispatch(commonActions.setModelInfo(model));
    return new LiveExchange(activeModel(), canWrite);
  };
  const names = () => activeModel().nodes.map(({ id }) => id);
  const old = { ...activeModel(), dgrmVerNo: '100' };
  const [node] = buildModel({ 상품: [] }).nodes;
  const saved = { ...old, nodes: [...old.nodes, node], dgrmVerNo: '101' };
  const first = join(old, true);
  await first.exchange(signal);
  // A reader sends nothing, so `held` is still without 상품 when the owner joins next.
  await join(saved, false).exchange(signal);
  expect(names()).toEqual(['고객', '주문', '상품']);

  const owner = join(saved, true);
  // Only the first of the three sends; with the one from `first` that makes two.
  for (let count = 0; count < 3; count++) await owner.exchange(signal);
  expect(send).toHaveBeenCalledTimes(2);
  store.dispatch(commonActions.setModelInfo(old));
  await first.exchange(signal);
  expect(names()).toEqual(['고객', '주문', '상품']);
});
