/*
 * Presets `Question` for deleting: Enter confirms unless `focusCancel` is set, and the caller's
 * own props, spread last, replace the presets.
 */
import { Question, type QuestionProps } from './Question';

export type DangerQuestionProps = Pick<
  QuestionProps,
  'isOpen' | 'title' | 'message' | 'confirmText' | 'focusCancel' | 'onConfirm' | 'onClose'
>;

/** Asks before something goes. */
export const DangerQuestion = ({ focusCancel = false, ...question }: DangerQuestionProps) => (
  <Question
    width={420}
    type="danger"
    confirmText="삭제"
    confirmButtonColor="red-600"
    focusConfirm={!focusCancel}
    focusCancel={focusCancel}
    {...question}
  />
);
