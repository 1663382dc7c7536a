/*
 * Turns the sheets of an exported analysis back into a `FullRunResult`, and lists what the user
 * should be warned of before he takes it over. Rows become records keyed by column heading, and
 * small readers pull text, numbers, lists and JSON out of their cells. Cells that are empty or
 * can't be read give fallbacks instead of errors; only a missing required sheet makes the reading
 * fail. What the metadata sheet doesn't tell is worked out from the rows or taken from the default
 * criteria.
 */
import { DEFAULT_CRITERIA } from '@/analysis/standard/criteria/defaultCriteria';
import { readPhysicalSeparators } from '@/analysis/standard/criteria/deriveNamingCriteria';
import type {
  AttributeAnalysisResult,
  DomainCandidate,
  FullRunResult,
  NamingConfig,
  TermCandidate,
  WordCandidate,
  WordExclusionRule,
  WordSource,
} from '@/analysis/standard/records';
import { getAt } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';
import { recordsOf, type Workbook, withoutTitles } from '@/exchange/spreadsheet/readWorkbook';
import type { SheetRow } from '@/exchange/spreadsheet/sheets';
import { DONE, NO_WORDS, SHEETS } from './toAnalysisSheets';

/** A result as it was read from a workbook. */
export interface ParsedAnalysis {
  result: FullRunResult;
  exportTime: string;
  originalModelKey: string;
  hasMetadata: boolean;
}

const textIn = (row: SheetRow, column: string): string => String(row[column] ?? '').trim();
/**
 * Text that doesn't begin with a number gives 0, which callers can't tell from a real 0.
 */
const numberIn = (row: SheetRow, column: string): number => Number.parseInt(textIn(row, column), 10) || 0;
const listIn = (row: SheetRow, column: string): string[] =>
  textIn(row, column)
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean);
/**
 * Whatever differs from `DONE`, an empty cell included, counts as pending.
 */
const statusIn = (row: SheetRow) => (textIn(row, '상태') === DONE ? 'completed' : 'pending');

/** The list in a cell, or nothing when it can't be read. */
function jsonIn(row: SheetRow, column: string): unknown[] | undefined {
  try {
    // An empty cell ends in the catch as well, since `JSON.parse` throws on an empty string.
    const value: unknown = JSON.parse(textIn(row, column));
    return Array.isArray(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

function readAttribute(row: SheetRow, i: number): AttributeAnalysisResult {
  const state = textIn(row, '처리상태');
  // An attribute without words has nothing left to be named, so it counts as completed below. A
  // plain "-" is read the same way.
  const hasNoWords = state === NO_WORDS || state === '-';
  const physicalName = textIn(row, '물리명');
  return {
    index: i + 1,
    modelName: textIn(row, '모델명'),
    entityLogicalName: textIn(row, '엔터티논리명'),
    entityPhysicalName: textIn(row, '엔터티물리명'),
    logicalName: textIn(row, '설명(원본논리명)'),
    physicalName,
    termPhysicalName: physicalName,
    extractedWords: listIn(row, '추출단어'),
    dataType: textIn(row, '데이터타입') || textIn(row, '도메인'),
    length: textIn(row, '길이'),
    precision: textIn(row, '정밀도'),
    reconstructedLogicalNameKr: textIn(row, '논리명(한글)'),
    reconstructedLogicalNameEn: textIn(row, '논리명(영어)'),
    matchedBy: hasNoWords ? 'no_words' : 'word_combo',
    status: hasNoWords || state === DONE ? 'completed' : 'pending',
  };
}

function readWord(row: SheetRow): WordCandidate {
  const physicalWord = textIn(row, '물리단어');
  const isSource = (source: unknown): source is WordSource =>
    typeof getAt(source, 'physicalName') === 'string';
  // The full list in JSON comes first, less the entries without a `physicalName`. The examples
  // serve only when that cell is no list: an empty JSON list stays empty. Examples carry no
  // logical name, so it is left blank.
  return {
    id: `word_${physicalWord.toUpperCase()}`,
    physicalWord,
    logicalWordKr: textIn(row, '논리단어(한글)'),
    logicalWordEn: textIn(row, '논리단어(영어)'),
    usageCount: numberIn(row, '사용횟수'),
    status: statusIn(row),
    sources:
      jsonIn(row, '출처전체')?.filter(isSource) ??
      listIn(row, '출처예시').map((physicalName) => ({ physicalName, logicalName: '' })),
  };
}

/**
 * The id rests on the physical name in capitals, or on the original logical name where there is no
 * physical one.
 */
const readTerm = (row: SheetRow): TermCandidate => ({
  id: `term_${(textIn(row, '물리명') || textIn(row, '원본논리명')).toUpperCase()}`,
  logicalNameKr: textIn(row, '논리명(한글)'),
  logicalNameEn: textIn(row, '논리명(영어)'),
  physicalName: textIn(row, '물리명'),
  words: listIn(row, '구성단어'),
  domainName: textIn(row, '도메인명'),
  originalLogicalName: textIn(row, '원본논리명'),
  usageCount: numberIn(row, '사용횟수'),
  status: statusIn(row),
});

function readDomain(row: SheetRow): DomainCandidate {
  const type = {
    dataType: textIn(row, '데이터타입'),
    length: textIn(row, '길이'),
    precision: textIn(row, '정밀도'),
  };
  // The id is made of the type alone: VARCHAR, 20 and no precision give "domain_VARCHAR|20|".
  // Domains that differ only in name therefore share it until `withOwnIds` tells them apart.
  return {
    id: `domain_${Object.values(type).join('|')}`,
    name: textIn(row, '도메인명'),
    ...type,
    usageCount: numberIn(row, '사용횟수'),
  };
}

/** Gives each item an id of its own: in a file that somebody edited two rows may have the same one. */
function withOwnIds<Item extends { id: string }>(items: Item[]): Item[] {
  const counts = new Map<string, number>();
  return items.map((item) => {
    // The first item keeps its id and later ones are numbered from 2: three times "word_NO"
    // becomes "word_NO", "word_NO_2" and "word_NO_3".
    const count = (counts.get(item.id) ?? 0) + 1;
    counts.set(item.id, count);
    return count > 1 ? { ...item, id: `${item.id}_${count}` } : item;
  });
}

function readCriteria(metadata: SheetRow): NamingConfig {
  // Without separators that can be read the default ones apply, whereas exclusion rules that can't
  // be read leave no rules at all.
  const separators = readPhysicalSeparators(listIn(metadata, '물리명표기법'));
  const isRule = (rule: unknown): rule is WordExclusionRule => typeof getAt(rule, 'pattern') === 'string';
  return {
    ...DEFAULT_CRITERIA,
    physical: {
      separators: separators.length > 0 ? separators : DEFAULT_CRITERIA.physical.separators,
      wordExclusionRules: (jsonIn(metadata, '단어제외규칙') ?? []).filter(isRule),
    },
    logical: {
      ...DEFAULT_CRITERIA.logical,
      enabled: textIn(metadata, '명명규칙케이스') === 'physical_logical',
    },
  };
}

/** Enough of the columns to know the heading of each sheet by. */
const COLUMNS = new Set(
  '항목,값,엔터티논리명,엔터티물리명,논리명(한글),물리명,구성단어,물리단어,논리단어(한글),도메인명,데이터타입'.split(
    ',',
  ),
);

/** Reads what `toAnalysisSheets` has written. Fails with a message for the user. */
export function readAnalysisWorkbook(given: Workbook): ParsedAnalysis {
  const workbook = withoutTitles(given, (name) => COLUMNS.has(name));
  // The metadata sheet is set apart because a file may lack it: `findWarnings` then tells the
  // user, while any other missing sheet ends the reading here.
  const { metadata: metadataSheet, ...required } = SHEETS;
  const missing = Object.values(required).filter((name) => !workbook.has(name));
  if (missing.length > 0) throw new UserError(`필수 시트가 없습니다: ${missing.join(', ')}`);
  const rowsOf = (name: string) => recordsOf(workbook.get(name) ?? []);

  // The sheet has one item and its value per row. Joined into a single record it can be read with
  // the same functions as a row; if an item occurs twice, the later value counts.
  const metadata = Object.fromEntries(rowsOf(metadataSheet).map((row) => [textIn(row, '항목'), row.값]));
  const attributeResults = rowsOf(SHEETS.attributes).map(readAttribute);
  // Rows without a physical word are dropped before ids are numbered, so they use up no number.
  const wordCandidates = withOwnIds(
    rowsOf(SHEETS.words)
      .map(readWord)
      .filter(({ physicalWord }) => physicalWord),
  );
  // Stands in for the count in the metadata where that is missing or 0.
  const doneCount = attributeResults.filter(({ status }) => status === 'completed').length;
  const completed = textIn(metadata, '분석완료여부');
  // A stored completion flag outranks what the rows say. Without one, the run counts as completed
  // only if there are attributes and all of them are. Only completed words enter
  // `wordLogicalMapEntries`, keyed in capitals as the lexicon looks them up. The execution history
  // isn't read back and starts empty.
  return {
    result: {
      completed: completed
        ? completed === 'true'
        : attributeResults.length > 0 && doneCount === attributeResults.length,
      totalAttributes: numberIn(metadata, '전체속성수') || attributeResults.length,
      analyzedAttributeCount: numberIn(metadata, '분석완료속성수') || doneCount,
      attributeResults,
      wordCandidates,
      termCandidates: withOwnIds(rowsOf(SHEETS.terms).map(readTerm)),
      domainCandidates: withOwnIds(rowsOf(SHEETS.domains).map(readDomain)),
      wordLogicalMapEntries: wordCandidates
        .filter(({ status }) => status === 'completed')
        .map((word) => [word.physicalWord.toUpperCase(), { kr: word.logicalWordKr, en: word.logicalWordEn }]),
      executionHistory: [],
      analysisCriteria: readCriteria(metadata),
    },
    exportTime: textIn(metadata, '내보내기시간'),
    originalModelKey: textIn(metadata, '모델키'),
    hasMetadata: workbook.has(metadataSheet),
  };
}

/** What the user should know before he takes over such a result. */
export function findWarnings({ hasMetadata, originalModelKey }: ParsedAnalysis, modelKey: string): string[] {
  const warnings = hasMetadata
    ? []
    : ['메타정보 시트가 없어 데이터에서 정보를 추론했습니다. 일부 정보가 정확하지 않을 수 있습니다.'];
  // This is checked apart from the metadata sheet, which may be there without a model key; a file
  // without the sheet gets both warnings.
  if (!originalModelKey) warnings.push('파일에 원본 모델 정보가 없습니다. 현재 모델에 적용됩니다.');
  else if (originalModelKey !== modelKey) {
    warnings.push(`파일의 원본 모델(${originalModelKey})이 현재 모델(${modelKey})과 다릅니다.`);
  }
  return warnings;
}
