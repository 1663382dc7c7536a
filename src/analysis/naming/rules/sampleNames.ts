import type { ModelRecord } from '@/model/records/model';
import { collectNames } from './collectNames';
import { byCategory, type NameCategory } from './records';

const ENTITY_SAMPLES = 10;
const ATTRIBUTE_SAMPLES = 30;

const isLogical = (name: string) => /[가-힣]/.test(name);
const isPhysical = (name: string) => /^[A-Za-z]/.test(name);

const SAMPLING: Record<NameCategory, { isWanted(name: string): boolean; choose(names: string[]): string[] }> =
  {
    entityLogicalName: { isWanted: isLogical, choose: (names) => names.slice(0, ENTITY_SAMPLES) },
    entityPhysicalName: { isWanted: isPhysical, choose: (names) => names.slice(0, ENTITY_SAMPLES) },
    attributeLogicalName: { isWanted: isLogical, choose: spread },
    attributePhysicalName: { isWanted: isPhysical, choose: spread },
  };

/** Whether a rule for this kind can be read from the name: from a logical name in English it can't. */
export const canShowRule = (category: NameCategory, name: string): boolean =>
  SAMPLING[category].isWanted(name);

/** Short lists whole, of longer ones every tenth name or less, from everywhere in the list. */
function spread(names: string[]): string[] {
  if (names.length <= ATTRIBUTE_SAMPLES) return names;
  const count = Math.min(Math.ceil(names.length / 10), ATTRIBUTE_SAMPLES);
  return Array.from({ length: count }, (_, i) => names[Math.floor((i * names.length) / count)]);
}

/** Different names that show how a model names things; only some of those in `among`, if given. */
export function sampleNames(
  models: ModelRecord[],
  among?: Record<NameCategory, string[]>,
): Record<NameCategory, string[]> {
  const found = collectNames(models);
  return byCategory((category) => {
    const { isWanted, choose } = SAMPLING[category];
    const wanted = among && new Set(among[category]);
    const names = new Set(found[category].map(({ name }) => name));
    return choose([...names].filter((name) => isWanted(name) && (!wanted || wanted.has(name))));
  });
}
