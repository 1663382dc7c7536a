/*
 * Describes words for the shared DictionaryScreen. Candidates are listed as they come, and four of
 * their fields can be edited; the column of reasons is derived from flags of the row instead.
 */
import type { WordCandidate } from '@/analysis/standard/records';
import { type DictionaryDescription, DictionaryScreen } from './DictionaryScreen';
import { RowName } from './RowName';

/**
 * Flags that are not set drop out before the join: a row with both reads "수동 편집, CSV 가져오기", one
 * with neither gives an empty string.
 */
const reasonsFor = ({ manuallyEdited, imported }: WordCandidate): string =>
  [manuallyEdited && '수동 편집', imported && 'CSV 가져오기'].filter(Boolean).join(', ');

const WORDS: DictionaryDescription<
  'wordDictionary',
  'logicalWordKr' | 'logicalWordEn' | 'physicalWord' | 'description'
> = {
  list: 'wordDictionary',
  title: '단어사전',
  noun: '단어',
  subject: '단어가',
  object: '단어를',
  note: 'Step 3에서 추출된 단어 후보입니다. 논리명/물리명을 편집하고 사전에 등록하세요.',
  needs: '논리명과 물리명',
  candidatesOf: ({ wordCandidates }) => wordCandidates,
  fields: ['logicalWordKr', 'logicalWordEn', 'physicalWord', 'description'],
  columns: (editor) => [
    editor.column('logicalWordKr', '논리명(한글)', {
      // The flag belongs to the whole row, so the mark doesn't tell which field was edited.
      cell: (word) => <RowName name={word.logicalWordKr} isMarked={word.manuallyEdited} />,
    }),
    editor.column('logicalWordEn', '논리명(영어)'),
    editor.column('physicalWord', '물리명', { cell: (word) => <RowName name={word.physicalWord} /> }),
    editor.column('description', '설명', { width: 1.5 }),
    {
      key: 'usageCount',
      header: '빈도',
      // A missing count or 0 becomes 1, here and in value, so both agree.
      text: (word) => String(word.usageCount || 1),
      value: (word) => word.usageCount || 1,
      width: '0 0 5rem',
    },
    { key: 'reason', header: '변경 사유', text: reasonsFor },
  ],
  fileName: 'word_dictionary',
  headings: ['논리명(한글)', '논리명(영어)', '물리명', '설명', '사용빈도'],
  next: 'step5',
};

export const StepWordDictionary = () => <DictionaryScreen about={WORDS} />;
