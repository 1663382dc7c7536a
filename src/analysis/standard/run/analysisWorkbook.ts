/*
 * Turns a full analysis result into the sheets of a workbook, and rebuilds a result from such a
 * file, which somebody may have edited in between. Both directions meet in the sheet names and
 * Korean column headings, so a heading changed in a writer must change in its reader too. Small
 * cell readers turn missing or unreadable cells into empty text, 0 or an empty list, or let the
 * caller fall back. Ids have no column: they are derived again from the content. What the metadata
 * sheet lacks is inferred from the rows where possible.
 */
import { DEFAULT_CRITERIA } from '@/analysis/standard/criteria/defaultCriteria';
import { readPhysicalSeparators } from '@/analysis/standard/criteria/deriveNamingCriteria';
import { buildDomainName } from '@/analysis/standard/names/domainName';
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
import { readWorkbook, recordsOf } from '@/exchange/spreadsheet/readWorkbook';
import type { Sheet, SheetRow } from '@/exchange/spreadsheet/sheets';

/** A result as it was read from a workbook. */
export interface ParsedAnalysis {
  /**
   * The execution history is empty after reading, and the criteria are the defaults overlaid with
   * what the metadata holds.
   */
  result: FullRunResult;
  exportTime: string;
  originalModelKey: string;
  hasMetadata: boolean;
}

/**
 * Each name except `metadata` is required on reading, so a sheet added here makes files without it
 * unreadable.
 */
const SHEETS = {
  metadata: '분석메타정보',
  attributes: '조사대상 속성 목록',
  words: '단어사전 후보',
  terms: '용어사전 후보',
  domains: '도메인사전 후보',
} as const;

/**
 * These texts are the file format for states: the readers compare with them, and a state they
 * don't recognise counts as pending.
 */
const DONE = '완료';
const OPEN = '대기';
const NO_WORDS = '분해실패';
const VERSION = '1.1';

/**
 * A missing status counts as done; only 'pending' is written as open.
 */
const statusText = ({ status }: { status?: string }) => (status === 'pending' ? OPEN : DONE);

/**
 * The number is for people. Reading ignores it and counts attributes by their position.
 */
const numbered = (rows: SheetRow[]): SheetRow[] => rows.map((row, i) => ({ 번호: i + 1, ...row }));

/**
 * Without extracted words the state is the failure text, whatever the status says; `readAttribute`
 * turns that back into 'no_words' and 'completed'.
 */
const toAttributeRow = (row: AttributeAnalysisResult): SheetRow => ({
  분해상태: row.extractedWords.length > 0 ? 'P✓' : 'P✗',
  처리상태: row.extractedWords.length > 0 ? statusText(row) : NO_WORDS,
  모델명: row.modelName,
  엔터티논리명: row.entityLogicalName,
  엔터티물리명: row.entityPhysicalName,
  '논리명(한글)': row.reconstructedLogicalNameKr,
  '논리명(영어)': row.reconstructedLogicalNameEn,
  물리명: row.physicalName,
  추출단어: row.extractedWords.join(', '),
  도메인: buildDomainName(row),
  데이터타입: row.dataType,
  길이: row.length,
  정밀도: row.precision,
  '설명(원본논리명)': row.logicalName,
});

/**
 * Three source names are there to be read by people, while the last column keeps the whole list as
 * JSON, logical names included. `readWord` prefers the JSON.
 */
const toWordRow = (word: WordCandidate): SheetRow => ({
  물리단어: word.physicalWord,
  '논리단어(한글)': word.logicalWordKr,
  '논리단어(영어)': word.logicalWordEn,
  사용횟수: word.usageCount ?? 0,
  상태: statusText(word),
  출처예시: word.sources
    ?.slice(0, 3)
    .map(({ physicalName }) => physicalName)
    .join(', '),
  출처전체: JSON.stringify(word.sources ?? []),
});

const toTermRow = (term: TermCandidate): SheetRow => ({
  '논리명(한글)': term.logicalNameKr,
  '논리명(영어)': term.logicalNameEn,
  물리명: term.physicalName,
  구성단어: term.words.join(', '),
  도메인명: term.domainName,
  사용횟수: term.usageCount ?? 0,
  상태: statusText(term),
  원본논리명: term.originalLogicalName,
});

const toDomainRow = (domain: DomainCandidate): SheetRow => ({
  도메인명: domain.name,
  데이터타입: domain.dataType,
  길이: domain.length,
  정밀도: domain.precision,
  사용횟수: domain.usageCount ?? 0,
});

/** The sheets of a workbook that holds a whole result. */
export function toAnalysisSheets(result: FullRunResult, modelKey: string): Sheet[] {
  const { physical, logical } = result.analysisCriteria;
  // Rules that are disabled or have no pattern are not written, so they don't come back on
  // reading.
  const rules = physical.wordExclusionRules.filter(({ enabled, pattern }) => enabled && pattern);
  // Each entry becomes one row of key and value, with the value as text: `completed` is stored as
  // 'true' or 'false', which the reader compares literally. The three candidate counts are not
  // read back.
  const metadata = {
    내보내기버전: VERSION,
    내보내기시간: new Date().toISOString(),
    모델키: modelKey,
    전체속성수: result.totalAttributes,
    분석완료속성수: result.analyzedAttributeCount,
    분석완료여부: result.completed,
    명명규칙케이스: logical.enabled ? 'physical_logical' : 'physical',
    물리명표기법: physical.separators.join(','),
    단어제외규칙: rules.length > 0 ? JSON.stringify(rules) : '',
    단어후보수: result.wordCandidates.length,
    용어후보수: result.termCandidates.length,
    도메인후보수: result.domainCandidates.length,
  };
  return [
    {
      name: SHEETS.metadata,
      rows: Object.entries(metadata).map(([항목, 값]) => ({ 항목, 값: String(값) })),
    },
    { name: SHEETS.attributes, rows: numbered(result.attributeResults.map(toAttributeRow)) },
    { name: SHEETS.words, rows: numbered(result.wordCandidates.map(toWordRow)) },
    { name: SHEETS.terms, rows: numbered(result.termCandidates.map(toTermRow)) },
    { name: SHEETS.domains, rows: numbered(result.domainCandidates.map(toDomainRow)) },
  ];
}

const textIn = (row: SheetRow, column: string): string => String(row[column] ?? '').trim();
/**
 * Takes the leading digits: '12개' gives 12, while an empty cell or plain text gives 0.
 */
const numberIn = (row: SheetRow, column: string): number => Number.parseInt(textIn(row, column), 10) || 0;
/**
 * Empty parts are dropped, so 'CUST, ,NO' gives two words.
 */
const listIn = (row: SheetRow, column: string): string[] =>
  textIn(row, column)
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean);
const statusIn = (row: SheetRow) => (textIn(row, '상태') === DONE ? 'completed' : 'pending');

/** The list in a cell, or nothing when it can't be read. */
function jsonIn(row: SheetRow, column: string): unknown[] | undefined {
  try {
    // An empty cell lands in the catch as well, since empty text is not valid JSON.
    const value: unknown = JSON.parse(textIn(row, column));
    // Valid JSON that is no list is treated as unreadable, so callers can rely on `??` for their
    // fallback.
    return Array.isArray(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

function readAttribute(row: SheetRow, i: number): AttributeAnalysisResult {
  const state = textIn(row, '처리상태');
  const hasNoWords = state === NO_WORDS || state === '-';
  const physicalName = textIn(row, '물리명');
  // The workbook has no column for `termPhysicalName`, so the physical name stands in. An empty
  // data type falls back to the domain text.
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
  // Only the physical name is checked; entries without one are dropped.
  const isSource = (source: unknown): source is WordSource =>
    typeof getAt(source, 'physicalName') === 'string';
  // The examples are used only when the JSON can't be read. A readable list counts even if it is
  // empty or the filter leaves nothing of it.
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
 * Terms with different logical names may share a physical name and so get the same id here;
 * `withOwnIds` tells them apart afterwards.
 */
const readTerm = (row: SheetRow): TermCandidate => ({
  id: `term_${textIn(row, '물리명').toUpperCase()}`,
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
  // The order of these fields matters, as the id joins their values: VARCHAR with length 20 and no
  // precision gives 'domain_VARCHAR|20|'.
  const type = {
    dataType: textIn(row, '데이터타입'),
    length: textIn(row, '길이'),
    precision: textIn(row, '정밀도'),
  };
  return {
    id: `domain_${Object.values(type).join('|')}`,
    name: textIn(row, '도메인명'),
    ...type,
    usageCount: numberIn(row, '사용횟수'),
  };
}

/** Two rows of a file that somebody edited may have one id. */
function withOwnIds<Item extends { id: string }>(items: Item[]): Item[] {
  // The first item keeps its id and later ones get a number: three times 'word_NO' becomes
  // 'word_NO', 'word_NO_2' and 'word_NO_3'.
  const counts = new Map<string, number>();
  return items.map((item) => {
    const count = (counts.get(item.id) ?? 0) + 1;
    counts.set(item.id, count);
    return count > 1 ? { ...item, id: `${item.id}_${count}` } : item;
  });
}

function readCriteria(metadata: SheetRow): NamingConfig {
  const separators = readPhysicalSeparators(listIn(metadata, '물리명표기법'));
  const isRule = (rule: unknown): rule is WordExclusionRule => typeof getAt(rule, 'pattern') === 'string';
  // Without metadata, this leaves the default separators, no exclusion rules and logical naming
  // switched off.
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

/** Reads what `toAnalysisSheets` has written. Fails with a message for the user. */
export async function readAnalysisWorkbook(file: File): Promise<ParsedAnalysis> {
  const workbook = await readWorkbook(file);
  // The metadata sheet is taken out of the check because its content can be inferred; the other
  // four can't be replaced.
  const { metadata: metadataSheet, ...required } = SHEETS;
  const missing = Object.values(required).filter((name) => !workbook.has(name));
  if (missing.length > 0) throw new UserError(`필수 시트가 없습니다: ${missing.join(', ')}`);
  const rowsOf = (name: string) => recordsOf(workbook.get(name) ?? []);

  // Folds the rows of key and value into a single record, so that the cell readers work on it like
  // on any row. If a key comes twice, the later row wins.
  const metadata = Object.fromEntries(rowsOf(metadataSheet).map((row) => [textIn(row, '항목'), row.값]));
  const attributeResults = rowsOf(SHEETS.attributes).map(readAttribute);
  // Rows without a physical word go before ids are made unique, so blank rows don't use up
  // numbers.
  const wordCandidates = withOwnIds(
    rowsOf(SHEETS.words)
      .map(readWord)
      .filter(({ physicalWord }) => physicalWord),
  );
  const doneCount = attributeResults.filter(({ status }) => status === 'completed').length;
  // Empty text means that the file doesn't say. Then the run counts as complete only if there are
  // attributes and all are done: 2 of 3 gives false, and so does an empty sheet.
  const completed = textIn(metadata, '분석완료여부');
  // A total that is missing, unreadable or 0 gives way to the count from the rows. The word map is
  // rebuilt from completed words only, under upper-case keys.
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
  // Missing metadata also means an empty model key, so such a file gets two warnings.
  const warnings = hasMetadata
    ? []
    : ['메타정보 시트가 없어 데이터에서 정보를 추론했습니다. 일부 정보가 정확하지 않을 수 있습니다.'];
  if (!originalModelKey) warnings.push('파일에 원본 모델 정보가 없습니다. 현재 모델에 적용됩니다.');
  else if (originalModelKey !== modelKey) {
    warnings.push(`파일의 원본 모델(${originalModelKey})이 현재 모델(${modelKey})과 다릅니다.`);
  }
  return warnings;
}
