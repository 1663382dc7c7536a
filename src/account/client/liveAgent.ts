import { modelBlob } from '@/core/storage/modelBlob';
import type { ModelRecord } from '@/model/records/model';
import { ANSWER_LIMIT_MS } from './askServer';

const PATH = '/api/model-info';

/** The service won't let this user take part, or no longer. */
export class LiveRefusal extends Error {}

/** Whoever takes part has one request under way at a time: a lost answer must not hold up all that follows. */
async function request(path: string, participation: AbortSignal, options?: RequestInit): Promise<Response> {
  const signal = AbortSignal.any([participation, AbortSignal.timeout(ANSWER_LIMIT_MS)]);
  const response = await fetch(__AGENT_URL__ + path, { ...options, signal });
  if (!response.ok && response.status !== 404) {
    const Failure = [401, 403].includes(response.status) ? LiveRefusal : Error;
    throw new Failure(`HTTP ${response.status}: ${await response.text()}`);
  }
  return response;
}

/**
 * A model that several people work on as JSON, from the service on this machine that passes it on. Nothing when
 * nobody has changed it yet.
 */
export async function fetchLiveModel(mdlrmdlId: string, signal: AbortSignal): Promise<string | undefined> {
  const response = await request(`${PATH}/${encodeURIComponent(mdlrmdlId)}`, signal);
  // A big model comes every few seconds, and `response.text()` would hold the page up each time.
  return response.ok ? (await response.blob()).text() : undefined;
}

export async function sendLiveModel(model: ModelRecord, signal: AbortSignal): Promise<void> {
  const headers = { 'Content-Type': 'application/json' };
  // To send a long text at once would hold the page up.
  await request(PATH, signal, { method: 'POST', headers, body: await modelBlob(model) });
}
