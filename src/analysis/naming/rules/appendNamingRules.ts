import { byCategory, type NamingRules } from './records';

/** The rules of an earlier survey with the new ones of a later survey behind them. */
export const appendNamingRules = (earlier: NamingRules, found: NamingRules): NamingRules =>
  byCategory((category) => {
    const rules = [...(earlier[category] ?? [])];
    for (const rule of found[category] ?? []) {
      const isKnown = rules.some(({ pattern, regex }) => pattern === rule.pattern && regex === rule.regex);
      if (!isKnown) rules.push(rule);
    }
    return rules;
  });
