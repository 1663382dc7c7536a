/*
 * Renders small labels coloured by a CSS class built from their tone, and a variant that turns a
 * confidence word into a tone and a Korean label.
 */
import type { ReactNode } from 'react';
import { classNames } from '@/ui/kit';
import './frame.css';

export type Tone = 'green' | 'amber' | 'red' | 'gray' | 'blue' | 'purple';

interface Props {
  tone?: Tone;
  title?: string;
  children: ReactNode;
}

export const Chip = ({ tone = 'gray', title, children }: Props) => (
  <span className={classNames('chip', `chip-${tone}`)} title={title}>
    {children}
  </span>
);

const CONFIDENCES: Record<string, { tone: Tone; label: string }> = {
  high: { tone: 'green', label: '높음' },
  medium: { tone: 'amber', label: '보통' },
};

/** How sure an analysis is. */
export function ConfidenceChip({ confidence }: { confidence: string }) {
  // `low` has no entry, so it gets the gray chip here.
  const { tone, label } = CONFIDENCES[confidence] ?? { tone: 'gray', label: '낮음' };
  return <Chip tone={tone}>{label}</Chip>;
}
