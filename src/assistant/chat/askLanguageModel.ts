/*
 * Turns the chat so far into a request to the language model, and its result into messages.
 * History, prompts and settings come from the chat's state and the active model; callbacks report
 * words and changes while the request runs. Afterwards the outcome is described, and calls the
 * model merely proposed join those already pending.
 */
import type { ChatHistoryEntry } from '@/assistant/gateway/records';
import { buildModelContextPrompt } from '@/assistant/tools/buildModelContextPrompt';
import { convertSnakeToCamel } from '@/assistant/turn/callNames';
import { sendChatMessage } from '@/assistant/turn/sendChatMessage';
import { activeModel } from '@/core/state/store';
import { UserError } from '@/core/support/UserError';
import { changeChat, chatState } from './chatState';
import { describeTurn, groupProposedCalls, keyOfCall } from './describeTurn';
import { askByCards } from './questions';
import type { PendingToolCall } from './records';
import { CALLED_OFF, type ChatTurn } from './takeTurn';

/** What the gateway complains of in an answer. */
export class ReplyError extends UserError {}

/** Has the newest message answered by a language model, which may look into the data model and change it. */
export async function askLanguageModel(turn: ChatTurn, text: string, files: File[]): Promise<void> {
  const { messages, modelType, timeoutMs, prompts } = chatState.get();
  // The newest user message is left out because `text` carries it separately: of user, assistant,
  // user, the first two entries remain.
  const history = messages
    .slice(
      0,
      messages.findLastIndex(({ sender }) => sender === 'user'),
    )
    .flatMap(({ sender, text: content }): ChatHistoryEntry[] => {
      if (sender !== 'system') return [{ role: sender, content }];
      // Without this answer a wish that was called off would seem to be still open.
      return content === CALLED_OFF ? [{ role: 'assistant', content }] : [];
    });
  // Held from before the wait, so proposed calls are grouped under the model that was asked about,
  // even if another has been opened since.
  const model = activeModel();
  const settings = {
    common: prompts.common + buildModelContextPrompt(model),
    modelSpecific: prompts.modelSpecific[modelType] ?? '',
    user: prompts.user,
  };
  // Holds the latest words already said during the request, for `describeTurn` to take into
  // account.
  let shown = '';
  const onAnalysisText = (words: string) => {
    shown = words;
    turn.say('assistant', words);
  };
  const callbacks = {
    ...askByCards(turn),
    onAnalysisText,
    // Collected on the turn as they happen, so they are still there when the request is aborted or
    // fails.
    onChange: (change: string) => turn.done.push(change),
  };
  const { signal } = turn;
  const result = await sendChatMessage(
    text,
    history,
    modelType,
    timeoutMs,
    settings,
    signal,
    files,
    callbacks,
  );
  // Checked before the error, so a turn that was called off ends quietly instead of throwing.
  if (signal.aborted) return;
  if (result.error) throw new ReplyError(result.error);
  const message = describeTurn(result, shown);
  if (message) turn.say(...message);
  if (result.isRefused) turn.say('system', CALLED_OFF);
  const proposed = result.toolUse.map((call) => convertSnakeToCamel(call));
  offer(groupProposedCalls(proposed, model.key));
}

function offer(calls: PendingToolCall[]): void {
  const { pendingCalls } = chatState.get();
  // A repeated call replaces the earlier one but keeps its place: pending A, B and a new A give
  // the new A, then B.
  const unique = new Map([...pendingCalls, ...calls].map((call) => [keyOfCall(call), call]));
  changeChat({ pendingCalls: [...unique.values()] });
}
