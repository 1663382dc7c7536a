import { Sparkles } from 'lucide-react';
import type { ReactNode } from 'react';
import { Fold, NumberBox, useRecordPart } from '@/ui/kit';

interface Props {
  title: string;
  icon: ReactNode;
  /** What the analysis looks at, in a few words. */
  tag: string;
  note?: string;
  /** Shown while the section is folded. */
  example: ReactNode;
  asksLLM?: boolean;
  children: ReactNode;
}

/** The criteria of one analysis. */
export const CriteriaSection = ({ title, icon, tag, note, example, asksLLM = false, children }: Props) => (
  <Fold
    icon={icon}
    title={
      <>
        {title}
        {asksLLM && (
          <span className="criteria-llm">
            <Sparkles size={12} aria-hidden />
            LLM
          </span>
        )}
      </>
    }
    aside={<span className="criteria-tag">{tag}</span>}
    note={note}
    summary={<p className="criteria-example">예시: {example}</p>}
  >
    {children}
  </Fold>
);

/** How much a part counts, from 0 to 1. The weights need not add up to 1. */
export function WeightBox({ path, label, disabled }: { path: string; label: string; disabled?: boolean }) {
  const [weight, change] = useRecordPart(path);
  return (
    <NumberBox
      size="xs"
      className="w-20 shrink-0 text-end"
      aria-label={label}
      min={0}
      max={1}
      step={0.1}
      isBounded
      disabled={disabled}
      value={typeof weight === 'number' ? weight : undefined}
      onChange={change}
    />
  );
}

/** A weight as it stands behind the title of its group. */
export function WeightText({ path }: { path: string }) {
  const [weight] = useRecordPart(path);
  if (typeof weight !== 'number') return null;
  return <span className="font-normal text-quiet">({Math.round(weight * 100)}%)</span>;
}

export const LLM_MODELS = {
  'deepseek-chat': 'DeepSeek Chat',
  'deepseek-reasoner': 'DeepSeek Reasoner',
  'claude-sonnet': 'Claude Sonnet',
};
