import type { ModelRecord } from '@/model/records/model';
import { nodesOf } from './collectRecursively';
import { applyDemotion } from './demoteIdentifier';
import { answerPropagation, followIdentifierChange } from './followIdentifierChange';
import { changedTo, type KeyChange, type KeyQuestion } from './keyChange';
import { resolveAttributeConflicts } from './resolveAttributeConflicts';

/**
 * Answers the questions of a change where many changes come at once and nobody can be asked: new identifiers reach
 * all their keys, keys keep their names, and those of a lost identifier stay as ordinary attributes.
 */
export function settleChange({ model, questions }: KeyChange): ModelRecord {
  let next = model;
  const waiting = [...questions];
  for (let question = waiting.shift(); question; question = waiting.shift()) {
    const answer = answerTo(next, question);
    next = answer.model;
    waiting.unshift(...answer.questions);
  }
  return next;
}

function answerTo(model: ModelRecord, question: KeyQuestion): KeyChange {
  switch (question.kind) {
    case 'follow-up':
      return followIdentifierChange(model, question, 'keep');
    case 'demotion':
      return applyDemotion(model, question.entityId, question.itemId, 'keep');
    case 'conflict':
      return resolveAttributeConflicts(model, question, 'duplicate');
    case 'propagation': {
      const nodes = nodesOf(question.changes.flatMap(({ tree }) => tree));
      const followers = question.mode === 'add' ? nodes.map(({ id }) => id) : [];
      return answerPropagation(model, question, followers);
    }
    default:
      return changedTo(model);
  }
}
