import { Check, Undo2, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useAlike } from '@/analysis/results/useAlike';
import { Button, ConfirmDialog } from '@/ui/kit';
import type { Judgement } from './judgement';
import type { TermCandidateRow } from './records';

interface Options<Row extends TermCandidateRow> {
  rows: Row[];
  judgement: Judgement<Row>;
  onTurn: (rows: Row[], turnedCount: number) => void;
  onRestore: (rows: Row[]) => void;
  /** Asks whether all rows of the same names are meant. */
  question: (about: { logical: string; physical: string; count: number; next: boolean }) => ReactNode;
  oneText: string;
  /** The button that leaves all as it was; without it only closing the question does that. */
  cancelText?: string;
}

/** The question that the later steps ask. `metText` is what they call a row that meets the criteria. */
export const askAboutNamesakes =
  (metText: string): Options<TermCandidateRow>['question'] =>
  ({ logical, physical, count, next }) => (
    <>
      <p>
        동일한 용어명을 가진 항목이 <strong>{count}개</strong> 있습니다.
      </p>
      <p>논리명: {logical || '-'}</p>
      <p>물리명: {physical || '-'}</p>
      <p>모든 항목을 {next ? metText : '미충족'}으로 변경하시겠습니까?</p>
    </>
  );

/** Lets the user say by hand whether a row meets the criteria, for it alone or for all of its names. */
export function useJudging<Row extends TermCandidateRow>(options: Options<Row>) {
  const { rows, judgement, onTurn, onRestore, question, oneText, cancelText } = options;
  const { asked, press, pressOne, asking } = useAlike<Row>(
    (row) => judgement.alike(rows, row),
    (chosen) => onTurn(judgement.turn(rows, chosen), chosen.length),
  );

  const mark = (row: Row, { isMet = judgement.isMet(row), isFixed = false } = {}) => (
    <span className="result-tools">
      {judgement.isByHand(row) && (
        <Button
          size="xs"
          variant="plain"
          title="원래 값으로 원복"
          icon={<Undo2 />}
          onClick={() => onRestore(judgement.restore(rows, row))}
        />
      )}
      <Button
        size="xs"
        variant="plain"
        title="클릭하여 기준 충족 여부 변경"
        aria-label={isMet ? '충족' : '미충족'}
        className={judgement.isByHand(row) ? 'mark-by-hand' : isMet ? 'mark-met' : 'mark-unmet'}
        icon={isMet ? <Check /> : <X />}
        disabled={isFixed}
        onClick={() => press(row)}
      />
    </span>
  );

  const dialog = (
    <ConfirmDialog
      {...asking}
      confirmText="모두 변경"
      cancelText={cancelText ?? oneText}
      onCancel={cancelText ? asking.onClose : pressOne}
      extraButton={cancelText ? { text: oneText, onClick: pressOne } : undefined}
    >
      {asked &&
        question({
          ...judgement.namesOf(asked.row),
          count: asked.alike.length,
          next: !judgement.isMet(asked.row),
        })}
    </ConfirmDialog>
  );
  return { mark, dialog };
}
