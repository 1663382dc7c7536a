import { fetchLiveModel, sendLiveModel } from '@/account/client/liveAgent';
import { restoreHistory } from '@/core/history/historyStorage';
import { isEqual, isSameWork } from '@/core/history/isSameWork';
import { forgetSteps } from '@/core/history/recording';
import { shareRecords } from '@/core/history/shareRecords';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, findModel, listModels, modelAutosave, store } from '@/core/state/store';
import { packModel, unpackModel } from '@/core/storage/packedModels';
import { withClearStates } from '@/core/storage/serverContent';
import { breathe } from '@/core/support/breathe';
import { isRecord } from '@/core/support/nested';
import { canvasState } from '@/diagram/view/canvasState';
import { openQuestion } from '@/editing/questions';
import type { AttrGroup } from '@/model/records/attributes';
import { findAttrGroup } from '@/model/records/lookups';
import { identityOf, type ModelRecord } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';
import { KnownStates, versionOf } from './KnownStates';
import { mergeModels, takeOver } from './mergeModels';
import { participation } from './participation';

/** Whether two records hold the same of what people share: how each of them looks at it doesn't count. */
const isSameForAll = (a: ModelRecord, b: ModelRecord): boolean =>
  isSameWork(a, { ...b, modelConfig: a.modelConfig });

/** Half a movement, or half an answer, is nobody else's business yet. */
function isInHand(model: ModelRecord): boolean {
  const { isNodeDragging, drafts } = canvasState.get();
  const isMoving = model.key === activeModel().key && (isNodeDragging || drafts.size > 0);
  return isMoving || !!openQuestion(model.key);
}

/** Whether there is no longer a place in `merged` for what stands in an open field of `own`. */
const isTypedInVain = (own: ModelRecord, merged: ModelRecord): boolean =>
  !isSameForAll(own, modelAutosave.withDraft(own)) && isSameForAll(merged, modelAutosave.withDraft(merged));

const GROUPS_AT_ONCE = 200;
const MOST_PAUSE = 15;

/**
 * Passes on what is done here to a model that several people work on, and takes in what the others do. The service
 * between them keeps only the last state that it was sent: when two send at once, one of them doesn't hold what the
 * other did. So each state names those that it was made from, and is compared with the last one that both knew. It
 * also tells what the server held: whoever joins with a newer save knows by that what was saved beside the others.
 */
export class LiveExchange {
  /** The model as the server keeps it: whoever joins begins with this. */
  readonly #opened: ModelRecord;
  /** The last save that is known here, by whomever. */
  #saved: ModelRecord;
  /** The model as it was after the last exchange. */
  #settled: ModelRecord;
  readonly #states: KnownStates;
  #lastText: string | undefined;
  /** The others may not have the model as it is here: it has just been opened, or what was sent last is lost. */
  #isUnsent: boolean;
  /** What came last, also while it can't be taken in yet. */
  #read: { text?: string; theirs?: ModelRecord } | undefined;
  #theirs: ModelRecord | undefined;
  /** How many questions go by before a model that is forgotten again and again is sent anew. */
  #pause = { length: 0, left: 0 };

  constructor(
    opened: ModelRecord,
    readonly canWrite: boolean,
  ) {
    this.#opened = opened;
    this.#settled = opened;
    this.#states = new KnownStates(opened);
    this.#saved = { ...opened, names: this.#states.noteSave(versionOf(opened), opened) };
    this.#isUnsent = canWrite;
  }

  find(): ModelRecord | undefined {
    return listModels().find(({ mdlrmdlId }) => mdlrmdlId === this.#opened.mdlrmdlId);
  }

  /** Whether the model is still open, though perhaps saved as another one. */
  isOpen(): boolean {
    return !!findModel(this.#opened.key);
  }

  /** Writes into the model what it shares with the others' by now, for whoever works on it when this has ended. */
  keepStates(): void {
    const model = this.find();
    // The next save may follow before anything is exchanged.
    if (model) this.#noteSave(model);
    const sharedStates = this.#states.kept;
    if (!model || sharedStates[0]?.names.at(-1) === model.sharedStates?.[0]?.names.at(-1)) return;
    store.dispatch(commonActions.noteOnServer({ modelKey: model.key, sharedStates }));
  }

  /** Whether there is something to tell the others. */
  hasNews(): boolean {
    const model = this.find();
    return this.canWrite && !!model && model !== this.#settled && !isInHand(model);
  }

  /** Answers "edited" when a reader has changes of his own, which the others' would replace. */
  async exchange(signal: AbortSignal): Promise<'done' | 'edited'> {
    const { mdlrmdlId } = this.#opened;
    const begun = participation();
    const open = this.find();
    if (open) await restoreHistory(identityOf(open), open);
    const text = await fetchLiveModel(mdlrmdlId, signal);
    if (text !== this.#lastText && text !== this.#read?.text) {
      this.#read = { text, theirs: text ? await this.#readTheirs(text, signal) : undefined };
    }
    // Whatever happened while the answer was on its way is part of the model by now.
    const own = this.find();
    const isOver = signal.aborted || participation() !== begun;
    if (isOver || !own || isInHand(own)) return 'done';
    if (!this.canWrite && !isSameForAll(own, this.#settled)) return 'edited';
    // What was sent last may be forgotten before anybody has asked for it.
    const isForgotten = !text && !!this.#theirs;
    const isNew = text !== this.#lastText || isForgotten;
    if (text) this.#pause = { length: 0, left: 0 };
    const isQuiet = own === this.#settled && !this.#isUnsent;
    if (isQuiet && (!isNew || (isForgotten && this.#isPausing()))) return 'done';
    this.#noteSave(own);

    const theirs = isNew && text ? this.#read?.theirs : undefined;
    if (theirs) this.#states.learnSave(theirs);
    const isLeft = !!theirs && this.#isLeftToSender(own, theirs);
    if (isNew && !isLeft) {
      if (theirs && !this.#takeIn(own, theirs)) return 'done';
      this.#theirs = theirs;
      this.#lastText = text;
    }
    const model = this.find() ?? own;
    // When the service has forgotten the model, others may still have an older one: then it is sent again. So it is when
    // the sender knew less: what was deleted here may be missing there because it never came.
    const isKnown = !!this.#theirs && isSameForAll(model, this.#theirs) && this.#states.isAllIn(this.#theirs);
    if (this.canWrite && (isLeft || !isKnown)) await this.#send(model, signal);
    this.#isUnsent = false;
    if (isLeft) this.#states.noteLeft(theirs);
    this.#settled = model;
    return 'done';
  }

  /**
   * A page in the background may ask so seldom that the service forgets the model each time. While nobody else
   * asks either, the whole model needn't go there every time: the pauses double.
   */
  #isPausing(): boolean {
    const { length, left } = this.#pause;
    const next = Math.min(length * 2 + 1, MOST_PAUSE);
    this.#pause = left > 0 ? { length, left: left - 1 } : { length: next, left: next };
    return left > 0;
  }

  /** Big models take a while to read. Records that were known before stay the same, which makes the rest quick. */
  async #readTheirs(text: string, signal: AbortSignal): Promise<ModelRecord | undefined> {
    const content = JSON.parse(text);
    await breathe(signal);
    const known = this.#states.find(content);
    if (known) return known;
    const reference = this.#states.newest;
    // Most attributes are those that were known before, and need no reading.
    const groups: unknown[] = Array.isArray(content?.attrs) ? content.attrs : [];
    const same = new Map<string, AttrGroup>();
    for (const [i, group] of groups.entries()) {
      if (i % GROUPS_AT_ONCE === 0) await breathe(signal);
      const twin = isRecord(group) && findAttrGroup(reference.attrs, String(group.entityId));
      if (twin && isEqual(group, twin)) same.set(twin.entityId, twin);
    }
    const others = groups.filter((group) => !isRecord(group) || !same.has(String(group.entityId)));
    const theirs = readModel({ ...content, attrs: others });
    await breathe(signal);
    if (theirs?.mdlrmdlId !== this.#opened.mdlrmdlId) return;
    const places = new Map(groups.map((group, i) => [isRecord(group) && group.entityId, i]));
    const placeOf = ({ entityId }: AttrGroup) => places.get(entityId) ?? groups.length;
    const attrs = theirs.attrs
      .map((group) => same.get(group.entityId) ?? group)
      .sort((a, b) => placeOf(a) - placeOf(b));
    const shared = shareRecords(reference)({ ...theirs, attrs });
    await breathe(signal);
    if (!this.#isOpenedIn(shared) && this.#states.areCommonOnesOld(shared)) {
      const { sharedStates = [] } = await withClearStates(this.#opened, shared, signal);
      this.#states.replaceOld(sharedStates);
    }
    return shared;
  }

  async #send(model: ModelRecord, signal: AbortSignal): Promise<void> {
    await breathe(signal);
    const liveSaved = { ...packModel(this.#saved, model), names: this.#saved.names };
    // Noted beforehand: the model may arrive though the answer is lost, and has to be known when it comes back.
    const liveStates = this.#states.noteOwn(model);
    this.#isUnsent = true;
    await sendLiveModel({ ...model, liveStates, liveSaved }, signal);
    this.#states.noteArrival();
    this.#theirs = { ...model, liveStates };
  }

  /** The user may have saved the model while taking part. */
  #noteSave(own: ModelRecord): void {
    if (!(versionOf(own) > versionOf(this.#saved))) return;
    // With changes since the save, `own` isn't what the server holds: they would seem to have been removed there.
    // A save made over somebody else's, which isn't known here, doesn't hold what that one held.
    const isNext = versionOf(own) === versionOf(this.#saved) + 1;
    const names = isNext ? this.#states.noteSave(versionOf(own), own.changed ? undefined : own) : [];
    this.#saved = own.changed ? { ...this.#saved, dgrmVerNo: own.dgrmVerNo } : { ...own, names };
  }

  /** Whether there has been a save of which the sender of `theirs` knew nothing. */
  #isOutdated(theirs?: ModelRecord): boolean {
    return versionOf(this.#saved) > versionOf(theirs?.liveSaved);
  }

  /** Who joins begins with what the server holds: mostly the others have taken that in already. */
  #haveOpened(theirs: ModelRecord): boolean {
    return versionOf(theirs.liveSaved) >= versionOf(this.#opened);
  }

  /** Whether this page knows only the save that it has opened, and the others have that. */
  #isOpenedIn(theirs: ModelRecord): boolean {
    const hasSaved = versionOf(this.#saved) > versionOf(this.#opened);
    return !hasSaved && this.#states.isNewTo(theirs) && this.#haveOpened(theirs);
  }

  /** Whether the sender of `theirs` gets the model as it is here instead, and merges. Readers can't send it. */
  #isLeftToSender(own: ModelRecord, theirs: ModelRecord): boolean {
    if (!this.canWrite || this.#isOpenedIn(theirs)) return false;
    return this.#states.isLeftToSender(theirs) && !isSameForAll(own, theirs);
  }

  /** False while the user is typing in something that others have removed: with his text it will outlive that. */
  #takeIn(own: ModelRecord, theirs: ModelRecord): boolean {
    const common = this.#isOpenedIn(theirs) ? this.#opened : this.#states.commonWith(theirs);
    const isOutdated = this.#isOutdated(theirs);
    const missed = !common && isOutdated ? unpackModel(theirs.liveSaved, theirs) : undefined;
    // Whoever only looks on has nothing to merge, and big models come often.
    const isUntouched = own === this.#settled && !isOutdated && this.#states.isAllIn(theirs);
    const merge = () => {
      // The others have yet to get what was saved beside them. Where both changed the same, they did so last.
      if (missed) return takeOver(own, mergeModels(missed, theirs, own));
      return isUntouched ? takeOver(own, theirs) : mergeModels(common ?? this.#saved, own, theirs);
    };
    const merged = shareRecords(own)(merge());
    if (isTypedInVain(own, merged)) return false;
    this.#states.note(theirs);
    const isNewer = versionOf(theirs.liveSaved) > versionOf(this.#saved);
    const saved = isNewer ? unpackModel(theirs.liveSaved, theirs) : undefined;
    this.#saved = saved ?? this.#saved;
    // The model holds by now what somebody else has saved: the next save here takes nothing of it away.
    const dgrmVerNo = saved?.dgrmVerNo ?? own.dgrmVerNo;
    const isSaved = !!saved && isSameWork(merged, { ...saved, modelConfig: this.#opened.modelConfig });
    if (isSameForAll(own, merged)) {
      const changed = own.changed && !isSaved;
      if (saved) store.dispatch(commonActions.noteOnServer({ modelKey: own.key, dgrmVerNo, changed }));
      return true;
    }
    // To undo what was done before would take away what the others have added.
    forgetSteps(own);
    const sharedStates = this.#states.kept;
    // Its owner saves what others do: a mark in somebody else's copy would make it his own once he has left.
    const changed = (own.changed || (this.canWrite && participation().isOwn)) && !isSaved;
    const next = { ...merged, sharedStates, dgrmVerNo, changed };
    const isShown = own.key === activeModel().key;
    store.dispatch(isShown ? commonActions.setModelInfo(next) : commonActions.addMultiModelData(next));
    return true;
  }
}
