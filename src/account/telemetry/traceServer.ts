/**
 * Posts a value as JSON; an HTTP error status still resolves the promise.
 */
export const DEFAULT_SERVER_URL = 'http://localhost:3005';

export const postJson = (address: string, body: unknown): Promise<Response> =>
  fetch(address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });
