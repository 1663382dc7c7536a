/*
 * Runs the check of the names against the rules and shows its result: figures for each category, a
 * notice about names without a rule, and a table of one category at a time. Everything comes from
 * the result of step 2, so before the first run the table is empty and the figures, notice and
 * foot are absent. The chosen category is the one local state, and it picks both the rows and the
 * set of columns. The notice leads back to step 1 for further rules when the language model is in
 * use and unmatchedNames still has something to offer.
 */
import { CircleCheck, CircleX, WandSparkles } from 'lucide-react';
import { useState } from 'react';
import { ResultFoot } from '@/analysis/results/ResultFoot';
import { ResultView } from '@/analysis/results/ResultView';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { Button, Segment } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { unmatchedNames } from './extractRules';
import {
  CATEGORIES,
  categories,
  countRules,
  type NameCategory,
  type NameValidationRow,
  type NamingRuleSurvey,
} from './records';
import './rules.css';

/**
 * One shared list, so the table gets the same array on each render while there is no result.
 */
const NO_ROWS: NameValidationRow[] = [];
const FILTERS = {
  매칭: ({ matched }: NameValidationRow) => matched,
  미매칭: ({ matched }: NameValidationRow) => !matched,
};

/**
 * Shows the plain value of a field, with an empty text for a missing one instead of "undefined".
 * What is given in more comes last and therefore wins, even where it is undefined.
 */
const column = (
  key: keyof NameValidationRow,
  header: string,
  more?: Partial<ResultColumn<NameValidationRow>>,
): ResultColumn<NameValidationRow> => ({ key, header, text: (row) => String(row[key] ?? ''), ...more });

/**
 * Setting text to undefined takes away the default of column(), which would give the words "true"
 * and "false" here.
 */
const STATE = column('matched', '상태', {
  text: undefined,
  // Turns the state into a number: 1 for a matched name, 0 for an unmatched one.
  value: ({ matched }) => Number(matched),
  cell: ({ matched }) =>
    matched ? (
      <CircleCheck size={16} className="mark-met" aria-label="매칭" />
    ) : (
      <CircleX size={16} className="name-unmatched" aria-label="미매칭" />
    ),
  width: '0 0 4.5rem',
});
const MODEL = column('modelName', '모델');
/**
 * The matched rule is an object, which the default text would turn into "[object Object]"; so the
 * text is taken away and the cell draws pattern and expression itself.
 */
const RULE = column('matchedRule', '매칭 규칙', {
  text: undefined,
  cell: ({ matchedRule }) =>
    matchedRule ? (
      <div className="result-two-lines">
        <div>{matchedRule.pattern}</div>
        <div className="font-mono">{matchedRule.regex}</div>
      </div>
    ) : (
      <span className="name-unmatched">매칭되는 규칙 없음</span>
    ),
  width: 2,
});
/**
 * Both kinds of table read the same field and differ in the header alone.
 */
const nameColumn = (header: string) =>
  column('name', header, {
    cell: ({ name, matched }) => <span className={matched ? undefined : 'name-unmatched'}>{name}</span>,
  });
/**
 * Built once outside the component, so the columns stay the same arrays from render to render.
 * Attributes get one column more, because the same attribute name can occur in several entities.
 */
const ENTITY_COLUMNS = [STATE, nameColumn('엔터티명'), MODEL, RULE];
const ATTRIBUTE_COLUMNS = [STATE, nameColumn('속성명'), column('entityName', '소속 엔터티'), MODEL, RULE];

/**
 * Both limits belong to the better look: 80 is high, 79 and 50 are partial, 49 is unmatched.
 */
function rateLook(rate: number): string {
  if (rate >= 80) return 'confidence-high';
  return rate >= 50 ? 'mark-partial' : 'name-unmatched';
}

/** Shows which names follow a rule, and which follow none. */
export function StepRuleValidation() {
  const { results, result, run, goToStep, outdatedHint, llm } = useStepRun<NamingRuleSurvey, 'step2'>();
  const [category, setCategory] = useState<NameCategory>('entityLogicalName');
  // Comes after the hooks, which React must see in the same order on each render. Without rules
  // there is nothing to check against, so the user is sent to step 1.
  if (countRules(results.step1?.namingRules) === 0) {
    return (
      <div className="result-empty">
        <p className="mb-3">먼저 명명규칙 후보 도출을 실행해주세요.</p>
        <Button size="sm" onClick={() => goToStep('step1')}>
          Step 1로 이동
        </Button>
      </div>
    );
  }
  // Both are undefined until a check has run, and the parts below that need them test for this.
  const { statistics, summary } = result ?? {};

  return (
    <>
      <StepHead runLabel={result ? '재검증' : '검증 실행'} onRun={() => run()} hint={outdatedHint}>
        명명규칙 정규식으로 전체 항목 검증
      </StepHead>
      {statistics && (
        <div className="rule-counts">
          {categories.map((key) => {
            // The pair shown is matched / unmatched, not matched / total: 3 names of which 2 match
            // read "2 / 1". The small count in the category switch is another pair, unmatched /
            // total.
            const { matched, unmatched, matchRate } = statistics[key];
            return (
              <section key={key} aria-label={CATEGORIES[key]}>
                <h5>{CATEGORIES[key]}</h5>
                <p>
                  <span>
                    {matched.toLocaleString()} /{' '}
                    <span className={unmatched > 0 ? 'name-unmatched' : undefined}>
                      {unmatched.toLocaleString()}
                    </span>
                  </span>
                  <span className={rateLook(matchRate)}>{matchRate}% 매칭</span>
                </p>
              </section>
            );
          })}
        </div>
      )}
      {summary && summary.unmatchedItems > 0 && (
        <p className="rule-notice">
          {summary.unmatchedItems}개 항목이 명명규칙에 매칭되지 않습니다.
          {llm.useLLM && unmatchedNames(results) && (
            <Button size="xs" icon={<WandSparkles />} onClick={() => goToStep('step1')}>
              추가 규칙 도출
            </Button>
          )}
        </p>
      )}
      <ResultView
        label={CATEGORIES[category]}
        rows={result?.verificationResult[category] ?? NO_ROWS}
        columns={category.startsWith('entity') ? ENTITY_COLUMNS : ATTRIBUTE_COLUMNS}
        rowKey={({ id }) => String(id)}
        rowHeight={48}
        filters={FILTERS}
        figures={
          <Segment
            size="xs"
            value={category}
            onChange={([value]) => setCategory(value as NameCategory)}
            aria-label="명칭 구분"
          >
            {categories.map((key) => (
              <Segment.Item key={key} value={key}>
                {CATEGORIES[key]}
                {statistics && <CategoryCount {...statistics[key]} />}
              </Segment.Item>
            ))}
          </Segment>
        }
        emptyText={result ? '데이터가 없습니다' : '검증을 실행해주세요'}
      />
      {summary && (
        <ResultFoot label="검증일시" timestamp={result?.timestamp}>
          <span>
            전체 {summary.totalItems}개 | 매칭 {summary.matchedItems}개 | 미매칭 {summary.unmatchedItems}개
          </span>
          <Button size="xs" onClick={() => goToStep('step1')}>
            이전 단계
          </Button>
          <Button size="xs" onClick={() => goToStep('step3')}>
            다음: 사전 등록
          </Button>
        </ResultFoot>
      )}
    </>
  );
}

/**
 * Shows unmatched / total, so 1 name of 3 without a rule reads "(1/3)". A constant may stand below
 * the component that uses it, since it is read when rendering, after the module has loaded.
 */
const CategoryCount = ({ unmatched, total }: { unmatched: number; total: number }) => (
  <span className="rule-category-count">
    (<span className={unmatched > 0 ? 'name-unmatched' : undefined}>{unmatched}</span>/{total})
  </span>
);
