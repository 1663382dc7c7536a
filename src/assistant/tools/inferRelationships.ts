/*
 * Proposes parents and children by comparing the names of attributes with the identifiers and
 * names of other entities. Entities are first reduced to upper-case keys, then `findReferences`
 * yields index pairs worth a look, `unjoinedPairs` passes on those without a line, and `rate`
 * scores them and picks the parent. The model is only read.
 */
import { attributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { isCarried } from '@/model/relationships/carriedKeys';
import { unjoinedPairs } from '@/model/relationships/unjoinedPairs';
import { entitiesOf } from './queries';

export interface InferredRelationship {
  sourceEntityId: string;
  targetEntityId: string;
  sourceEntityName: string;
  targetEntityName: string;
  score: number;
  confidence: 'high' | 'medium' | 'low';
  reasons: string[];
  suggestedRelationType: 'IR' | 'NR';
}

export interface RelationshipInferenceResult {
  totalCandidates: number;
  suggestions: InferredRelationship[];
  summary: string;
}

interface Attribute {
  name: string;
  key: string;
  isIdentifier: boolean;
}

interface Entity {
  id: string;
  name: string;
  /** What attributes that refer to the entity are named after. */
  base: string;
  attributes: Attribute[];
}

const FK_SUFFIXES = ['ID', '_ID', '번호', '코드', 'CODE', 'NO'];
/**
 * Each suffix counts with and without an underscore in front, so _ID also gives __ID. The set
 * makes an ending fit once, although _ID arises from two suffixes.
 */
const FK_ENDINGS = new Set(FK_SUFFIXES.flatMap((suffix) => [suffix, `_${suffix}`]));

/** Relationships that the names of attributes speak for, between entities that no line joins yet. */
export function inferRelationships(
  model: Pick<ModelRecord, 'nodes' | 'edges' | 'attrs'>,
  maxResults = 5,
): RelationshipInferenceResult {
  const nodes = entitiesOf(model);
  const entities = nodes.map((node): Entity => {
    const { entityName, physicalName } = node.data;
    // A key that a line has brought only tells of that line.
    const own = attributesOf(model, node.id).filter((item) => !isCarried(item));
    // Readers see the logical name first, while comparing prefers the physical one; each falls
    // back to the other.
    const attributes = own.map((item) => ({
      name: item.text || item.physicalName || '',
      key: (item.physicalName || item.text).toUpperCase(),
      isIdentifier: !!item.isIdentifier,
    }));
    // Rows without any name are dropped, since two empty keys would count as equal.
    return {
      id: node.id,
      name: entityName,
      base: (physicalName || entityName).toUpperCase(),
      attributes: attributes.filter((attribute) => attribute.key),
    };
  });

  const ids = nodes.map(({ id }) => id);
  // The pairs are indexes, so `ids` and `entities` must keep the same order. `findReferences` may
  // yield a pair several times, or an entity with itself, and nothing after `unjoinedPairs`
  // removes repeats. The filter is needed because a pair can still score 0: an identifier
  // CUSTOMER_TYPE holds CUSTOMER, but neither rule of `rate` gives points for it.
  const found = unjoinedPairs(ids, model.edges, findReferences(entities))
    .map(([a, b]) => rate(entities[a], entities[b]))
    .filter((suggestion) => suggestion.score > 0)
    .sort((a, b) => b.score - a.score);
  const suggestions = found.slice(0, maxResults);
  const summary =
    found.length === 0
      ? '현재 모델에서 추정 가능한 참조관계가 없습니다.'
      : `${found.length}개의 잠재적 관계 중 상위 ${suggestions.length}개를 추천합니다.`;
  // The total is counted before the cut to `maxResults`.
  return { totalCandidates: found.length, suggestions, summary };
}

/** The pairs worth rating: an attribute of one bears the name of the other, or of the other's identifier. */
function* findReferences(entities: Entity[]): Generator<[number, number]> {
  const byIdentifier = new Map<string, Set<number>>();
  const byBase = new Map<string, Set<number>>();
  const put = (index: Map<string, Set<number>>, key: string, entity: number) => {
    const known = index.get(key);
    if (known) known.add(entity);
    else index.set(key, new Set([entity]));
  };
  for (const [entity, { base, attributes }] of entities.entries()) {
    // An empty base would be found inside every key, so it stays out of the index.
    if (base) put(byBase, base, entity);
    for (const { key, isIdentifier } of attributes) if (isIdentifier) put(byIdentifier, key, entity);
  }
  // Instead of testing each key against each base, a key is cut into pieces of the lengths that
  // occur and the pieces are looked up. With a base of 8 letters, CUSTOMER_ID gives 4 pieces, and
  // the first one, CUSTOMER, is a hit.
  const lengths = [...new Set([...byBase.keys()].map((base) => base.length))];
  const none: number[] = [];
  for (const [entity, { attributes }] of entities.entries()) {
    for (const { key, isIdentifier } of attributes) {
      // Two equal identifiers say nothing, and a key column that all entities share would join each with each.
      if (!isIdentifier) for (const other of byIdentifier.get(key) ?? none) yield [entity, other];
      for (const length of lengths) {
        for (let start = 0; start + length <= key.length; start += 1) {
          for (const other of byBase.get(key.slice(start, start + length)) ?? none) yield [entity, other];
        }
      }
    }
  }
}

function rate(a: Entity, b: Entity): InferredRelationship {
  const reasons: string[] = [];
  let score = 0;
  let parent: Entity | undefined;
  const count = (points: number, reason: string) => {
    score += points;
    reasons.push(reason);
  };
  // Either entity may be the parent, so both passes below try both directions.
  const directions: [Entity, Entity][] = [
    [a, b],
    [b, a],
  ];
  for (const [from, to] of directions) {
    const others = to.attributes.filter((attribute) => !attribute.isIdentifier);
    for (const identifier of from.attributes.filter((attribute) => attribute.isIdentifier)) {
      for (const { name, key } of others) {
        if (key === identifier.key) {
          count(3, `${to.name}의 '${name}'가 ${from.name}의 식별자 '${identifier.name}'와 일치`);
        } else if (from.base && key.includes(from.base)) {
          count(2, `${to.name}의 '${name}'에 ${from.name} 참조 패턴 발견`);
        } else continue;
        // The last match of this pass decides the parent. The weaker pass below only names one if
        // this pass found none.
        parent = from;
      }
    }
  }
  for (const [from, to] of directions) {
    for (const { name, key } of to.attributes) {
      if (!from.base || !key.startsWith(from.base) || !FK_ENDINGS.has(key.slice(from.base.length))) continue;
      count(1.5, `${to.name}에 '${name}' FK 패턴 발견`);
      parent ??= from;
    }
  }
  // With no match at all b becomes the source, but the score is then 0 and the caller drops the
  // pair.
  const [source, target] = parent === a ? [a, b] : [b, a];
  return {
    sourceEntityId: source.id,
    targetEntityId: target.id,
    sourceEntityName: source.name,
    targetEntityName: target.name,
    score,
    confidence: score >= 3 ? 'high' : score >= 2 ? 'medium' : 'low',
    reasons,
    suggestedRelationType: score >= 3 ? 'IR' : 'NR',
  };
}
