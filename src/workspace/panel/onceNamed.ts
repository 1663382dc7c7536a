import type { MouseEvent } from 'react';
import { onceAnswered, openQuestion } from '@/editing/questions';

/** For the press on a row that brings another model on show: it closes an open name. If that raises a question, no click comes any more. */
export const onceNamed =
  (show: () => void) =>
  (event: MouseEvent): void => {
    if (event.button !== 0) return;
    (document.activeElement as HTMLElement | null)?.blur();
    if (!openQuestion()) return;
    onceAnswered(show);
    // The row would take the keyboard from the question: Enter then showed the other model, and nothing was answered.
    event.preventDefault();
  };
