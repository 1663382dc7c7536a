/*
 * Shows the relationship settings and, above them, the dialog for the question that is currently
 * open. The kind of the question picks the dialog, and its callbacks either cancel the question or
 * hand answerQuestion a rule that works out the change from a model. The dialogs hold no model
 * logic themselves, so a new kind of question needs a case here and a rule in the model code.
 */
import { focusMerged } from '@/diagram/nodes/attributeFocus';
import { currentItems } from '@/editing/attributes';
import {
  answerQuestion,
  cancelQuestion,
  onceAnswered,
  type Question,
  rememberDemotion,
  useQuestion,
} from '@/editing/questions';
import type { ModelRecord } from '@/model/records/model';
import { applyDemotion } from '@/model/relationships/demoteIdentifier';
import { answerPropagation } from '@/model/relationships/followIdentifierChange';
import { keepBoth } from '@/model/relationships/keepBoth';
import type { KeyChange } from '@/model/relationships/keyChange';
import { mergeAttributes } from '@/model/relationships/mergeAttributes';
import { resolveAttributeConflicts } from '@/model/relationships/resolveAttributeConflicts';
import { AttributeConflictDialog } from './AttributeConflictDialog';
import { AttributeMergeDialog } from './AttributeMergeDialog';
import { IdentifierDeleteDialog } from './IdentifierDeleteDialog';
import { IdentifierPropagationDialog } from './IdentifierPropagationDialog';
import { conflictsInView, demotionInView, propagationInView } from './questionsInView';
import { RelationshipSettings } from './RelationshipSettings';

/**
 * The switch narrows the type of the question, so each case can read the fields of its own kind,
 * such as mergeInfo.
 */
function QuestionDialog({ question }: { question: Question }) {
  switch (question.kind) {
    case 'conflict':
      return (
        <AttributeConflictDialog
          isOpen
          conflicts={conflictsInView(question)}
          onConfirm={(resolution) =>
            answerQuestion(question, (model) => resolveAttributeConflicts(model, question, resolution))
          }
          onCancel={() => cancelQuestion(question)}
        />
      );
    // Closing this dialog without confirming cancels the question; confirming with a list of ids,
    // even an empty one, answers it.
    case 'propagation':
      return (
        <IdentifierPropagationDialog
          isOpen
          question={propagationInView(question)}
          onClose={() => cancelQuestion(question)}
          onConfirm={(ids) => answerQuestion(question, (model) => answerPropagation(model, question, ids))}
        />
      );
    case 'demotion':
      return (
        <IdentifierDeleteDialog
          isOpen
          {...demotionInView(question)}
          onConfirm={(action, applyToAll) => {
            // Remembered before the answer is given, so the choice already stands if answering
            // leads straight to another demotion.
            if (applyToAll) rememberDemotion(action, question);
            answerQuestion(question, (model) =>
              applyDemotion(model, question.entityId, question.itemId, action),
            );
          }}
          onCancel={() => cancelQuestion(question)}
        />
      );
    case 'merge': {
      const { mergeInfo } = question;
      const answer = (rule: (model: ModelRecord) => KeyChange) => {
        // Read before answerQuestion runs, because the answer may change the attributes and
        // focusMerged is given the rows as they were before.
        const rows = currentItems(mergeInfo.entityId);
        answerQuestion(question, rule);
        // The answer may raise the next question, which has the keyboard until then.
        const goOn = () => focusMerged(mergeInfo, rows);
        // The same function serves for both callbacks, so the focus moves on in the same way
        // whichever of them is called.
        onceAnswered(goOn, goOn);
      };
      return (
        <AttributeMergeDialog
          isOpen
          mergeInfo={mergeInfo}
          onConfirm={() => answer((model) => mergeAttributes(model, mergeInfo))}
          onAdd={() => answer((model) => keepBoth(model, mergeInfo))}
          onCancel={() => cancelQuestion(question)}
        />
      );
    }
  }
}

/** Asks what lines and keys leave open, one question after the other. */
export function RelationshipDialogs() {
  // The id of the question is the key of its dialog below. Two questions of the same kind in a row
  // therefore get separate dialogs, and nothing typed or ticked in the first carries over into the
  // second.
  const question = useQuestion();
  return (
    <>
      <RelationshipSettings />
      {question && <QuestionDialog key={question.id} question={question} />}
    </>
  );
}
