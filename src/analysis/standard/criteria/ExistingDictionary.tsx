/*
 * Offers the switches for using the existing terms, words and domains, with their counts, and the
 * one for keeping the workflow. The first three go to the criteria through `onEdit`, the last is
 * dispatched to the store by `modelKey`. Beside the word switch stands a hint on how many
 * registered words the next run would ask for again. That count walks the names of the models, so
 * it runs on deferred values inside a memoised component.
 */
import { Fragment, memo, useDeferredValue } from 'react';
import { entriesByWord } from '@/analysis/standard/dictionary/currentRows';
import { DictionarySizes } from '@/analysis/standard/dictionary/DictionarySizes';
import type { AnalysisCriteria, StandardAnalysis } from '@/analysis/standard/records';
import { findOpenWords } from '@/analysis/standard/run/describeTargets';
import { collectOnce, correctionsIn, knownWords } from '@/analysis/standard/run/readAnalysis';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import {
  EMPTY_DICTIONARY,
  isRegistered,
  type StandardDictionary,
} from '@/model/dictionary/standardDictionary';
import type { ModelRecord } from '@/model/records/model';
import { Checkbox } from '@/ui/kit';

/**
 * These are also the props of `AskedAgain`. They are handed over one by one, so that memo can
 * compare them separately.
 */
interface Asked {
  models: ModelRecord[];
  criteria: AnalysisCriteria;
  dictionary: StandardDictionary;
  /**
   * Missing as long as nothing is stored for the model; counting then goes on with an empty
   * record.
   */
  record?: Partial<StandardAnalysis>;
}

/** How many registered words the next run asks for all the same. */
function countAskedAgain({ models, criteria, dictionary, record = {} }: Asked): number {
  // Only registered words count here. With none of them, or with one of the two switches below on,
  // the answer is 0 before the names of the models are gathered.
  const registered = entriesByWord(dictionary.wordDictionary.filter(isRegistered));
  // Logical names that follow a rule of their own are no language model's matter.
  if (registered.size === 0 || criteria.useExistingWordDict || criteria.logical.enabled) return 0;
  const { targets } = collectOnce(models, criteria);
  // Later pairs win in a Map: where a word is both known and corrected, the correction stands.
  // Swapping the two spreads would bring the old name back.
  const names = new Map([...knownWords(record), ...correctionsIn(record, dictionary)]);
  const open = findOpenWords(targets, { names, dictionary, criteria, rules: [] });
  // Looked up in upper case: an open word `chg` is found under `CHG`. With three open words of
  // which two are registered, the hint says 2.
  return open.filter(({ physicalWord }) => registered.has(physicalWord.toUpperCase())).length;
}

/**
 * Without memo the deferring below would gain nothing: the urgent render still passes the old
 * values, and only because these are unchanged is the count skipped. The prop objects must
 * therefore keep their identity while nothing in them changes.
 */
const AskedAgain = memo((asked: Asked) => {
  const count = countAskedAgain(asked);
  return count > 0 ? (
    <span className="text-xs text-quiet">등록된 단어({count.toLocaleString()}개)도 다시 묻습니다.</span>
  ) : null;
});

interface Props {
  modelKey: string;
  models: ModelRecord[];
  criteria: AnalysisCriteria;
  onEdit: (changes: Partial<AnalysisCriteria>) => void;
}

/** What the standard holds already, and whether the analysis goes by it and is kept itself. */
export function ExistingDictionary({ modelKey, models, criteria, onEdit }: Props) {
  const dispatch = useAppDispatch();
  // May be undefined. The box for keeping the workflow then shows as ticked, since only an
  // explicit `false` clears it, and the number of iterations reads 0.
  const record = useAppSelector((state) => state.base.daExtension.standardAnalysisWorkflow[modelKey]);
  // The shared constant gives the selector the same object each time; a fresh literal would look
  // like a change at every store update and make the count run again.
  const dictionary = useAppSelector((state) => state.base.standardDictionary[modelKey] ?? EMPTY_DICTIONARY);
  // In a large model, to count takes longer than a key stroke in the criteria may: it waits until that is drawn.
  const asked: Asked = {
    models: useDeferredValue(models),
    criteria: useDeferredValue(criteria),
    dictionary: useDeferredValue(dictionary),
    record: useDeferredValue(record as Partial<StandardAnalysis> | undefined),
  };
  // The keys are the names of the criteria fields, so one loop can both read and edit them. Terms
  // are counted only if registered, words and domains in full.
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
            {field === 'useExistingWordDict' && <AskedAgain {...asked} />}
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
