import { browserStorage } from '@/core/storage/browserStorage';

const ENTRY = 'chat_request_history';
const MOST = 20;

/** What the user has asked lately, newest first. */
export function readRequests(): string[] {
  const stored = browserStorage.getRecord(ENTRY);
  return Array.isArray(stored) ? stored.filter((text) => typeof text === 'string' && text.trim()) : [];
}

export function writeRequests(requests: string[]): void {
  if (requests.length > 0) browserStorage.setRecord(ENTRY, requests);
  else browserStorage.remove(ENTRY);
}

/** `text` comes first, and no text twice. */
export const withRequest = (requests: string[], text: string): string[] =>
  [text.trim(), ...requests.filter((other) => other !== text.trim())].slice(0, MOST);

/** Where the user stands among his requests; `unsent` is what he had typed before he began to look. */
export interface Browsing {
  index: number;
  unsent: string;
}

/** One step back in time (1) or forth again (-1). Without a place he is at his own text again. */
export function browse(
  requests: string[],
  text: string,
  step: 1 | -1,
  { index, unsent }: Browsing = { index: -1, unsent: text },
): { text: string; place?: Browsing } {
  const next = Math.min(index + step, requests.length - 1);
  return next < 0 ? { text: unsent } : { text: requests[next], place: { index: next, unsent } };
}
