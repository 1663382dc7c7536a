import { vi } from 'vitest';
import { page } from 'vitest/browser';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { store } from '@/core/state/store';

export const press = (name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click();
export const openTab = (name: string | RegExp) => page.getByRole('tab', { name }).click();
export const row = (text: string | RegExp) => page.getByRole('row', { name: text }).first();

/** What the user has been told since the last `startAfresh`. */
export const said: string[] = [];

/** Forgets models, analyses and messages of the test before, and keeps the log quiet. */
export function startAfresh(): void {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  store.dispatch(commonActions.resetState());
  store.dispatch(workflowActions.resetWorkflows());
  said.length = 0;
  EventBus.off('SHOW-MSG');
  EventBus.on('SHOW-MSG', (text) => said.push(text));
}
