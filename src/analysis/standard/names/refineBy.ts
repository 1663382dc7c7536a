import type { RefinementRule } from '@/analysis/standard/records';
import { logWarn } from '@/core/support/logging';
import { pascalCaseToSpaced } from './splitName';

interface Names {
  logicalName: string;
  physicalName: string;
}

const escapeRegExp = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** "CUST_NO" to "camelCase", "snake_case" or "PascalCase"; any other style changes nothing. */
function convertCase(text: string, style: string): string {
  if (style === 'camelCase') return text.replace(/_([A-Za-z])/g, (_, letter: string) => letter.toUpperCase());
  if (style === 'snake_case') return text.replace(/[A-Z]/g, '_$&').toLowerCase().replace(/^_/, '');
  if (style === 'PascalCase') {
    return text.replace(/(?:^|_)([A-Za-z])/g, (_, letter: string) => letter.toUpperCase());
  }
  return text;
}

/** Turns a rule into a function that changes names, so that its expression is read only once. */
function readRule({ type, pattern = '', replacement = '', flags, target }: RefinementRule) {
  if (type === 'copy_field') {
    const source = target === 'logicalName' ? 'physicalName' : 'logicalName';
    return (names: Names) => (names[target].trim() ? names[target] : names[source]);
  }
  if (type === 'pascalcase_split') return (names: Names) => pascalCaseToSpaced(names[target]);
  if (type === 'case_convert') return (names: Names) => convertCase(names[target], pattern);
  if (!pattern) return (names: Names) => names[target];
  const expression = {
    regex_replace: () => new RegExp(pattern, flags || 'g'),
    prefix_remove: () => new RegExp(`^${escapeRegExp(pattern)}`, flags || 'i'),
    suffix_remove: () => new RegExp(`${escapeRegExp(pattern)}$`, flags || 'i'),
  }[type]();
  const text = type === 'regex_replace' ? replacement : '';
  return (names: Names) => names[target].replace(expression, text);
}

/** A function that changes names by all rules, one after another. A rule that can't be read is left out. */
export function refineBy(rules: RefinementRule[]): (names: Names) => Names {
  const steps = rules.flatMap((rule) => {
    try {
      return { target: rule.target, change: readRule(rule) };
    } catch (error) {
      logWarn('정제 규칙 적용 실패:', rule, error);
      return [];
    }
  });
  if (steps.length === 0) return (names) => names;
  return ({ logicalName, physicalName }) => {
    const refined = { logicalName, physicalName };
    for (const { target, change } of steps) refined[target] = change(refined);
    return refined;
  };
}
