import { useAppSelector } from '@/core/state/store';
import { focusMerged } from '@/diagram/nodes/attributeFocus';
import {
  answerQuestion,
  cancelQuestion,
  type Question,
  rememberDemotion,
  useQuestion,
} from '@/editing/questions';
import type { ModelRecord } from '@/model/records/model';
import { applyDemotion, type DemotionAction } from '@/model/relationships/demoteIdentifier';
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
          onCancel={() => cancelQuestion(question, (model) => cancelAttributeConflicts(model, question))}
        />
      );
    case 'propagation':
      return (
        <IdentifierPropagationDialog
          isOpen
          question={question}
          // Whoever wants no key of a new identifier cancels.
          onClose={() =>
            cancelQuestion(
              question,
              question.mode === 'add' ? undefined : (model) => answerPropagation(model, question, null),
            )
          }
          onConfirm={(ids) => answerQuestion(question, (model) => answerPropagation(model, question, ids))}
        />
      );
    case 'demotion': {
      const settle = (model: ModelRecord, action: DemotionAction) =>
        applyDemotion(model, question.entityId, question.itemId, action);
      return (
        <IdentifierDeleteDialog
          isOpen
          {...question}
          onConfirm={(action, applyToAll) => {
            if (applyToAll) rememberDemotion(action);
            answerQuestion(question, (model) => settle(model, action));
          }}
          onCancel={() => cancelQuestion(question, (model) => settle(model, 'keep'))}
        />
      );
    }
    case 'merge':
      return (
        <AttributeMergeDialog
          isOpen
          mergeInfo={question.mergeInfo}
          onConfirm={() => {
            answerQuestion(question, (model) => mergeAttributes(model, question.mergeInfo));
            focusMerged(question.mergeInfo);
          }}
          onCancel={() => cancelQuestion(question)}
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
      {question?.decision.after.key === modelKey && <QuestionDialog key={question.id} question={question} />}
    </>
  );
}
