/** What such a parameter holds is nobody's business: secrets, pictures and whole models. */
const SECRETS = [
  'token',
  'key',
  'password',
  'secret',
  'auth',
  'apikey',
  'api_key',
  'access_token',
  'code',
  'oauthUserData',
  '이미지데이터',
  '모델정보',
  // Lets users into a group.
  '참여번호',
];

function redactQuery(query: string): string {
  const parameters = new URLSearchParams(query);
  for (const name of SECRETS) if (parameters.has(name)) parameters.set(name, '[REDACTED]');
  const text = parameters.toString();
  return text && `?${text}`;
}

/** The path and query of an address, without what must not be told. */
export function redactUrl(address: string): string {
  try {
    const { pathname, search } = new URL(address, window.location.origin);
    return pathname + redactQuery(search);
  } catch {
    return address;
  }
}

/** The address of the page. Where the route stands behind "#", it has a query of its own. */
export function redactedPageUrl(address = window.location.href): string {
  const { origin, pathname, search, hash } = new URL(address);
  const [route, query = ''] = hash.split(/\?(.*)/s);
  return (origin === 'null' ? '' : origin) + pathname + redactQuery(search) + route + redactQuery(query);
}

/** How a traced request is called. */
export const spanNameOf = (method: string, address: string): string =>
  `${method} ${address.split(/[?#]/, 1)[0]}`;
