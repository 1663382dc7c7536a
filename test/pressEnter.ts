/*
 * Brings a key change to its final model by answering its open questions one after another. An
 * answer gives a new model and perhaps new questions, and pressEnter calls itself with both until
 * no question is left.
 */
import { idsMade } from '@/diagram/relationships/PropagationTree';
import type { ModelRecord } from '@/model/records/model';
import { applyDemotion, defaultAction } from '@/model/relationships/demoteIdentifier';
import { answerPropagation, followIdentifierChange } from '@/model/relationships/followIdentifierChange';
import type { KeyChange, KeyQuestion } from '@/model/relationships/keyChange';
import { resolveAttributeConflicts } from '@/model/relationships/resolveAttributeConflicts';

/** Answers all questions of a change as Enter does in their dialogs. */
export function pressEnter({ model, questions }: KeyChange): ModelRecord {
  const [question, ...others] = questions;
  if (!question) return model;
  const answer = answerTo(model, question);
  // Questions raised by an answer come before the older ones, so one matter is settled before the
  // next begins.
  return pressEnter({ ...answer, questions: [...answer.questions, ...others] });
}

/**
 * In a conflict, one differing attribute is enough to choose "duplicate" for the whole question;
 * otherwise "replace" is chosen. A propagation is accepted with the ids made from all its trees.
 */
function answerTo(model: ModelRecord, question: KeyQuestion): KeyChange {
  switch (question.kind) {
    case 'conflict': {
      const isDifferent = question.conflicts.some((conflict) => conflict.isDifferent);
      return resolveAttributeConflicts(model, question, isDifferent ? 'duplicate' : 'replace');
    }
    case 'propagation':
      return answerPropagation(model, question, idsMade(question.changes.flatMap(({ tree }) => tree)));
    case 'demotion':
      return applyDemotion(model, question.entityId, question.itemId, defaultAction());
    case 'follow-up':
      return followIdentifierChange(model, question);
  }
}
