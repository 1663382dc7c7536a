import { onTestFinished } from 'vitest';
import { EventBus } from '@/core/bus/EventBus';

/** What the user is told from now on, until the test ends. */
export function hearMessages(): string[] {
  const messages: string[] = [];
  const hear = (text: string) => messages.push(text);
  EventBus.on('SHOW-MSG', hear);
  onTestFinished(() => EventBus.off('SHOW-MSG', hear));
  return messages;
}
