/*
 * Shows what a naming detection came to: a list of facts, and below it the pattern rules with a
 * checkbox each. The facts are read from `detected`, the rules from `rules`, which holds their
 * present state and may have been edited since. Nothing is kept here; a tick goes out through
 * `onToggle`, and the new state comes back in through `rules`.
 */
import type { WordExclusionRule } from '@/analysis/standard/records';
import { Checkbox } from '@/ui/kit';
import type { DetectedNaming } from './deriveNamingCriteria';
import type { NameEnds } from './namePatterns';

interface Props {
  detected: DetectedNaming;
  /** The physical rules as they stand now. */
  rules: WordExclusionRule[];
  /**
   * Gets the very object out of `rules`, not a copy: the step finds the rule to replace by
   * identity.
   */
  onToggle: (rule: WordExclusionRule, isEnabled: boolean) => void;
}

/**
 * Any other confidence, or none, misses this table and is shown as '보통'.
 */
const CONFIDENCES: Partial<Record<string, string>> = { high: '높음', low: '낮음' };

/**
 * At most three patterns are named: four found, such as A, B, C and D, read "O (A, B, C)".
 */
const describeEnds = ({ isFound, patterns }: NameEnds) =>
  isFound ? `O (${patterns.slice(0, 3).join(', ')})` : 'X';

/** What the language model has found out, in detail. */
export function DetectionDetails({ detected, rules, onToggle }: Props) {
  const { physical, logical, prefix, postfix, reasoning } = detected;
  // Only the first separator of each side decides its text. An empty `reasoning` spreads to
  // nothing, so its row is left out.
  const facts = {
    '물리명 표기법:': physical.separators[0] === 'snake_case' ? '스네이크 케이스' : '카멜/파스칼 케이스',
    '논리명:': logical.enabled ? '활성화' : '비활성화',
    '논리명 구분자:': logical.separators[0] === 'space' ? '공백' : '붙여쓰기',
    '물리명 Prefix / Postfix:': `${describeEnds(prefix.physical)} / ${describeEnds(postfix.physical)}`,
    '논리명 Prefix / Postfix:': `${describeEnds(prefix.logical)} / ${describeEnds(postfix.logical)}`,
    ...(reasoning && { '판별 근거': reasoning }),
  };
  // Rules for prefixes and postfixes are left to the cards in `NamingCard`. The heading appears
  // only if a pattern rule is left.
  const patterns = rules.filter(({ type }) => type === 'pattern');
  return (
    <section className="criteria-card" aria-label="LLM 감지 결과 상세">
      <strong>LLM 감지 결과 상세</strong>
      <dl className="detection-details">
        {Object.entries(facts).map(([label, fact]) => (
          <div key={label} className="contents">
            <dt>{label}</dt>
            <dd>{fact}</dd>
          </div>
        ))}
      </dl>
      {patterns.length > 0 && <strong>물리명 단어 제외 패턴 (LLM 감지)</strong>}
      {patterns.map((rule) => (
        <Checkbox
          key={rule.pattern}
          checked={rule.enabled}
          onChange={(isEnabled) => onToggle(rule, isEnabled)}
        >
          {rule.description} <small>({CONFIDENCES[rule.confidence ?? ''] ?? '보통'})</small>
          <small>
            {' '}
            {rule.examples?.length ? `예: ${rule.examples.slice(0, 2).join(', ')} ` : ''}패턴: {rule.pattern}
          </small>
        </Checkbox>
      ))}
    </section>
  );
}
