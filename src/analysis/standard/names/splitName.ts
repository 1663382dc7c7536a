import type { PhysicalSeparator } from '@/analysis/standard/records';

/** Type marks before a name, such as "strUserName"; a long one is looked for first. */
const HUNGARIAN_PREFIXES =
  /^(?:str|int|bln|bool|dbl|lng|flt|obj|arr|fn|dt|num|chr|ptr|byte|[sibdlfoancpethwxyz])(?=[A-Z])/;

const LEAST_LENGTH = 2;

/** Splits before a capital after anything else, and before the last capital of a run: "XML File Name", "user ID". */
const splitAtCapitals = (text: string): string[] =>
  text
    .replace(/[^A-Z](?=[A-Z])|[A-Z](?=[A-Z][a-z])/g, '$&\n')
    .split('\n')
    .filter((word) => word.length >= LEAST_LENGTH);

const splitCamelCaseWords = (name: string): string[] => splitAtCapitals(name.replace(/[^A-Za-z0-9]/g, ''));

/** "FPICnt" → "FPI Cnt" */
export const pascalCaseToSpaced = (text: string): string => splitAtCapitals(text).join(' ');

/** The words of a physical name, written as they stand there. */
export function splitName(name: string, separators: readonly PhysicalSeparator[]): string[] {
  const parts = name.split('_').filter((part) => part.trim());
  if (separators.includes('Hungarian')) {
    return parts.flatMap((part) => splitCamelCaseWords(part.replace(HUNGARIAN_PREFIXES, '')));
  }
  const isCamel = separators.includes('camelCase') || separators.includes('PascalCase');
  return isCamel ? parts.flatMap(splitCamelCaseWords) : parts;
}
