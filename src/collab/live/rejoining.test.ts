import { beforeEach, expect, test, vi } from 'vitest';
import { fetchLiveModel, sendLiveModel } from '@/account/client/liveAgent';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { readSteps, stepsBlob } from '@/core/storage/modelBlob';
import { modelText } from '@/core/storage/modelText';
import { contentText } from '@/core/storage/serverContent';
import { renameAttribute } from '@/editing/attributes';
import { deleteNodes } from '@/editing/entities';
import type { ModelRecord } from '@/model/records/model';
import { readServerModel } from '@/workspace/cloud/readServerModel';
import { buildModel, rowsOf } from '../../../test/buildModel';
import { LiveExchange } from './LiveExchange';

vi.mock('@/account/client/liveAgent');

/** What the service between them holds. */
let held: string | undefined;
const send = vi.mocked(sendLiveModel);
const { signal } = new AbortController();

const show = (model: ModelRecord) => void store.dispatch(commonActions.setModelInfo(model));
const rename = (name: string) => renameAttribute('고객', '고객.이름', name);
function add(name: string): void {
  const model = activeModel();
  const { nodes, attrs } = buildModel({ [name]: [] });
  show({ ...model, nodes: [...model.nodes, ...nodes], attrs: [...model.attrs, ...attrs] });
}
const result = () => [
  activeModel()
    .nodes.map(({ id }) => id)
    .sort(),
  rowsOf(activeModel(), '고객'),
];

const FIRST = await contentText(buildModel({ 고객: ['#고객번호', '이름'], 주문: [] }));
/** Takes part from what the server holds. */
function join(dgrmCn = FIRST, version = 100): LiveExchange {
  show(readServerModel({ mdlrmdlId: 'live', dgrmVerNo: String(version), dgrmCn }, {}, {}, ''));
  return new LiveExchange(activeModel(), true);
}

/** Somebody else, who takes part all the time. */
function joinAsOther() {
  const exchange = join();
  let model = activeModel();
  return async (work?: (exchange: LiveExchange) => unknown) => {
    const mine = activeModel();
    show(model);
    await exchange.exchange(signal);
    await work?.(exchange);
    await exchange.exchange(signal);
    model = activeModel();
    show(mine);
  };
}

beforeEach(() => {
  held = undefined;
  vi.mocked(fetchLiveModel).mockImplementation(async () => held);
  send.mockReset().mockImplementation(async (model) => {
    held = modelText(model);
  });
});

/** How somebody stops taking part, and what the server then gets from him. */
const ENDS: Record<string, (exchange: LiveExchange) => Promise<string>> = {
  'after leaving': async (exchange) => {
    exchange.keepStates();
    rename('존함');
    return contentText(activeModel());
  },
  'though nothing could be sent any more': async (exchange) => {
    for (const name of ['가', '나', '다']) {
      rename(name);
      send.mockRejectedValueOnce(new Error('HTTP 500'));
      await expect(exchange.exchange(signal)).rejects.toThrow();
    }
    exchange.keepStates();
    rename('존함');
    return contentText(activeModel());
  },
  'though his page has died': async () => {
    rename('존함');
    return contentText(activeModel());
  },
  'by undoing that he opened the model anew, after a restart': async (exchange) => {
    exchange.keepStates();
    rename('존함');
    const { past } = await readSteps(
      await stepsBlob({ past: [{ state: activeModel(), isReload: true }], future: [] }),
    );
    return contentText((past[0] as { state: ModelRecord }).state);
  },
};

test.each(Object.entries(ENDS))(
  'who goes on alone and comes back %s loses nothing, and brings back nothing',
  async (_how, end) => {
    const doAsOther = joinAsOther();
    const exchange = join();
    await doAsOther(() => add('상품'));
    rename('성명');
    await exchange.exchange(signal);
    const saved = await end(exchange);
    await doAsOther(() => deleteNodes(['상품']));

    await join(saved, 101).exchange(signal);
    expect(result()).toEqual([
      ['고객', '주문'],
      ['#고객번호', '존함'],
    ]);
  },
);

test('who joins with a save that the others have had for long takes nothing of it for his own work', async () => {
  const exchange = join();
  rename('성명');
  await exchange.exchange(signal);
  exchange.keepStates();
  rename('존함');
  add('상품');
  const saved = await contentText(activeModel());
  const again = join(saved, 101);
  await again.exchange(signal);
  rename('호칭');
  deleteNodes(['상품']);
  await again.exchange(signal);

  const newcomer = join(saved, 101);
  renameAttribute('고객', '고객.고객번호', '고객ID');
  await newcomer.exchange(signal);
  expect(result()).toEqual([
    ['고객', '주문'],
    ['#고객ID', '호칭'],
  ]);
});

test('nobody can read in a save what was deleted or renamed before it, and a picture of any size is no obstacle', async () => {
  const exchange = join();
  add('상품');
  rename('성명');
  const keyed = buildModel({ 회원: ['#userNo'], couponNode: [] }, [['회원', 'couponNode']]);
  const [picture] = buildModel({ 그림: [] }).nodes;
  const url = `data:image/png;base64,${'A'.repeat(10_000_000)}`;
  const nodes = [...keyed.nodes, { ...picture, type: 'imageNode', data: { url } } as typeof picture];
  const model = activeModel();
  show({
    ...model,
    nodes: [...model.nodes, ...nodes],
    edges: keyed.edges,
    attrs: [...model.attrs, ...keyed.attrs],
  });
  await exchange.exchange(signal);
  exchange.keepStates();
  deleteNodes(['상품', '회원', 'couponNode']);
  rename('존함');
  const saved = await contentText(activeModel());
  expect(saved).toContain('존함');
  expect(saved.match(/상품|성명|userNo|couponNode/)).toBeNull();
});

/** What somebody does while another one sleeps, who then comes back with his old copy. */
const MEANWHILE: Record<string, (exchange: LiveExchange) => Promise<LiveExchange>> = {
  'saves and joins again': async (exchange) => {
    exchange.keepStates();
    return join(await contentText(activeModel()), 101);
  },
  'goes on for long': async (exchange) => {
    for (let count = 0; count < 60; count++) {
      renameAttribute('고객', '고객.고객번호', `고객ID${count}`);
      await exchange.exchange(signal);
    }
    return exchange;
  },
};
const returns = Object.entries(MEANWHILE).flatMap(([what, work]) =>
  [0, 60].map((editsAlone) => ({ what, work, editsAlone })),
);

test.each(returns)(
  'an old copy with $editsAlone edits of its own undoes nothing of what somebody did who $what',
  async ({ work, editsAlone }) => {
    const doAsOther = joinAsOther();
    let exchange = join();
    rename('성명');
    add('임시상품');
    await exchange.exchange(signal);
    await doAsOther();

    rename('존함');
    deleteNodes(['임시상품']);
    await exchange.exchange(signal);
    renameAttribute('고객', '고객.고객번호', '고객ID');
    await exchange.exchange(signal);
    exchange = await work(exchange);
    renameAttribute('고객', '고객.고객번호', '고객코드');
    // The service has forgotten the model.
    held = undefined;
    await doAsOther(async (his) => {
      send.mockRejectedValue(new Error('HTTP 500'));
      for (let count = 0; count < editsAlone; count++) {
        add(`상품${count}`);
        await expect(his.exchange(signal)).rejects.toThrow();
      }
      send.mockImplementation(async (model) => {
        held = modelText(model);
      });
    });
    await exchange.exchange(signal);
    await doAsOther();
    await exchange.exchange(signal);
    const own = Array.from({ length: editsAlone }, (_, count) => `상품${count}`);
    const expected = [['고객', '주문', ...own].sort(), ['#고객코드', '존함']];
    expect(result()).toEqual(expected);
    await doAsOther(() => expect(result()).toEqual(expected));
  },
);
