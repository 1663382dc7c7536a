import type { ModelType, TokenUsage } from '@/assistant/gateway/records';
import type { InferredRelationship } from '@/assistant/tools/inferRelationships';
import type { ToolInput } from '@/assistant/tools/records';
import type {
  AmbiguityDecision,
  AmbiguityRequest,
  PendingToolCall as AskedCall,
  StepApprovalDecision,
  StepApprovalRequest,
} from '@/assistant/turn/records';

export type ChatSender = 'user' | 'assistant' | 'system';

/** Never changes once it is in the list; one that gets something later is replaced by a new record. */
export interface ChatMessage {
  id: string;
  /** May hold line breaks and entity links: "[[entity:", its id, ":", its name and "]]". */
  text: string;
  /** The data model that has these entities. */
  modelKey?: string;
  sender: ChatSender;
  timestamp: Date;
  /** The first entry of a conversation: a greeting with examples stands in place of its text. */
  isWelcome?: boolean;
  files?: File[];
  csvData?: ChatCsv;
  actionButtons?: ChatActionButton[];
  usage?: TokenUsage;
  model?: string;
  /** The gateway remembered this answer; `similarity` (0 to 1) tells how like the two questions are. */
  cached?: boolean;
  similarity?: number;
  cacheId?: string;
}

/** A table that can be saved as a file. */
export interface ChatCsv {
  content: string;
  searchType?: string;
  searchTerm?: string;
}

export type ChatAction =
  | 'restore_before_delete'
  | 'add_inferred_relationships'
  | 'start_relationship_review'
  | 'review_adjust_position'
  | 'review_add_direct'
  | 'review_skip';

/** A button below a message. The buttons of a review act on the relationship that it has reached. */
export interface ChatActionButton {
  label: string;
  action: ChatAction;
  /** The user is asked this first. */
  confirmMessage?: string;
  /** The data model that it is about, where it must be on show. */
  modelKey?: string;
  /** Which deletion "restore_before_delete" takes back. */
  backupTimestamp?: string;
  /** What "add_inferred_relationships" adds: the relationships that the user has read. */
  suggestions?: InferredRelationship[];
}

/** Where the chat stands in a dialogue that it leads itself. A new one takes the place of the old one. */
export type Dialogue =
  /** Attributes that are there twice were listed: the next message says whether they go. */
  | { kind: 'duplicates'; modelKey: string }
  /** Relationships were inferred. `index` is the one under review, missing while none is. */
  | {
      kind: 'relationships';
      modelKey: string;
      suggestions: InferredRelationship[];
      index?: number;
      added: number;
      skipped: number;
    };

/**
 * A question that a turn waits on. `answer` closes it, once; later calls do nothing. Whatever else closes it
 * answers in the user's place that nothing more is to happen.
 */
export type QuestionCard =
  | { kind: 'approval'; calls: AskedCall[]; answer: (mode: 'batch' | 'individual' | 'cancel') => void }
  | {
      kind: 'step';
      request: StepApprovalRequest;
      answer: (action: StepApprovalDecision['action']) => void;
    }
  | { kind: 'entity'; request: AmbiguityRequest; answer: (decision: AmbiguityDecision) => void };

/** A call that the language model only proposed: it runs when the user says so. */
export type PendingToolCall = (
  | { name: string; input: ToolInput; isGroup?: false }
  /** Several attributes for one entity. */
  | { name: 'add_attribute'; input: ToolInput[]; isGroup: true; entityName: string }
) & {
  /** The data model it was proposed for. */
  modelKey: string;
};

export interface ChatPrompts {
  /** For every language model. */
  common: string;
  modelSpecific: Record<ModelType, string>;
  /** The user's own addition. */
  user: string;
}

export interface ChatState {
  /** A new one for every conversation; empty before the first. */
  sessionId: string;
  /** Oldest first. */
  messages: readonly ChatMessage[];
  /** A turn or an action button is at work. While it waits on `card`, the user may type: see `isLoading`. */
  isWorking: boolean;
  card?: QuestionCard;
  pendingCalls: readonly PendingToolCall[];
  modelType: ModelType;
  /** How long the gateway may take for an answer. */
  timeoutMs: number;
  prompts: ChatPrompts;
  dialogue?: Dialogue;
  /** The last turn has added this entity, and others perhaps, where the user doesn't see any of them. */
  unseenEntityId?: string;
}
