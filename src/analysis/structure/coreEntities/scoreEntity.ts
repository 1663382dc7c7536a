/*
 * Turns one entity and its line counts into points from 0 up, by rule, by group and in total.
 * `scoreEntity` builds a set of judges for each group, `judge` runs those whose rules are on and
 * takes their weighted mean, and the means of the groups that are on are weighed again into the
 * total. The ruleset should pass through `completeRuleset` first, because `judge` reads a rule for
 * every judge and would fail on a missing one. Nothing is kept between calls.
 */
import { defaultCoreEntityCriteria } from '@/analysis/criteria/coreEntityCriteria';
import type { Entity } from '@/analysis/structure/readEntities';
import { completeFrom, isRecord } from '@/core/support/nested';

export type CoreEntityRuleset = typeof defaultCoreEntityCriteria;
export type GroupName = 'structural' | 'semantic' | 'attribute';

/** What a rule found, and the points it gives for that. */
export interface RuleScore {
  score: number;
  count?: number;
  /** The patterns found in the name, or how many attributes fit one. */
  matched?: string[] | number;
}

/**
 * The group scores and the total are rounded to two decimals; the points in `details` are not.
 */
export interface EntityScores extends Record<GroupName, number> {
  total: number;
  /** What each rule gave, by its name. */
  details: Record<GroupName, Record<string, RuleScore>>;
}

/** How often an entity stands at the ends of lines. */
export interface LineCounts {
  identifyingChildren: number;
  otherChildren: number;
  parents: number;
  /**
   * The sum of the three counts above. A line from an entity to itself has both ends there and
   * adds 2.
   */
  all: number;
}

interface Weighed {
  weight: number;
  score: number;
}

/** Weights need not add up to 1: what is switched off leaves its share to the others. */
function meanOf(parts: Weighed[]): number {
  const weights = parts.reduce((sum, { weight }) => sum + weight, 0);
  // Weights 0.5 and 0.3 with scores 8 and 4 give (4 + 1.2) / 0.8 = 6.5. With no parts, or weights
  // that don't add up to more than 0, the result is 0 instead of a division by zero.
  return weights > 0 ? parts.reduce((sum, { weight, score }) => sum + weight * score, 0) / weights : 0;
}

const clamp = (score: number): number => Math.min(Math.max(score, 0), 10);
/**
 * Rounds to two decimals, halves upwards: 2.346 becomes floor(234.6 + 0.5) / 100 = 2.35.
 */
const round = (score: number): number => Math.floor(score * 100 + 0.5) / 100;

type Rules<Group extends GroupName> = CoreEntityRuleset[Group]['rules'];
/**
 * Demands one judge for each rule of the group in the default criteria, so a rule added there
 * doesn't compile until it has a judge here.
 */
type Judges<Group extends GroupName> = {
  [Rule in keyof Rules<Group>]: (rule: Rules<Group>[Rule]) => RuleScore;
};

/**
 * At 2 points each and a most of 6, two finds give 4 and four give 6 rather than 8.
 */
const capped = (count: number, points: number, most: number): RuleScore => ({
  count,
  score: Math.min(count * points, most),
});

const structural = (lines: LineCounts): Judges<'structural'> => ({
  identifyingChildCount: ({ scoring }) => capped(lines.identifyingChildren, scoring.perChild, scoring.max),
  nonIdentifyingChildCount: ({ scoring }) => capped(lines.otherChildren, scoring.perChild, scoring.max),
  // `perParent` is added, so it has to be negative for parents to cost points. With base 8, -2 for
  // each parent and min 3, one parent gives 6 and three give 3, not 2.
  parentCount: ({ scoring: { base, perParent, min } }) => ({
    count: lines.parents,
    score: Math.max(base + lines.parents * perParent, min),
  }),
  totalRelationships: ({ scoring }) => capped(lines.all, scoring.perRelation, scoring.max),
});

const semantic = ({ name }: Entity): Judges<'semantic'> => ({
  coreNamePatterns({ patterns }) {
    const matched = patterns.filter((pattern) => name.includes(pattern));
    return { matched, score: matched.length > 0 ? 10 : 0 };
  },
  // Patterns count anywhere in the name. A core pattern alone gives 8, a core and an excluded one
  // together 3, neither 5, and an excluded one alone 0.
  suffixPatterns({ corePatterns, excludePatterns }) {
    const isCore = corePatterns.some((pattern) => name.includes(pattern));
    const isExcluded = excludePatterns.some((pattern) => name.includes(pattern));
    if (isCore) return { score: isExcluded ? 3 : 8 };
    return { score: isExcluded ? 0 : 5 };
  },
  nameLength({ scoring: { threshold, shortBonus, longPenalty } }) {
    const { length } = name;
    // With a threshold of 4, names up to 4 characters get the bonus, 5 to 8 stay at 5 points, and
    // from 9 the penalty applies. It is added, so it lowers the score if it is negative.
    const change = length <= threshold ? shortBonus : length > 2 * threshold ? longPenalty : 0;
    return { score: clamp(5 + change) };
  },
});

const attribute = ({ attributes }: Entity): Judges<'attribute'> => ({
  columnCount: ({ scoring }) => capped(attributes.length, scoring.perColumn, scoring.max),
  auditColumns({ patterns, scoring }) {
    const wanted = patterns.map((pattern) => pattern.toUpperCase());
    // Both sides are in upper case, so case doesn't matter. The physical name steps in where the
    // logical one is empty, and an attribute that fits several patterns counts once.
    const matched = attributes.filter(({ name, physicalName }) => {
      const upper = (name || physicalName).toUpperCase();
      return wanted.some((pattern) => upper.includes(pattern));
    }).length;
    return { matched, score: Math.min(matched * scoring.perMatch, scoring.max) };
  },
  pkColumnCount({ scoring: { singlePkBonus, multiplePkPenalty } }) {
    const count = attributes.filter(({ isIdentifier }) => isIdentifier).length;
    // One identifier earns the bonus; none or two leave the score at 5. Beyond two, each further
    // one adds the penalty: four with a penalty of -1 give 5 - 2 = 3.
    const change = count === 1 ? singlePkBonus : count > 2 ? multiplePkPenalty * (count - 2) : 0;
    return { count, score: clamp(5 + change) };
  },
});

/** The points of the rules that are on, and their mean. */
function judge<Group extends GroupName>(ruleset: CoreEntityRuleset, group: Group, judges: Judges<Group>) {
  const details: Record<string, RuleScore> = {};
  // The 0 is for display: `scoreEntity` leaves a group that is off out of the total, so it doesn't
  // pull the mean down.
  if (!ruleset[group].enabled) return { details, score: 0 };
  const weighed: Weighed[] = [];
  for (const [name, score] of Object.entries(judges)) {
    const rules: Record<string, { enabled: boolean; weight: number }> = ruleset[group].rules;
    const rule = rules[name];
    // A rule that is off gets neither details nor a weight, so it is absent from the list rather
    // than shown with 0 points.
    if (!rule.enabled) continue;
    // Rules and judges bear the same names.
    details[name] = (score as (rule: object) => RuleScore)(rule);
    weighed.push({ weight: rule.weight, score: details[name].score });
  }
  return { details, score: meanOf(weighed) };
}

export function scoreEntity(entity: Entity, lines: LineCounts, ruleset: CoreEntityRuleset): EntityScores {
  const groups = {
    structural: judge(ruleset, 'structural', structural(lines)),
    semantic: judge(ruleset, 'semantic', semantic(entity)),
    attribute: judge(ruleset, 'attribute', attribute(entity)),
  };
  const names = Object.keys(groups) as GroupName[];
  // Uses the unrounded group scores, so that rounding happens once on the way to the total.
  const weighed = names
    .filter((name) => ruleset[name].enabled)
    .map((name) => ({ weight: ruleset[name].weight, score: groups[name].score }));
  return {
    total: round(meanOf(weighed)),
    structural: round(groups.structural.score),
    semantic: round(groups.semantic.score),
    attribute: round(groups.attribute.score),
    details: {
      structural: groups.structural.details,
      semantic: groups.semantic.details,
      attribute: groups.attribute.details,
    },
  };
}

/** A stored ruleset with every rule in full. A rule that it lacks is switched off. */
export function completeRuleset(ruleset: CoreEntityRuleset): CoreEntityRuleset {
  const complete = (group: GroupName) => {
    // Rules that aren't stored as a record count as none; all of them are then off, and the group
    // scores 0.
    const stored: Record<string, unknown> = isRecord(ruleset[group].rules) ? ruleset[group].rules : {};
    const rules = Object.entries(defaultCoreEntityCriteria[group].rules).map(([name, rule]) => [
      name,
      completeFrom({ ...rule, enabled: name in stored }, stored[name]),
    ]);
    return { ...ruleset[group], rules: Object.fromEntries(rules) };
  };
  return {
    ...ruleset,
    structural: complete('structural'),
    semantic: complete('semantic'),
    attribute: complete('attribute'),
  };
}
