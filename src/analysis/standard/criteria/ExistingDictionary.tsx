import { Fragment } from 'react';
import { DictionarySizes } from '@/analysis/standard/dictionary/DictionarySizes';
import type { AnalysisCriteria, StandardAnalysis } from '@/analysis/standard/records';
import { knownWords } from '@/analysis/standard/run/readAnalysis';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { EMPTY_DICTIONARY, isRegistered } from '@/model/dictionary/standardDictionary';
import { Checkbox } from '@/ui/kit';

interface Props {
  modelKey: string;
  criteria: AnalysisCriteria;
  onEdit: (changes: Partial<AnalysisCriteria>) => void;
}

/** What the standard holds already, and whether the analysis goes by it and is kept itself. */
export function ExistingDictionary({ modelKey, criteria, onEdit }: Props) {
  const dispatch = useAppDispatch();
  const record = useAppSelector((state) => state.base.daExtension.standardAnalysisWorkflow[modelKey]);
  const dictionary = useAppSelector((state) => state.base.standardDictionary[modelKey] ?? EMPTY_DICTIONARY);
  // Words that this analysis has named already aren't asked for again, whether or not it goes by the dictionary.
  const known = knownWords((record ?? {}) as Partial<StandardAnalysis>);
  const askedAgain = dictionary.wordDictionary.filter(
    (word) => isRegistered(word) && !known.has(word.physicalWord.toUpperCase()),
  ).length;
  const options = {
    useExistingTermDict: ['용어', dictionary.termDictionary.filter(isRegistered).length],
    useExistingWordDict: ['단어', dictionary.wordDictionary.length],
    useExistingDomainDict: ['도메인', dictionary.domainDictionary.length],
  } as const;
  return (
    <div className="criteria-part">
      <h6>다. 기존 사전</h6>
      {(Object.keys(options) as (keyof typeof options)[]).map((field) => {
        const [label, count] = options[field];
        const title = field === 'useExistingTermDict' ? '사전에 등록한 용어만 활용합니다' : undefined;
        return (
          <Fragment key={field}>
            <Checkbox title={title} checked={criteria[field]} onChange={(isOn) => onEdit({ [field]: isOn })}>
              {label} ({count.toLocaleString()})
            </Checkbox>
            {field === 'useExistingWordDict' && !criteria[field] && askedAgain > 0 && (
              <span className="text-xs text-quiet">
                등록된 단어({askedAgain.toLocaleString()}개)도 다시 묻습니다.
              </span>
            )}
          </Fragment>
        );
      })}
      <Checkbox
        title="체크 시 브라우저 새로고침 후에도 분석 결과가 유지됩니다"
        checked={record?.persistWorkflow !== false}
        onChange={(persist) =>
          dispatch(workflowActions.keepWorkflow({ workflow: 'standardAnalysisWorkflow', modelKey, persist }))
        }
      >
        저장
      </Checkbox>
      {dictionary.termDictionary.length > 0 && (
        <DictionarySizes modelKey={modelKey} label={`누적 (${record?.iterations?.length ?? 0}회)`} />
      )}
    </div>
  );
}
