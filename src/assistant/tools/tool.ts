import type { ModelRecord } from '@/model/records/model';
import type { ToolCall, ToolExecutionResult, ToolInput } from './records';

/** What stands behind the name of a tool. */
export interface Tool {
  /** Without these inputs there is nothing to do. */
  needs?: string[];
  /** `model` is the one on show. */
  run: (
    input: ToolInput,
    model: ModelRecord,
    call: ToolCall,
  ) => ToolExecutionResult | Promise<ToolExecutionResult>;
}

export type ToolTable = Record<string, Tool>;

export const failure = (message: string): ToolExecutionResult => ({ success: false, message });

/** A text in which every line ends with a line break; what is undefined or false is left out. */
export const joinLines = (...lines: (string | false | undefined)[]): string =>
  lines.map((line) => (typeof line === 'string' ? `${line}\n` : '')).join('');
