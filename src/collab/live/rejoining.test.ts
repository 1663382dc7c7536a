/*
 * Plays out how people leave, save, sleep and come back to a live model, and checks that nothing
 * removed returns and no own work is lost. The people share one page and one store, so taking
 * turns means putting the right model into the store with `show` before acting for somebody. Their
 * only meeting point is the text in `held`, which the mocked client calls read and write. A turn
 * edits the active model and then runs `exchange`, so the order of edits, saves and exchanges is
 * what sets one scenario apart from another.
 */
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
import { randomNumbers } from '../../../test/randomEdits';
import { LiveExchange } from './LiveExchange';

vi.mock('@/account/client/liveAgent');

/** What the service between the users holds. */
let held: string | undefined;
const send = vi.mocked(sendLiveModel);
/**
 * The controller itself is not kept, so this signal is never aborted and no exchange is cut short
 * by it.
 */
const { signal } = new AbortController();

const show = (model: ModelRecord) => void store.dispatch(commonActions.setModelInfo(model));
/** The server counts the saves. */
const save = (version: number) => show({ ...activeModel(), dgrmVerNo: String(version), changed: false });
/**
 * The attribute is addressed by its id, which outlives a rename: after '성명' the same call still
 * finds it and makes it '존함'.
 */
const rename = (name: string) => renameAttribute('고객', '고객.이름', name);
function add(name: string): void {
  const model = activeModel();
  const { nodes, attrs } = buildModel({ [name]: [] });
  show({ ...model, nodes: [...model.nodes, ...nodes], attrs: [...model.attrs, ...attrs] });
}
/**
 * Ids are sorted because merging may order the entities differently. The rows of '고객' keep their
 * order, with '#' before an identifier.
 */
const result = () => [
  activeModel()
    .nodes.map(({ id }) => id)
    .sort(),
  rowsOf(activeModel(), '고객'),
];

const FIRST = await contentText(buildModel({ 고객: ['#고객번호', '이름'], 주문: [] }));
/** Takes part from what the server holds. */
function join(dgrmCn = FIRST, version = 100): LiveExchange {
  // The model must be in the store before the exchange is built, which starts from the active one.
  // Whoever was active before is replaced, so a test that needs that model must have kept it.
  show(readServerModel({ mdlrmdlId: 'live', dgrmVerNo: String(version), dgrmCn }, {}, {}, ''));
  return new LiveExchange(activeModel(), true);
}

/** Somebody else, who takes part all the time. */
function joinAsOther(...from: Parameters<typeof join>) {
  // Joining leaves this person's model in the store, so it is put aside here. Tests that play a
  // second person join him afterwards, and his model then becomes the active one.
  const exchange = join(...from);
  let model = activeModel();
  // The first exchange brings in what the others did before the work starts, the second passes the
  // work on. The caller's model is taken out of the store meanwhile and put back at the end, so he
  // notices nothing until his own next exchange.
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
  // The reset also drops failures that an earlier test has set up, which would otherwise reach
  // into the next one.
  send.mockReset().mockImplementation(async (model) => {
    held = modelText(model);
  });
});

/** How somebody stops taking part, and what the server then gets from him. */
const ENDS: Record<string, (exchange: LiveExchange) => Promise<string>> = {
  'after leaving': async (exchange) => {
    // The states are kept before the rename, so the rename counts as work done alone, after the
    // participation.
    exchange.keepStates();
    rename('존함');
    return contentText(activeModel());
  },
  'though nothing could be sent any more': async (exchange) => {
    for (const name of ['가', '나', '다']) {
      rename(name);
      // Only the next send fails. Three names in a row thus stay on this page, and '존함' must still
      // win over them after the return.
      send.mockRejectedValueOnce(new Error('HTTP 500'));
      await expect(exchange.exchange(signal)).rejects.toThrow();
    }
    exchange.keepStates();
    rename('존함');
    return contentText(activeModel());
  },
  'though his page has died': async () => {
    // Without `keepStates`, the save holds no more of the live work than the model already had
    // after its last exchange.
    rename('존함');
    return contentText(activeModel());
  },
  'by undoing that he opened the model anew, after a restart': async (exchange) => {
    exchange.keepStates();
    rename('존함');
    // The model passes through the stored undo steps and back, so whatever a later merge needs has
    // to survive that way of storing too.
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
    // This exchange fetches '상품', so the save made next contains it. Its deletion by the other one
    // happens after that save and must win over it.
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
  // This is the newcomer's only own work. It has to survive the first exchange, while the '존함' and
  // '상품' of his old save have to give way to '호칭' and the deletion.
  renameAttribute('고객', '고객.고객번호', '고객ID');
  await newcomer.exchange(signal);
  expect(result()).toEqual([
    ['고객', '주문'],
    ['#고객ID', '호칭'],
  ]);
});

test('what was deleted since a save stays so, though somebody joins from it while the service holds nothing', async () => {
  const exchange = join();
  await exchange.exchange(signal);
  add('상품');
  exchange.keepStates();
  const saved = await contentText(activeModel());
  save(101);
  deleteNodes(['상품']);
  await exchange.exchange(signal);
  const [mine, sent] = [activeModel(), held];

  // The newcomer now finds nothing and offers his save, which still has '상품', as the state of the
  // model.
  held = undefined;
  const newcomer = join(saved, 101);
  await newcomer.exchange(signal);
  const joined = held;
  // Both may have sent at once: then each gets what the other one had before.
  held = sent;
  await newcomer.exchange(signal);
  expect(result()[0]).toEqual(['고객', '주문']);
  // The other direction: whoever deleted '상품' meets the newcomer's text that still has it, and
  // must not take it for something new.
  held = joined;
  show(mine);
  await exchange.exchange(signal);
  expect(result()[0]).toEqual(['고객', '주문']);
});

test('what an owner deletes between two saves stays so, though somebody has joined from the first one', async () => {
  const exchange = join();
  await exchange.exchange(signal);
  exchange.keepStates();
  add('상품');
  const first = await contentText(activeModel());
  deleteNodes(['상품']);
  const second = await contentText(activeModel());

  const doAsOther = joinAsOther(first, 101);
  await doAsOther();
  const owner = join(second, 102);
  // In the second round each one also meets what the other sent after merging, where a deleted
  // entity could come back.
  for (let round = 0; round < 2; round++) {
    await owner.exchange(signal);
    await doAsOther();
  }
  expect(result()[0]).toEqual(['고객', '주문']);
  await doAsOther(() => expect(result()[0]).toEqual(['고객', '주문']));
});

test('what somebody deletes from a save is gone for its owner too, who took part while saving', async () => {
  const exchange = join();
  add('상품');
  save(101);
  // '상품' is saved here but was never sent by this person. Its absence from the newcomer's model
  // must therefore count as a deletion, not as something he has yet to hear of.
  const mine = activeModel();
  const newcomer = join(await contentText(mine), 101);
  deleteNodes(['상품']);
  await newcomer.exchange(signal);
  show(mine);
  await exchange.exchange(signal);
  expect(result()[0]).toEqual(['고객', '주문']);
});

test('what an owner deletes between two quick saves stays so for whoever joined from the first one', async () => {
  const exchange = join();
  await exchange.exchange(signal);
  add('상품');
  const first = await contentText(activeModel());
  save(101);
  deleteNodes(['상품']);
  // Both saves fall between two exchanges, so the service never hears of '상품' from this person.
  // The deletion must be told from what is kept here.
  exchange.keepStates();
  save(102);
  const mine = activeModel();
  await join(first, 101).exchange(signal);
  show(mine);
  await exchange.exchange(signal);
  expect(result()[0]).toEqual(['고객', '주문']);
});

/** How the others come to have a model without what was saved here last. */
const WITHOUT_SAVE: Record<string, () => Promise<LiveExchange>> = {
  'somebody sends the model who does not say what he knew': async () => {
    const exchange = join();
    await exchange.exchange(signal);
    const { liveStates, liveSaved, ...model } = JSON.parse(held ?? '');
    // A changed project name gives the text something of its own to merge, though the two fields
    // that tell what its sender knew are gone.
    held = JSON.stringify({ ...model, projectNm: '차세대' });
    add('상품');
    save(101);
    return exchange;
  },
  'somebody else saves over it': async () => {
    const doAsOther = joinAsOther();
    const exchange = join();
    await exchange.exchange(signal);
    add('상품');
    save(101);
    // His exchange before saving finds only the text from before '상품', so version 102 lacks it
    // without anybody having deleted it.
    await doAsOther(() => save(102));
    return exchange;
  },
  'they began with a copy of a model that had been saved more often': async () => {
    const original = join(FIRST, 150);
    await original.exchange(signal);
    original.keepStates();
    held = undefined;
    // Content taken from version 150 goes on as version 100, so what it carries may stem from a
    // higher count than the 101 joined with below.
    await joinAsOther(await contentText(activeModel()), 100)();
    join(FIRST, 100);
    add('상품');
    return join(await contentText(activeModel()), 101);
  },
};

test.each(Object.entries(WITHOUT_SAVE))('what was saved last stays, though %s', async (_how, meet) => {
  const exchange = await meet();
  await exchange.exchange(signal);
  expect(result()[0]).toEqual(['고객', '상품', '주문']);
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
  // The names have to go through an exchange before they are deleted or renamed. Otherwise the
  // save would have nothing old to give away.
  await exchange.exchange(signal);
  exchange.keepStates();
  deleteNodes(['상품', '회원', 'couponNode']);
  rename('존함');
  const saved = await contentText(activeModel());
  // Finding the current name shows that the save is readable text, without which the check for the
  // old names would prove nothing.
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
/**
 * Two ways to spend the time, each with 0 and 60 edits, make four cases.
 */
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
    // This rename has not been sent when the service forgets the model, so it exists on this page
    // alone.
    renameAttribute('고객', '고객.고객번호', '고객코드');
    // The service has forgotten the model.
    held = undefined;
    // His first exchange, before this work, still succeeds and puts the old copy with '성명' and
    // '임시상품' into the empty service. The failures begin only after that.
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
    // Three exchanges are needed: the first merges the old copy here, the second takes the result
    // to the other one, and the third brings back what he made of it.
    await exchange.exchange(signal);
    await doAsOther();
    await exchange.exchange(signal);
    const own = Array.from({ length: editsAlone }, (_, count) => `상품${count}`);
    const expected = [['고객', '주문', ...own].sort(), ['#고객코드', '존함']];
    expect(result()).toEqual(expected);
    await doAsOther(() => expect(result()).toEqual(expected));
  },
);

/** One of several people, who take turns on this page. */
function takePart() {
  let exchange = join();
  let model = activeModel();
  // Each person's model is kept between his turns. Turns must be awaited one by one, since a
  // second one would replace the active model in the middle of the first.
  const does = async (work: () => unknown) => {
    show(model);
    await work();
    model = activeModel();
  };
  return {
    does,
    asks: () => does(() => exchange.exchange(signal)),
    savesAndJoins: (version: number) =>
      does(async () => {
        // The states go into the model before its text is taken. The new exchange then replaces
        // the old one, and later calls of `asks` use it.
        exchange.keepStates();
        exchange = join(await contentText(activeModel()), version);
      }),
  };
}

test.each(Array.from({ length: 12 }, (_, i) => i + 1))(
  'three people who sleep in turn end with the same model, and nothing old is in it, after walk %i',
  async (seed) => {
    // The seed is fixed for each walk, so a failing walk can be repeated exactly.
    const random = randomNumbers(seed * 7919);
    const pick = <Item>(list: Item[]): Item => list[Math.floor(random() * list.length)];
    const people = [takePart(), takePart(), takePart()];
    const old = new Set<string>();
    const added: string[] = [];
    let count = 0;
    const edit = () => {
      const products = activeModel().nodes.filter(({ id }) => id.startsWith('상품'));
      // With no product left there is nothing to delete, and 'add' takes that place: it then has
      // two chances in three.
      const kind = pick(['rename', 'add', products.length > 0 ? 'delete' : 'add']);
      if (kind === 'add') {
        // Renames and additions share one counter, so no name is used twice and an old name that
        // turns up can only be a leftover.
        added.push(`상품${++count}`);
        return add(`상품${count}`);
      }
      const id = kind === 'rename' ? rowsOf(activeModel(), '고객')[1] : pick(products).id;
      // The current name or the chosen product is noted before the edit removes it. The last
      // checks rest on this set.
      old.add(id);
      return kind === 'rename' ? rename(`이름${++count}`) : deleteNodes([id]);
    };
    const work = async (person: (typeof people)[0], edits: number) => {
      for (let done = 0; done < edits; done++) {
        await person.does(edit);
        await person.asks();
      }
    };
    const allAsk = async (all: typeof people) => {
      // Somebody early in the row hears of what a later one sends only in the next round, hence
      // several rounds.
      for (let round = 0; round < 4; round++) for (const person of all) await person.asks();
    };

    for (let night = 0; night < 4; night++) {
      await allAsk(people);
      // Over four nights the first, second, third and again the first person sleeps.
      const sleeper = people[night % 3];
      const awake = people.filter((person) => person !== sleeper);
      for (const person of awake) await work(person, pick([0, 1, 3, 60]));
      await allAsk(awake);
      await awake[0].savesAndJoins(101 + night);
      held = undefined;
      // The sleeper asks first after the service has lost the model, so his old copy is what the
      // others meet there.
      await sleeper.asks();
      await work(sleeper, pick([0, 1, 60]));
    }
    await allAsk(people);
    const results: string[][][] = [];
    for (const person of people) await person.does(() => results.push(result()));
    const [[boxes, rows]] = results;
    expect(results).toEqual([
      [boxes, rows],
      [boxes, rows],
      [boxes, rows],
    ]);
    // Whatever was added and never deleted must be there, and nothing else beside the two first
    // entities, so both losses and returns are caught.
    expect(boxes).toEqual(['고객', '주문', ...added.filter((id) => !old.has(id))].sort());
    expect(old).not.toContain(rows[1]);
  },
);
