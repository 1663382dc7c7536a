/** One input of a tool, as the language model is told about it. */
export interface ToolParameter {
  type: 'string' | 'boolean' | 'number' | 'array';
  description: string;
  default?: string | boolean | number;
  items?: { type: 'string' };
}

/** A tool as the language model is told about it. */
export interface ToolSchema {
  name: string;
  description: string;
  parameters: { type: 'object'; properties: Record<string, ToolParameter>; required?: string[] };
}

/** What a tool is asked to do, by camelCase names. Written by a language model: every value needs a check. */
export type ToolInput = Record<string, unknown>;

export interface ToolCall {
  name: string;
  /** A list only for a group of calls that runs in one go. */
  input: ToolInput | ToolInput[];
  id?: string;
  /** The entity that the call is about, where the caller knows it. */
  entityId?: string;
  isGroup?: boolean;
  /** Several attributes for the entity `entityName`. */
  isAttributeBatch?: boolean;
  entityName?: string;
  /** What says which entity of that name the user meant, for a group. */
  chosen?: ToolInput;
  /** The place of a new entity among those that come one by one in the same round: they share one grid. */
  batch?: { index: number; total: number };
}

/** A button below a result, which runs another tool. */
export interface ToolActionButton {
  type: string;
  label: string;
  /** The tool's name. */
  action: string;
  confirmMessage: string;
}

export interface ToolExecutionResult {
  success: boolean;
  /** Korean, for the user; queries write markdown. */
  message: string;
  /** What the language model reads in place of the message. */
  data?: Record<string, unknown>;
  actionButton?: ToolActionButton;
}
