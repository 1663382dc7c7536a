import { canChange } from '@/assistant/tools/executeTool';
import type { ToolInput } from '@/assistant/tools/records';
import { activeModel } from '@/core/state/store';
import { showModel } from '@/editing/models';
import { untilAnswered } from '@/editing/questions';
import type { ModelRecord } from '@/model/records/model';
import { getToolCoreKey, takesBack } from './callNames';
import type { ExecutedToolRecord } from './records';

interface Memory {
  record?: ExecutedToolRecord;
  /** The model that a call has looked into: the answer holds until it changes. Missing for changes and refusals. */
  model?: ModelRecord;
}

export const hasChanged = ({ success, toolName }: ExecutedToolRecord): boolean =>
  success && canChange(toolName);

/** Whether the same call finds more to do: it deletes one of several lines at a time. */
const leavesMore = ({ result }: ExecutedToolRecord): boolean => Number(result.data?.remainingCount) > 0;

/** A new model is one for the whole turn; anything else may well be wanted in each of several models. */
const scopeOf = (name: string): string => (name === 'create_model' ? '' : activeModel().key);

const exactKey = (name: string, input: ToolInput): string =>
  `${scopeOf(name)}:${name}:${JSON.stringify(input)}`;

const coreKey = (name: string, input: ToolInput): string => `${scopeOf(name)}:${getToolCoreKey(name, input)}`;

/** The calls of one turn. Language models like to repeat themselves: that must not be done twice. */
export class CallMemory {
  readonly executed: ExecutedToolRecord[] = [];
  /** Stands for the turn in the undo history: all its changes are one step. */
  readonly subject = Symbol();
  private readonly calls = new Map<string, Memory>();
  /** Calls that may have been meant several times. The language model hears of it before the turn ends. */
  private readonly unfinished = new Set<string>();

  /**
   * `modelKey` tells which data model the turn is about, until a tool opens another one. `onChange` hears of each
   * change as soon as it is made.
   */
  constructor(
    private modelKey: string,
    private readonly onChange?: (message: string) => unknown,
  ) {}

  /** False once the user has turned to another model: what was meant for the first must not reach it. */
  get isModelOnShow(): boolean {
    return activeModel().key === this.modelKey;
  }

  /** The user has just agreed to a change of the model, though he may have looked at another one meanwhile. */
  showModel(): void {
    showModel(this.modelKey);
  }

  /** Waits for the user's answer about keys: it may change what the next call finds, and won't reach what that adds. */
  untilAnswered(): Promise<void> {
    return untilAnswered(this.modelKey);
  }

  /** A call like this one that still holds. It has a record when it ran with the very same inputs. */
  findRepeated(name: string, input: ToolInput): Memory | undefined {
    const holds = (memory?: Memory) => memory && (!memory.model || memory.model === activeModel());
    const same = this.calls.get(exactKey(name, input));
    if (holds(same)) return same;
    return holds(this.calls.get(coreKey(name, input))) ? {} : undefined;
  }

  /** `record` is missing for a call that the user refused. */
  remember(name: string, input: ToolInput, record?: ExecutedToolRecord): void {
    const isChange = !!record && hasChanged(record);
    if (record) this.executed.push(record);
    if (isChange) {
      this.modelKey = activeModel().key;
      this.onChange?.(record.message);
      for (const [key, { record: earlier }] of this.calls) {
        if (earlier && takesBack({ name, input }, earlier)) this.calls.delete(key);
      }
      const subject = coreKey(name, input);
      if (leavesMore(record)) {
        this.unfinished.add(subject);
        return;
      }
      this.unfinished.delete(subject);
    }
    const memory = { record, model: isChange || !record ? undefined : activeModel() };
    this.calls.set(exactKey(name, input), memory);
    // After a failure the same with other inputs is a correction.
    if (record?.success !== false) this.calls.set(coreKey(name, input), memory);
  }

  /** Everything so far was a change, and has succeeded. */
  get isAllDone(): boolean {
    return this.unfinished.size === 0 && this.executed.every(hasChanged);
  }
}

/** What the tools have told, for the user. */
export const joinMessages = (records: ExecutedToolRecord[]): string =>
  records
    .map(({ message }) => message)
    .filter(Boolean)
    .join('\n\n');
