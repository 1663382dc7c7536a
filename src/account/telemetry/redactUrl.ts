/** Parameters with kinds, or with ids that the server gives. What any other one holds is nobody's business. */
const HARMLESS = [
  '저장구분',
  'saveGubun',
  'oauthProvider',
  '모델러모델유형명',
  '모델러모델ID',
  '모델러모델공유그룹ID',
  'mdlrmdlId',
];

function redactQuery(query: string): string {
  const parameters = new URLSearchParams(query);
  for (const name of new Set(parameters.keys())) {
    if (!HARMLESS.includes(name)) parameters.set(name, '[REDACTED]');
  }
  const text = parameters.toString();
  return text && `?${text}`;
}

/** The path and query of an address, without what must not be told. */
export function redactUrl(address: string): string {
  try {
    const { pathname, search } = new URL(address, window.location.origin);
    return pathname + redactQuery(search);
  } catch {
    return address.split(/[?#]/, 1)[0];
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
