import { tellUser } from '@/core/bus/tellUser';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { findCommand } from './menus';
import { openWindow } from './openWindow';

/** Does what the user chose, and tells him when it fails. A code that nothing answers does nothing. */
export async function runCommand(code: string): Promise<void> {
  const command = findCommand(code);
  if (!command || command.needs?.() === false) return;
  const { window, startsAfresh, run } = command;
  if (window) openWindow(window, {}, { startsAfresh });
  try {
    await run?.();
  } catch (error) {
    logError(`[Command ${code}]`, error);
    tellUser(messageFor(error, '명령을 실행하는 중 오류가 발생했습니다.'), 'warning');
  }
}
