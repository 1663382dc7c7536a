/*
 * Leads the user through inferred relationships, either adding them all at once or reviewing them
 * one by one. The list and the progress live in the `dialogue` of the chat state, not in this
 * module, so each button press picks up where the last one stopped. `offerRelationships` stores
 * the list without an index, `startReview` sets the index to 0, and `decideReview` acts on the
 * current entry. Both hand over to `goOn`, which stores the new position and shows the next
 * relationship or the final counts.
 */
import { executeTool } from '@/assistant/tools/executeTool';
import type { InferredRelationship } from '@/assistant/tools/inferRelationships';
import { roundPoint, suggestEntityPosition } from '@/assistant/tools/queries';
import { addSuggestion, addSuggestions, findSuggestedEnds } from '@/assistant/tools/relationshipTools';
import { activeModel } from '@/core/state/store';
import { areaOf } from '@/model/layout/boxSize';
import { objectParticle } from '@/model/records/names';
import type { EntityBox, Point } from '@/model/records/nodes';
import { changeChat, chatState } from './chatState';
import { csvIn } from './describeTurn';
import type { ChatActionButton, Dialogue } from './records';
import type { ChatTurn } from './takeTurn';

/**
 * A dialogue whose review has begun: here the index is required, where the stored record may lack
 * it.
 */
type Review = Extract<Dialogue, { kind: 'relationships' }> & { index: number };

/** Lists relationships that the names of attributes speak for, to be added at once or one by one. */
export async function offerRelationships({ say }: ChatTurn): Promise<void> {
  const result = await executeTool({ name: 'infer_relationships', input: { maxResults: 10 } });
  const suggestions = (result.data?.suggestions ?? []) as InferredRelationship[];
  if (suggestions.length === 0) {
    say('assistant', result.message || '추정 가능한 관계 후보가 없습니다.');
    return;
  }
  const modelKey = activeModel().key;
  // The first button carries its own suggestions, so it adds what this message listed even if the
  // dialogue has changed since. The second carries none and relies on the stored dialogue.
  const actionButtons: ChatActionButton[] = [
    {
      label: '🔗 전체 추가',
      action: 'add_inferred_relationships',
      confirmMessage: `${suggestions.length}개의 추정된 관계를 미확정 관계(점선)로 전체 추가하시겠습니까?`,
      suggestions,
      modelKey,
    },
    { label: '▶️ 하나씩 검토', action: 'start_relationship_review', modelKey },
  ];
  say('assistant', result.message, { csvData: csvIn(result), actionButtons });
  // With no index yet, `decideReview` does nothing until a review is started.
  changeChat({ dialogue: { kind: 'relationships', modelKey, suggestions, added: 0, skipped: 0 } });
}

export function addAllRelationships({ say }: ChatTurn, suggestions: InferredRelationship[] = []): void {
  changeChat({ dialogue: undefined });
  say('assistant', addSuggestions(suggestions).message);
}

/** The dialogue about the relationships of the model on show. */
function dialogueNow() {
  const { dialogue } = chatState.get();
  // A dialogue about another model counts as none, because its suggestions must not be applied to
  // the model on show.
  return dialogue?.kind === 'relationships' && dialogue.modelKey === activeModel().key ? dialogue : undefined;
}

export function startReview(turn: ChatTurn): void {
  const dialogue = dialogueNow();
  if (!dialogue) {
    turn.say('system', '검토할 관계 후보가 없습니다. 먼저 관계 후보 찾기를 실행해주세요.');
    return;
  }
  // Starting again goes back to the first suggestion and clears the counts, but takes back no
  // relationship that was already added.
  goOn(turn, { ...dialogue, index: 0, added: 0, skipped: 0 });
}

/** Decides on the relationship under review, and shows the next one. Without a review there is nothing to decide. */
export function decideReview(turn: ChatTurn, decision: 'add' | 'move' | 'skip'): void {
  const dialogue = dialogueNow();
  if (dialogue?.index === undefined) return;
  const { index, suggestions, added, skipped } = dialogue;
  const suggestion = suggestions[index];
  const pair = `${suggestion.sourceEntityName} → ${suggestion.targetEntityName}`;
  const next = { ...dialogue, index: index + 1 };
  if (decision === 'skip') {
    turn.say('system', `⏭️ ${pair} 관계를 건너뛰었습니다.`);
    goOn(turn, { ...next, skipped: skipped + 1 });
    return;
  }
  // The place is worked out anew from the model as it is now, since entities may have moved after
  // the message was shown. If no move is needed any more, the relationship is added without one.
  const place = decision === 'move' ? placesOf(suggestion)?.better : undefined;
  const { success, message } = addSuggestion(suggestion, place);
  const { targetEntityName: child } = suggestion;
  const moved = place ? `${child}${objectParticle(child)} ${pointText(place)}로 이동 후\n` : '';
  turn.say('system', success ? `✅ ${moved}${pair} 관계가 추가되었습니다.` : message);
  // A failed addition counts as skipped and the review moves on, so one bad suggestion can't hold
  // up the rest and the two counts still sum to the number reviewed.
  goOn(turn, success ? { ...next, added: added + 1 } : { ...next, skipped: skipped + 1 });
}

function goOn({ say }: ChatTurn, review: Review): void {
  const { modelKey, suggestions, index, added, skipped } = review;
  const suggestion = suggestions.at(index);
  // Past the end `suggestion` is undefined, which also clears the dialogue. With three
  // suggestions, the decision on index 2 leads here with index 3, and the summary follows.
  changeChat({ dialogue: suggestion && review });
  if (!suggestion) {
    const counts = [`- 추가됨: ${added}개`, `- 건너뜀: ${skipped}개`, `- 총 검토: ${suggestions.length}개`];
    say('assistant', ['✅ **관계 검토 완료**', '', ...counts].join('\n'));
    return;
  }
  const places = placesOf(suggestion);
  const actionButtons: ChatActionButton[] = [
    { label: '➡️ 바로 추가', action: 'review_add_direct', modelKey },
    { label: '⏭️ 건너뛰기', action: 'review_skip', modelKey },
  ];
  if (places?.better) {
    // Put in front, so that moving the child is the first choice whenever a better place is known.
    actionButtons.unshift({ label: '📍 위치 조정 후 추가', action: 'review_adjust_position', modelKey });
  }
  say('assistant', describeSuggestion(suggestion, `${index + 1}/${suggestions.length}`, places), {
    actionButtons,
    modelKey,
  });
}

interface Places {
  parent: EntityBox;
  child: EntityBox;
  /** Where the child would stand better. */
  better?: Point;
}

function placesOf(suggestion: InferredRelationship): Places | undefined {
  const model = activeModel();
  const ends = findSuggestedEnds(model, suggestion);
  // Without both entities there is nothing to measure: the message then shows plain names, with
  // neither links nor positions.
  if (!ends) return undefined;
  const { parent, child } = ends;
  // Leaves out the child, which may move, but keeps the parent among the areas passed on. The
  // comparison is by identity, so `child` has to be the very object from `model.nodes`.
  const others = model.nodes.filter((node) => node !== child);
  const advice = suggestEntityPosition(
    { nodes: [parent, child] },
    parent.data.entityName,
    child.data.entityName,
    others.map((node) => areaOf(node, model.attrs)),
  );
  return advice.success && advice.needsMove
    ? { ...ends, better: roundPoint(advice.suggestedPosition) }
    : ends;
}

/**
 * Must keep the link format that message texts use: id first, then name.
 */
const linkTo = ({ id, data }: EntityBox): string => `[[entity:${id}:${data.entityName}]]`;
const pointText = ({ x, y }: Point): string => `(${x}, ${y})`;

function describeSuggestion(suggestion: InferredRelationship, number: string, places?: Places): string {
  const { sourceEntityName, targetEntityName, confidence, reasons } = suggestion;
  const parent = places ? linkTo(places.parent) : sourceEntityName;
  const child = places ? linkTo(places.child) : targetEntityName;
  const lines = [
    `📋 **${number}: ${parent} → ${child}**`,
    '',
    `- 신뢰도: ${confidence}`,
    `- 근거: ${reasons.join(', ')}`,
  ];
  if (places) {
    lines.push(
      '',
      '📍 **현재 위치:** (엔터티명 클릭 시 해당 위치로 이동)',
      `- ${parent}: ${pointText(roundPoint(places.parent.position))}`,
      `- ${child}: ${pointText(roundPoint(places.child.position))}`,
    );
  }
  if (places?.better) {
    lines.push(
      '',
      '💡 **위치 조정 제안:**',
      `- ${child}${objectParticle(places.child.data.entityName)} ${pointText(places.better)}로 이동 권장`,
    );
  }
  return lines.join('\n');
}
