import { breathe } from '@/core/support/breathe';
import type { ModelRecord } from '@/model/records/model';
import { headText, LISTS, recordText } from './modelText';
import { packStates, withStates } from './packedModels';

const TEXTS_PER_PIECE = 100;

const encoder = new TextEncoder();

/**
 * A JSON list that is put together piece by piece, so that the page can draw in between. The pieces are bytes: the
 * browser dies of a blob that is made of hundreds of others.
 */
class ListPieces {
  private readonly pieces: BlobPart[] = [];
  private waiting: string[] = [];

  async add(text: string): Promise<void> {
    if (this.waiting.push(text) >= TEXTS_PER_PIECE) await this.close();
  }

  async end(): Promise<BlobPart[]> {
    await this.close();
    return ['[', ...this.pieces, ']'];
  }

  private async close(): Promise<void> {
    if (this.waiting.length === 0) return;
    const comma = this.pieces.length > 0 ? ',' : '';
    this.pieces.push(encoder.encode(comma + this.waiting.join()));
    this.waiting = [];
    await breathe();
  }
}

/** The same as `modelText` for a page in use: neither making nor storing it holds the page up. */
export async function modelBlob(model: ModelRecord): Promise<Blob> {
  const parts: BlobPart[] = [headText(model)];
  for (const list of LISTS) {
    const records = new ListPieces();
    for (const record of model[list] ?? []) await records.add(recordText(list, record));
    parts.push(`,"${list}":`, ...(await records.end()));
  }
  return new Blob([...parts, '}']);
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
  const records = new ListPieces();
  const steps = new ListPieces();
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
          await records.add(recordText(list, record));
        }
        listed.push(place);
      }
      state[list] = listed;
    }
    await steps.add(JSON.stringify({ ...step, state }));
    await breathe();
  }
  const parts = ['{"records":', ...(await records.end()), ',"steps":', ...(await steps.end())];
  return new Blob([...parts, `,"pastCount":${past.length}}`]);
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
