/*
 * Finds pairs of entities whose names hint at a relationship and ranks them by the strength of
 * that evidence. Entities are read and prepared, `findPairs` looks up likely pairs in indexes of
 * names, and `matchEntityPair` weighs each pair that no line joins yet in both directions. The
 * lookup only proposes; the score comes from `weigh`. The two must agree, though: a pair that the
 * lookup misses is never weighed, so a new kind of evidence in `weigh` needs its counterpart in
 * `findPairs`.
 */
import { nameOf, readAllEntities } from '@/analysis/structure/readEntities';
import type { ModelRecord } from '@/model/records/model';
import { unjoinedPairs } from '@/model/relationships/unjoinedPairs';
import { type Candidate, ENDINGS, prepare, weigh } from './nameEvidence';

/** A relationship that the names of attributes speak for. The source is the parent. */
export interface RelationshipSuggestion {
  sourceEntityId: string;
  targetEntityId: string;
  sourceEntityName: string;
  targetEntityName: string;
  matchScore: number;
  confidence: 'high' | 'medium' | 'low';
  /** One line for each piece of evidence. */
  reasons: string[];
  shortReason: string;
  suggestedRelationType: 'IR' | 'NR';
  /** "A->B": the entity that comes first in the model is the parent. */
  direction: 'A->B' | 'B->A';
  /** What would become the foreign key. */
  matchedAttributeName: string;
  matchedParentAttributeName: string;
}

export interface RelationshipInferenceResult {
  /**
   * Counted before the limit is applied, so it can exceed the length of `suggestions`.
   */
  totalCandidates: number;
  suggestions: RelationshipSuggestion[];
  hasExistingRelationships: boolean;
  existingRelationshipCount: number;
  summary: string;
}

/** The likelier direction between two entities, of which `a` comes first in the model. */
function matchEntityPair(a: Candidate, b: Candidate): RelationshipSuggestion | undefined {
  const forth = weigh(a, b);
  const back = weigh(b, a);
  // On a tie the entity that comes first in the model becomes the parent.
  const isForth = forth.points >= back.points;
  const evidence = isForth ? forth : back;
  const [parent, child] = isForth ? [a.entity, b.entity] : [b.entity, a.entity];
  if (evidence.points === 0) return undefined;
  // Scores from 5 are 'high', 3 and above 'medium', anything lower 'low': 7 gives 'high', 2 gives
  // 'low'.
  return {
    sourceEntityId: parent.id,
    targetEntityId: child.id,
    sourceEntityName: nameOf(parent),
    targetEntityName: nameOf(child),
    matchScore: evidence.points,
    confidence: evidence.points >= 5 ? 'high' : evidence.points >= 3 ? 'medium' : 'low',
    reasons: evidence.reasons,
    shortReason: evidence.shortReason ?? '',
    suggestedRelationType: evidence.isIdentifying ? 'IR' : 'NR',
    direction: isForth ? 'A->B' : 'B->A',
    matchedAttributeName: evidence.attributeName ?? '',
    matchedParentAttributeName: evidence.parentAttributeName ?? '',
  };
}

/**
 * Maps a name to the positions of the entities that bear it. Empty names are not stored, or all
 * entities lacking a name would seem to match.
 */
class Index extends Map<string, number[]> {
  add(name: string, position: number): void {
    const known = this.get(name);
    if (known) known.push(position);
    else if (name) this.set(name, [position]);
  }
}

const endings = [...ENDINGS];
/**
 * What may follow the name of a table in a column that refers to it. The empty tail stands for a
 * column named exactly like the table.
 */
const PHYSICAL_TAILS = ['', '_', ...endings, ...endings.map((ending) => `_${ending}`), '__ID'];
const LOGICAL_TAILS = ['', ' ', '_', ...endings.flatMap((ending) => [ending, ` ${ending}`, `_${ending}`])];

/** The pairs that have any evidence, found by name: comparing all entities of a big model takes too long. */
async function findPairs(candidates: Candidate[], breathe: () => Promise<void>): Promise<[number, number][]> {
  const [keysByPhysical, keysByLogical, byPhysical, byLogical] = Array.from({ length: 4 }, () => new Index());
  for (const [position, { physical, logical, identifiers }] of candidates.entries()) {
    for (const name of physical) byPhysical.add(name, position);
    for (const name of logical) byLogical.add(name, position);
    for (const key of identifiers) {
      keysByPhysical.add(key.physical, position);
      keysByLogical.add(key.logical, position);
    }
  }
  const none: number[] = [];
  // Cuts each fitting tail off and looks up the rest: 'CUSTOMER__ID' without '__ID' is cut to 12 -
  // 4 = 8 characters, 'CUSTOMER'. The end is computed from the length because `slice(0, -0)` would
  // return an empty string for the empty tail.
  const named = (index: Index, name: string, tails: string[]) =>
    tails.flatMap((tail) =>
      name.endsWith(tail) ? (index.get(name.slice(0, name.length - tail.length)) ?? none) : none,
    );
  const pairs: [number, number][] = [];
  // Nothing is filtered here: two entities that match by several names are added several times.
  const add = (position: number, others: number[] = none) => {
    for (const other of others) pairs.push([position, other]);
  };
  for (const [position, { attributes }] of candidates.entries()) {
    await breathe();
    for (const { physical, logical } of attributes) {
      add(position, keysByPhysical.get(physical));
      add(position, keysByLogical.get(logical));
      add(position, named(byPhysical, physical, PHYSICAL_TAILS));
      add(position, named(byLogical, logical, LOGICAL_TAILS));
    }
  }
  return pairs;
}

/** Relationships that a model seems to lack, best first. A `limit` of 0 gives all of them. */
export async function inferRelationshipCandidates(
  model: Pick<ModelRecord, 'nodes' | 'edges' | 'attrs'>,
  limit: number,
  breathe: () => Promise<void>,
): Promise<RelationshipInferenceResult> {
  // Positions in `candidates` and `ids` must stay aligned, as the pairs refer to entities by
  // position.
  const candidates = prepare(await readAllEntities(model, breathe));
  const ids = candidates.map(({ entity }) => entity.id);
  const found: RelationshipSuggestion[] = [];
  for (const [a, b] of unjoinedPairs(ids, model.edges, await findPairs(candidates, breathe))) {
    await breathe();
    const suggestion = matchEntityPair(candidates[a], candidates[b]);
    if (suggestion) found.push(suggestion);
  }
  // The sort is stable, so pairs of equal score keep the order in which they were found.
  found.sort((a, b) => b.matchScore - a.matchScore);
  const suggestions = limit > 0 ? found.slice(0, limit) : found;
  return {
    totalCandidates: found.length,
    suggestions,
    hasExistingRelationships: model.edges.length > 0,
    existingRelationshipCount: model.edges.length,
    summary: summarise(candidates.length, found.length, suggestions.length),
  };
}

/**
 * The check for no entities comes first, because such a model has no findings either and would get
 * the wrong message.
 */
function summarise(entityCount: number, found: number, kept: number): string {
  if (entityCount === 0) return '분석할 엔터티가 없습니다.';
  if (found === 0) return '현재 모델에서 추정 가능한 참조관계가 없습니다.';
  return kept < found
    ? `${found}개의 잠재적 관계 중 상위 ${kept}개를 추천합니다.`
    : `${found}개의 잠재적 관계가 발견되었습니다.`;
}
