/*
 * Adds an entity or a memo through the editing functions and makes the new box the only thing
 * selected. Focus is settled first, then the selection, and last the view.
 */
import { focusEntity } from '@/core/state/focusEntity';
import { activeModel } from '@/core/state/store';
import { bringIntoView } from '@/diagram/view/wantedPlace';
import { addEntities, addMemo } from '@/editing/entities';
import { isInView } from '@/editing/visibleArea';
import { type DiagramNode, type EntityTemplate, isEntity, type MemoTemplate } from '@/model/records/nodes';
import { leaveAttribute, selectNodes } from './selection';

/** What was just added lies above the others, in view, and is ready to be named and moved. */
function selectNew(node: DiagramNode): void {
  if (isEntity(node)) focusEntity(node.id);
  else leaveAttribute();
  selectNodes([node.id]);
  // The view stays where it is if the box can be seen already.
  if (!isInView(node, activeModel())) bringIntoView(node.id);
}

export function addSelectedEntity(template: EntityTemplate = {}): void {
  const answer = addEntities([template]);
  // If the addition is refused, focus and selection stay as they were.
  if (answer.isDone) selectNew(answer.entities[0]);
}

export function addSelectedMemo(template?: MemoTemplate): void {
  const answer = addMemo(template);
  if (answer.isDone) selectNew(answer.memo);
}
