import { beforeEach, expect, test, vi } from 'vitest';
import { lightenModel } from '@/core/storage/lightenModel';
import { createEmptyAttr } from '@/model/records/attributes';
import type { ModelRecord } from '@/model/records/model';
import { changeAttributes } from '@/model/relationships/changeAttributes';
import { buildModel } from '../../../test/buildModel';
import { faultsOf } from '../../../test/checkModel';
import { EDITS, type Edit, freeze, type Pick, randomNumbers, settle } from '../../../test/randomEdits';

/** What lies between the users. Every page has modules of its own, but all of them ask this. */
const service = vi.hoisted(() => ({
  fetch: async (): Promise<string | undefined> => undefined,
  send: async (_text: string): Promise<void> => undefined,
  lastId: 0,
}));
vi.mock('@/account/client/liveAgent', () => ({
  fetchLiveModel: () => service.fetch(),
  sendLiveModel: (text: string) => service.send(text),
}));
vi.mock('@/model/records/ids', () => ({ randomId: () => `r${++service.lastId}` }));
vi.mock('@/core/history/historyStorage', () => ({
  restoreHistory: async () => undefined,
  scheduleHistorySave: () => undefined,
}));

const STEPS = 120;
const ENTITIES = ['가', '나', '다', '라', '마'];
/** Edits that take nothing away. */
const HARMLESS = [
  'draw',
  'confirm',
  'make identifying',
  'make non-identifying',
  'allow null',
  'name the column',
];
const LOST = 'lost on the way';

/** A browser page with the model of `start`, which takes part. */
async function openPage(start: ModelRecord) {
  vi.resetModules();
  const { activeModel, store } = await import('@/core/state/store');
  const { commonActions } = await import('@/core/state/commonSlice');
  const { isUndoRedoInProgress, recordStep, undo } = await import('@/core/history/recording');
  const { LiveExchange } = await import('./LiveExchange');
  const show = (model: ModelRecord) => store.dispatch(commonActions.setModelInfo(model));
  show(start);
  const join = () => {
    const exchange = new LiveExchange(activeModel(), true);
    const life = new AbortController();
    let asking: Promise<void> | undefined;
    const ask = async () => {
      try {
        await exchange.exchange(life.signal);
      } catch (error) {
        if (!(error instanceof Error) || error.message !== LOST) throw error;
      }
      asking = undefined;
    };
    return {
      leave: () => life.abort(),
      /** One request at a time. */
      exchange: () => {
        asking ??= ask();
        return asking;
      },
    };
  };
  let stay = join();
  return {
    model: activeModel,
    exchange: () => stay.exchange(),
    edit(change: (model: ModelRecord) => ModelRecord) {
      const before = activeModel();
      recordStep(before, '');
      show({ ...change(before), changed: true });
    },
    undo() {
      isUndoRedoInProgress.current = false;
      undo();
    },
    save: (version: number) => show({ ...activeModel(), dgrmVerNo: String(version), changed: false }),
    /** Leaves the others, goes on alone, saves, and comes back. */
    saveApart(version: number, change: (model: ModelRecord) => ModelRecord) {
      stay.leave();
      show({ ...change(activeModel()), dgrmVerNo: String(version), changed: false });
      stay = join();
    },
  };
}

/** Everything on its way arrives late, in any order, or not at all, until the network is mended. */
function connect(random: () => number) {
  let held: string | undefined;
  let isMended = false;
  const underWay: (() => void)[] = [];
  const travel = async () => {
    if (isMended) return;
    await new Promise<void>((arrive) => underWay.push(arrive));
    if (!isMended && random() < 0.12) throw new Error(LOST);
  };
  service.fetch = async () => {
    await travel();
    const text = held;
    await travel();
    return text;
  };
  service.send = async (text) => {
    await travel();
    held = text;
    await travel();
  };
  return {
    held: () => held,
    deliver: () => underWay.splice(Math.floor(random() * underWay.length), 1)[0]?.(),
    mend() {
      isMended = true;
      for (const arrive of underWay) arrive();
    },
  };
}

/** Lets everything go on that waits for nothing but its turn. */
async function settleDown() {
  for (let turn = 0; turn < 40; turn++) await Promise.resolve();
}

beforeEach(() => {
  vi.useFakeTimers();
  service.lastId = 0;
  return () => vi.useRealTimers();
});

const cases = Array.from({ length: 16 }, (_, i) => ({
  seed: i + 1,
  users: 2 + (i % 2),
  isHarmless: i % 4 > 1,
}));

test.each(cases)(
  '$users users end with the same sound model after walk $seed',
  async ({ seed, users, isHarmless }) => {
    const random = randomNumbers(seed * 7919);
    const pick: Pick = (list) => list[Math.floor(random() * list.length)];
    const rows = ENTITIES.map((name) => [name, [`#${name}ID:${name}_ID`, `${name}명`, '비고']]);
    const start = buildModel(Object.fromEntries(rows), [], { mdlrmdlId: 'live', dgrmVerNo: '100' });

    const network = connect(random);
    const pages: Awaited<ReturnType<typeof openPage>>[] = [];
    for (let user = 0; user < users; user++) pages.push(await openPage(start));
    const typed: string[] = [];
    const type: Edit = (model) => {
      const { entityId, items } = pick(model.attrs);
      const text = `글${typed.length}`;
      typed.push(text);
      return changeAttributes(model, entityId, [...items, { ...createEmptyAttr(), text }]);
    };
    const edits = [
      ...EDITS.filter(([name]) => !isHarmless || HARMLESS.includes(name)).map(([, edit]) => edit),
      type,
      type,
    ];
    const change = (model: ModelRecord) => settle(pick(edits)(freeze(structuredClone(model)), pick), pick);

    let version = 100;
    for (let step = 0; step < STEPS; step++) {
      const page = pick(pages);
      const chance = random();
      if (chance < 0.35) page.edit(change);
      else if (chance < 0.38 && !isHarmless) page.undo();
      else if (chance < 0.4) pages[0].saveApart(++version, change);
      else if (chance < 0.42) pages[0].save(++version);
      else if (chance < 0.6) void page.exchange();
      else network.deliver();
      await settleDown();
      expect(faultsOf(page.model()), `step ${step}`).toEqual([]);
    }

    network.mend();
    for (let round = 0; round < 4; round++) for (const page of pages) await page.exchange();
    const last = network.held();
    for (const page of pages) await page.exchange();
    expect(network.held() === last, 'nobody has anything left to say').toBe(true);
    const shared = pages.map((page) => {
      const { nodes, edges, attrs, exclusiveGroups, subtypeGroups } = lightenModel(page.model());
      return JSON.parse(JSON.stringify({ nodes, edges, attrs, exclusiveGroups, subtypeGroups }));
    });
    expect(faultsOf(pages[0].model())).toEqual([]);
    for (const other of shared.slice(1)) expect(other).toEqual(shared[0]);
    const texts = new Set(pages[0].model().attrs.flatMap(({ items }) => items.map(({ text }) => text)));
    if (isHarmless) expect(typed.filter((text) => !texts.has(text))).toEqual([]);
  },
);
