import { fetchLiveModel, sendLiveModel } from '@/account/client/liveAgent';
import { restoreHistory } from '@/core/history/historyStorage';
import { isSameWork } from '@/core/history/isSameWork';
import { forgetSteps } from '@/core/history/recording';
import { shareRecords } from '@/core/history/shareRecords';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, listModels, modelAutosave, store } from '@/core/state/store';
import { modelText } from '@/core/storage/modelText';
import { canvasState } from '@/diagram/view/canvasState';
import { openQuestion } from '@/editing/questions';
import { randomId } from '@/model/records/ids';
import { identityOf, type ModelRecord } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';
import { mergeModels, takeOver } from './mergeModels';
import { packSaved, unpackSaved, versionOf } from './savedState';

/** Whether two records hold the same of what people share. How each of them looks at it doesn't count. */
const isSameModel = (a: ModelRecord, b: ModelRecord): boolean =>
  isSameWork(a, { ...b, modelConfig: a.modelConfig });

/** Half a movement, or half an answer, is nobody else's business yet. */
function isInHand(model: ModelRecord): boolean {
  const { isNodeDragging, drafts } = canvasState.get();
  return model.key === activeModel().key && (isNodeDragging || drafts.size > 0 || !!openQuestion());
}

/** Whether there is no longer a place in `merged` for what stands in an open field of `own`. */
const isTypedInVain = (own: ModelRecord, merged: ModelRecord): boolean =>
  !isSameModel(own, modelAutosave.withDraft(own)) && isSameModel(merged, modelAutosave.withDraft(merged));

/** A state that went round, with the name it had there. */
interface Known {
  id: string;
  model: ModelRecord;
}

const MOST_KNOWN = 20;
const MOST_NAMES = 100;

/** Which states the sender of `theirs` had taken in, its own last. Others who send models may not say. */
const statesIn = ({ liveStates }: ModelRecord): string[] | undefined =>
  Array.isArray(liveStates) ? liveStates.map(String) : undefined;

/**
 * Passes on what is done here to a model that several people work on, and takes in what the others do. The service
 * between them keeps only the last state that it was sent: when two send at once, one of them doesn't hold what the
 * other did. So each state names those that it was made from, and is compared with the last one that both knew. It
 * also tells what the server held: whoever joins with a newer save knows by that what was saved beside the others.
 */
export class LiveExchange {
  /** As the server keeps it: whoever joins begins with this. */
  readonly #opened: ModelRecord;
  /** The last save that is known here, by whomever. */
  #saved: ModelRecord;
  /** The model as it was after the last exchange. */
  #settled: ModelRecord;
  /** States that are part of it, oldest first. */
  #known: Known[] = [];
  /** The names of these, and of those that others had taken in before. */
  #names: string[] = [];
  #lastText: string | undefined;
  #theirs: ModelRecord | undefined;

  constructor(
    opened: ModelRecord,
    readonly canWrite: boolean,
  ) {
    this.#opened = opened;
    this.#saved = opened;
    this.#settled = opened;
  }

  find(): ModelRecord | undefined {
    return listModels().find(({ mdlrmdlId }) => mdlrmdlId === this.#opened.mdlrmdlId);
  }

  /** Whether the model is still open, though perhaps saved as another one. */
  isOpen(): boolean {
    return listModels().some(({ key }) => key === this.#opened.key);
  }

  /** Whether there is something to tell the others. */
  hasNews(): boolean {
    const model = this.find();
    return this.canWrite && !!model && model !== this.#settled && !isInHand(model);
  }

  /** Answers "edited" when a reader has changes of his own, which the others' would replace. */
  async exchange(signal: AbortSignal): Promise<'done' | 'edited'> {
    const { mdlrmdlId } = this.#opened;
    const open = this.find();
    if (open) await restoreHistory(identityOf(open), open);
    const text = await fetchLiveModel(mdlrmdlId, signal);
    // Whatever happened while the answer was on its way is part of the model by now.
    const own = this.find();
    if (signal.aborted || !own || isInHand(own)) return 'done';
    if (!this.canWrite && !isSameModel(own, this.#settled)) return 'edited';
    if (text === this.#lastText && own === this.#settled) return 'done';
    this.#noteSave(own);

    if (text !== this.#lastText) {
      const model = text ? readModel(JSON.parse(text)) : undefined;
      const theirs = model?.mdlrmdlId === mdlrmdlId ? model : undefined;
      if (theirs && !this.#takeIn(own, theirs)) return 'done';
      this.#theirs = theirs;
      this.#lastText = text;
    }
    const model = this.find() ?? own;
    const isNews =
      !isSameModel(model, this.#theirs ?? this.#opened) ||
      versionOf(this.#saved) > versionOf(this.#theirs?.liveSaved);
    if (this.canWrite && isNews) await this.#send(model, signal);
    this.#settled = model;
    return 'done';
  }

  async #send(model: ModelRecord, signal: AbortSignal): Promise<void> {
    const id = randomId(10);
    const liveSaved = packSaved(this.#saved, model);
    const text = modelText({ ...model, liveStates: [...this.#names, id], liveSaved });
    // It may arrive though its answer is lost: what comes back by this name is known then.
    this.#note({ id, model }, [id]);
    await sendLiveModel(text, signal);
    this.#lastText = text;
    this.#theirs = { ...model, liveSaved };
  }

  /** The user may have saved the model while taking part. */
  #noteSave(own: ModelRecord): void {
    if (!(versionOf(own) > versionOf(this.#saved))) return;
    // With changes since, it isn't what the server holds. They would seem to have been removed there.
    this.#saved = { ...(own.changed ? this.#saved : own), dgrmVerNo: own.dgrmVerNo };
  }

  /** What the sender of `theirs` knew as saved, when there has been another save since. */
  #savedBefore(theirs: ModelRecord): ModelRecord | undefined {
    const isOutdated = this.canWrite && versionOf(this.#saved) > versionOf(theirs.liveSaved);
    return isOutdated ? unpackSaved(theirs) : undefined;
  }

  #note(state: Known, names: string[]): void {
    this.#known = [...this.#known, state].slice(-MOST_KNOWN);
    this.#names = [...new Set([...this.#names, ...names])].slice(-MOST_NAMES);
  }

  /** False while the user is typing in something that others have removed: with his text it will outlive that. */
  #takeIn(own: ModelRecord, theirs: ModelRecord): boolean {
    const states = statesIn(theirs);
    const newest = this.#known.at(-1);
    const common = states ? this.#known.findLast(({ id }) => states.includes(id)) : newest;
    const missed = common ? undefined : this.#savedBefore(theirs);
    // Whoever only looks on has nothing to merge, and big models come often.
    const isUntouched = own === this.#settled && common === newest;
    const merge = () => {
      // The others have yet to get what was saved beside them. Where both changed the same, they did so last.
      if (missed) return takeOver(own, mergeModels(missed, theirs, own));
      return isUntouched ? takeOver(own, theirs) : mergeModels(common?.model ?? this.#saved, own, theirs);
    };
    const merged = shareRecords(own)(merge());
    if (isTypedInVain(own, merged)) return false;
    this.#note({ id: states?.at(-1) ?? '', model: theirs }, states ?? []);
    const isNewer = versionOf(theirs.liveSaved) > versionOf(this.#saved);
    this.#saved = (isNewer && unpackSaved(theirs)) || this.#saved;
    if (isSameModel(own, merged)) return true;
    // To undo what was done before would take away what the others have added.
    forgetSteps(own);
    const next = { ...merged, changed: own.changed || this.canWrite };
    const isShown = own.key === activeModel().key;
    store.dispatch(isShown ? commonActions.setModelInfo(next) : commonActions.addMultiModelData(next));
    return true;
  }
}
