/*
 * Counts the content of a model and works out which box a history step is about. A step holds the
 * state before its action, so the effect shows in the state that follows: that of the next step,
 * or the live model after the last one. Memos are left out throughout.
 */
import type { HistoryEntry } from '@/core/history/historyManager';
import { isEqual } from '@/core/history/isSameWork';
import { countAttributes, findAttrGroup, findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { looseName } from '@/model/records/names';
import { type DiagramNode, isEntity, isMemo } from '@/model/records/nodes';

/** Pictures count too: they are changed and moved like entities. */
const boxesOf = (model: ModelRecord): DiagramNode[] => model.nodes.filter((node) => !isMemo(node));

export const countBoxes = (model: ModelRecord): number => boxesOf(model).length;

export const countOf = (model: ModelRecord) => ({
  entities: countBoxes(model),
  lines: model.edges.length,
  attributes: countAttributes(model.attrs),
});

/** The first box that differs: one that came or went, else one with other fields, attributes or place. */
function firstDifference(before: ModelRecord, after: ModelRecord): string | undefined {
  // Boxes that went are looked for before those that came. Only when the same ids stand on both
  // sides are the contents compared.
  const old = boxesOf(before);
  const now = boxesOf(after);
  const gone = old.find((node) => !findNode(after.nodes, node.id));
  const added = gone ?? now.find((node) => !findNode(before.nodes, node.id));
  if (added) return added.id;
  const differsIn = (partOf: (model: ModelRecord, node: DiagramNode) => unknown) =>
    old.find((node) => {
      const twin = findNode(after.nodes, node.id);
      return twin && !isEqual(partOf(before, node), partOf(after, twin));
    });
  // Each comparison goes through all boxes before the next one starts. If the first box was moved
  // and the third renamed, the third is the answer, because data comes before place.
  const changed =
    differsIn((_, node) => node.data) ??
    differsIn((model, node) => findAttrGroup(model.attrs, node.id)?.items) ??
    differsIn((_, node) => node.position);
  return changed?.id;
}

/** The entity that a step changed, as it was before; `live` is the model now, where that is known. */
export function findPreviewEntity(
  past: HistoryEntry[],
  index: number,
  live?: ModelRecord,
): DiagramNode | undefined {
  const { state, action } = past[index];
  const next = past[index + 1]?.state ?? live;
  const byId = (id = '') => boxesOf(state).find((node) => node.id === id);
  // '엔터티 삭제: 주 문' yields ' 주 문', which looseName lets match the entity 주문.
  const name = /엔터티 (?:추가|삭제):(.+)/.exec(action)?.[1];
  const named = name
    ? boxesOf(state).find(
        (node) =>
          isEntity(node) &&
          [node.data.entityName, node.data.physicalName].some((own) => looseName(own) === looseName(name)),
      )
    : undefined;
  // The box must exist in this state to be shown. One that the next step added is not found by its
  // id, so the search goes on with the name in the action, then the difference from the step
  // before, then the first box. A state without boxes gives undefined.
  return (
    byId(next && firstDifference(state, next)) ??
    named ??
    byId(index > 0 ? firstDifference(state, past[index - 1].state) : '') ??
    boxesOf(state)[0]
  );
}

const TIME = new Intl.DateTimeFormat('ko-KR', {
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
});

/** "03. 14. 오후 02:05" */
export const timeText = (timestamp: number | undefined): string => (timestamp ? TIME.format(timestamp) : '');
