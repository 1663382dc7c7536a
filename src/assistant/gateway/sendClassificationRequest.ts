/*
 * Sends one prompt with fixed settings to the gateway and hands back the text with its usage,
 * which is not counted here.
 */
import { logError } from '@/core/support/logging';
import { chatForm } from './chatForm';
import { postToGateway } from './postToGateway';
import { DEFAULT_MODEL_TYPE, type TokenUsage } from './records';

const SETTINGS = {
  common: '당신은 사용자 요청을 분류하는 도우미입니다. JSON 형식으로만 응답하세요.',
  modelSpecific: '',
  user: '',
};

/** Asks quickly what a user wants, at nobody's expense. Never fails: without an answer nothing is classified. */
export async function sendClassificationRequest(
  prompt: string,
  signal?: AbortSignal,
): Promise<{ reply: string | null; usage: TokenUsage | null }> {
  // No key is passed, so the form has no clientApiKey. The ten seconds bind the gateway; only the
  // signal ends the wait on the page.
  const body = chatForm({
    message: prompt,
    modelType: DEFAULT_MODEL_TYPE,
    timeoutMs: 10_000,
    settings: SETTINGS,
    skipCache: true,
  });
  try {
    const { reply, usage = null } = await postToGateway({ path: '/api/chat', body, signal });
    return { reply, usage };
  } catch (error) {
    // A request that was called off ends here too, with null like any failure.
    logError('워크플로우 분류 요청 오류:', error);
    return { reply: null, usage: null };
  }
}
