/*
 * Lets two or three simulated browser pages edit one model at random and checks that they end up
 * with the same sound one. The pages live in separate module registries and meet in a mocked
 * service, whose requests the walk holds back, shuffles and loses. One seeded generator drives
 * edits, choices and network alike. On the way the ids of what is typed, removed and worked on are
 * noted down. Once the network is mended and the pages have exchanged a few rounds, these notes
 * tell what has to be left and what has to be gone.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { lightenModel } from '@/core/storage/lightenModel';
import { contentText } from '@/core/storage/serverContent';
import { type AttrItem, createEmptyAttr, toEdgeIdList } from '@/model/records/attributes';
import { moveNode } from '@/model/records/editNodes';
import type { ModelRecord } from '@/model/records/model';
import { adjustEdgeHandles } from '@/model/relationships/assignEdgeHandles';
import { isCarried } from '@/model/relationships/carriedKeys';
import { changeAttributes } from '@/model/relationships/changeAttributes';
import { changedTo } from '@/model/relationships/keyChange';
import { readServerModel } from '@/workspace/cloud/readServerModel';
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
  // `service.fetch` is looked up at the time of the call, so `connect` can give every test a
  // network of its own.
  fetchLiveModel: () => service.fetch(),
  // The model becomes text at the moment of sending: what the page edits while the request is
  // under way isn't in it.
  sendLiveModel: (model: ModelRecord) => service.send(JSON.stringify(lightenModel(model))),
}));
// One counter serves all pages, so two of them can't make the same id.
vi.mock('@/model/records/ids', () => ({ randomId: () => `r${++service.lastId}` }));
vi.mock('@/core/history/historyStorage', () => ({
  restoreHistory: async () => undefined,
  scheduleHistorySave: () => undefined,
}));

const STEPS = 120;
const ENTITIES = ['가', '나', '다', '라', '마'];
/** What the users do beside typing: all there is, only what takes nothing away, or removing and moving. */
const KINDS = {
  everything: EDITS.map(([name]) => name),
  additions: [
    ...['draw', 'confirm', 'make identifying', 'make non-identifying', 'allow null', 'name the column'],
  ],
  removals: [
    ...['draw', 'draw', 'remove', 'remove', 'remove, keep keys', 'delete attribute', 'replace an entity'],
  ],
};

/** Lines follow to the sides that now face each other. */
const move: Edit = (model, pick) => {
  // Three values each way make nine spots, few enough for boxes to change sides and to land on one
  // another.
  const { id } = pick(model.nodes);
  const nodes = moveNode(model.nodes, id, { x: pick([0, 500, 1000]), y: pick([0, 500, 1000]) });
  return changedTo({ ...model, nodes, edges: adjustEdgeHandles({ ...model, nodes }, new Set([id])) });
};

/** The ids of everything in a model, with the entity that each attribute or line belongs to. */
const partsOf = ({ nodes, edges, attrs }: ModelRecord) =>
  new Map<string, string[]>([
    ...nodes.map(({ id }) => [id, [id]] as [string, string[]]),
    ...edges.map(({ id, source, target }) => [id, [source, target]] as [string, string[]]),
    ...attrs.flatMap(({ entityId, items }) => items.map(({ id }) => [id, [entityId]] as [string, string[]])),
  ]);
const linesIn = ({ edgeId }: AttrItem) => toEdgeIdList(edgeId).filter(Boolean).length;
const LOST = 'lost on the way';

/** A browser page with the model of `start`, which takes part. */
async function openPage(start: ModelRecord) {
  // Has to come before the imports below: they then load fresh modules, and the page gets a store
  // and a history of its own. Pages must be opened one after another, as a reset amid another
  // page's imports would spread them over two registries.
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
        // A lost message is part of the walk, and after `leave` a request may fail in any way.
        // Other errors are thrown on.
        const isLost = error instanceof Error && error.message === LOST;
        if (!isLost && !life.signal.aborted) throw error;
      }
      // Also reached after a swallowed error, so the next call asks anew. It runs after the
      // assignment in `exchange`, because `ask` has waited at least once by then.
      asking = undefined;
    };
    return {
      leave() {
        exchange.keepStates();
        life.abort();
      },
      /** One request at a time. */
      exchange: () => {
        asking ??= ask();
        return asking;
      },
    };
  };
  let stay: ReturnType<typeof join> | undefined = join();
  return {
    model: activeModel,
    exchange: () => stay?.exchange(),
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
    isApart: () => !stay,
    /** From now on he works alone. */
    leave() {
      stay?.leave();
      stay = undefined;
    },
    /** Saves, and joins the others with what the server has. */
    async comeBack(version: number) {
      const { key, modelName: modelNm } = activeModel();
      const reply = {
        mdlrmdlId: 'live',
        dgrmVerNo: String(version),
        modelNm,
        dgrmCn: await contentText(activeModel()),
      };
      // The model goes through the saved text and back. The reply has no `key`, so the page's own
      // is put in again. `show` has to come before `join`, which starts its exchange from the
      // active model.
      show({ ...readServerModel(reply, {}, {}, ''), key });
      stay = join();
    },
  };
}

/** Everything on its way arrives late, in any order, or not at all, until the network is mended. */
function connect(random: () => number) {
  let held: string | undefined;
  let isMended = false;
  const underWay: (() => void)[] = [];
  // A trip waits until `deliver` or `mend` lets it arrive; about one in eight is then lost. After
  // `mend` nothing waits or gets lost, not even what set out before.
  const travel = async () => {
    if (isMended) return;
    await new Promise<void>((arrive) => underWay.push(arrive));
    if (!isMended && random() < 0.12) throw new Error(LOST);
  };
  service.fetch = async () => {
    await travel();
    // Read between the two trips: when the answer arrives, the service may already hold something
    // newer, or nothing.
    const text = held;
    await travel();
    return text;
  };
  service.send = async (text) => {
    await travel();
    // From here on others can get the text, even if the answer is lost and the sender sees a
    // failure.
    held = text;
    await travel();
  };
  return {
    held: () => held,
    /** Forgets the model, as the service does while everybody sleeps. */
    forget() {
      held = undefined;
    },
    // With nothing under way `splice` gives an empty list, and nothing is called.
    deliver: () => underWay.splice(Math.floor(random() * underWay.length), 1)[0]?.(),
    mend() {
      // Set before the loop, so that those released by it aren't lost.
      isMended = true;
      for (const arrive of underWay) arrive();
    },
  };
}

/** Lets everything go on that waits for nothing but its turn. */
async function settleDown() {
  // Lets chains of awaits run up to their next `travel`. No timer is advanced.
  for (let turn = 0; turn < 40; turn++) await Promise.resolve();
}

beforeEach(() => {
  vi.useFakeTimers();
  service.lastId = 0;
  return () => vi.useRealTimers();
});

const kinds = Object.keys(KINDS) as (keyof typeof KINDS)[];
/**
 * Six cases in a row cover each number of users with each kind once, so 24 make four rounds. Seed
 * 4, for example, has i = 3: three users and `everything`.
 */
const cases = Array.from({ length: 24 }, (_, i) => ({
  seed: i + 1,
  users: 2 + (i % 2),
  kind: kinds[i % 3],
}));

test.each(cases)(
  '$users users end with the same sound model after walk $seed of $kind',
  async ({ seed, users, kind }) => {
    // Network, edits and choice of steps share this generator, so one more draw anywhere changes
    // the rest of the walk.
    const random = randomNumbers(seed * 7919);
    const pick: Pick = (list) => list[Math.floor(random() * list.length)];
    const rows = ENTITIES.map((name) => [name, [`#${name}ID:${name}_ID`, `${name}명`, '비고']]);
    const start = buildModel(Object.fromEntries(rows), [], { mdlrmdlId: 'live', dgrmVerNo: '100' });

    const network = connect(random);
    const pages: Awaited<ReturnType<typeof openPage>>[] = [];
    for (let user = 0; user < users; user++) pages.push(await openPage(start));
    const typed = new Set<string>();
    const removed = new Set<string>();
    const workedOn = new Set<string>();
    const type: Edit = (model) => {
      const { entityId, items } = pick(model.attrs);
      // `typed` is shared by the pages and only grows, so its size gives a new name each time: 글0,
      // 글1 and so on. The text is also the id by which the attribute is looked for at the end.
      const text = `글${typed.size}`;
      typed.add(text);
      workedOn.add(entityId);
      return changeAttributes(model, entityId, [...items, { ...createEmptyAttr(text), text }]);
    };
    const renameIdentifier: Edit = (model) => {
      const { entityId, items } = pick(model.attrs);
      const own = items.filter((item) => item.isIdentifier && !isCarried(item));
      if (own.length === 0) return changedTo(model);
      const { id } = pick(own);
      workedOn.add(entityId).add(id);
      const next = items.map((item) => (item.id === id ? { ...item, text: `${item.text}'` } : item));
      return changeAttributes(model, entityId, next);
    };
    // `type` is in the list twice, which makes it twice as likely as an edit that is there once.
    const edits = [
      ...EDITS.filter(([name]) => KINDS[kind].includes(name)).map(([, edit]) => edit),
      ...[type, type],
      ...(kind === 'removals' ? [move, move, renameIdentifier] : []),
    ];
    const change = (model: ModelRecord) => {
      const next = settle(pick(edits)(freeze(structuredClone(model)), pick), pick);
      const [before, after] = [partsOf(model), partsOf(next)];
      // An id stays in `removed` even if its owner comes back later; `isBack` decides whether that
      // was allowed.
      for (const id of before.keys()) if (!after.has(id)) removed.add(id);
      // Whoever draws a line wants its entities, and the keys that it shares.
      for (const [id, owners] of after) if (!before.has(id)) for (const owner of owners) workedOn.add(owner);
      for (const { id, edgeId } of next.attrs.flatMap(({ items }) => items))
        if (toEdgeIdList(edgeId).some((line) => after.has(line) && !before.has(line))) workedOn.add(id);
      // Whoever removes a line and keeps its keys wants them.
      const linesOf = new Map(
        model.attrs.flatMap(({ items }) => items.map((item) => [item.id, linesIn(item)])),
      );
      // A new attribute has no count in `linesOf` and falls back to 0, so it can't seem to have
      // lost a line.
      for (const item of next.attrs.flatMap(({ items }) => items))
        if (linesIn(item) < (linesOf.get(item.id) ?? 0)) workedOn.add(item.id);
      return next;
    };

    let version = 100;
    for (let step = 0; step < STEPS; step++) {
      const page = pick(pages);
      // One number decides the step, and a branch whose condition fails leaves its range to the
      // next. At 0.37, `everything` undoes; with another kind `pages[0]` comes back if it is apart
      // and leaves otherwise. Coming back is tested first, so leaving and saving happen only while
      // it takes part.
      const chance = random();
      if (chance < 0.35) page.edit(change);
      else if (chance < 0.38 && kind === 'everything') page.undo();
      else if (chance < 0.42 && pages[0].isApart()) await pages[0].comeBack(++version);
      else if (chance < 0.4) pages[0].leave();
      else if (chance < 0.42) pages[0].save(++version);
      else if (chance < 0.6) void page.exchange();
      else if (chance < 0.62) network.forget();
      else network.deliver();
      await settleDown();
      expect(faultsOf(page.model()), `step ${step}`).toEqual([]);
    }

    if (pages[0].isApart()) await pages[0].comeBack(++version);
    network.mend();
    // The requests that `mend` released go on only after this line, so a send that was still on
    // its way can fill the service again. Otherwise the model has to come from the pages.
    network.forget();
    for (let round = 0; round < 4; round++) for (const page of pages) await page.exchange();
    // After four rounds another exchange by every page must leave this very text in place.
    const last = network.held();
    for (const page of pages) await page.exchange();
    expect(network.held() === last, 'nobody has anything left to say').toBe(true);
    const shared = pages.map((page) => {
      const { nodes, edges, attrs, exclusiveGroups, subtypeGroups } = lightenModel(page.model());
      return JSON.parse(JSON.stringify({ nodes, edges, attrs, exclusiveGroups, subtypeGroups }));
    });
    // One page is enough here, as the others are compared with it next, including the order of
    // their lists.
    expect(faultsOf(pages[0].model())).toEqual([]);
    for (const other of shared.slice(1)) expect(other).toEqual(shared[0]);
    // An undo doesn't pass through `change`, so the notes would be incomplete for this kind.
    if (kind === 'everything') return;
    const left = partsOf(pages[0].model());
    // What comes back with its entity doesn't count: an entity comes back as a whole.
    const isBack = (id: string) =>
      left.has(id) && !workedOn.has(id) && !left.get(id)?.some((owner) => owner !== id && removed.has(owner));
    expect([...typed].filter((id) => !left.has(id) && !removed.has(id))).toEqual([]);
    if (kind === 'removals') expect([...removed].filter(isBack)).toEqual([]);
  },
);
