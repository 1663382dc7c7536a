import type { TermCandidateEntry } from '@/analysis/candidates/term/records';
import { hasHangul } from '@/analysis/candidates/term/termNames';
import type { WordCandidateEntry } from '@/analysis/candidates/word/records';
import { groupBy } from '@/model/records/groupBy';
import { ATTRIBUTE_NAME_RULES, ENTITY_NAME_RULES, validateName } from './fitness';
import type { NameRow, RuledName } from './records';

type Names = Pick<NameRow, 'origin' | 'name' | 'physicalName'> & Partial<NameRow>;

/** Infers a name from that of the table where it says nothing, and takes out what belongs in no name. */
export function refineEntityNameByRule({ origin, name, physicalName }: Names): RuledName {
  const reasons: string[] = [];
  let refinedName = name;
  const inferred = physicalName.replace(/^(?:TB|TBL)_/, '').replaceAll('_', ' ');
  if (inferred && (!name || /^[A-Z_]+$/.test(name))) {
    refinedName = inferred;
    reasons.push('물리명에서 추정');
  }
  const cleaned = refinedName.replace(/[^\w가-힣\s]/g, '');
  if (cleaned !== refinedName) {
    refinedName = cleaned;
    reasons.push('특수문자 제거');
  }
  const needsLLM = reasons.length > 0 || !validateName(refinedName, ENTITY_NAME_RULES).isValid;
  return { origin, refinedName, reasons, needsLLM };
}

export interface Dictionaries {
  words: WordCandidateEntry[];
  terms: TermCandidateEntry[];
}

/** Finds the name of an entry by any of its keys. Of several entries the first counts; an empty key finds none. */
function namesBy<Entry>(
  entries: Entry[],
  keysOf: (entry: Entry) => string[],
  nameOf: (entry: Entry) => string,
) {
  const names = new Map<string, string>();
  for (const entry of entries) {
    for (const key of keysOf(entry)) {
      if (key && !names.has(key.toUpperCase())) names.set(key.toUpperCase(), nameOf(entry));
    }
  }
  return (key: string) => names.get(key.toUpperCase()) ?? '';
}

/** Endings that name nothing by themselves. Other single letters do, such as 월. */
const MERE_ENDING = /^[명수액율률]$/;

/** Puts a name together from the words of a physical one. Without one of them it would say something else. */
function joinWords(physicalName: string, wordOf: (piece: string) => string): string {
  const words = physicalName.split('_').filter(Boolean).map(wordOf);
  const name = words.every(Boolean) ? words.join('') : '';
  return MERE_ENDING.test(name) ? '' : name;
}

/** By which the tables of one subject are known, such as ORDERS and TB_ORDER_ITEM. */
const stemOf = (table: string): string =>
  table
    .replace(/^TBL?_/i, '')
    .slice(0, 3)
    .toUpperCase();

/**
 * Whether a name says more than its column, and so would be wrong in another table: REG_NO is the 주민등록번호 of some, and
 * STAT_CD the 주문상태 of 주문 and 주문이력. A Korean word seldom has more than two letters.
 */
function isOfTheirOwn(tables: string[], name: string, physicalName: string): boolean {
  if (name.length > physicalName.split('_').length * 2.5) return true;
  const [stem] = tables.filter((table) => !hasHangul(table)).map(stemOf);
  return tables.every((table) =>
    hasHangul(table) ? table.includes(name.slice(0, 2)) : stemOf(table) === stem,
  );
}

/** Finds the name on which most tables agree for a column, and at least two. */
function sharedNames(rows: NameRow[]): (physicalName: string) => string {
  const tablesBy = new Map<string, Map<string, Map<string, string>>>();
  for (const { isValid, physicalName, name, entityId, entityName } of rows) {
    // A single word, such as NAME, means something else in each table.
    if (!isValid || !physicalName.includes('_')) continue;
    const column = physicalName.toUpperCase();
    const names = tablesBy.get(column) ?? new Map<string, Map<string, string>>();
    tablesBy.set(column, names.set(name, (names.get(name) ?? new Map()).set(entityId, entityName)));
  }
  return (physicalName) => {
    const names = [...(tablesBy.get(physicalName.toUpperCase()) ?? [])]
      .filter(([name, tables]) => tables.size > 1 && !isOfTheirOwn([...tables.values()], name, physicalName))
      .sort(([, some], [, others]) => others.size - some.size);
    return names[0]?.[0] ?? '';
  };
}

/** The words of a physical name, however they are written: CUST_NO, custNo or CUSTNO. */
const wordsOf = (physicalName: string): string[] =>
  physicalName
    .replace(/([a-z])([A-Z])/g, '$1_$2')
    .replace(/([a-z]{2})(no|nm|cd|id|dt|yn|amt|qty|cnt|name|code|date|type)$/i, '$1_$2')
    .toUpperCase()
    .split('_')
    .filter(Boolean);

/** Finds the terms that most columns of their name bear, and at least two. */
function usualTerms(terms: TermCandidateEntry[]): (term: TermCandidateEntry) => boolean {
  const counts = new Map<string, number>();
  const keysOf = ({ physicalName, logicalName }: TermCandidateEntry) =>
    ['', logicalName].map((name) => `${physicalName.toUpperCase()} ${name}`);
  for (const term of terms) {
    for (const key of keysOf(term)) counts.set(key, (counts.get(key) ?? 0) + term.usageCount);
  }
  return (term) => {
    const [all = 0, own = 0] = keysOf(term).map((key) => counts.get(key));
    return own > 1 && own > all / 2;
  };
}

/** Whether a word such as PAY stands for a table such as TB_PAYMENT. */
const isShortFor = (word: string, table: string): boolean =>
  wordsOf(table).some((part) => {
    let at = -1;
    return [...word].every((letter, i) => {
      at = part.indexOf(letter, at + 1);
      return i === 0 ? at === 0 : at > 0;
    });
  });

/**
 * Tells names that belong to another entity than the column's own: 결제유형 for TYPE_CD does, but 결제번호 for PAY_NO says
 * no more than the column. Tables without a name, or with a number such as TBCM110, can't tell.
 */
function namesOfOthers(rows: NameRow[]): (name: string, column: Names) => boolean {
  const tables = new Map(rows.map(({ entityName, tableName }) => [entityName, tableName]));
  return (name, { entityName = '', physicalName }) => {
    const starts = Array.from(name, (_, i) => name.slice(0, name.length - i));
    const owner = starts.find((start) => tables.has(start)) ?? '';
    const table = tables.get(owner);
    if (!table || /\d/.test(table) || entityName.startsWith(owner)) return false;
    const [word = ''] = wordsOf(physicalName);
    return !isShortFor(word, table);
  };
}

/** A column in its table: that of a survey may have got another logical name since. */
const placeOf = (table: string, column: string): string => column && `${table}.${column}`;

/**
 * A rule that reads attribute names out of physical ones: as a whole in the dictionary of terms, else word by word, else
 * as the other tables in `rows` call the column.
 */
export function attributeRuleOf(
  { words, terms }: Dictionaries,
  rows: NameRow[] = [],
): (names: Names) => RuledName {
  const wordOf = namesBy(
    words,
    (entry) => [entry.physicalWord, entry.englishWord],
    (entry) => entry.logicalWord,
  );
  const korean = terms.filter(({ logicalName }) => hasHangul(logicalName) && !MERE_ENDING.test(logicalName));
  const isUsual = usualTerms(korean);
  const termOf = namesBy(
    // A typing error stands in one column, the name that is meant in many.
    korean.sort((a, b) => b.usageCount - a.usageCount),
    (term) => [
      ...term.usageLocations.map((at) =>
        placeOf(at.entityPhysicalName || at.entityLogicalName, at.attrPhysicalName),
      ),
      // A single word, such as NAME, means something else in each table.
      wordsOf(term.physicalName).length > 1 || isUsual(term) ? term.physicalName : '',
    ],
    (entry) => entry.logicalName,
  );
  const isOfOther = namesOfOthers(rows);
  const sharedOf = sharedNames(rows);
  const columnOf = ({ entityId = '', physicalName }: Names) => placeOf(entityId, physicalName);
  const columns = groupBy(rows, columnOf);
  return (row) => {
    const { origin, name, physicalName, entityName = '', tableName } = row;
    const reasons: string[] = [];
    let refinedName = name;
    // Where a line has brought a key beside a column of its name, such as NO, nobody knows which of them a survey means.
    const isAlone = (columns.get(columnOf(row)) ?? []).length < 2;
    // What the survey has come to for this very column says most, unless it only repeats a name that doesn't fit.
    const own = isAlone ? termOf(placeOf(tableName || entityName, physicalName)) : '';
    const usual = termOf(physicalName);
    const term = own && own !== name ? own : isOfOther(usual, row) ? '' : usual;
    const found = [
      [joinWords(physicalName, wordOf), '단어 사전 활용'],
      [term, '용어 사전 활용'],
    ];
    // A Korean name of its own may say more than the column, as 2차승인일자 does.
    const common = hasHangul(name) || found.some(([known]) => known) ? '' : sharedOf(physicalName);
    const shared = isOfOther(common, row) ? '' : common;
    found.push([shared, '다른 엔터티의 속성명 활용']);
    for (const [known, reason] of found) {
      if (!known || known === name) continue;
      refinedName = known;
      reasons.push(reason);
    }
    return {
      origin,
      refinedName,
      reasons,
      needsLLM: !shared && !validateName(refinedName, ATTRIBUTE_NAME_RULES).isValid,
    };
  };
}
