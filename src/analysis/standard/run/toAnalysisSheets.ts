/*
 * Lays out the result of a full run as the five sheets of a workbook. The first sheet holds pairs
 * of item and value about the run and its naming criteria; the others list attributes, words,
 * terms and domains. Each list passes through a mapper that fixes the Korean column names and
 * their order, and then through a helper that puts a running number in front. Nothing is stored or
 * changed here: the sheets depend on the result, the model key and the clock.
 */
import { buildDomainName } from '@/analysis/standard/names/domainName';
import type {
  AttributeAnalysisResult,
  DomainCandidate,
  FullRunResult,
  TermCandidate,
  WordCandidate,
} from '@/analysis/standard/records';
import type { Sheet, SheetRow } from '@/exchange/spreadsheet/sheets';

export const SHEETS = {
  metadata: '분석메타정보',
  attributes: '조사대상 속성 목록',
  words: '단어사전 후보',
  terms: '용어사전 후보',
  domains: '도메인사전 후보',
} as const;

export const DONE = '완료';
const OPEN = '대기';
export const NO_WORDS = '분해실패';
const VERSION = '1.1';

/**
 * Only 'pending' counts as open. A row without a status is reported as done.
 */
const statusText = ({ status }: { status?: string }) => (status === 'pending' ? OPEN : DONE);

/**
 * Numbers follow the position in the list, from 1. The row is spread last, so a mapper that set 번호
 * itself would override the number.
 */
const numbered = (rows: SheetRow[]): SheetRow[] => rows.map((row, i) => ({ 번호: i + 1, ...row }));

/**
 * An attribute that yielded no words is marked 분해실패 whatever its status says, because the word
 * count is tested first.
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
 * 출처예시 names at most three sources to stay readable, while 출처전체 keeps the whole list as JSON.
 * Without sources the former is undefined and the latter '[]'.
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
  // Rules that are switched off or have an empty pattern are left out. If none remain, the cell
  // gets an empty text instead of '[]'.
  const rules = physical.wordExclusionRules.filter(({ enabled, pattern }) => enabled && pattern);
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
  // String() turns the mixed values into text, so a completed flag of true becomes 'true'. The
  // rows keep the order in which the metadata properties are written.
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
