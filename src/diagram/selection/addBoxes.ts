import { addEntities, addMemo } from '@/editing/entities';
import type { EntityTemplate, MemoTemplate } from '@/model/records/nodes';
import { leaveAttribute, selectNodes } from './selection';

/** What was just added lies above the others and is ready to be named and moved. */
function selectNew(id: string): void {
  leaveAttribute();
  selectNodes([id]);
}

export function addSelectedEntity(template: EntityTemplate = {}): void {
  const answer = addEntities([template]);
  if (answer.isDone) selectNew(answer.entities[0].id);
}

export function addSelectedMemo(template?: MemoTemplate): void {
  const answer = addMemo(template);
  if (answer.isDone) selectNew(answer.memo.id);
}
