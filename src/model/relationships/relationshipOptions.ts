import { marksOf } from '@/model/records/attributes';
import { withKind, withOptionality } from '@/model/records/edges';
import { findLine, getIncomingEdges } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { carriesLine, findKey, isConfirmed, isIdentifying, keyMarks } from './carriedKeys';
import { isFromAbove } from './findKeyColumns';
import { changedTo, type FollowUp, type KeyChange, refusedBy } from './keyChange';
import { ModelDraft } from './modelDraft';
import { withOtherKind } from './symbolsBefore';
import { validateEnds } from './validateEdgeConnection';

/** Makes a line identifying or not, and its keys with it; what they passed further down is asked about next. */
export function setIdentifying(model: ModelRecord, lineId: string, isIdenRel: boolean): KeyChange {
  const line = findLine(model.edges, lineId);
  if (!line || isIdenRel === isIdentifying(line)) return changedTo(model);
  if (isIdenRel) {
    const check = validateEnds(model, line, true);
    if (!check.valid) {
      const warning = '식별관계 변경이 유효하지 않습니다. 변경을 취소합니다.';
      return refusedBy({ ...check, warning }, model);
    }
  }
  const draft = new ModelDraft(model);
  const keys = draft.items(line.target).filter((item) => carriesLine(item, lineId));
  const changed = withOtherKind(line, keys);
  draft.replaceLine(lineId, changed);
  // A shared key stays an identifier where another identifying line carries it.
  const others = draft.linesInto(line.target).filter((other) => other.id !== lineId && isIdentifying(other));
  const promoted: string[] = [];
  const demoted: string[] = [];
  const items = draft.items(line.target).map((item) => {
    if (!keys.includes(item)) return item;
    const before = line.data?.symbolsBefore?.[item.id];
    const isIdentifier = isIdenRel || before === '#' || others.some(({ id }) => carriesLine(item, id));
    if (isIdentifier === !!item.isIdentifier) return item;
    (isIdentifier ? promoted : demoted).push(item.id);
    return { ...item, ...(isIdentifier || !before ? keyMarks(changed) : marksOf(before, item)) };
  });
  if (keys.length > 0) draft.setItems(line.target, items);
  const followUp = (itemIds: string[], isIdentifier: boolean): FollowUp[] =>
    itemIds.length > 0 ? [{ kind: 'follow-up', entityId: line.target, itemIds, isIdentifier }] : [];
  return changedTo(draft.finish(), [
    ...followUp(promoted, true),
    // Each key that is no identifier any more has a question of its own.
    ...demoted.flatMap((itemId) => followUp([itemId], false)),
  ]);
}

/**
 * Allows the keys of a non-identifying line to stay empty, or forbids it. Keys that a mandatory line needs as well
 * are opened only where there are no others: then that line becomes optional, too.
 */
export function setNullable(model: ModelRecord, lineId: string, nullCheck: boolean): KeyChange {
  const line = findLine(model.edges, lineId);
  if (!line || (nullCheck && isIdentifying(line))) return changedTo(model);
  const draft = new ModelDraft(model);
  draft.replaceLine(lineId, withOptionality(line, nullCheck));
  const items = draft.items(line.target);
  const keys = items.filter((item) => carriesLine(item, lineId));
  const open = keys.filter((item) => !item.isIdentifier);
  if (nullCheck && keys.length > 0 && open.length === 0) {
    return changedTo(model, [], ['식별자는 비워 둘 수 없어 관계선에 널을 허용할 수 없습니다.']);
  }
  const mandatory = getIncomingEdges(model.edges, line.target).filter(
    (other) => other !== line && isConfirmed(other) && !other.data?.nullCheck,
  );
  const own = open.filter((item) => !mandatory.some((other) => carriesLine(item, other.id)));
  const changed = nullCheck && own.length > 0 ? own : open;
  const marks = { ...marksOf(nullCheck ? 'o' : '*'), nullable: nullCheck };
  if (changed.length > 0) {
    draft.setItems(
      line.target,
      items.map((item) => (changed.includes(item) ? { ...item, ...marks } : item)),
    );
  }
  return changedTo(draft.finish());
}

/** A key got a new symbol: the line's switch and start tell whether one of its keys may be empty. */
export function followKeySymbol(
  model: ModelRecord,
  { edgeId, nullable, symbol }: { edgeId: string; nullable: boolean; symbol: string },
): KeyChange {
  if (symbol === '#') return changedTo(model);
  const line = findLine(model.edges, edgeId);
  if (!line) {
    const warning = `updateEdgeMarkerFromSymbol: 엣지를 찾을 수 없습니다: ${edgeId}`;
    return { ...changedTo(model), warning };
  }
  const draft = new ModelDraft(model);
  draft.replaceLine(edgeId, withOptionality(line, nullable));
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
  // The company's code may identify for reasons of its own, as long as the parent has nothing beside what one line brings
  // it: its own number may be marked later.
  const sources = draft.identifiers(line.source).filter((identifier) => findKey(line, keys, identifier));
  const isGiven =
    sources.every((item) => isFromAbove(draft, { entityId: line.source, item })) &&
    (sources.length < 2 ||
      draft.linesInto(line.source).some(({ id }) => sources.every((item) => carriesLine(item, id))));
  if (isIdenRel && (isGiven || !validateEnds(model, line, true).valid)) return changedTo(model);
  draft.replaceLine(edgeId, withKind(line, isIdenRel));
  return changedTo(draft.finish());
}
