import { expect } from 'vitest';
import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import { localStorageService } from '@/core/storage/localStorageService';
import { shownKeyOf } from '@/diagram/canvas/flush';
import DiagramPage from '@/diagram/DiagramPage';
import type { ModelRecord } from '@/model/records/model';
import { renderInStore } from './renderInStore';

/** Opens nothing but this model and shows it on the canvas of the working screen. */
export async function showDiagram(model: ModelRecord): Promise<void> {
  // Most models of the tests share a key: the view of another one would move the canvas in this one.
  await localStorageService.clearViewport(shownKeyOf(model));
  store.dispatch(commonActions.resetState());
  store.dispatch(commonActions.setModelInfo(model));
  store.dispatch(commonActions.setPersistLoaded(true));
  store.dispatch(commonActions.setModelDataRestored(true));
  await renderInStore(
    <div style={{ height: 880 }}>
      <DiagramPage />
    </div>,
  );
  await expect.poll(() => document.querySelector('.react-flow__node')).not.toBeNull();
}

/** The box of an entity, memo or picture, while it is on show. */
export const findBox = (id: string) =>
  document.querySelector<HTMLElement>(`.react-flow__node[data-id="${id}"]`);

export function boxOf(id: string): HTMLElement {
  const box = findBox(id);
  if (!box) throw new Error(`${id} is not on show`);
  return box;
}
