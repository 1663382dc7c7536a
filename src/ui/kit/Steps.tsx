/*
 * Lays out numbered stages in a row or column and marks which are done, current and still to come.
 * The list wraps each child in a context with its index, the total, its status and the change
 * handler; a step reads its place from there and needs no index of its own. The list keeps no
 * state: a press only reports an index, and the mark moves once the owner passes another
 * `current`.
 */
import { Check, X } from 'lucide-react';
import { Children, type ComponentProps, createContext, type ReactNode, useContext } from 'react';
import { classNames } from './classNames';
import type { STEP_STATUSES } from './kitConstants';
import { useThemeColors } from './useThemeColors';

type StepStatus = (typeof STEP_STATUSES)[keyof typeof STEP_STATUSES];

interface StepPlace {
  index: number;
  count: number;
  status: StepStatus;
  vertical: boolean;
  onChange?: (index: number) => void;
}

/**
 * A step outside a list falls back on this: the only one, numbered 1, pending and without a
 * button.
 */
const StepContext = createContext<StepPlace>({
  index: 0,
  count: 1,
  status: 'pending',
  vertical: false,
});

export interface StepsProps extends Omit<ComponentProps<'ol'>, 'onChange'> {
  current?: number;
  /** Of the current step. */
  status?: StepStatus;
  vertical?: boolean;
  onChange?: (index: number) => void;
}

/** The stages of a longer way, and how far one has come. */
export function Steps({
  current = 0,
  status = 'in-progress',
  vertical = false,
  onChange,
  className,
  style,
  children,
  ...rest
}: StepsProps) {
  const colors = useThemeColors();
  // `toArray` drops null, undefined and booleans, so a step left out by a condition takes up no
  // number. A fragment is not opened and counts as one step.
  const items = Children.toArray(children);
  // With `current` at 1, three steps are complete, `status` and pending. A `current` equal to the
  // number of steps makes them all complete.
  const statusOf = (index: number) => (index === current ? status : index < current ? 'complete' : 'pending');
  return (
    <ol
      {...rest}
      className={classNames('steps', vertical && 'steps-vertical', className)}
      style={{ ...colors, ...style }}
    >
      {items.map((item, index) => (
        <StepContext
          // biome-ignore lint/suspicious/noArrayIndexKey: a step is its place in the row
          key={index}
          value={{ index, count: items.length, status: statusOf(index), vertical, onChange }}
        >
          {item}
        </StepContext>
      ))}
    </ol>
  );
}

export interface StepProps extends Omit<ComponentProps<'li'>, 'title'> {
  title?: ReactNode;
  /** Shown only in a column. */
  description?: ReactNode;
  /** In place of the number or mark. */
  customIcon?: ReactNode;
  status?: StepStatus;
}

function Step({ title, description, customIcon, status, className, style, ...rest }: StepProps) {
  const place = useContext(StepContext);
  const { index, count, vertical, onChange } = place;
  // A step's own status changes its mark and class, while `aria-current` below still follows the
  // place in the list.
  const shown = status ?? place.status;
  const marks: Partial<Record<StepStatus, ReactNode>> = { complete: <Check />, error: <X /> };
  const isLast = index === count - 1;
  // Of four steps the first three get a basis of 33.3% and the last at most 25%. A single step is
  // also the last, so the division by `count - 1` is not reached with zero.
  const width = isLast ? { maxWidth: `${100 / count}%` } : { flexBasis: `${100 / (count - 1)}%` };
  const content = (
    <>
      <span className="step-icon">{customIcon ?? marks[shown] ?? index + 1}</span>
      <span>
        <span className="step-title">{title}</span>
        {vertical && description && <span className="step-description">{description}</span>}
      </span>
    </>
  );

  return (
    <li
      aria-current={place.status !== 'pending' && place.status !== 'complete' ? 'step' : undefined}
      {...rest}
      className={classNames('step', `step-${shown}`, className)}
      style={{ ...(!vertical && width), ...style }}
    >
      {onChange ? (
        <button type="button" className="step-label" onClick={() => onChange(index)}>
          {content}
        </button>
      ) : (
        <span className="step-label">{content}</span>
      )}
      {!isLast && <span className="step-connector" />}
    </li>
  );
}

Steps.Item = Step;
