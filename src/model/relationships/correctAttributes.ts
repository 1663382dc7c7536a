import { type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import { groupBy } from '@/model/records/groupBy';
import { findAttrGroup, findNode } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { takenNames } from '@/model/records/takenNames';
import { findKey, isCarried, isConfirmed, isKnownByName, mappedName } from './carriedKeys';
import { changedTo, type FollowUp } from './keyChange';
import { ModelDraft } from './modelDraft';
import { passTypesDown } from './passFieldsDown';
import { replaceItems } from './replaceItems';
import { settleChange } from './settleChange';

/** New values for one attribute: names, type and texts. Its symbol and its lines are not corrected here. */
export interface AttributeCorrection {
  entityId: string;
  attrId: string;
  fields: Partial<AttrItem>;
}

interface Corrected<Correction> {
  model: ModelRecord;
  /** What was not done at all, and why, fit for the user. */
  refused: { correction: Correction; reason: string }[];
  /** Keys that took the new type of their identifier. */
  followers: number;
}

/**
 * Corrects any number of attributes at once, one correction for each. Foreign keys keep their names and know their
 * identifiers by the new ones; types follow down the lines, except to keys that have one of their own.
 */
export function correctAttributes<Correction extends AttributeCorrection>(
  model: ModelRecord,
  corrections: Correction[],
): Corrected<Correction> {
  const draft = new ModelDraft(model);
  const refused: Corrected<Correction>['refused'] = [];
  const firstNames: FollowUp[] = [];
  for (const [entityId, wanted] of groupBy(corrections, (correction) => correction.entityId)) {
    if (!findNode(model.nodes, entityId)) {
      refused.push(...wanted.map((correction) => ({ correction, reason: '엔터티를 찾을 수 없습니다.' })));
      continue;
    }
    const items = draft.items(entityId);
    const accepted = new Map(wanted.map((correction) => [correction.attrId, correction]));
    refused.push(...refuseSome(items, accepted, draft.linesFrom(entityId).length > 0));
    const next = items.map((item) => withFields(item, accepted.get(item.id)?.fields));
    if (next.every((item, i) => item === items[i])) continue;
    writeItems(draft, entityId, next);
    const itemIds = next.flatMap(({ id, text, isIdentifier }, i) =>
      isIdentifier && text && !items[i].text ? [id] : [],
    );
    if (itemIds.length > 0) firstNames.push({ kind: 'follow-up', entityId, itemIds, isIdentifier: true });
  }
  const renamed = draft.finish();
  const typed = passTypesDown(model, renamed);
  return {
    model: settleChange(changedTo(typed, firstNames)),
    refused,
    followers: countChanged(renamed, typed),
  };
}

function withFields(item: AttrItem, fields: Partial<AttrItem> = {}): AttrItem {
  const isSame = Object.entries(fields).every(([name, value]) => item[name] === value);
  return isSame ? item : { ...item, ...fields };
}

/** Takes the corrections that can't be done out of `accepted`, and answers with them. */
function refuseSome<Correction extends AttributeCorrection>(
  items: AttrItem[],
  accepted: Map<string, Correction>,
  isParent: boolean,
): Corrected<Correction>['refused'] {
  const refused: Corrected<Correction>['refused'] = [];
  const refuse = (correction: Correction, reason: string) => {
    accepted.delete(correction.attrId);
    refused.push({ correction, reason });
  };
  const itemsById = new Map(items.map((item) => [item.id, item]));
  for (const correction of accepted.values()) {
    const item = itemsById.get(correction.attrId);
    if (!item) refuse(correction, '속성을 찾을 수 없습니다.');
    else if (correction.fields.text === '' && isKnownByName(item) && (isParent || isCarried(item))) {
      refuse(correction, '식별자와 관계선에 연결된 속성의 이름은 비울 수 없습니다.');
    }
  }
  const names = new Map(
    [...accepted].flatMap(([id, { fields }]) => (fields.text === undefined ? [] : [[id, fields.text]])),
  );
  for (const id of takenNames(
    items.map(({ id, text }) => ({ id, name: text })),
    names,
  )) {
    const correction = accepted.get(id);
    if (correction) refuse(correction, `'${correction.fields.text}' 속성이 이미 있습니다.`);
  }
  return refused;
}

function writeItems(draft: ModelDraft, entityId: string, next: AttrItem[]): void {
  const items = draft.items(entityId);
  const newColumns = next.filter((item, i) => item.physicalName !== items[i].physicalName);
  if (newColumns.some(isKnownByName)) {
    for (const line of [...draft.linesInto(entityId), ...draft.linesFrom(entityId)]) mapKeys(draft, line.id);
  }
  replaceItems(draft, entityId, next);
  for (const id of new Set(newColumns.flatMap(({ edgeId }) => toEdgeIdList(edgeId)))) draft.relabel(id);
}

/** Where only the physical name tells whose key an attribute is, the line remembers it before that name goes. */
function mapKeys(draft: ModelDraft, lineId: string): void {
  const line = draft.line(lineId);
  if (!line || !isConfirmed(line)) return;
  for (const { text, physicalName } of draft.identifiers(line.source)) {
    if (mappedName(line, text) !== undefined) continue;
    const key = findKey(line, draft.items(line.target), { text, physicalName });
    if (key && key.text !== text) draft.mapName(lineId, text, key.text);
  }
}

function countChanged(before: ModelRecord, after: ModelRecord): number {
  let count = 0;
  for (const { entityId, items } of before.attrs) {
    const next = findAttrGroup(after.attrs, entityId)?.items ?? items;
    if (next !== items) count += items.filter((item, i) => item !== next[i]).length;
  }
  return count;
}
