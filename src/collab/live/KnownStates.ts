import { unpackModel } from '@/core/storage/packedModels';
import { isRecord } from '@/core/support/nested';
import { randomId } from '@/model/records/ids';
import type { ModelRecord, SharedState } from '@/model/records/model';
import { mergeModels } from './mergeModels';

/** How many states of each page somebody has taken in: they build on each other. */
type Taken = ReadonlyMap<string, number>;

/** A state of the model that went round: the `count`th that its page has sent. */
interface Known {
  page: string;
  count: number;
  taken: Taken;
  model: ModelRecord;
  /** Others have it for certain. */
  hasArrived: boolean;
  /** It comes from an earlier visit: only good to compare with, since texts in it may be fingerprints. */
  isOld?: boolean;
}

/** How many states are known to a page, and how many it keeps for the next visit. */
const KNOWN = { newest: 50, pages: 20 };
const KEPT = { newest: 2, pages: 3 };
/** Every visit of everybody adds a name, and names are kept from visit to visit. */
const MOST_NAMES = 200;

/** The server counts the saves of a model. Not a number where nobody has told. */
export const versionOf = (saved: unknown): number => Number(isRecord(saved) ? saved.dgrmVerNo : undefined);

/** The saves count as states of one page, each made from the one before it. */
const SAVES = 'save';

const holds = (taken: Taken, page: string, count: number): boolean => (taken.get(page) ?? 0) >= count;

/** What the sender of `theirs` had taken in, his own state last. Others who send models may not say. */
const takenBy = ({ liveStates }: Record<string, unknown>): Taken | undefined =>
  Array.isArray(liveStates) ? readNames(liveStates) : undefined;

function readName(name: unknown): [page: string, count: number] {
  const [page, count = 1] = (typeof name === 'string' ? name : '').split(':');
  return [page, Number(count)];
}

function readNames(names: unknown[]): Map<string, number> {
  const taken = new Map<string, number>();
  for (const [page, count] of names.map(readName)) {
    const most = Math.max(count, taken.get(page) ?? 0);
    taken.delete(page);
    taken.set(page, most);
  }
  return taken;
}

/** Former versions of this program count nothing: each of their states is a page of its own. */
const nameOf = ([page, count]: [page: string, count: number]): string =>
  count > 1 ? `${page}:${count}` : page;

const joined = (one: Taken, other: Taken): Taken =>
  new Map([
    ...one,
    ...[...other].map(([page, count]) => [page, Math.max(count, one.get(page) ?? 0)] as const),
  ]);

/** The page that has sent a state, which is named last. */
const senderOf = (taken: Taken): string | undefined => [...taken.keys()].at(-1);

/**
 * The newest states, and beside them the last one of each page that has arrived: after long work alone, or a new visit,
 * it may be all that somebody has in common with others.
 */
function selectStates(states: Known[], most: typeof KNOWN): Known[] {
  const last = new Map(states.filter(({ hasArrived }) => hasArrived).map((state) => [state.page, state]));
  const lastOfPages = states.filter((state) => last.get(state.page) === state);
  const selected = new Set([...states.slice(-most.newest), ...lastOfPages.slice(-most.pages)]);
  return states.filter((state) => selected.has(state));
}

/** The states of a shared model that are part of it here, and what each of them was made from. */
export class KnownStates {
  readonly #opened: ModelRecord;
  readonly #page = randomId(10);
  /** The last known states, oldest first. */
  #known: Known[] = [];
  #taken: Taken = new Map();
  /** Whether nothing has come from others since the model was opened. */
  isAlone = true;
  /** The pages that were to merge what they had sent, and haven't yet. */
  readonly #leftTo = new Set<string | undefined>();

  /** `opened` may hold states of an earlier visit, and others may have gone on from them since. */
  constructor(opened: ModelRecord) {
    this.#opened = opened;
    const { sharedStates = [] } = opened;
    for (const { names, state } of sharedStates.toReversed()) {
      const taken = readNames(names);
      // A copy that the server has made counts its saves anew: it doesn't hold those of the original.
      if ((taken.get(SAVES) ?? 0) > versionOf(opened)) taken.delete(SAVES);
      this.#note(state, taken, true);
    }
    for (const known of this.#known) known.isOld = true;
  }

  /** The model here goes on from a save, which is `saved` where that is known. Answers with the names of the save. */
  noteSave(version: number, saved?: ModelRecord): string[] {
    if (!(version > 0)) return [];
    this.#taken = joined(this.#taken, new Map([[SAVES, version]]));
    const taken = this.#taken;
    if (saved) this.#keep({ page: SAVES, count: version, taken, model: saved, hasArrived: true });
    return [...taken].map(nameOf);
  }

  /** Remembers the save that `theirs` goes on from: whoever has a later one shares it with the sender. */
  learnSave(theirs: ModelRecord): void {
    const { liveSaved } = theirs;
    if (!isRecord(liveSaved) || !Array.isArray(liveSaved.names)) return;
    const taken = readNames(liveSaved.names);
    const count = taken.get(SAVES);
    if (!count || this.#known.some((state) => state.page === SAVES && state.count === count)) return;
    const model = unpackModel(liveSaved, theirs);
    if (model) this.#keep({ page: SAVES, count, taken, model, hasArrived: true });
  }

  /** Whether neither side has taken in anything of the other since the model was opened here. */
  isNewTo(theirs: ModelRecord): boolean {
    return this.isAlone && !takenBy(theirs)?.has(this.#page);
  }

  get newest(): ModelRecord {
    return this.#known.at(-1)?.model ?? this.#opened;
  }

  /** The last known states, newest first, for the next visit. */
  get kept(): SharedState[] {
    const named = this.#known.filter(({ page }) => page && page !== SAVES);
    return selectStates(named, KEPT)
      .toReversed()
      .map(({ taken, model }) => ({
        names: [...taken].slice(-MOST_NAMES).map(nameOf),
        state: { ...model, sharedStates: undefined },
      }));
  }

  /** A state that was taken in before, or sent from here, needn't be read again. */
  find(content: unknown): ModelRecord | undefined {
    if (!isRecord(content)) return;
    const { liveStates, liveSaved } = content;
    const [page, count] = [...(takenBy({ liveStates }) ?? [])].at(-1) ?? [];
    const known = this.#known.find((state) => state.page === page && state.count === count && !state.isOld);
    return known && { ...known.model, liveStates, liveSaved };
  }

  /** Remembers what is about to be sent, and answers with the names that go along. */
  noteOwn(model: ModelRecord): string[] {
    const taken = new Map(this.#taken);
    taken.delete(this.#page);
    taken.set(this.#page, (this.#taken.get(this.#page) ?? 0) + 1);
    this.#note(model, taken, false);
    // Former versions know a state again only by its own name. A save that was only heard of isn't part of the model.
    const known = this.#common(taken, taken).filter(({ page }) => page);
    return [...known.map(({ page, count }) => nameOf([page, count])), ...[...taken].map(nameOf)];
  }

  /** The last state from here has reached the others. */
  noteArrival(): void {
    const own = this.#known.findLast(({ page }) => page === this.#page);
    if (own) own.hasArrived = true;
  }

  /** Remembers what others have sent. */
  note(theirs: ModelRecord): void {
    const taken = takenBy(theirs) ?? new Map();
    this.#leftTo.delete(senderOf(taken));
    if (senderOf(taken) !== this.#page) this.isAlone = false;
    this.#note(theirs, taken, true);
  }

  /**
   * Whether the sender of `theirs` is the one to merge: he still has a state from which both sides went on, and those
   * known here don't hold all that both have taken in. What is old in `theirs` would look like new work.
   */
  isLeftToSender(theirs: ModelRecord): boolean {
    const taken = takenBy(theirs);
    if (!taken || this.#leftTo.has(senderOf(taken))) return false;
    const common = this.#common(this.#taken, taken);
    const isWhole = [...taken].every(([page, count]) => {
      const shared = Math.min(count, this.#taken.get(page) ?? 0);
      return shared === 0 || common.some((state) => holds(state.taken, page, shared));
    });
    if (isWhole) return false;
    // The states that he still has are named first, before those that he has taken in.
    const his = [theirs.liveStates].flat().slice(0, -taken.size).map(readName);
    return his.some(
      ([page, count]) =>
        holds(this.#taken, page, count) &&
        !common.some((state) => state.page === page && state.count === count),
    );
  }

  /** The sender of `theirs` has got the model from here instead. If he comes without it, it's merged here after all. */
  noteLeft(theirs: ModelRecord): void {
    this.#leftTo.add(senderOf(takenBy(theirs) ?? new Map()));
  }

  /** Whether `theirs` is to be compared with states of an earlier visit. */
  areCommonOnesOld(theirs: ModelRecord): boolean {
    return this.#lastCommon(this.#taken, takenBy(theirs) ?? new Map()).some(({ isOld }) => isOld);
  }

  /** Takes the states of an earlier visit anew, with texts in the place of fingerprints. */
  replaceOld(states: SharedState[]): void {
    for (const { names, state } of states) {
      const [page, count] = readName(names.at(-1));
      const old = this.#known.find((known) => known.isOld && known.page === page && known.count === count);
      if (old) old.model = state;
    }
  }

  /** Whether the sender of `theirs` had taken in all that is known here. */
  isAllIn(theirs: ModelRecord): boolean {
    const taken = takenBy(theirs);
    return !taken || [...this.#taken].every(([page, count]) => holds(taken, page, count));
  }

  /** The last state from which both sides went on. */
  commonWith(theirs: ModelRecord): ModelRecord | undefined {
    const taken = takenBy(theirs);
    return taken
      ? this.#commonTo(this.#taken, taken)
      : this.#known.findLast(({ page }) => page !== SAVES)?.model;
  }

  /** `taken`: the states that `model` holds, its own last. */
  #note(model: ModelRecord, taken: Taken, hasArrived: boolean): void {
    this.#taken = joined(this.#taken, taken);
    const [page, count] = [...taken].at(-1) ?? ['', Number.POSITIVE_INFINITY];
    this.#keep({ page, count, taken, model, hasArrived });
  }

  #keep(next: Known): void {
    const others = this.#known.filter(({ page, count }) => page !== next.page || count !== next.count);
    this.#known = selectStates([...others, next], KNOWN);
  }

  /** The known states that both have taken in. */
  #common(one: Taken, other: Taken): Known[] {
    return this.#known.filter(({ page, count }) => holds(one, page, count) && holds(other, page, count));
  }

  #lastCommon(one: Taken, other: Taken): Known[] {
    const common = this.#common(one, other);
    return common.filter(
      (state) => !common.some((later) => later !== state && holds(later.taken, state.page, state.count)),
    );
  }

  /**
   * The last state that both have taken in. Where two have sent at once there may be several last ones: what all of
   * these hold is known to everybody, too.
   */
  #commonTo(one: Taken, other: Taken): ModelRecord | undefined {
    const [first, ...others] = this.#lastCommon(one, other);
    if (!first) return;
    let { model, taken } = first;
    for (const state of others) {
      model = mergeModels(this.#commonTo(taken, state.taken) ?? this.#opened, model, state.model);
      taken = joined(taken, state.taken);
    }
    return model;
  }
}
