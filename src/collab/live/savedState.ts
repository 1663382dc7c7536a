import { isEqual } from '@/core/history/isSameWork';
import { lightenModel } from '@/core/storage/lightenModel';
import { isRecord } from '@/core/support/nested';
import type { ModelRecord } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';

const idOf = (record: object) =>
  'id' in record ? record.id : 'entityId' in record ? record.entityId : undefined;

const recordsById = (list: object[]) => new Map(list.map((record) => [idOf(record), record]));

/** `list` with the ids alone of those records that `present` holds too. */
function packList(list: object[], present: object[]): unknown[] {
  const known = recordsById(present);
  return list.map((record) => (isEqual(record, known.get(idOf(record))) ? idOf(record) : record));
}

function unpackList(list: unknown, present: object[]): unknown[] {
  const known = recordsById(present);
  return Array.isArray(list) ? list.map((each) => (isRecord(each) ? each : known.get(each))) : [];
}

/** What the server holds of a model, small enough to travel with each state of it. */
export function packSaved(saved: ModelRecord, model: ModelRecord): Record<string, unknown> {
  const { dgrmVerNo, modelName, modelDescription, projectNm, exclusiveGroups, subtypeGroups } = saved;
  const [before, now] = [lightenModel(saved), lightenModel(model)];
  return {
    ...{ dgrmVerNo, modelName, modelDescription, projectNm, exclusiveGroups, subtypeGroups },
    nodes: packList(before.nodes, now.nodes),
    edges: packList(before.edges, now.edges),
    attrs: packList(before.attrs, now.attrs),
  };
}

/** What the server held, as far as the sender of `model` knew. */
export function unpackSaved({ liveSaved, nodes, edges, attrs }: ModelRecord): ModelRecord | undefined {
  if (!isRecord(liveSaved)) return;
  return readModel({
    ...liveSaved,
    nodes: unpackList(liveSaved.nodes, nodes),
    edges: unpackList(liveSaved.edges, edges),
    attrs: unpackList(liveSaved.attrs, attrs),
  });
}

/** The server counts the saves of a model. Not a number where nobody has told. */
export const versionOf = (saved: unknown): number => Number(isRecord(saved) ? saved.dgrmVerNo : undefined);
