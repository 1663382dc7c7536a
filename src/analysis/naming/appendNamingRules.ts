export interface NamingRule {
  pattern: string;
  regex?: string;
  [field: string]: unknown;
}

const LISTS = [
  'entityLogicalName',
  'entityPhysicalName',
  'attributeLogicalName',
  'attributePhysicalName',
] as const;

/** Naming rules by what they are for. */
export type NamingRules = Partial<Record<(typeof LISTS)[number], NamingRule[]>>;

/** The rules of an earlier survey with the new ones of a later survey behind them. */
export function appendNamingRules(earlier: NamingRules, found: NamingRules): NamingRules {
  const append = (list: (typeof LISTS)[number]) => {
    const rules = [...(earlier[list] ?? [])];
    for (const rule of found[list] ?? []) {
      const isKnown = rules.some(({ pattern, regex }) => pattern === rule.pattern && regex === rule.regex);
      if (!isKnown) rules.push(rule);
    }
    return rules;
  };
  return Object.fromEntries(LISTS.map((list) => [list, append(list)]));
}
