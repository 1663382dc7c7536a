/*
 * Puts two naming cards side by side, the physical one always open to edits and the logical one
 * only while its switch is on. Both report a whole side, which goes on to `onEdit` as the
 * `physical` or `logical` part of the criteria.
 */
import type { AnalysisCriteria } from '@/analysis/standard/records';
import { Switcher } from '@/ui/kit';
import { NamingCard } from './NamingCard';

/**
 * The keys are what is stored in `separators`, so renaming one would orphan stored choices. `as
 * const` makes the entries tuples of name and example, as the card demands.
 */
const NOTATIONS = {
  snake_case: ['스네이크 케이스', 'CHG_CD'],
  camelCase: ['카멜 케이스', 'chgCd'],
  PascalCase: ['파스칼 케이스', 'ChgCd'],
  Hungarian: ['헝가리안', 'strChgCd, sChgCd'],
} as const;
/**
 * Keys are stored values here too; the card doesn't have the compiler check them against the
 * separators.
 */
const SPACINGS = { space: ['공백', '변경 코드'], none: ['붙여쓰기', '변경코드'] } as const;

interface Props {
  criteria: AnalysisCriteria;
  /**
   * Merged at the top level only, so a nested part has to be complete. That is why the logical
   * side is spread over the old one, which keeps `enabled`. The switch passes its state before the
   * click, hence the negation.
   */
  onEdit: (changes: Partial<AnalysisCriteria>) => void;
}

/** How physical names are written, and whether the logical ones follow them. */
export const NamingRules = ({ criteria, onEdit }: Props) => (
  <div className="criteria-cards">
    <NamingCard
      head={
        <>
          <strong>물리명 명명규칙</strong> <small>(필수)</small>
        </>
      }
      note="물리명을 분해하여 단어 추출 → LLM이 논리명 추론"
      choicesLabel="표기법:"
      choices={NOTATIONS}
      side={criteria.physical}
      onChange={(physical) => onEdit({ physical })}
      hints={{ prefix: 'v, x', postfix: 'Cd, Nm', pattern: '정규식' }}
    />
    <NamingCard
      head={
        <>
          <strong>논리명 명명규칙</strong> <small className="grow">(선택)</small>
          <Switcher
            aria-label="논리명 명명규칙"
            checked={criteria.logical.enabled}
            onChange={(wasOn) => onEdit({ logical: { ...criteria.logical, enabled: !wasOn } })}
          />
        </>
      }
      note="논리명에도 명명규칙이 적용된 경우 활성화 → 물리명과 짝 맞춤"
      choicesLabel="구분자:"
      choices={SPACINGS}
      side={criteria.logical}
      onChange={(logical) => onEdit({ logical: { ...criteria.logical, ...logical } })}
      hints={{ prefix: '접두어', postfix: '접미어', pattern: '접미어' }}
      disabled={!criteria.logical.enabled}
    />
  </div>
);
