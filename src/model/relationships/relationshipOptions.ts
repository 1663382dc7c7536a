import type { AttrItem } from '@/model/records/attributes';
import { type DiagramEdge, withKind } from '@/model/records/edges';
import { findLine, getIncomingEdges } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { carriesLine, isIdentifying, keyMarks } from './carriedKeys';
import { changedTo, type FollowUp, type KeyChange, refusedBy } from './keyChange';
import { ModelDraft } from './modelDraft';
import { validateEnds } from './validateEdgeConnection';

/** Makes a line identifying or not, and its keys with it; what they passed further down is asked about next. */
export function setIdentifying(model: ModelRecord, lineId: string, isIdenRel: boolean): KeyChange {
  const line = findLine(model.edges, lineId);
  if (!line) return changedTo(model);
  if (isIdenRel) {
    const check = validateEnds(model, line, true);
    if (!check.valid) {
      const warning = '식별관계 변경이 유효하지 않습니다. 변경을 취소합니다.';
      return refusedBy({ ...check, warning }, model);
    }
  }
  const changed = withKind(line, isIdenRel);
  const draft = new ModelDraft(model);
  draft.replaceLine(lineId, changed);
  return updateKeyMarks(draft, changed, isIdentifierElsewhere(model, changed));
}

/** Allows the keys of a non-identifying line to stay empty, or forbids it. */
export function setNullable(model: ModelRecord, lineId: string, nullCheck: boolean): KeyChange {
  const line = findLine(model.edges, lineId);
  if (!line || (nullCheck && isIdentifying(line))) return changedTo(model);
  const draft = new ModelDraft(model);
  draft.changeLine(lineId, { nullCheck, markerStart: nullCheck ? '_ZeroOrOne' : '_OnlyOne' });
  const items = draft.items(line.target);
  const follows = (item: AttrItem) => carriesLine(item, lineId) && !item.isIdentifier;
  if (items.some(follows)) {
    const marks = { nullable: nullCheck, symbol: nullCheck ? 'o' : '*', isNotNull: !nullCheck } as const;
    draft.setItems(
      line.target,
      items.map((item) => (follows(item) ? { ...item, ...marks } : item)),
    );
  }
  return changedTo(draft.finish());
}

/** The user gave a key a new symbol: the line's start tells whether the key may be empty. */
export function followKeySymbol(
  model: ModelRecord,
  { edgeId, nullable, symbol }: { edgeId: string; nullable: boolean; symbol: string },
): KeyChange {
  if (symbol === '#') return changedTo(model);
  if (!findLine(model.edges, edgeId)) {
    const warning = `updateEdgeMarkerFromSymbol: 엣지를 찾을 수 없습니다: ${edgeId}`;
    return { ...changedTo(model), warning };
  }
  const draft = new ModelDraft(model);
  draft.changeLine(edgeId, { nullCheck: nullable, markerStart: nullable ? '_ZeroOrOne' : '_OnlyOne' });
  return changedTo(draft.finish());
}

/** The user made a key an identifier, or no longer: when all keys of a line agree, the line follows them. */
export function followKeyIdentifier(
  model: ModelRecord,
  { edgeId, itemId, isIdentifier }: { edgeId: string; itemId: string; isIdentifier: boolean },
): KeyChange {
  const line = findLine(model.edges, edgeId);
  if (!line) return changedTo(model);
  const draft = new ModelDraft(model);
  const keys = draft.items(line.target).filter((item) => carriesLine(item, edgeId));
  const isIdenRel =
    keys.length > 0 && keys.every((item) => (item.id === itemId ? isIdentifier : !!item.isIdentifier));
  if (isIdenRel === isIdentifying(line)) return changedTo(model);
  if (isIdenRel && !validateEnds(model, line, true).valid) return changedTo(model);
  draft.replaceLine(edgeId, withKind(line, isIdenRel));
  return changedTo(draft.finish());
}

/** Whether a shared key stays an identifier because another identifying line carries it. */
const isIdentifierElsewhere = (model: ModelRecord, line: DiagramEdge) => (item: AttrItem) =>
  getIncomingEdges(model.edges, line.target).some(
    (other) => other.id !== line.id && isIdentifying(other) && carriesLine(item, other.id),
  );

function updateKeyMarks(
  draft: ModelDraft,
  line: DiagramEdge,
  staysIdentifier: (item: AttrItem) => boolean,
): KeyChange {
  const promoted: string[] = [];
  const demoted: string[] = [];
  const items = draft.items(line.target).map((item) => {
    if (!carriesLine(item, line.id)) return item;
    const marks = keyMarks(line, { isIdentifier: staysIdentifier(item) });
    if (marks.isIdentifier !== !!item.isIdentifier) {
      (marks.isIdentifier ? promoted : demoted).push(item.id);
    }
    return { ...item, ...marks };
  });
  if (items.some((item) => carriesLine(item, line.id))) draft.setItems(line.target, items);
  const followUp = (itemIds: string[], isIdentifier: boolean): FollowUp[] =>
    itemIds.length > 0 ? [{ kind: 'follow-up', entityId: line.target, itemIds, isIdentifier }] : [];
  return changedTo(draft.finish(), [
    ...followUp(promoted, true),
    // Each key that is no identifier any more has a question of its own.
    ...demoted.flatMap((itemId) => followUp([itemId], false)),
  ]);
}
