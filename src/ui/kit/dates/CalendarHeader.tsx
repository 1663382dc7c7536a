/*
 * Draws the header of a calendar page: a button back, the labels, and a button on. It works out no
 * dates itself; a press hands back the target it was given.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';

export type CalendarView = 'date' | 'month' | 'year';

interface HeaderProps {
  /**
   * `to` also serves as the key, so two labels may not lead to the same view.
   */
  labels: { text: string; to: CalendarView }[];
  /**
   * Left out, the labels are still drawn but cannot be pressed.
   */
  onLabel?: (view: CalendarView) => void;
  previous?: Date;
  next?: Date;
  /**
   * Asked about the target date of a turn, not about the page now shown.
   */
  isDisabled: (to: Date) => boolean;
  onTurn: (to: Date) => void;
}

/** What a page of the calendar shows, between the buttons that turn it. */
export function CalendarHeader({ labels, onLabel, previous, next, isDisabled, onTurn }: HeaderProps) {
  // Without a target a spacer is drawn in place of the button, so the labels keep their position.
  const turn = (to: Date | undefined, label: string, Icon: typeof ChevronLeft) =>
    to ? (
      <button
        type="button"
        className="calendar-turn"
        aria-label={label}
        disabled={isDisabled(to)}
        onClick={() => onTurn(to)}
      >
        <Icon aria-hidden />
      </button>
    ) : (
      <span className="size-7" />
    );
  return (
    <div className="calendar-header">
      {turn(previous, '이전', ChevronLeft)}
      <span>
        {labels.map(({ text, to }) => (
          <button
            key={to}
            type="button"
            className="calendar-label"
            disabled={!onLabel}
            onClick={() => onLabel?.(to)}
          >
            {text}
          </button>
        ))}
      </span>
      {turn(next, '다음', ChevronRight)}
    </div>
  );
}
