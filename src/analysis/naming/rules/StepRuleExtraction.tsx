/*
 * Screen of the first step: it starts the search for naming rules and lists what was found by
 * category. Three ways lead to a run: a fresh survey, a further one for names that no rule
 * matches, and one with a prompt that the user has reworded. All go through `run`, and the screen
 * then draws from the step's `result`; only the search text is its own state.
 */
import { Search, WandSparkles } from 'lucide-react';
import { useState } from 'react';
import { LlmBar } from '@/analysis/asking/LlmBar';
import { LLM_IS_OFF } from '@/analysis/asking/llmModels';
import { ResultFoot } from '@/analysis/results/ResultFoot';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { Button, Input } from '@/ui/kit';
import {
  askForRules,
  extractFurtherRules,
  extractRules,
  promptFor,
  targetsForLlm,
  unmatchedNames,
} from './extractRules';
import { RegexText } from './RegexText';
import { CATEGORIES, categories, countRules, type NamingRule, type NamingRuleSurvey } from './records';
import './rules.css';

/**
 * Any other confidence, a missing one included, falls back to the low look where the rule is
 * drawn.
 */
const CONFIDENCE_LOOKS: Record<string, string> = { 높음: 'confidence-high', 중간: 'confidence-middle' };

/**
 * The sought text must be in lower case already, as only the rule's own texts are lowered here:
 * 'tb_' finds '^TB_[A-Z]+$', 'TB_' would find nothing. An empty search lets through each rule that
 * has at least one of the three texts.
 */
const holds =
  (sought: string) =>
  ({ pattern, example, regex }: NamingRule) =>
    [pattern, example, regex].some((text) => text?.toLowerCase().includes(sought));

/** Asks a language model for the rules that the names follow, and shows them by what they are for. */
export function StepRuleExtraction() {
  const { model, targetModels, isProjectScope, results, result, run, llm, setLlm, goToStep } = useStepRun<
    NamingRuleSurvey,
    'step1'
  >();
  // `models` are those that can be asked about; with none, neither a run nor a prompt is offered.
  // `leftOut` is shown as a note to the user.
  const { models, leftOut } = targetsForLlm({ model, targetModels });
  const [search, setSearch] = useState('');
  // Taken from the results of all steps, not just this one, since it is the check of names that
  // shows which of them match no rule.
  const unmatched = unmatchedNames(results);
  // Counts without regard to the search, so a search that finds nothing doesn't bring up the
  // request to run the survey.
  const ruleCount = countRules(result?.namingRules);

  return (
    <>
      <StepHead
        runLabel={result ? '재조사' : '조사 실행'}
        canRun={models.length > 0 && llm.useLLM}
        onRun={() => run(extractRules)}
        hint={!llm.useLLM && LLM_IS_OFF}
      >
        <span>
          분석 대상:{' '}
          {isProjectScope ? `프로젝트 (${targetModels.length}개 모델)` : model.modelName || '현재 모델'}
        </span>
      </StepHead>
      {leftOut && <p className="survey-note">{leftOut}</p>}
      {unmatched && (
        <p className="rule-notice">
          명명규칙에 매칭되지 않는 항목이 있습니다. 추가 분석을 실행하면 새로운 규칙이 기존 규칙에 병합됩니다.
          <Button
            size="xs"
            icon={<WandSparkles />}
            disabled={!llm.useLLM}
            onClick={() => run((job) => extractFurtherRules(job, unmatched))}
          >
            추가 분석
          </Button>
        </p>
      )}
      <LlmBar
        llm={llm}
        setLlm={setLlm}
        usageInfo={result?.usageInfo}
        writePrompt={models.length > 0 ? () => promptFor(models) : undefined}
        onRun={(prompt) => run((job) => askForRules(job, prompt))}
      />
      {ruleCount === 0 ? (
        <p className="result-empty">조사를 실행해주세요</p>
      ) : (
        <>
          <div className="result-bar">
            <p className="rule-summary">{result?.summary}</p>
            <Input
              size="xs"
              className="w-44"
              placeholder="규칙 검색..."
              aria-label="규칙 검색"
              prefix={<Search size={14} aria-hidden />}
              value={search}
              onChange={({ target }) => setSearch(target.value)}
            />
          </div>
          <div className="rule-cards">
            {categories.map((category) => {
              // A category may be absent from the result. The heading counts what is left after
              // the search, while the foot keeps the total: with 5 rules and 2 hits they say 2 and
              // 5.
              const rules = (result?.namingRules[category] ?? []).filter(holds(search.trim().toLowerCase()));
              return (
                <section key={category} aria-label={CATEGORIES[category]}>
                  <h5>
                    {CATEGORIES[category]} <span>{rules.length}개 규칙</span>
                  </h5>
                  {rules.length === 0 && <p className="result-empty">규칙 없음</p>}
                  {rules.map(({ pattern, regex, example, confidence = '' }) => (
                    <article key={`${pattern}\n${regex}`}>
                      <p>
                        {pattern}
                        <span className={CONFIDENCE_LOOKS[confidence] ?? 'confidence-low'}>{confidence}</span>
                      </p>
                      {regex && (
                        <p>
                          regex: <RegexText regex={regex} />
                        </p>
                      )}
                      {example && <p>예: {example}</p>}
                    </article>
                  ))}
                </section>
              );
            })}
          </div>
        </>
      )}
      {result && (
        <ResultFoot label="분석일시" timestamp={result.timestamp}>
          <span>총 {ruleCount}개 규칙</span>
          <Button size="xs" onClick={() => goToStep('step2')}>
            다음: 명명규칙 검증
          </Button>
        </ResultFoot>
      )}
    </>
  );
}
