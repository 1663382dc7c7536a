import { activeModel } from '@/core/state/store';
import { sendClassificationRequest } from './gateway/sendClassificationRequest';
import { tokenUsage } from './gateway/TokenUsageService';
import { buildModelContextPrompt } from './tools/buildModelContextPrompt';
import { downloadCsv } from './tools/downloadCsv';
import { emitUndoRedo } from './tools/emitUndoRedo';
import { executeEntityTools, moveEntity } from './tools/entityTools';
import { executeTool } from './tools/executeTool';
import { getEntityPositions, suggestEntityPosition } from './tools/queries';
import { getToolDisplayLabel } from './turn/callNames';
import { isInToolLoop } from './turn/handleToolCallsLoop';
import { sendChatMessage } from './turn/sendChatMessage';

/** All that a chat needs of the assistant. Analyses ask with `askModel`, which lets nothing touch the model. */
export const ChatSocketService = {
  sendChatMessage,
  sendClassificationRequest,
  getTokenUsageService: () => tokenUsage,
  /** While tools work for a turn, their own messages would repeat what its end tells. */
  get _isInToolLoop() {
    return isInToolLoop();
  },
  getToolDisplayLabel,
  executeTool,
  executeEntityTools,
  emitUndoRedo,
  moveEntity,
  getEntityPositions: (names: string[]) => getEntityPositions(activeModel(), names),
  suggestEntityPosition: (parentName: string, childName: string) =>
    suggestEntityPosition(activeModel(), parentName, childName),
  buildModelContextPrompt: () => buildModelContextPrompt(activeModel()),
  downloadCsv,
};
