import { buildDomainName, describeType } from '@/analysis/standard/names/domainName';
import type { AttributeAnalysisResult, CriteriaStep } from '@/analysis/standard/records';
import type { ResultColumn } from '@/ui/table/columns';
import '@/analysis/standard/standard.css';

const hasWords = ({ extractedWords }: AttributeAnalysisResult) => extractedWords.length > 0;

export const partMark = (row: AttributeAnalysisResult) => (hasWords(row) ? 'P✓' : 'P✗');
/** An attribute without words gets no name, however often it is analysed. */
export const stateText = (row: AttributeAnalysisResult) =>
  row.status === 'completed' && row.matchedBy !== 'no_words' ? '완료' : '대기';
/** Marks an attribute that needs the attention of the user. */
export const toneOfAttribute = (row: AttributeAnalysisResult) => (hasWords(row) ? undefined : 'bad');

export const ATTRIBUTE_FILTERS = {
  'P✓ 분해 성공': hasWords,
  'P✗ 분해 실패': (row: AttributeAnalysisResult) => !hasWords(row),
};

/** The words of a name, each for itself. */
export const WordChips = ({ words }: { words: string[] }) =>
  words.length > 0 ? (
    <span className="word-chips">
      {words.map((word, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a word may come twice
        <span key={i}>{word}</span>
      ))}
    </span>
  ) : (
    '-'
  );

/** As "전체 300/1,200개" when the criteria leave some out. */
export const describeCount = (count: number, allCount: number): string =>
  `전체 ${[...new Set([count, allCount])].map((number) => number.toLocaleString()).join('/')}개`;

/** Whose attributes these are: another model may be on show by now. */
export const describeModels = ({ selectedModels: [first, ...others] }: CriteriaStep): string =>
  `대상: ${first?.name ?? '-'}${others.length > 0 ? ` 외 ${others.length}개 모델` : ''}`;

type Column = ResultColumn<AttributeAnalysisResult>;

const STATE: Column = {
  key: 'status',
  header: '상태',
  text: (row) => `${partMark(row)} ${hasWords(row) ? stateText(row) : '-'}`,
  width: '0 0 5.5rem',
};
const MODEL: Column = { key: 'modelName', header: '모델', text: (row) => row.modelName };
const OTHERS: Column[] = [
  {
    key: 'entity',
    header: '엔터티',
    text: (row) => [row.entityLogicalName, row.entityPhysicalName],
    width: 1.2,
  },
  {
    key: 'reconstructedLogicalNameKr',
    header: '논리명(한글)',
    text: (row) => row.reconstructedLogicalNameKr,
    width: 1.2,
  },
  {
    key: 'reconstructedLogicalNameEn',
    header: '논리명(영어)',
    text: (row) => row.reconstructedLogicalNameEn,
    width: 1.3,
  },
  { key: 'physicalName', header: '물리명', text: (row) => row.physicalName, width: 1.2 },
  {
    key: 'extractedWords',
    header: '추출 단어',
    text: (row) => row.extractedWords.join(' '),
    cell: (row) => <WordChips words={row.extractedWords} />,
    width: 1.4,
  },
  {
    key: 'domain',
    header: '도메인',
    text: buildDomainName,
    cell: (row) => <span title={describeType(row)}>{buildDomainName(row) || '-'}</span>,
    width: 0.7,
  },
  { key: 'logicalName', header: '설명(원본)', text: (row) => row.logicalName },
];

export const SAMPLE_COLUMNS: Column[] = [STATE, ...OTHERS];
export const ATTRIBUTE_COLUMNS: Column[] = [STATE, MODEL, ...OTHERS];
