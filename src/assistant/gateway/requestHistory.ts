import { browserStorage } from '@/core/storage/browserStorage';

const ENTRY = 'chat_request_history';
const MOST = 20;

/** What the user asked lately, newest first; offered to be asked again. */
export function loadRequestHistory(): string[] {
  const stored = browserStorage.getRecord(ENTRY);
  return Array.isArray(stored) ? stored.filter((text) => typeof text === 'string') : [];
}

/** Both answer with the list as it is from now on. */
export function recordRequest(text: string): string[] {
  const request = text.trim();
  const others = loadRequestHistory().filter((each) => each !== request);
  return request ? save([request, ...others].slice(0, MOST)) : others;
}

export const removeRequest = (text: string): string[] =>
  save(loadRequestHistory().filter((each) => each !== text));

/** @public */
export const clearRequestHistory = (): void => browserStorage.remove(ENTRY);

function save(requests: string[]): string[] {
  browserStorage.setRecord(ENTRY, requests);
  return requests;
}
