const HEADERS = {
  'Content-Type': 'application/json',
  Accept: 'application/json',
  'X-Requested-With': 'XMLHttpRequest',
};

/** Sends a request to the application's server in the name of the user who is signed in. */
export const askServer = (path: string, options?: RequestInit): Promise<Response> =>
  fetch(path, { credentials: 'include', headers: HEADERS, ...options });
