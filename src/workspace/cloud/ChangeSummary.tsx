/*
 * Compares the entity and attribute counts of the local model with the figures that the server
 * has, as three columns: before, now, and the difference. The local figures are counted anew at
 * each render. The columns all walk the same list of names, so their rows line up.
 */
import { ArrowDown, ArrowUp } from 'lucide-react';
import type { ModelRecord, ModelStats } from '@/model/records/model';
import { statsOf } from './modelStats';

interface Props {
  /** The figures of the model as the server has it. */
  before: ModelStats;
  model: ModelRecord;
}

const NAMES = { entityCount: '엔터티', attrCount: '속성' } as const;
/**
 * The order in `NAMES` is the order of the rows. `Object.keys` is typed as plain strings, hence
 * the cast.
 */
const FIGURES = Object.keys(NAMES) as (keyof typeof NAMES)[];

/** How much a model has grown or shrunk since the server got it. */
export function ChangeSummary({ before, model }: Props) {
  const now = statsOf(model);
  return (
    <section className="mt-4 rounded-lg border border-gray-200 p-4 dark:border-gray-600">
      <h6 className="mb-2">모델 변경 사항 확인</h6>
      <div className="grid grid-cols-3 gap-4">
        <Column title="기존 (클라우드)" render={(name) => `${before[name]}개`} />
        <Column title="현재 (로컬)" render={(name) => <b>{now[name]}개</b>} />
        <Column title="변동 내역" render={(name) => <Difference value={now[name] - before[name]} />} />
      </div>
    </section>
  );
}

/**
 * `render` gets the name of a figure and not its value, so one layout serves plain text, bold text
 * and a difference.
 */
function Column({ title, render }: { title: string; render: (name: keyof ModelStats) => React.ReactNode }) {
  return (
    <div>
      <p className="mb-1 text-xs text-quiet">{title}</p>
      {FIGURES.map((name) => (
        <p key={name} className="flex justify-between">
          {NAMES[name]} <span>{render(name)}</span>
        </p>
      ))}
    </div>
  );
}

/**
 * From 12 to 9 the value is -3, which brings its own minus; a gain of 3 needs the plus put in
 * front.
 */
function Difference({ value }: { value: number }) {
  if (value === 0) return <span className="text-gray-400">-</span>;
  const isMore = value > 0;
  const Arrow = isMore ? ArrowUp : ArrowDown;
  return (
    <span
      className={`flex items-center gap-1 ${isMore ? 'text-green-700 dark:text-green-400' : 'text-red-600 dark:text-red-400'}`}
    >
      {isMore ? `+${value}` : value}
      <Arrow size={14} aria-hidden />
    </span>
  );
}
