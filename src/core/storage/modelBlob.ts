import { breathe } from '@/core/support/breathe';
import type { ModelRecord } from '@/model/records/model';
import { type Bytes, blobOf, bytesOf } from './blobOf';
import { headText, LISTS, type ListName, recordText } from './modelText';
import { packStates, withStates } from './packedModels';

const RECORDS_PER_PIECE = 100;

/** Neighbouring records of a list, as they were written before. */
interface Piece {
  texts: string[];
  bytes: Bytes;
}
/**
 * Pieces by their first record: most of a model stays as it is, and to turn it into bytes costs more than all else.
 * Two for each record, since the undo steps hold the piece as it was and the model as it is now.
 */
const written = new WeakMap<object, Piece[]>();
/** Records that end a piece. They always do, so that the pieces behind a new or deleted record stay the same. */
const ends = new WeakSet<object>();

function pieceOf(first: object, texts: string[]): Piece {
  const known = written.get(first) ?? [];
  const isSame = (piece: Piece) =>
    piece.texts.length === texts.length && piece.texts.every((text, i) => text === texts[i]);
  const piece = known.find(isSame) ?? { texts, bytes: bytesOf(texts.join()) };
  written.set(first, [piece, ...known.filter((other) => other !== piece)].slice(0, 2));
  return piece;
}

/** A JSON list of records that is put together piece by piece, so that the page can draw in between. */
class RecordList {
  private readonly parts: (string | Bytes)[] = [];
  private first: object | undefined;
  private texts: string[] = [];

  async add(list: ListName, record: object): Promise<void> {
    this.first ??= record;
    this.texts.push(recordText(list, record));
    if (this.texts.length < RECORDS_PER_PIECE && !ends.has(record)) return;
    ends.add(record);
    this.close();
    await breathe();
  }

  end(): (string | Bytes)[] {
    this.close();
    return ['[', ...this.parts, ']'];
  }

  private close(): void {
    if (!this.first) return;
    if (this.parts.length > 0) this.parts.push(',');
    this.parts.push(pieceOf(this.first, this.texts).bytes);
    this.first = undefined;
    this.texts = [];
  }
}

/** The same as `modelText` for a page in use: neither making nor storing it holds the page up. */
export async function modelBlob(model: ModelRecord): Promise<Blob> {
  const parts: (string | Bytes)[] = [headText(model)];
  for (const list of LISTS) {
    const records = new RecordList();
    for (const record of model[list] ?? []) await records.add(list, record);
    parts.push(`,"${list}":`, ...records.end());
  }
  return blobOf([...parts, '}']);
}

interface Step {
  state: ModelRecord;
  isReload?: boolean;
}

export interface Steps<Each> {
  past: Each[];
  future: Each[];
}

/** Undo steps as JSON. They share most records: each stands there once, and the steps name its place. */
export async function stepsBlob({ past, future }: Steps<Step>): Promise<Blob> {
  const places = new Map<object, number>();
  const records = new RecordList();
  const steps: (string | Bytes)[] = [];
  for (const step of [...past, ...future]) {
    // Only a reload brings back more than the diagram.
    const sharedStates = step.isReload && step.state.sharedStates ? packStates(step.state) : undefined;
    const state: Record<string, unknown> = { ...step.state, sharedStates };
    for (const list of LISTS) {
      const listed: number[] = [];
      for (const record of step.state[list] ?? []) {
        const place = places.get(record) ?? places.size;
        if (place === places.size) {
          places.set(record, place);
          await records.add(list, record);
        }
        listed.push(place);
      }
      state[list] = listed;
    }
    if (steps.length > 0) steps.push(',');
    steps.push(bytesOf(JSON.stringify({ ...step, state })));
    await breathe();
  }
  return blobOf(['{"records":', ...records.end(), ',"steps":[', ...steps, `],"pastCount":${past.length}}`]);
}

/** The steps that `stepsBlob` has written, sharing their records again. */
export async function readSteps(blob: Blob): Promise<Steps<unknown>> {
  const { records, steps, pastCount } = JSON.parse(await blob.text());
  for (const step of steps) {
    for (const list of LISTS) step.state[list] = step.state[list].map((place: number) => records[place]);
    step.state = withStates(step.state, step.state.sharedStates);
  }
  return { past: steps.slice(0, pastCount), future: steps.slice(pastCount) };
}
