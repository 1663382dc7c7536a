/*
 * Draws a button that shows whether it is pressed by `aria-pressed`, a ring and a check mark. It
 * holds no state: the caller sets `active` and handles the click.
 */
import { CircleCheck } from 'lucide-react';
import type { ComponentProps } from 'react';
import { classNames } from './classNames';
import { useThemeColors } from './useThemeColors';

export interface OptionTileProps extends ComponentProps<'button'> {
  active?: boolean;
  /** Keeps the usual space around the content. */
  defaultGutter?: boolean;
}

/** One of several large choices. */
export function OptionTile({
  active = false,
  defaultGutter = true,
  className,
  style,
  children,
  ...rest
}: OptionTileProps) {
  // These go into the style before the caller's `style`, which can therefore replace them. The
  // ring and the mark read `--theme`.
  const colors = useThemeColors();
  return (
    <button
      type="button"
      aria-pressed={active}
      {...rest}
      className={classNames(
        'option-tile',
        defaultGutter && 'p-4',
        active && 'ring-1 ring-(--theme)',
        className,
      )}
      style={{ ...colors, ...style }}
    >
      <span className="min-w-0 grow">{children}</span>
      {active && <CircleCheck className="size-5 shrink-0 text-(--theme)" aria-hidden />}
    </button>
  );
}
