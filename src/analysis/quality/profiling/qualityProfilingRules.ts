import { type Cell, isBlank, isNull, parseExactNumber, parseLeadingNumber } from './cells';
import { DistinctTexts } from './DistinctTexts';

export type ColumnType = 'string' | 'number' | 'date';

/** A figure, or a smallest or largest value with how often it occurs; null when there was no value to judge. */
export type RuleResult = number | { value: string | number; count: number } | null;

/** One thing to find out about a column. Its state takes in one cell after another. */
export interface ProfilingRule<State = unknown> {
  code: string;
  name: string;
  description: string;
  init(columnType: ColumnType): State;
  accumulate(state: State, cell: Cell): void;
  finalize(state: State): RuleResult;
}

type Behaviour = Pick<ProfilingRule, 'init' | 'accumulate' | 'finalize'>;

const behaviour = <State>(rule: Pick<ProfilingRule<State>, 'init' | 'accumulate' | 'finalize'>) =>
  rule as Behaviour;

const count = (isCounted: (cell: Cell) => boolean) =>
  behaviour<{ count: number }>({
    init: () => ({ count: 0 }),
    accumulate: (state, cell) => {
      if (isCounted(cell)) state.count++;
    },
    finalize: (state) => state.count,
  });

/** What cells are compared by. */
type Key = string | number | bigint;

interface Extreme {
  columnType: ColumnType;
  key: Key;
  value: string | number;
  count: number;
}

/** The cell whose key comes first, by `isBefore`. A cell without a key takes no part. */
const extreme = (
  isBefore: (key: Key, other: Key) => boolean,
  keyOf: (cell: Cell, columnType: ColumnType) => Key | undefined,
  isKeyShown = false,
) =>
  behaviour<Extreme>({
    init: (columnType) => ({ columnType, key: 0, value: 0, count: 0 }),
    accumulate(state, cell) {
      const key = keyOf(cell, state.columnType);
      if (key === undefined) return;
      if (state.count === 0 || isBefore(key, state.key)) {
        state.key = key;
        state.value = isKeyShown ? Number(key) : (cell ?? '');
        state.count = 1;
      } else if (key === state.key) state.count++;
    },
    finalize: ({ value, count }) => (count > 0 ? { value, count } : null),
  });

/** Numbers go by what they are worth, everything else by its letters. */
function valueKey(cell: Cell, columnType: ColumnType): Key | undefined {
  if (isNull(cell)) return undefined;
  if (columnType !== 'number') return cell;
  const number = parseExactNumber(cell);
  return Number.isNaN(number) ? undefined : number;
}

const smallest = (key: Key, other: Key) => key < other;
const largest = (key: Key, other: Key) => key > other;

/** The rules by what they apply to. Results come in this order. */
export const qualityProfilingRules = {
  common: [
    {
      code: 'cmm1',
      name: '유일값개수',
      description: '유일값 개수 조사',
      ...behaviour<DistinctTexts>({
        init: () => new DistinctTexts(),
        accumulate: (texts, cell) => texts.add(cell),
        finalize: (texts) => texts.size,
      }),
    },
    { code: 'cmm2', name: '널값', description: 'null값 개수 조사', ...count(isNull) },
    {
      code: 'cmm3',
      name: '최소값',
      description: '최소값 조사 (문자의 경우 널값, 빈값 제외)',
      ...extreme(smallest, valueKey),
    },
    { code: 'cmm4', name: '최대값', description: '최대값 조사', ...extreme(largest, valueKey) },
  ],
  string: [
    { code: 'char1', name: '공백값', description: '공백으로만 구성된 값 개수 조사', ...count(isBlank) },
    {
      code: 'char2',
      name: '길이개수',
      description: '길이 종류 개수 조사',
      ...behaviour<Set<number>>({
        init: () => new Set(),
        accumulate: (lengths, cell) => {
          if (cell !== undefined) lengths.add(cell.length);
        },
        finalize: (lengths) => lengths.size,
      }),
    },
    {
      code: 'char3',
      name: '최소길이',
      description: '최소 길이 조사 (널값, 빈값 제외)',
      ...extreme(smallest, (cell) => cell?.length || undefined, true),
    },
    {
      code: 'char4',
      name: '최대길이',
      description: '최대 길이 조사',
      ...extreme(largest, (cell) => cell?.length, true),
    },
  ],
  number: [
    {
      code: 'numb1',
      name: '0값 개수',
      description: '0값 개수 조사',
      ...count((cell) => parseLeadingNumber(cell) === 0),
    },
    {
      code: 'numb2',
      name: '음수값 개수',
      description: '음수값 개수 조사',
      ...count((cell) => parseLeadingNumber(cell) < 0),
    },
  ],
} satisfies Record<string, ProfilingRule[]>;

export type RuleGroup = keyof typeof qualityProfilingRules;
export const RULE_GROUPS = Object.keys(qualityProfilingRules) as RuleGroup[];

/** Which groups say something about a column of this type. */
export const columnTypeRuleApplicability = (columnType: ColumnType): Record<RuleGroup, boolean> => ({
  common: true,
  string: columnType === 'string',
  number: columnType === 'number',
});
