import { activeModel } from '@/core/state/store';
import { bringIntoView } from '@/diagram/view/wantedPlace';
import { addEntities, addMemo } from '@/editing/entities';
import { visibleArea } from '@/editing/visibleArea';
import type { DiagramNode, EntityTemplate, MemoTemplate } from '@/model/records/nodes';
import { leaveAttribute, selectNodes } from './selection';

/** With less of it in view a new box is as good as lost. */
const LEAST_SEEN = 100;

/** What was just added lies above the others, in view, and is ready to be named and moved. */
function selectNew({ id, position: { x, y } }: DiagramNode): void {
  leaveAttribute();
  selectNodes([id]);
  const { left, top, right, bottom } = visibleArea(activeModel());
  if (x < left || y < top || x > right - LEAST_SEEN || y > bottom - LEAST_SEEN) bringIntoView(id);
}

export function addSelectedEntity(template: EntityTemplate = {}): void {
  const answer = addEntities([template]);
  if (answer.isDone) selectNew(answer.entities[0]);
}

export function addSelectedMemo(template?: MemoTemplate): void {
  const answer = addMemo(template);
  if (answer.isDone) selectNew(answer.memo);
}
