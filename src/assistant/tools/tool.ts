import { activeModel } from '@/core/state/store';
import type { Answer } from '@/editing/answer';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import type { EntityBox } from '@/model/records/nodes';
import { entitiesOf, findEntity } from './queries';
import type { ToolCall, ToolExecutionResult, ToolInput } from './records';

/** An input that names an entity of the model, and the one that says which of its namesakes the user picked. */
export interface NamedEntity {
  name: string;
  chosen: string;
  /** Which end of a relationship it is. */
  end?: 'source' | 'target';
  /** The call makes sense for one of them only. */
  isSingle?: boolean;
}

export const ENTITY: NamedEntity = { name: 'entityName', chosen: '_resolvedEntityId' };
export const ENDS: NamedEntity[] = [
  { name: 'sourceEntityName', chosen: '_resolvedSourceId', end: 'source', isSingle: true },
  { name: 'targetEntityName', chosen: '_resolvedTargetId', end: 'target', isSingle: true },
];

/** What stands behind the name of a tool. */
export interface Tool {
  /** Without these inputs there is nothing to do. */
  needs?: string[];
  /** Deals itself with several entities that the user meant. */
  takesSeveral?: boolean;
  /**
   * False for a tool that only reads. Else the entities that it changes: of several that bear the name the user picks one
   * before it runs. A call of it that is only quoted never runs unasked, and a success shows by itself.
   */
  changes: NamedEntity[] | false;
  /** `model` is the one on show. */
  run: (input: ToolInput, model: ModelRecord, call: ToolCall) => ToolExecutionResult;
}

export type ToolTable = Record<string, Tool>;

export const failure = (message: string): ToolExecutionResult => ({ success: false, message });

/** `message` when an edit was done, else `failed` and the reason. */
export const tell = (answer: Answer, message: string, failed: string): ToolExecutionResult =>
  answer.isDone ? { success: true, message } : failure(`${failed}: ${answer.reason}`);

/** `tell` for an update: it claims no change when all was so already. `model` is the one before. */
export const tellUpdate = (
  answer: Answer,
  model: ModelRecord,
  message: string,
  failed: string,
): ToolExecutionResult =>
  answer.isDone && activeModel() === model
    ? { success: true, message: '이미 요청한 내용과 같아 수정할 내용이 없습니다.' }
    : tell(answer, message, failed);

/** The entity that the user picked among namesakes, else the one that bears the name. */
export function targetOf(input: ToolInput, model: ModelRecord): EntityBox | undefined {
  const id = textOf(input._resolvedEntityId);
  if (!id) return findEntity(model, textOf(input.entityName));
  return entitiesOf(model).find((node) => node.id === id);
}

export const missingEntity = ({ entityName }: ToolInput): ToolExecutionResult =>
  failure(`엔터티 "${textOf(entityName)}"을(를) 찾을 수 없습니다.`);

/** A text in which every line ends with a line break; what is undefined or false is left out. */
export const joinLines = (...lines: (string | false | undefined)[]): string =>
  lines.map((line) => (typeof line === 'string' ? `${line}\n` : '')).join('');
