import { isRecord } from '@/core/support/nested';
import { randomId } from '@/model/records/ids';
import type { ModelRecord, SharedState } from '@/model/records/model';
import { mergeModels } from './mergeModels';

/** How many states of each page somebody has taken in: they build on each other. */
type Taken = ReadonlyMap<string, number>;

/** A state that went round: the `count`th of its page. */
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

const MOST_KNOWN = 50;
/** The last ones, and the last ones of which it is certain that they have arrived. */
const MOST_KEPT = 2;
/** Every visit of everybody adds a name, and names are kept from visit to visit. */
const MOST_NAMES = 200;

const holds = (taken: Taken, page: string, count: number): boolean => (taken.get(page) ?? 0) >= count;

/** What the sender of `theirs` had taken in, his own state last. Others who send models may not say. */
const takenBy = ({ liveStates }: Record<string, unknown>): Taken | undefined =>
  Array.isArray(liveStates) ? readNames(liveStates) : undefined;

function readNames(names: unknown[]): Taken {
  const taken = new Map<string, number>();
  for (const name of names) {
    const [page, count = 1] = String(name).split(':');
    const most = Math.max(Number(count), taken.get(page) ?? 0);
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

/** The states of a shared model that are part of it here, and what each of them was made from. */
export class KnownStates {
  readonly #opened: ModelRecord;
  readonly #page = randomId(10);
  /** The last ones, oldest first. */
  #known: Known[] = [];
  #taken: Taken = new Map();
  readonly #takenBefore: Taken;

  /** `opened` may hold states of an earlier visit, and others may have gone on from them since. */
  constructor(opened: ModelRecord) {
    this.#opened = opened;
    const { sharedStates = [] } = opened;
    for (const { names, state } of sharedStates.toReversed()) this.#note(state, readNames(names), true);
    for (const known of this.#known) known.isOld = true;
    this.#takenBefore = this.#taken;
  }

  /** Whether nothing has gone to or fro since the model was opened. */
  get areOld(): boolean {
    return this.#taken === this.#takenBefore;
  }

  get newest(): ModelRecord {
    return this.#known.at(-1)?.model ?? this.#opened;
  }

  /** The last ones, newest first, for the next visit. */
  get kept(): SharedState[] {
    const named = this.#known.filter(({ page }) => page);
    const arrived = named.filter(({ hasArrived }) => hasArrived);
    const last = new Set([named, arrived].flatMap((states) => states.slice(-MOST_KEPT)));
    const kept = named.filter((state) => last.has(state));
    return kept.toReversed().map(({ taken, model }) => ({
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
    // Former versions know a state again only by its own name.
    const known = this.#known.flatMap(({ page, count }) => (page ? [nameOf([page, count])] : []));
    return [...known, ...[...taken].map(nameOf)];
  }

  /** The last state from here has reached the others. */
  noteArrival(): void {
    const own = this.#known.findLast(({ page }) => page === this.#page);
    if (own) own.hasArrived = true;
  }

  /** Remembers what others have sent. */
  note(theirs: ModelRecord): void {
    this.#note(theirs, takenBy(theirs) ?? new Map(), true);
  }

  /** Whether the sender of `theirs` had taken in all that is known here. */
  isAllIn(theirs: ModelRecord): boolean {
    const taken = takenBy(theirs);
    return !taken || [...this.#taken].every(([page, count]) => holds(taken, page, count));
  }

  /** The last state from which both sides went on. */
  commonWith(theirs: ModelRecord): ModelRecord | undefined {
    const taken = takenBy(theirs);
    return taken ? this.#commonTo(this.#taken, taken) : this.#known.at(-1)?.model;
  }

  /** `taken`: the states that `model` holds, its own last. */
  #note(model: ModelRecord, taken: Taken, hasArrived: boolean): void {
    this.#taken = joined(this.#taken, taken);
    const [page, count] = [...taken].at(-1) ?? ['', Number.POSITIVE_INFINITY];
    const others = this.#known.filter((state) => state.page !== page || state.count !== count);
    this.#known = [...others, { page, count, taken, model, hasArrived }].slice(-MOST_KNOWN);
  }

  /**
   * The last state that both have taken in. Where two have sent at once there may be several last ones: what all of
   * these hold is known to everybody, too.
   */
  #commonTo(one: Taken, other: Taken): ModelRecord | undefined {
    const common = this.#known.filter(
      ({ page, count }) => holds(one, page, count) && holds(other, page, count),
    );
    const isLast = (state: Known) =>
      !common.some((later) => later !== state && holds(later.taken, state.page, state.count));
    const [first, ...others] = common.filter(isLast);
    if (!first) return;
    let { model, taken } = first;
    for (const state of others) {
      model = mergeModels(this.#commonTo(taken, state.taken) ?? this.#opened, model, state.model);
      taken = joined(taken, state.taken);
    }
    return model;
  }
}
