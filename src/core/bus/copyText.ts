import { logError } from '@/core/support/logging';
import { tellUser } from './tellUser';

/** Puts a text on the system's clipboard. False when the browser refuses; then the user knows. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch (error) {
    logError('클립보드 복사 실패:', error);
    tellUser('클립보드에 복사하지 못했습니다.', 'warning');
    return false;
  }
}
