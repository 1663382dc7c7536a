/*
 * Adds, changes and deletes the lines between entities when a tool call asks for it. The tools
 * that name two ends first look these up, return a ready failure if one is missing, and otherwise
 * pass the edit on and turn its answer into a message. Inferred relationships take another path:
 * they refer to entities by id and may be older than the model, so they are checked against the
 * active model just before they are drawn.
 */
import { activeModel } from '@/core/state/store';
import type { Answer } from '@/editing/answer';
import { connect, deleteLine, setIdentifying, suggestLines } from '@/editing/relationships';
import { areaOf, sizeOfNode } from '@/model/layout/boxSize';
import { freePlaceBelow } from '@/model/layout/freePlaces';
import type { RelType } from '@/model/records/edges';
import { areJoined, attributesOf, getOutgoingEdges } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import type { EntityBox, Point } from '@/model/records/nodes';
import { isIdentifying } from '@/model/relationships/carriedKeys';
import { requestLine } from '@/model/relationships/createRelationship';
import { wantedCount } from './analysisTools';
import { type InferredRelationship, inferRelationships } from './inferRelationships';
import { entitiesOf } from './queries';
import type { ToolExecutionResult, ToolInput } from './records';
import { ENDS, failure, joinLines, type ToolTable, tell } from './tool';

/** Entities nearer or further than this are hard to read as a pair. */
const GOOD_DISTANCE = { least: 150, most: 500 };
/**
 * Counted from the parent's position to the child's, along x. It lies within the good distance, so
 * a child placed here isn't moved again by the next call unless the search for a free place took
 * it more than 400 down: 300 across and 400 down make exactly 500.
 */
const STEP_ASIDE = 300;

/**
 * The two entities a relationship tool speaks of: those that the user picked among namesakes, else those whose names
 * are written as in the model.
 */
function findEnds(input: ToolInput, model: ModelRecord) {
  // The names stay as given for use in messages; only the comparison below trims them.
  const [source, target] = [textOf(input.sourceEntityName), textOf(input.targetEntityName)];
  // A picked id decides alone: if no entity has it, the name isn't tried instead. A blank name
  // finds nothing, even where an entity has a blank name itself. Among namesakes without a pick
  // the first in the model wins.
  const find = (name: string, chosenId: unknown) =>
    entitiesOf(model).find(({ id, data }) =>
      chosenId ? id === chosenId : !!name.trim() && data.entityName.trim() === name.trim(),
    );
  const parent = find(source, input._resolvedSourceId);
  const child = find(target, input._resolvedTargetId);
  // The result has either both ends or `missing`, so callers must test `missing` first; after that
  // the compiler knows that the ends exist.
  return parent && child
    ? { source, target, parent, child }
    : { source, target, missing: missingEnds(source, target) };
}

const missingEnds = (source: string, target: string): ToolExecutionResult =>
  failure(`엔터티를 찾을 수 없습니다. 소스: ${source}, 타겟: ${target}`);

/** The line from the first entity to the second, else the one that leads back, and how many others join them. */
function findLineBetween(input: ToolInput, model: ModelRecord) {
  const { missing, source, target, parent, child } = findEnds(input, model);
  if (missing) return { missing };
  const find = (from: EntityBox, to: EntityBox) =>
    getOutgoingEdges(model.edges, from.id).filter((edge) => edge.target === to.id);
  // Lines in the asked direction come first, so they win over those that lead back. With one line
  // each way, `line` is the forward one and one other is counted. The set matters when both names
  // mean the same entity: both searches then find the same lines, which would otherwise count
  // twice.
  const [line, ...others] = new Set([...find(parent, child), ...find(child, parent)]);
  const pair = `"${source}"와 "${target}" 간의 관계`;
  return line
    ? { pair, line, otherCount: others.length }
    : { missing: failure(`${pair}를 찾을 수 없습니다.`) };
}

/** A free place beside its parent for a child that stands too near or too far. */
function findBetterPlace(model: ModelRecord, parent: EntityBox, child: EntityBox): Point | undefined {
  // An entity that is joined to itself can't stand beside itself.
  if (parent === child) return undefined;
  const { x, y } = parent.position;
  // Measured between the two positions, not between the borders of the boxes. Both limits belong
  // to the good range, so a child at exactly 150 or 500 stays.
  const distance = Math.hypot(child.position.x - x, child.position.y - y);
  if (distance >= GOOD_DISTANCE.least && distance <= GOOD_DISTANCE.most) return undefined;
  // The child is left out so that the place it is about to leave doesn't block it. Every other
  // node counts as an obstacle, not just entities.
  const others = model.nodes.filter((node) => node.id !== child.id).map((node) => areaOf(node, model.attrs));
  return freePlaceBelow(sizeOfNode(child, attributesOf(model, child.id)), { x: x + STEP_ASIDE, y }, others);
}

interface LineWish {
  parent: EntityBox;
  child: EntityBox;
  kind: RelType;
  isConfirmed: boolean;
  /** Where the child goes first. */
  position?: Point;
}

/** Draws a line. One undo takes back the line and the move. */
function draw(model: ModelRecord, { parent, child, kind, isConfirmed, position }: LineWish): Answer {
  // The line is requested with a copy of the child at its new place, which leaves the model's own
  // node untouched. The position also goes to `connect`, so that the move is part of the same
  // edit.
  const placed = position ? { ...child, position } : child;
  return connect(requestLine(model.edges, parent, placed, kind, isConfirmed), position);
}

/** The entities of a relationship that was inferred, as they are now. Nothing when one of them is gone. */
export function findSuggestedEnds(model: ModelRecord, suggestion: InferredRelationship) {
  // Looked up by id, so a suggestion still holds after its entities have been renamed.
  const [parent, child] = [suggestion.sourceEntityId, suggestion.targetEntityId].map((id) =>
    entitiesOf(model).find((node) => node.id === id),
  );
  return parent && child && { parent, child };
}

const isJoined = ({ edges }: ModelRecord, { sourceEntityId, targetEntityId }: InferredRelationship) =>
  areJoined(edges, sourceEntityId, targetEntityId);

/** Draws an inferred relationship as a suggestion, with its child at `position` if one is given. */
export function addSuggestion(suggestion: InferredRelationship, position?: Point): ToolExecutionResult {
  const { sourceEntityName: source, targetEntityName: target, suggestedRelationType: kind } = suggestion;
  const model = activeModel();
  const ends = findSuggestedEnds(model, suggestion);
  if (!ends) return missingEnds(source, target);
  // The suggestion may have been waiting behind a button while the user or another call drew the
  // line.
  if (isJoined(model, suggestion)) return failure(`"${source}"와 "${target}" 간의 관계가 이미 있습니다.`);
  return tellSuggested(draw(model, { ...ends, kind, isConfirmed: false, position }), source, target);
}

/** Draws inferred relationships as suggestions, in one step; those that have been drawn since are left out. */
export function addSuggestions(given: InferredRelationship[]): ToolExecutionResult {
  const suggestions = given.filter((suggestion) => !isJoined(activeModel(), suggestion));
  if (suggestions.length === 0) return failure('추정된 관계가 없습니다.');
  // These objects also serve as keys: the answer tells by identity which of them were drawn. Hand
  // over and filter this same list, not copies of it.
  const lines = suggestions.map((found) => ({
    parentId: found.sourceEntityId,
    childId: found.targetEntityId,
    isIdentifying: found.suggestedRelationType === 'IR',
    pair: `${found.sourceEntityName} → ${found.targetEntityName}`,
  }));
  const answer = suggestLines(lines);
  // If the whole step was refused, no line counts as added and all of them are listed as failed.
  const isAdded = (line: (typeof lines)[number]) => answer.isDone && answer.drawn.has(line);
  const added = lines.filter(isAdded).map(({ pair }) => pair);
  const failed = lines.filter((line) => !isAdded(line)).map(({ pair }) => pair);
  // `joinLines` drops `false` but keeps an empty text as a blank line, so the line about failures
  // vanishes without disturbing the spacing.
  const message = joinLines(
    '🔗 **추정 관계 일괄 추가 완료**',
    `- 추가됨: ${added.length}개`,
    failed.length > 0 && `- 실패: ${failed.length}개`,
    '',
    '**추가된 관계 (미확정):**',
    ...added.map((pair, i) => `${i + 1}. ${pair}`),
    '',
    '💡 *미확정 관계는 점선으로 표시됩니다. 검토 후 확정하세요.*',
  );
  // One drawn line is enough for a success. Of three suggestions with one already joined and one
  // refused, the result is a success with one added and one failed; the joined one isn't
  // mentioned.
  return { success: added.length > 0, message, data: { added, failed } };
}

function tellSuggested(answer: Answer, source: string, target: string): ToolExecutionResult {
  const pair = `"${source}"와 "${target}" 간의 미확정 관계`;
  return tell(answer, `${pair}가 추가되었습니다. (점선으로 표시)`, `${pair} 추가 실패`);
}

export const relationshipTools: ToolTable = {
  add_relationship: {
    changes: ENDS,
    needs: ['sourceEntityName', 'targetEntityName'],
    run(input, model) {
      const { missing, source, target, parent, child } = findEnds(input, model);
      if (missing) return missing;
      // No type means an identifying line; any text other than IR gives a non-identifying one.
      const kind = (textOf(input.relationType) || 'IR') === 'IR' ? 'IR' : 'NR';
      const position = findBetterPlace(model, parent, child);
      const answer = draw(model, { parent, child, kind, isConfirmed: true, position });
      const pair = `"${source}"와 "${target}" 간의 관계`;
      return tell(answer, `${pair}가 추가되었습니다.`, `${pair} 추가 실패`);
    },
  },

  add_unconfirmed_relationship: {
    changes: ENDS,
    needs: ['sourceEntityName', 'targetEntityName'],
    run(input, model) {
      const { missing, source, target, parent, child } = findEnds(input, model);
      if (missing) return missing;
      // The default is the reverse of the confirmed tool's: without a type the line is
      // non-identifying. UIR counts as IR because `isConfirmed` already tells that the line is a
      // suggestion. The child isn't moved.
      const kind = ['IR', 'UIR'].includes(textOf(input.relationType)) ? 'IR' : 'NR';
      return tellSuggested(draw(model, { parent, child, kind, isConfirmed: false }), source, target);
    },
  },

  add_inferred_relationships: {
    changes: [],
    // The empty list of changes isn't the same as `false`: the tool does edit the model, but its
    // input names no entity that the user could pick.
    run: (input, model) => addSuggestions(inferRelationships(model, wantedCount(input)).suggestions),
  },

  delete_relationship: {
    changes: ENDS,
    needs: ['sourceEntityName', 'targetEntityName'],
    run(input, model) {
      const { missing, pair, line, otherCount: remainingCount } = findLineBetween(input, model);
      if (missing) return missing;
      // Counted before the deletion without the line itself, so of three lines two are reported as
      // left.
      const rest = remainingCount > 0 ? ` 둘 사이에 관계 ${remainingCount}개가 남아 있습니다.` : '';
      const result = tell(deleteLine(line.id), `${pair}가 삭제되었습니다.${rest}`, `${pair} 삭제 실패`);
      // The language model reads `data` in place of the message, so the message has to be repeated
      // there beside the count.
      return result.success ? { ...result, data: { message: result.message, remainingCount } } : result;
    },
  },

  update_relationship: {
    changes: ENDS,
    needs: ['sourceEntityName', 'targetEntityName'],
    run(input, model) {
      const { missing, pair, line } = findLineBetween(input, model);
      if (missing) return missing;
      // The new type is accepted under either input name; `relationType` wins if both are filled.
      const kind = textOf(input.relationType) || textOf(input.newRelationType);
      // Only IR or not IR is compared, so asking for NR on a line that is already non-identifying
      // ends here as a success without an edit.
      if (!kind || (kind === 'IR') === isIdentifying(line)) {
        return { success: true, message: '관계 타입이 이미 동일하거나 수정할 내용이 없습니다.' };
      }
      const answer = setIdentifying(line.id, kind === 'IR');
      return tell(answer, `${pair}가 수정되었습니다.`, `${pair} 수정 실패`);
    },
  },
};
