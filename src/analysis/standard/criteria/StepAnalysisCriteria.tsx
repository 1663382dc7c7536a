/*
 * Lets the user set scope and naming criteria, have the naming detected by a language model, and
 * confirm the lot as the result of step 1. Edits live in local state and are also noted as a
 * draft; only `confirm` and `store` turn them into confirmed criteria. Whether the step counts as
 * confirmed isn't stored but worked out at each render, by comparing the stored step with the
 * present scope and criteria. A change of scope drops earlier results, after a question if the
 * full run has any.
 */
import { RotateCw, WandSparkles } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { LlmBar } from '@/analysis/asking/LlmBar';
import type { AnalysisCriteria, CriteriaStep, StandardAnalysis } from '@/analysis/standard/records';
import { countUnnamed } from '@/analysis/standard/run/collectTargets';
import { lookUpChosen } from '@/analysis/standard/run/findChosenModels';
import { knownWords } from '@/analysis/standard/run/readAnalysis';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { tellUser } from '@/core/bus/tellUser';
import { useAppSelector } from '@/core/state/store';
import { completeFrom } from '@/core/support/nested';
import { labelModels } from '@/model/records/labelModels';
import { countAttributes, countEntities } from '@/model/records/lookups';
import { identityOf } from '@/model/records/model';
import { Alert, Button, Checkbox, Question } from '@/ui/kit';
import { buildNamingPatternPrompt } from './buildNamingPatternPrompt';
import { DetectionDetails } from './DetectionDetails';
import { DEFAULT_CRITERIA } from './defaultCriteria';
import { ExistingDictionary } from './ExistingDictionary';
import { NamingRules } from './NamingRules';
import { forgetResults, startNewAnalysisIteration } from './renewRecord';
import { useDetection } from './useDetection';
import '@/analysis/standard/standard.css';

/**
 * Sorting makes the order of models irrelevant: keys b, a and a, b both give
 * `["model",["a","b"]]`. It sorts the array it is given, so hand it one whose order doesn't
 * matter.
 */
const scopeTextOf = (scope: CriteriaStep['scope'], keys: string[]) => JSON.stringify([scope, keys.sort()]);

/**
 * Stands in when a draft is noted with nothing confirmed. Its empty `selectedModels` makes both
 * `isOtherScope` and `isConfirmed` false, so the step asks for confirmation without warning of a
 * changed scope.
 */
const NOT_CONFIRMED = {
  scope: 'model',
  selectedModels: [],
  analysisCriteria: DEFAULT_CRITERIA,
  completed: false,
} as const satisfies CriteriaStep & { completed: false };

const format = (count: number) => count.toLocaleString();

/** Fixes what is analysed, and how its names are written. */
export function StepAnalysisCriteria() {
  const { model, modelKey, results, targetModels, isProjectScope, change, note, goToStep, llm, setLlm } =
    useStepRun<StandardAnalysis, 'step1'>();
  const openModels = Object.values(useAppSelector(({ base }) => base.common.multiModelData));
  const record = useAppSelector((state) => state.base.daExtension.standardAnalysisWorkflow[modelKey]);
  const stored = results.step1;
  // Read once, when the step opens: the draft goes before the confirmed criteria, as it is the
  // later state. Changes to the stored step afterwards don't reach this state.
  const [criteria, setCriteria] = useState<AnalysisCriteria>(() =>
    completeFrom(DEFAULT_CRITERIA, stored?.draft ?? stored?.analysisCriteria),
  );
  // Starts with the initial criteria, so that merely opening the step notes no draft.
  const kept = useRef(criteria);
  // Criteria are kept before they are confirmed: a look at another step would lose what was set and paid for.
  useEffect(() => {
    // The effect has no dependency list and runs after every render. This check lets it write only
    // when the criteria object was replaced; without it, each render would note the draft again.
    if (criteria === kept.current) return;
    kept.current = criteria;
    // Only `draft` changes. The confirmed `analysisCriteria` stay as they were, so `isConfirmed`
    // can still tell the two apart.
    note({ ...(stored ?? NOT_CONFIRMED), draft: criteria });
  });
  // The callback below may run many renders after it was made. Through this ref it reaches the
  // criteria of the latest render instead of those it closed over.
  const latest = useRef(criteria);
  latest.current = criteria;
  const { detection, detect } = useDetection(model, llm, ({ physical, logical, physicalHasPrefix }) => {
    // `criteria` are those with which the detection began.
    const now = latest.current;
    // An edit replaces the object of its side, so the same identity means untouched. If the user
    // ticks camelCase while the detection runs, `physical` is a new object and keeps his choice,
    // while the detected `logical` is still taken over.
    const [isPhysicalFree, isLogicalFree] = [
      now.physical === criteria.physical,
      now.logical === criteria.logical,
    ];
    // Starts from `now`, so that edits made elsewhere in the meantime, such as the filter,
    // survive. `physicalHasPrefix` belongs to the detected physical side and comes or stays out
    // with it.
    setCriteria({
      ...now,
      ...(isPhysicalFree && { physical, physicalHasPrefix }),
      ...(isLogicalFree && { logical }),
    });
    // Tells `useDetection` whether the whole result was taken over; false means the user's own
    // edits held at least one side.
    return isPhysicalFree && isLogicalFree;
  });
  const [showsDetails, setShowsDetails] = useState(false);
  // Names the question that is open; with undefined both are closed.
  const [question, setQuestion] = useState<'scope' | 'iteration'>();

  // A shallow merge: whoever changes something inside `physical` or `logical` has to pass that
  // whole part.
  const edit = (changes: Partial<AnalysisCriteria>) => setCriteria({ ...criteria, ...changes });

  const targetKeys = targetModels.map(identityOf);
  // Labels are made among the open models of this project only. A target without one falls back to
  // its model name.
  const labels = labelModels(openModels.filter(({ projectNm }) => projectNm === model.projectNm));
  // What confirming would store, built anew at each render. `leftOut` holds the open models that
  // aren't targets, so the record also tells what was there but not chosen.
  const chosen: CriteriaStep = {
    scope: isProjectScope ? 'project' : 'model',
    selectedModels: targetModels.map((target) => ({
      key: identityOf(target),
      name: labels.get(target.key) ?? target.modelName,
    })),
    leftOut: openModels.filter((model) => !targetKeys.includes(identityOf(model))).map(identityOf),
    analysisCriteria: criteria,
  };
  // A stored model that is open is compared by its present identity, a closed one by its stored
  // key. With nothing confirmed yet there is no other scope, and confirming needs no warning.
  const isOtherScope =
    !!stored?.selectedModels?.length &&
    scopeTextOf(
      stored.scope,
      lookUpChosen(stored, openModels, modelKey).map(({ chosen: { key }, model: open }) =>
        open ? identityOf(open) : key,
      ),
    ) !== scopeTextOf(chosen.scope, targetKeys);
  // Compared as text, so the order in lists counts. From `['snake_case','camelCase']`, unticking
  // snake_case and ticking it again gives `['camelCase','snake_case']`, and the criteria have to
  // be confirmed anew.
  const isConfirmed =
    !!stored?.selectedModels?.length &&
    !isOtherScope &&
    JSON.stringify(stored.analysisCriteria) === JSON.stringify(criteria);

  const attributeCount = targetModels.reduce((sum, { attrs }) => sum + countAttributes(attrs), 0);
  const isFiltered = criteria.filterOnlyEmptyOrSameLogicalName;
  // False without the filter, and the display then falls back to the plain total. With it, 12
  // unnamed of 340 attributes read "12/340".
  const filteredText = isFiltered && `${format(countUnnamed(targetModels))}/${format(attributeCount)}`;

  const store = () => {
    // The known words are gathered before the results are forgotten and go into the new step, so a
    // change of scope doesn't lose them.
    const words = [...knownWords(results)];
    if (isOtherScope) forgetResults(modelKey);
    // Without any known words the field is left out rather than stored as an empty list.
    change(words.length > 0 ? { ...chosen, knownWords: words } : chosen);
  };
  // With another scope it asks first only if step 3 has a result. Otherwise it stores at once, and
  // `store` still forgets what the old scope had left.
  const confirm = () => {
    if (targetModels.length === 0) return tellUser('분석할 모델을 선택해주세요.', 'warning');
    if (isOtherScope && results.step3) setQuestion('scope');
    else store();
  };

  // Holds the earlier rounds, so the one under way is shown as one more: two entries give "#3".
  const iterations = record?.iterations ?? [];
  // The details view gets these same objects and hands one back on a toggle, where it is matched
  // by identity. Copies made in between would match nothing.
  const rules = criteria.physical.wordExclusionRules;
  return (
    <>
      <div className="criteria-part">
        <strong>분석 기준 정의</strong>
        <span className="grow text-xs text-quiet">분석 범위와 용어 추출 기준을 설정합니다.</span>
        {iterations.length > 0 && <span>반복 #{iterations.length + 1}</span>}
        {isConfirmed && <span className="mark-met">완료 ✓</span>}
        {results.step3 && (
          <Button size="xs" icon={<RotateCw />} onClick={() => setQuestion('iteration')}>
            새 반복
          </Button>
        )}
      </div>

      <div className="criteria-part">
        <h6>가. 분석 범위</h6>
        <span>{isProjectScope ? `프로젝트 "${model.projectNm}"` : '현재 모델'}</span>
        <span>{targetModels.length} 모델</span>
        <span>{format(targetModels.reduce((sum, { nodes }) => sum + countEntities(nodes), 0))} 엔터티</span>
        <span>{filteredText || format(attributeCount)} 속성</span>
        <Checkbox
          title="속성명(논리명)이 없거나, 있더라도 속성물리명과 동일한 속성만 분석 대상으로 합니다"
          checked={isFiltered}
          onChange={(isOn) => edit({ filterOnlyEmptyOrSameLogicalName: isOn })}
        >
          논리명 없는 속성만 {filteredText && `(${filteredText})`}
        </Checkbox>
      </div>

      <div className="criteria-part">
        <h6>나. 용어 기준 선택</h6>
        <Button
          size="xs"
          icon={<WandSparkles />}
          disabled={detection?.status === 'running'}
          onClick={() => void detect()}
        >
          {detection?.status === 'running' ? '감지 중...' : 'LLM 자동감지'}
        </Button>
        <LlmBar
          llm={llm}
          setLlm={setLlm}
          isNeeded
          usageInfo={detection?.usageInfo}
          writePrompt={() => {
            // The prompt is written from the current model alone, even if the scope is the
            // project. Without entities there is nothing to show the language model, so the user
            // is told and no prompt is returned.
            if (countEntities(model.nodes) > 0) return buildNamingPatternPrompt(model);
            tellUser('분석할 엔터티가 없습니다.', 'warning');
            return undefined;
          }}
          title="명명규칙 자동감지 프롬프트"
          onRun={detect}
        />
      </div>
      <Alert
        showIcon
        type={
          { running: 'info', success: 'success', partial: 'warning', failed: 'danger', none: 'info' }[
            detection?.status ?? 'none'
          ] as 'info'
        }
      >
        {detection?.message ??
          'LLM 자동감지 버튼 클릭 시 명명규칙을 자동 분석합니다. 아래 설정은 참고용입니다.'}{' '}
        {detection?.detected && (
          <Button size="xs" variant="plain" onClick={() => setShowsDetails(!showsDetails)}>
            {showsDetails ? '상세 숨기기' : '상세 보기'}
          </Button>
        )}
      </Alert>

      {showsDetails && detection?.detected ? (
        <DetectionDetails
          detected={detection.detected}
          rules={rules}
          onToggle={(rule, enabled) =>
            edit({
              physical: {
                ...criteria.physical,
                wordExclusionRules: rules.map((other) => (other === rule ? { ...rule, enabled } : other)),
              },
            })
          }
        />
      ) : (
        <NamingRules criteria={criteria} onEdit={edit} />
      )}

      <ExistingDictionary modelKey={modelKey} models={targetModels} criteria={criteria} onEdit={edit} />

      <footer className="criteria-foot">
        {isConfirmed ? (
          <Button size="sm" variant="solid" onClick={() => goToStep('step2')}>
            다음 단계
          </Button>
        ) : (
          <Button size="sm" variant="solid" onClick={confirm}>
            선택 확인
          </Button>
        )}
      </footer>

      <Question
        isOpen={question === 'scope'}
        type="warning"
        title="조사 범위 변경"
        confirmText="초기화 후 변경"
        onClose={() => setQuestion(undefined)}
        onConfirm={store}
      >
        <p>이미 전체 실행된 분석 결과가 있습니다.</p>
        <p>
          조사 범위를 변경하면 <strong>기존 분석 결과가 초기화</strong>됩니다.
        </p>
        <p>계속하시겠습니까?</p>
      </Question>
      <Question
        isOpen={question === 'iteration'}
        type="warning"
        title="새 반복"
        message="분석 결과를 비우고 처음부터 다시 시작합니다. 사전은 그대로 남습니다."
        confirmText="시작"
        onClose={() => setQuestion(undefined)}
        onConfirm={() => {
          startNewAnalysisIteration(modelKey);
          // Noted here by hand: the criteria object hasn't changed, so the effect above wouldn't
          // write it. It comes after the new start and leaves the step unconfirmed, with the
          // present criteria as its draft.
          note({ ...NOT_CONFIRMED, draft: criteria });
        }}
      />
    </>
  );
}
