import { useAppSelector } from '@/core/state/store';
import { answerQuestion, type Question, rememberDemotion, useQuestion } from '@/editing/questions';
import { applyDemotion } from '@/model/relationships/demoteIdentifier';
import { answerPropagation } from '@/model/relationships/followIdentifierChange';
import { mergeAttributes } from '@/model/relationships/mergeAttributes';
import {
  cancelAttributeConflicts,
  resolveAttributeConflicts,
} from '@/model/relationships/resolveAttributeConflicts';
import { AttributeConflictDialog } from './AttributeConflictDialog';
import { AttributeMergeDialog } from './AttributeMergeDialog';
import { IdentifierDeleteDialog } from './IdentifierDeleteDialog';
import { IdentifierPropagationDialog } from './IdentifierPropagationDialog';
import { RelationshipSettings } from './RelationshipSettings';

function QuestionDialog({ question }: { question: Question }) {
  switch (question.kind) {
    case 'conflict':
      return (
        <AttributeConflictDialog
          isOpen
          conflicts={question.conflicts}
          onConfirm={(resolution) =>
            answerQuestion(question, (model) => resolveAttributeConflicts(model, question, resolution))
          }
          onCancel={() => answerQuestion(question, (model) => cancelAttributeConflicts(model, question))}
        />
      );
    case 'propagation':
      return (
        <IdentifierPropagationDialog
          isOpen
          propagationData={question}
          onClose={() => answerQuestion(question, (model) => answerPropagation(model, question, null))}
          onConfirm={(ids) => answerQuestion(question, (model) => answerPropagation(model, question, ids))}
        />
      );
    case 'demotion':
      return (
        <IdentifierDeleteDialog
          isOpen
          {...question}
          onConfirm={(action, applyToAll) => {
            if (applyToAll) rememberDemotion(action);
            answerQuestion(question, (model) => applyDemotion(model, question.change, action));
          }}
          onCancel={() => answerQuestion(question)}
        />
      );
    case 'merge':
      return (
        <AttributeMergeDialog
          isOpen
          mergeInfo={question.mergeInfo}
          onConfirm={() => answerQuestion(question, (model) => mergeAttributes(model, question.mergeInfo))}
          onCancel={() => answerQuestion(question)}
        />
      );
  }
}

/** Asks what lines and keys leave open, one question after the other. */
export function RelationshipDialogs() {
  const question = useQuestion();
  const modelKey = useAppSelector((state) => state.base.common.modelInfo.key);
  return (
    <>
      <RelationshipSettings />
      {question?.modelKey === modelKey && <QuestionDialog key={question.id} question={question} />}
    </>
  );
}
