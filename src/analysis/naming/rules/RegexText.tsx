import { TriangleAlert } from 'lucide-react';
import { compileRule } from './compileRule';

/** An expression, marked when no name can be checked with it. */
export const RegexText = ({ regex }: { regex: string }) =>
  regex && !compileRule(regex) ? (
    <span className="rule-regex rule-regex-broken" title="사용할 수 없는 정규식입니다. 검증에서 제외됩니다.">
      <TriangleAlert size={12} aria-label="사용할 수 없는 정규식" /> {regex}
    </span>
  ) : (
    <span className="rule-regex">{regex}</span>
  );
