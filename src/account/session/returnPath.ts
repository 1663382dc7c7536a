/** In the address of the sign-in page: which page the user wanted. */
export const RETURN_PATH_PARAM = 'redirectUrl';

export const HOME = '/home';

/** Where a user goes once he is signed in. Never to another site. */
export function returnPathOf(query: URLSearchParams): string {
  const wanted = query.get(RETURN_PATH_PARAM);
  if (!wanted?.startsWith('/')) return HOME;
  const { origin, pathname, search, hash } = new URL(wanted, location.origin);
  return origin === location.origin ? pathname + search + hash : HOME;
}
