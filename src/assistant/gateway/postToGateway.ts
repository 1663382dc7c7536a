import { maskApiKey } from '@/assistant/keys/maskApiKey';
import { logError } from '@/core/support/logging';
import { UserError } from '@/core/support/UserError';
import { readReply } from './readReply';
import type { ChatReply } from './records';

interface GatewayRequest {
  path: '/api/chat' | '/api/chat/tool-result';
  body: FormData | object;
  signal?: AbortSignal;
  /** The user's own key, which goes along. Providers repeat it in their complaints: there it is masked. */
  apiKey?: string;
  /** What the user reads when the gateway refuses, or answers what nobody can read. */
  refusal?: (detail: string) => string;
}

/** What the user can do when the gateway refuses with this status. */
const ADVICE = new Map([
  [401, 'API 키가 거부되었습니다. API 키 관리에서 키를 확인하거나 다시 등록해주세요.'],
  [
    404,
    '언어 모델 서버가 설정되어 있지 않습니다. KESTROVA_GATEWAY에 서버 주소를 지정하고 다시 시작해주세요.',
  ],
  [429, '요청이 너무 많습니다. 잠시 후 다시 시도하거나 다른 언어 모델을 선택해주세요.'],
]);

/** Posts to the server that serves the page; it passes on what lies under "/api/". */
export async function postToGateway({
  path,
  body,
  signal,
  apiKey,
  refusal = () => '메시지 전송에 실패했습니다.',
}: GatewayRequest): Promise<ChatReply> {
  const mask = (text: string) => (apiKey ? text.replaceAll(apiKey, maskApiKey(apiKey)) : text);
  try {
    const response = await fetch(path, { method: 'POST', signal, ...encode(body) });
    const text = await response.text();
    if (!response.ok) {
      logError('서버 오류 응답:', response.status, mask(text));
      const said = refusal(mask(errorIn(text) ?? `서버 오류 (${response.status})`));
      throw new UserError([said, ADVICE.get(response.status)].filter(Boolean).join(' '));
    }
    const reply = readReply(parse(text));
    if (!reply) {
      logError('API 호출 오류:', mask(text).slice(0, 500));
      throw new UserError(refusal('응답을 읽을 수 없습니다.'));
    }
    return { ...reply, reply: mask(reply.reply), error: reply.error && mask(reply.error) };
  } catch (error) {
    if (signal?.aborted) throw new UserError('요청이 취소되었습니다.');
    if (!(error instanceof UserError)) logError('API 호출 오류:', error);
    throw error;
  }
}

function encode(body: FormData | object): RequestInit {
  if (body instanceof FormData) return { body };
  return { body: JSON.stringify(body), headers: { 'Content-Type': 'application/json' } };
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

function errorIn(text: string): string | undefined {
  const body = parse(text);
  if (body === undefined) return text.trim() || undefined;
  const { error, details } = (body ?? {}) as Record<string, unknown>;
  return [error, details].find((part): part is string => typeof part === 'string' && part !== '');
}
