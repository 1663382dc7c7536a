import { buildDomainName, type SizedType } from '@/analysis/standard/names/domainName';
import { splitName } from '@/analysis/standard/names/splitName';
import type {
  AnalysisTarget,
  AttributeAnalysisResult,
  DomainCandidate,
  TermCandidate,
  WordCandidate,
} from '@/analysis/standard/records';
import {
  type DictionaryItem,
  type DomainDictionaryItem,
  isRegistered,
} from '@/model/dictionary/standardDictionary';
import { groupBy } from '@/model/records/groupBy';
import { genericTypeOf } from '@/model/sql/dataTypes';
import { hasName, type Knowledge, type Lexicon } from './lexicon';

const MOST_EXAMPLES = 5;

/** The candidates that aren't registered yet. An entry still stands for its candidate when the user has renamed it. */
export function withoutRegistered<Item extends DictionaryItem, Candidate extends Item>(
  candidates: Candidate[],
  dictionary: Item[],
  keyOfItem: (item: Item) => string,
): Candidate[] {
  const entries = dictionary.filter(isRegistered);
  const keys = new Set(entries.map(keyOfItem));
  const ids = new Set(entries.map(({ id }) => id));
  return candidates.filter((candidate) => !keys.has(keyOfItem(candidate)) && !ids.has(candidate.id));
}

/** Gathers candidates while attributes are gone through one after another. */
interface Collector<Row, Candidate> {
  add(row: Row): void;
  list(): Candidate[];
}

/** The words of all attributes that are not known as a whole. */
export function collectWords({ termOf, nameOf }: Lexicon): Collector<AnalysisTarget, WordCandidate> {
  const words = new Map<string, WordCandidate & { sources: NonNullable<WordCandidate['sources']> }>();
  const add = (target: AnalysisTarget) => {
    if (termOf(target)) return;
    const { extractedWords, physicalName, logicalName } = target;
    for (const physicalWord of new Set(extractedWords)) {
      const key = physicalWord.toUpperCase();
      let word = words.get(key);
      if (!word) {
        const name = nameOf(key);
        word = {
          id: `word_${key}`,
          physicalWord,
          logicalWordKr: name?.kr ?? '',
          logicalWordEn: name?.en ?? '',
          usageCount: 0,
          sources: [],
          status: hasName(name) ? 'completed' : 'pending',
        };
        words.set(key, word);
      }
      word.usageCount = (word.usageCount ?? 0) + 1;
      const { sources } = word;
      const isNew = !sources.some((source) => source.physicalName === physicalName);
      if (isNew && sources.length < MOST_EXAMPLES) sources.push({ physicalName, logicalName });
    }
  };
  return { add, list: () => [...words.values()] };
}

type Typed = Record<keyof SizedType, string | number> & { dataType: string };
type NameDomain = (result: AttributeAnalysisResult) => string;

const keyOfType = ({ dataType, length, precision }: Typed): string =>
  [dataType.trim().toUpperCase(), length || '', Number(precision) || ''].join('|');

/** A standard's NUMERIC is the DECIMAL of a model, and its CHAR a VARCHAR. */
const keyOfGeneral = ({ dataType, length, precision }: Typed): string =>
  keyOfType({ dataType: genericTypeOf(dataType.trim(), String(length)) ?? dataType, length, precision });

/**
 * What a domain is called: as in the standard, where the user wants that. Of several domains with one type that one
 * counts which the standard's terms with the same last word have, or none. Proposals count where it doesn't
 * decide: the user may have renamed them.
 */
export function domainNamer({ dictionary, criteria }: Knowledge): NameDomain {
  if (!criteria.useExistingDomainDict) return buildDomainName;
  const domains = groupBy(dictionary.domainDictionary, keyOfGeneral);
  const pairOf = (words: string[], domainName: string) => `${words.at(-1)?.toUpperCase()} ${domainName}`;
  const terms = groupBy(dictionary.termDictionary.filter(isRegistered), ({ physicalName, domainName }) =>
    pairOf(splitName(physicalName, criteria.physical.separators), domainName),
  );
  return (result) => {
    const fitting = domains.get(keyOfGeneral(result)) ?? [];
    const registered = fitting.filter(isRegistered);
    const countOf = ({ name }: DomainDictionaryItem) =>
      terms.get(pairOf(result.extractedWords, name))?.length ?? 0;
    const [usual] = registered
      .filter((domain) => countOf(domain) > 0)
      .sort((a, b) => countOf(b) - countOf(a));
    const onlyOne = (some: DomainDictionaryItem[]) => {
      const same = some.filter((domain) => keyOfType(domain) === keyOfType(result));
      const [first, ...others] = same.length > 0 ? same : some;
      return others.length === 0 ? first : undefined;
    };
    return (usual ?? onlyOne(registered) ?? onlyOne(fitting))?.name ?? buildDomainName(result);
  };
}

export function collectTerms(nameDomain: NameDomain): Collector<AttributeAnalysisResult, TermCandidate> {
  const terms = new Map<string, TermCandidate>();
  /** How many terms share a physical name. */
  const counts = new Map<string, number>();
  const add = (result: AttributeAnalysisResult) => {
    const physicalName = result.termPhysicalName;
    const logicalNameKr = result.reconstructedLogicalNameKr;
    // Without words there is nothing but the old name to tell two terms apart.
    const name = result.matchedBy === 'no_words' ? result.logicalName : logicalNameKr;
    const key = `${name}|${physicalName}`.toLowerCase();
    const known = terms.get(key);
    if (known) {
      known.usageCount = (known.usageCount ?? 0) + 1;
      return;
    }
    const id = `term_${(physicalName || name).toUpperCase()}`;
    const count = (counts.get(id) ?? 0) + 1;
    counts.set(id, count);
    terms.set(key, {
      id: count > 1 ? `${id}_${count}` : id,
      logicalNameKr,
      logicalNameEn: result.reconstructedLogicalNameEn,
      physicalName,
      words: result.extractedWords,
      domainName: nameDomain(result),
      originalLogicalName: result.logicalName,
      usageCount: 1,
      status: result.status,
    });
  };
  return { add, list: () => [...terms.values()] };
}

/** The domains of all data types with their limits, the most used first. */
export function collectDomains(nameDomain: NameDomain): Collector<AttributeAnalysisResult, DomainCandidate> {
  const domains = new Map<string, DomainCandidate & { matchingAttributes: string[] }>();
  const add = (result: AttributeAnalysisResult) => {
    const { dataType, length, precision, physicalName } = result;
    if (!dataType) return;
    const type = { dataType, length, precision };
    const name = nameDomain(result);
    // No two of a type are left once those of the standard are taken out.
    const id = `domain_${Object.values(type).join('|')}`;
    const key = `${id} ${name}`;
    let domain = domains.get(key);
    if (!domain) {
      domain = {
        id,
        name,
        ...type,
        usageCount: 0,
        matchingAttributes: [],
      };
      domains.set(key, domain);
    }
    domain.usageCount = (domain.usageCount ?? 0) + 1;
    const examples = domain.matchingAttributes;
    if (examples.length < MOST_EXAMPLES && !examples.includes(physicalName)) examples.push(physicalName);
  };
  return {
    add,
    list: () => [...domains.values()].sort((a, b) => (b.usageCount ?? 0) - (a.usageCount ?? 0)),
  };
}
