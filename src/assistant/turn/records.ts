import type { ChatReply } from '@/assistant/gateway/records';
import type { ToolExecutionResult, ToolInput } from '@/assistant/tools/records';
import type { Point } from '@/model/records/nodes';

/** A call that waits for the user's word. */
export interface PendingToolCall {
  id: string;
  name: string;
  input: ToolInput;
  displayLabel: string;
}

/** What the language model hears of one of its calls. */
export interface ToolResultEntry {
  toolCallId: string;
  name: string;
  /** JSON text. */
  result: string;
  success: boolean;
}

/** One call that really ran. */
export interface ExecutedToolRecord {
  toolName: string;
  input: ToolInput;
  result: ToolExecutionResult;
  /** What the language model heard of it. */
  resultJson: string;
  success: boolean;
  message: string;
}

export interface StepApprovalRequest {
  toolCall: PendingToolCall;
  /** From 0. */
  stepIndex: number;
  totalSteps: number;
  completedResults: ToolResultEntry[];
}

export interface StepApprovalDecision {
  action: 'execute' | 'skip' | 'cancelRemaining';
}

export type ToolApprovalDecision =
  | { mode: 'batch' | 'cancel' }
  | { mode: 'individual'; onStepApproval: (request: StepApprovalRequest) => Promise<StepApprovalDecision> };

export interface EntityMatch {
  id: string;
  entityName: string;
  physicalName: string;
  position: Point;
}

/** Several entities bear the name that a call gives. */
export interface AmbiguityRequest {
  entityName: string;
  options: EntityMatch[];
  toolCall: Pick<PendingToolCall, 'id' | 'name' | 'input'>;
  /** Which end of a relationship is asked about. */
  end?: 'source' | 'target';
  /** The call makes sense for one of them only. */
  isSingle?: boolean;
}

export type AmbiguityDecision = { action: 'cancel' | 'selectAll' } | { action: 'select'; selectedId: string };

/** How a turn asks the user. Without them every call runs unasked. */
export interface ChatCallbacks {
  onToolApprovalNeeded?: (calls: PendingToolCall[]) => Promise<ToolApprovalDecision>;
  onAmbiguityDetected?: (request: AmbiguityRequest) => Promise<AmbiguityDecision>;
  /** What the language model says before it uses its tools. */
  onAnalysisText?: (text: string) => void;
  /** What a tool has just done to the data model. Should the turn end before its time, nobody else tells. */
  onChange?: (message: string) => unknown;
}

/** How a turn ended: the language model's words, and what was done to the data model, in order. */
export type ChatTurnResult = Pick<
  ChatReply,
  'reply' | 'toolUse' | 'usage' | 'cached' | 'similarity' | 'cacheId' | 'error'
> & {
  toolResults: ExecutedToolRecord[];
  model: string;
  /** The user has refused what the language model wanted to do, and so ended the turn. */
  isRefused?: boolean;
};
