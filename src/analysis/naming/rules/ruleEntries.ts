import type { StepJob } from '@/analysis/workflow/defineWorkflow';
import { UserError } from '@/core/support/UserError';
import {
  byCategory,
  CATEGORIES,
  categories,
  type NameCategory,
  type NamingRule,
  type NamingRuleEntry,
  type NamingRuleSurvey,
} from './records';

type Results = Partial<NamingRuleSurvey>;

const MOST_EXAMPLES = 5;
const UNKNOWN = 'Unknown';

/** "엔터티논리명": the dictionary writes it in one word. */
export const entryLabelOf = (category: NameCategory): string => CATEGORIES[category].replace(' ', '');

const keyOf = (category: NameCategory, { pattern, regex = '' }: NamingRule) =>
  JSON.stringify([category, pattern, regex]);

const foundRules = ({ step1 }: Results) =>
  categories.flatMap((category) =>
    (step1?.namingRules[category] ?? []).map((rule, index) => ({ category, rule, index })),
  );

/** The first names that follow each rule of a kind, by the rule in words. */
function examplesOf({ step2 }: Results, category: NameCategory): Map<string, string[]> {
  const examples = new Map<string, string[]>();
  for (const { name, matchedRule } of step2?.verificationResult[category] ?? []) {
    if (!matchedRule) continue;
    const names = examples.get(matchedRule.pattern);
    if (!names) examples.set(matchedRule.pattern, [name]);
    else if (names.length < MOST_EXAMPLES) names.push(name);
  }
  return examples;
}

/** The rules that the user has before him: his own ones as he left them, and those found since behind them. */
export function buildNamingRuleEntries(results: Results, modelName: string | undefined): NamingRuleEntry[] {
  const { entries: stored = [], offered = [] } = results.step3 ?? {};
  const known = new Set(offered);
  const examples = byCategory((category) => examplesOf(results, category));
  const madeAt = Date.now();
  const all = foundRules(results);
  const madeUp = new Map(all.map(({ category, rule }) => [keyOf(category, rule), rule.example]));
  // An entry that was stored before the names were checked has only the example that came with its rule.
  const entries = stored.map((entry) => {
    const seen = examples[entry.category].get(entry.pattern);
    const isMadeUp = entry.examples.join() === madeUp.get(keyOf(entry.category, entry));
    return seen && isMadeUp ? { ...entry, examples: [...new Set(seen)] } : entry;
  });
  const found = all
    .filter(({ category, rule }) => !known.has(keyOf(category, rule)))
    .map(({ category, rule, index }) => ({
      id: `${category}_${index}_${madeAt}`,
      modelName: modelName || UNKNOWN,
      category,
      categoryLabel: entryLabelOf(category),
      pattern: rule.pattern,
      regex: rule.regex ?? '',
      examples: [...new Set(examples[category].get(rule.pattern) ?? [rule.example].filter((name) => !!name))],
      confidence: rule.confidence || '중간',
      isActive: true,
    }));
  return found.length > 0 ? [...entries, ...(found as NamingRuleEntry[])] : entries;
}

export const newEntry = (modelName: string | undefined): NamingRuleEntry => ({
  id: `new_${Date.now()}`,
  modelName: modelName || UNKNOWN,
  category: 'attributeLogicalName',
  categoryLabel: entryLabelOf('attributeLogicalName'),
  pattern: '',
  regex: '',
  examples: [],
  confidence: '중간',
  isActive: true,
});

/** The dictionary as it is registered, with the list as the user has it now. */
export const withEntries = (results: Results, entries: NamingRuleEntry[]): NamingRuleSurvey['step3'] => ({
  ...results.step3,
  entries,
  offered: [
    ...new Set([
      ...(results.step3?.offered ?? []),
      ...foundRules(results).map(({ category, rule }) => keyOf(category, rule)),
    ]),
  ],
});

/** Keeps the active rules as the naming rules of the model. */
export function registerNamingRuleDictionary({
  model,
  results,
  say,
}: StepJob<NamingRuleSurvey, NamingRuleSurvey['step3']>): NamingRuleSurvey['step3'] {
  const dictionary = buildNamingRuleEntries(results, model.modelName).filter(({ isActive }) => isActive);
  if (dictionary.length === 0) throw new UserError('등록할 명명규칙이 없습니다.');
  say(`${dictionary.length}개의 명명규칙이 사전에 등록되었습니다.`);
  // What was noted of a list that is not registered yet no longer counts.
  const { entries, offered } = withEntries(results, dictionary);
  return {
    entries,
    offered,
    dictionary,
    summary: {
      totalRules: dictionary.length,
      byCategory: byCategory((kind) => dictionary.filter(({ category }) => category === kind).length),
    },
    registeredAt: new Date().toISOString(),
  };
}
