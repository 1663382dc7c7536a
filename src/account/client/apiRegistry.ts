/*
 * Calls backend operations by name. The store holds a list that gives each name its method and
 * path; a call waits for that list, builds the request from the entry and sends it through
 * `askServer`. Fetching the list is separate: it retries, and returns the entries without storing
 * them.
 */
import type { ApiRegistryEntry } from '@/core/state/commonState';
import { store } from '@/core/state/store';
import { logError, logInfo, logWarn } from '@/core/support/logging';
import { wait } from '@/core/support/wait';
import { askServer, sessionSignal } from './askServer';

const PATH_PREFIX = '/zentic/home';

async function askPatiently(path: string, attempts = 3): Promise<Response> {
  // Taken once, before the loop: when the user changes between two attempts, this signal stays
  // aborted and no retry runs for the next user.
  const session = sessionSignal();
  for (let attempt = 1; ; attempt++) {
    try {
      const response = await askServer(path, {
        signal: AbortSignal.any([session, AbortSignal.timeout(10_000)]),
      });
      if (!response.ok) throw new Error(`HTTP ${response.status}: ${response.statusText}`);
      return response;
    } catch (error) {
      logWarn(`API 요청 시도 ${attempt}/${attempts} 실패:`, error);
      if (attempt === attempts || session.aborted) throw error;
      // Waits 1 s after the first failure and 2 s after the second; the third is thrown. With 10 s
      // for each attempt that makes about 33 s at most.
      await wait(1000 * 2 ** (attempt - 1));
    }
  }
}

/** The operations that the backend offers by name. */
export async function fetchApiList(): Promise<ApiRegistryEntry[]> {
  const service = encodeURIComponent('모델러모델');
  const response = await askPatiently(`/home/mdlrmdl/selectApiLst?srv_nm=${service}`);
  const reply: unknown = await response.json();
  const { resultList, apiLst } = (reply ?? {}) as { resultList?: unknown; apiLst?: unknown };
  // An empty `resultList` still wins over `apiLst`; only null or a missing field falls through.
  const list = resultList ?? apiLst;
  return Array.isArray(list) ? list : [];
}

async function waitForApiList(): Promise<ApiRegistryEntry[]> {
  const end = Date.now() + 30_000;
  while (Date.now() < end) {
    const { apiList, apiListLoaded } = store.getState().base.common;
    // A loaded but empty list counts as not there yet, so the wait then runs its full 30 s and
    // fails.
    if (apiListLoaded && apiList.length > 0) return apiList;
    await wait(100);
  }
  throw new Error('API 목록을 로드할 수 없습니다. 네트워크 연결을 확인해주세요.');
}

/** Calls the backend operation of that name; its reply is not checked. It ends with the session, or with `limit`. */
export async function callApi(
  name: string,
  parameters: Record<string, unknown> = {},
  limit?: AbortSignal,
): Promise<unknown> {
  // Taken before the wait for the list, so that a call begun by one user can't go out in the
  // session of the next.
  const session = sessionSignal();
  const signal = limit ? AbortSignal.any([session, limit]) : session;
  try {
    const entry = (await waitForApiList()).find((each) => each.apiNm === name);
    if (!entry) throw new Error(`API 정보를 찾을 수 없습니다: ${name}`);
    const method = entry.httpMtdNm || 'GET';
    // "/a/b" becomes "/zentic/home/a/b"; a path that already has the prefix stays as it is.
    const path = entry.uriCn.startsWith(PATH_PREFIX) ? entry.uriCn : PATH_PREFIX + entry.uriCn;
    const query = new URLSearchParams(parameters as Record<string, string>).toString();
    const isGet = method === 'GET';
    const response = await askServer(isGet && query ? `${path}?${query}` : path, {
      method,
      body: isGet ? undefined : JSON.stringify(parameters),
      signal,
    });
    if (response.ok) return await response.json();
    if (response.status === 401) {
      const detail = { message: '세션이 만료되었습니다. 다시 로그인해주세요.', status: 401 };
      window.dispatchEvent(new CustomEvent('auth-error', { detail }));
      throw new Error(`인증 실패: ${response.statusText}`);
    }
    // A body that can't be read must not hide the HTTP status, which is thrown below.
    const reason = await response.text().catch(() => '');
    logInfo(`API 응답 (${name}):`, reason);
    throw new Error(`API 호출 실패 (${response.status}): ${response.statusText}\n${reason}`);
  } catch (error) {
    logError(`API 호출 중 오류 발생 (${name}):`, error);
    throw error;
  }
}
