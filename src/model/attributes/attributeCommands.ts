import { type AttrItem, marksOf } from '@/model/records/attributes';
import { randomId } from '@/model/records/ids';
import { findAttrGroup, namedAttributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { looseName, textOf } from '@/model/records/names';
import { type DiagramNode, isEntity } from '@/model/records/nodes';
import { readSize } from './typeText';

/** A request in the loose form in which the assistant and the analyses send it. */
export type AttributeRequest = Record<string, unknown>;

/** What a command answers. Without `items` the model stays as it is. */
export interface AttributeAnswer {
  /** What the chat tells the user. */
  reply: string;
  entityId?: string;
  items?: AttrItem[];
}

type Model = Pick<ModelRecord, 'nodes' | 'attrs'>;

const FLAGS = new Map([
  ['true', true],
  ['false', false],
]);

/** A flag of a request, which language models also write as the text "true"; undefined for anything else. */
const flagOf = (value: unknown): boolean | undefined => FLAGS.get(String(value));

const isLength = (value: unknown): value is string | number =>
  typeof value === 'string' || typeof value === 'number';

/** The entity of that name; blanks and case count only when another one has exactly the name. */
export function findEntityNodeByName(nodes: DiagramNode[], name: string): DiagramNode | undefined {
  const entities = nodes.filter(isEntity);
  return (
    entities.find((node) => node.data.entityName.trim() === name.trim()) ??
    entities.find((node) => looseName(node.data.entityName) === looseName(name))
  );
}

/** The id says which entity is meant, even when two bear the same name. */
function findEntityId({ nodes }: Model, request: AttributeRequest): string | undefined {
  const id = textOf(request.entityId);
  if (id && nodes.some((node) => node.id === id)) return id;
  const name = textOf(request.entityName);
  return name ? findEntityNodeByName(nodes, name)?.id : undefined;
}

/** The attributes a request asks for: a list, or the one it describes itself. */
function readRequests(request: AttributeRequest): AttributeRequest[] | undefined {
  const list = (value: unknown) => (Array.isArray(value) ? (value as AttributeRequest[]) : undefined);
  if (request.entityName || request.entityId) {
    if (request.isAttributeBatch === true) return list(request.attributes) ?? list(request.input) ?? [];
    if (request.attributes) return list(request.attributes) ?? [];
    if (request.attributeName) return [request];
  }
  return undefined;
}

/** The attribute that a request describes. One named after its entity and "ID" identifies it. */
export function createRequestedItem(request: AttributeRequest, name: string, entityName: string): AttrItem {
  const isIdentifier = !!flagOf(request.isIdentifier) || looseName(name) === `${looseName(entityName)}id`;
  return {
    id: `item_${randomId()}`,
    text: name,
    physicalName: textOf(request.physicalName) || name.toUpperCase(),
    symbol: isIdentifier ? '#' : '*',
    isIdentifier,
    isNotNull: true,
    dataType: textOf(request.dataType),
    ...readSize(isLength(request.dataLength) ? request.dataLength : ''),
    description: textOf(request.attributeDescription),
    edgeId: [],
  };
}

export function addAttributes(model: Model, request: AttributeRequest): AttributeAnswer {
  const requests = readRequests(request);
  if (!requests) return { reply: '속성 데이터 형식이 올바르지 않습니다.' };
  if (requests.length === 0) return { reply: '속성 데이터가 유효하지 않습니다.' };
  const entityId = findEntityId(model, request);
  const entity = model.nodes.find((node) => node.id === entityId);
  const entityName = textOf(request.entityName) || textOf(entity?.data.entityName);
  if (!entityId) return { reply: `엔터티 '${entityName}'를 찾을 수 없어 속성을 추가할 수 없습니다.` };

  const existing = namedAttributesOf(model, entityId);
  const taken = new Set(existing.map((item) => item.text.trim().toLowerCase()));
  const added = requests.flatMap((wanted) => {
    const name = (textOf(wanted?.attributeName) || textOf(wanted?.text)).trim();
    return name && !taken.has(name.toLowerCase()) ? [createRequestedItem(wanted, name, entityName)] : [];
  });
  if (added.length === 0) {
    return { reply: '추가할 유효한 속성이 없습니다. 속성명이 비어있거나 이미 존재하는 속성입니다.' };
  }
  const names = added.map((item) => item.text).join(', ');
  return {
    entityId,
    items: [...existing, ...added],
    reply:
      added.length === 1
        ? `속성 '${names}'이(가) 엔터티 '${entityName}'에 성공적으로 추가되었습니다.`
        : `${added.length}개 속성(${names})이 엔터티 '${entityName}'에 성공적으로 추가되었습니다.`,
  };
}

type Found = { entityId: string; items: AttrItem[]; item: AttrItem };

/** The attribute a request means, or the reason why there is none. */
function findAttribute(model: Model, request: AttributeRequest): Found | AttributeAnswer {
  const entityId = findEntityId(model, request);
  if (!entityId) return { reply: `엔터티 '${textOf(request.entityName)}'를 찾을 수 없습니다.` };
  const items = findAttrGroup(model.attrs, entityId)?.items;
  if (!items) return { reply: '엔터티의 속성 정보를 찾을 수 없습니다.' };
  const id = textOf(request.attributeId);
  const name = textOf(request.attributeName);
  const item = items.find((other) => (id ? other.id === id : !!name && other.text.trim() === name.trim()));
  return item ? { entityId, items, item } : { reply: `속성 '${id || name}'를 찾을 수 없습니다.` };
}

export function updateAttribute(model: Model, request: AttributeRequest): AttributeAnswer {
  const found = findAttribute(model, { ...request, attributeId: undefined });
  if (!('item' in found)) return found;
  const { entityId, items, item } = found;
  const wasIdentifier = !!item.isIdentifier;
  const isIdentifier = flagOf(request.isIdentifier) ?? wasIdentifier;
  const next: AttrItem = {
    ...item,
    text: textOf(request.newAttributeName) || item.text,
    physicalName: textOf(request.newPhysicalName) || item.physicalName,
    ...(typeof request.dataType === 'string' && { dataType: request.dataType }),
    // The old precision goes with the old type; `readSize` adds the one that comes with the new length, if any.
    ...(!!request.dataType && isLength(request.dataLength) && { dataPrecision: undefined }),
    ...(isLength(request.dataLength) && readSize(request.dataLength)),
    ...(typeof request.attributeDescription === 'string' && { description: request.attributeDescription }),
  };
  if (isIdentifier !== wasIdentifier) {
    Object.assign(next, marksOf(isIdentifier ? '#' : '*', item));
  }
  const isSame = Object.entries(next).every(([name, value]) => item[name] === value);
  return {
    entityId,
    items: isSame ? items : items.with(items.indexOf(item), next),
    reply: `속성 '${textOf(request.attributeName)}'이(가) 성공적으로 수정되었습니다.`,
  };
}

export function deleteAttribute(model: Model, request: AttributeRequest): AttributeAnswer {
  const found = findAttribute(model, request);
  if (!('item' in found)) return found;
  const { entityId, items, item } = found;
  const name = item.text || textOf(request.attributeName) || textOf(request.attributeId);
  return {
    entityId,
    items: items.filter((other) => other !== item),
    reply: `속성 '${name}'이(가) 성공적으로 삭제되었습니다.`,
  };
}
