/*
 * Edits what marks an entity as a core one. The three rule groups aren't spelled out:
 * `RuleGroupEditor` reads the rules of its group from the record and renders a `RuleEditor` for
 * each, which in turn shows only the pattern lists its rule has. A rule added to the defaults thus
 * gets its switch and weight without a change here, while its `scoring` numbers have no control.
 * Only the result settings are listed by hand.
 */
import { Activity } from 'lucide-react';
import { isRecord } from '@/core/support/nested';
import { Checkbox, CheckPart, EnabledPart, Fold, ListPart, NumberPart, useRecordPart } from '@/ui/kit';
import { CriteriaSection, WeightBox, WeightText } from './CriteriaSection';

/**
 * Each `group` must be a key of `defaultCoreEntityCriteria`, as it becomes the start of the paths;
 * a misspelt one would show nothing.
 */
export const CoreEntitySection = () => (
  <CriteriaSection
    title="핵심엔터티 파악 기준"
    icon={<Activity size={16} aria-hidden />}
    tag="구조/의미/속성 분석"
    example={
      '자식 엔터티가 많고(구조), "고객", "상품"처럼 핵심 명칭을 가지며(의미), 감사 컬럼이 있으면(속성) 핵심엔터티로 판단'
    }
  >
    <RuleGroupEditor group="structural" title="구조 분석" />
    <RuleGroupEditor group="semantic" title="의미 분석" />
    <RuleGroupEditor group="attribute" title="속성 분석" />
    <Fold isInner title="결과 설정">
      <NumberPart path="result.topN" label="상위 N개 표시" min={1} max={50} isWhole isBounded />
      <NumberPart path="result.minScore" label="최소 점수 기준" min={0} max={100} isWhole isBounded />
      <CheckPart path="result.showAllEntities" label="모든 엔터티 표시" />
    </Fold>
  </CriteriaSection>
);

/**
 * A group without a record of rules vanishes altogether, its title and switch included. The rules
 * appear in the order of their keys, and the title shows a weight of 0.4 as "(40%)".
 */
function RuleGroupEditor({ group, title }: { group: string; title: string }) {
  const [rules] = useRecordPart(`${group}.rules`);
  if (!isRecord(rules)) return null;
  return (
    <Fold
      isInner
      lead={<EnabledPart path={`${group}.enabled`} label={title} />}
      title={
        <>
          {title}
          <WeightText path={`${group}.weight`} />
        </>
      }
      aside={<WeightBox path={`${group}.weight`} label={`${title} 가중치`} />}
    >
      {Object.keys(rules).map((rule) => (
        <RuleEditor key={rule} path={`${group}.rules.${rule}`} />
      ))}
    </Fold>
  );
}

/**
 * The keys are the fields of a rule that may hold patterns, in the order shown. `suffixPatterns`
 * has the last two by default, `coreNamePatterns` the first, and `nameLength` none.
 */
const PATTERN_LISTS = { patterns: '패턴:', corePatterns: '핵심 패턴:', excludePatterns: '제외 패턴:' };

function RuleEditor({ path }: { path: string }) {
  const [rule] = useRecordPart(path);
  // Read on its own path, though it is part of `rule`, to get the function that changes just this
  // value.
  const [enabled, enable] = useRecordPart(`${path}.enabled`);
  if (!isRecord(rule)) return null;
  // Labels both the checkbox and, for screen readers, the weight, so a rule needs a description to
  // be told from the others.
  const description = String(rule.description ?? '');
  // Only an explicit false turns a rule off; one without the field counts as on. Its weight and
  // patterns are then disabled but keep their values.
  const isOff = enabled === false;
  return (
    <div className="criteria-rule">
      <div className="flex items-center gap-3">
        <Checkbox className="grow" checked={!isOff} onChange={enable}>
          {description}
        </Checkbox>
        가중치:
        <WeightBox path={`${path}.weight`} label={`${description} 가중치`} disabled={isOff} />
      </div>
      {Object.entries(PATTERN_LISTS)
        .filter(([list]) => Array.isArray(rule[list]))
        .map(([list, label]) => (
          <ListPart key={list} path={`${path}.${list}`} label={label} disabled={isOff} />
        ))}
    </div>
  );
}
