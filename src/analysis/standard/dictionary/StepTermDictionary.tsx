/*
 * Describes terms for the shared DictionaryScreen and adds a tool that relates their names to the
 * word dictionary. The component merges the registered words of the model with the word rows of
 * step 4 through namesForTerms. The resulting map decides whether the button is enabled, which
 * hint appears and which count it shows.
 */
import { RefreshCw } from 'lucide-react';
import { useMemo } from 'react';
import type { StandardAnalysis } from '@/analysis/standard/records';
import { WordChips } from '@/analysis/standard/run/attributeColumns';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { tellUser } from '@/core/bus/tellUser';
import { useAppSelector } from '@/core/state/store';
import { Button } from '@/ui/kit';
import { type DictionaryDescription, DictionaryScreen } from './DictionaryScreen';
import { doubtTerms } from './doubtTerms';
import { namesForTerms } from './namesForTerms';
import { RowName } from './RowName';
import { regenerateTermNames } from './regenerateTermNames';

const TERMS: DictionaryDescription<
  'termDictionary',
  'logicalNameKr' | 'logicalNameEn' | 'physicalName' | 'description' | 'changeReason'
> = {
  list: 'termDictionary',
  title: '용어사전',
  noun: '용어',
  subject: '용어가',
  object: '용어를',
  note: 'Step 3에서 추출된 용어 후보입니다. 논리명/물리명을 편집하고 사전에 등록하세요.',
  needs: '논리명과 물리명',
  // The original name is set after the spread, so it replaces a description that the candidate may
  // already have.
  candidatesOf: ({ termCandidates }) =>
    termCandidates.map((term) => ({ ...term, description: term.originalLogicalName })),
  fields: ['logicalNameKr', 'logicalNameEn', 'physicalName', 'description', 'changeReason'],
  columns: (editor) => [
    editor.column('logicalNameKr', '논리명(한글)', {
      cell: (term) => <RowName name={term.logicalNameKr} isMarked={term.manuallyEdited} />,
    }),
    editor.column('logicalNameEn', '논리명(영어)'),
    editor.column('physicalName', '물리명', { cell: (term) => <RowName name={term.physicalName} /> }),
    {
      key: 'words',
      header: '구성단어',
      text: (term) => term.words.join(' '),
      cell: (term) => <WordChips words={term.words} />,
    },
    { key: 'domainName', header: '도메인', text: (term) => term.domainName, width: 0.6 },
    editor.column('description', '설명'),
    editor.column('changeReason', '변경 사유'),
  ],
  fileName: 'term_dictionary',
  headings: ['논리명(한글)', '논리명(영어)', '물리명', '구성단어', '도메인', '설명', '변경사유'],
  next: 'step6',
  doubt: doubtTerms,
};

export function StepTermDictionary() {
  const { results, modelKey } = useStepRun<StandardAnalysis, 'step5'>();
  // Undefined while the model has no dictionary. Selecting the stored list itself, not a copy,
  // keeps the reference steady for the memo below.
  const standard = useAppSelector(({ base }) => base.standardDictionary[modelKey]?.wordDictionary);
  const rows = results.step4?.rows;
  // Either input may be undefined, which namesForTerms takes as an empty list; a new map is made
  // only when one of the two references changes.
  const words = useMemo(() => namesForTerms(standard, rows), [standard, rows]);
  // Counts distinct entries, not keys, because one entry can stand under two spellings: with the
  // id "word_CUST" and the physicalWord "CST" it is found by both CUST and CST, but counts once.
  const wordCount = new Set(words.values()).size;
  return (
    <DictionaryScreen
      about={TERMS}
      tools={(terms, save) => (
        <>
          <Button
            size="xs"
            icon={<RefreshCw />}
            disabled={words.size === 0 || terms.length === 0}
            title={
              words.size === 0 ? 'Step 4에서 단어사전을 먼저 완성해주세요' : '단어사전 기반으로 논리명 재생성'
            }
            onClick={() => {
              save(regenerateTermNames(terms, words));
              tellUser('단어사전 기반으로 용어 논리명이 재생성되었습니다.');
            }}
          >
            논리명 재생성 ({wordCount.toLocaleString()}개 단어)
          </Button>
          {words.size === 0 && terms.length > 0 && (
            <span className="missing-text basis-full text-xs">
              Step 4(단어사전)에서 "다음 단계" 버튼을 클릭하면 단어사전 기반으로 용어 논리명을 자동 생성할 수
              있습니다.
            </span>
          )}
        </>
      )}
    />
  );
}
