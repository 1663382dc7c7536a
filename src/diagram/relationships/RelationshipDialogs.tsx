import { focusMerged } from '@/diagram/nodes/attributeFocus';
import { currentItems } from '@/editing/attributes';
import {
  answerQuestion,
  cancelQuestion,
  type Question,
  rememberDemotion,
  useQuestion,
} from '@/editing/questions';
import { applyDemotion } from '@/model/relationships/demoteIdentifier';
import { answerPropagation } from '@/model/relationships/followIdentifierChange';
import { mergeAttributes } from '@/model/relationships/mergeAttributes';
import { resolveAttributeConflicts } from '@/model/relationships/resolveAttributeConflicts';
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
          onCancel={() => cancelQuestion(question)}
        />
      );
    case 'propagation':
      return (
        <IdentifierPropagationDialog
          isOpen
          question={question}
          onClose={() => cancelQuestion(question)}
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
            answerQuestion(question, (model) =>
              applyDemotion(model, question.entityId, question.itemId, action),
            );
          }}
          onCancel={() => cancelQuestion(question)}
        />
      );
    case 'merge':
      return (
        <AttributeMergeDialog
          isOpen
          mergeInfo={question.mergeInfo}
          onConfirm={() => {
            const rows = currentItems(question.mergeInfo.entityId);
            answerQuestion(question, (model) => mergeAttributes(model, question.mergeInfo));
            focusMerged(question.mergeInfo, rows);
          }}
          onCancel={() => cancelQuestion(question)}
        />
      );
  }
}

/** Asks what lines and keys leave open, one question after the other. */
export function RelationshipDialogs() {
  const question = useQuestion();
  return (
    <>
      <RelationshipSettings />
      {question && <QuestionDialog key={question.id} question={question} />}
    </>
  );
}
