/*
 * Draws an icon in a square of the given size and turns it while asked to, with a loader circle as
 * the default icon.
 */
import { LoaderCircle } from 'lucide-react';
import type { ComponentProps, ComponentType } from 'react';
import { classNames } from './classNames';
import { useThemeColors } from './useThemeColors';

interface SpinnerProps extends Omit<ComponentProps<'svg'>, 'color'> {
  size?: number | string;
  color?: string;
  /** Without a colour of its own, turn in the theme's; else in that of the text around it. */
  enableTheme?: boolean;
  isSpining?: boolean;
  indicator?: ComponentType<ComponentProps<'svg'>>;
}

export function Spinner({
  size = 20,
  color,
  enableTheme = true,
  isSpining = true,
  indicator: Indicator = LoaderCircle,
  className,
  style,
  ...rest
}: SpinnerProps) {
  // Called even when its result goes unused, since hooks must run in the same order at each
  // render.
  const colors = useThemeColors(color);
  // A colour given by the caller counts even with `enableTheme` off. With neither, both the theme
  // class and the colour values are left out.
  const isColored = Boolean(color) || enableTheme;
  return (
    <Indicator
      {...rest}
      className={classNames(
        'spinner shrink-0',
        isSpining && 'animate-spin',
        isColored && 'text-(--theme)',
        className,
      )}
      style={{ ...(isColored && colors), width: size, height: size, ...style }}
    />
  );
}
