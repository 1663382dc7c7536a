import type { ModelRecord } from '@/model/records/model';

const PATH = '/api/model-info';

async function request(path: string, options?: RequestInit): Promise<Response> {
  const response = await fetch(__AGENT_URL__ + path, options);
  if (!response.ok) throw new Error(`HTTP ${response.status}: ${await response.text()}`);
  return response;
}

/** The state of a model that several people work on, from the service on this machine that passes it on. */
export async function fetchLiveModelInfo(mdlrmdlId: string): Promise<unknown> {
  return (await request(`${PATH}/${encodeURIComponent(mdlrmdlId)}`)).json();
}

export async function sendLiveModelInfo(model: ModelRecord): Promise<void> {
  await request(PATH, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(model),
  });
}
