import { readAllEntities } from '@/analysis/structure/readEntities';
import type { ModelRecord } from '@/model/records/model';
import { isIdentifying } from '@/model/relationships/carriedKeys';
import {
  type CoreEntityRuleset,
  completeRuleset,
  type EntityScores,
  type LineCounts,
  scoreEntity,
} from './scoreEntity';

export interface CoreEntityRanking {
  id: string;
  name: string;
  description: string;
  scores: EntityScores;
  /** From 1, among all entities. */
  rank: number;
}

export interface CoreEntityResult {
  /** The best ones, or all if the ruleset says so. */
  entities: CoreEntityRanking[];
  /** The least score that was wanted, where no entity reaches it: the best ones are shown all the same. */
  unreachedScore?: number;
  summary: { totalEntities: number; topScore: number; averageScore: number };
}

/** A line as far as it counts here: the source is the parent. */
export interface JoinedPair {
  source: string;
  target: string;
  isIdentifying: boolean;
}

function countLines(pairs: JoinedPair[]): (entityId: string) => LineCounts {
  const none: LineCounts = { identifyingChildren: 0, otherChildren: 0, parents: 0, all: 0 };
  const counts = new Map<string, LineCounts>();
  const add = (entityId: string, ...names: (keyof LineCounts)[]) => {
    const count = counts.get(entityId) ?? { ...none };
    for (const name of names) count[name] += 1;
    counts.set(entityId, count);
  };
  for (const { source, target, isIdentifying } of pairs) {
    add(source, isIdentifying ? 'identifyingChildren' : 'otherChildren', 'all');
    add(target, 'parents', 'all');
  }
  return (entityId) => counts.get(entityId) ?? none;
}

/** Ranks the entities by how much hangs on them. `inferred` count like lines. */
export async function analyzeCoreEntities(
  model: Pick<ModelRecord, 'nodes' | 'edges' | 'attrs'>,
  givenRuleset: CoreEntityRuleset,
  inferred: JoinedPair[],
  breathe: () => Promise<void>,
): Promise<CoreEntityResult> {
  const ruleset = completeRuleset(givenRuleset);
  const linesOf = countLines([
    ...model.edges.map((line) => ({ ...line, isIdentifying: isIdentifying(line) })),
    ...inferred,
  ]);
  const scored = [];
  for (const entity of await readAllEntities(model, breathe)) {
    await breathe();
    scored.push({
      id: entity.id,
      name: entity.name || '이름없음',
      description: entity.description,
      scores: scoreEntity(entity, linesOf(entity.id), ruleset),
    });
  }
  const all = scored
    .sort((a, b) => b.scores.total - a.scores.total)
    .map((entity, index) => ({ ...entity, rank: index + 1 }));
  const { showAllEntities, minScore, topN } = ruleset.result;
  const good = all.filter(({ scores }) => scores.total >= minScore);
  const isUnreached = !showAllEntities && good.length === 0 && all.length > 0;
  return {
    entities: showAllEntities ? all : (isUnreached ? all : good).slice(0, Math.max(0, topN)),
    unreachedScore: isUnreached ? minScore : undefined,
    summary: {
      totalEntities: all.length,
      topScore: all[0]?.scores.total ?? 0,
      averageScore: all.reduce((sum, { scores }) => sum + scores.total, 0) / (all.length || 1),
    },
  };
}
