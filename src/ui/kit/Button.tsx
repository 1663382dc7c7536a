import type { ComponentProps, MouseEvent, ReactNode } from 'react';
import { classNames, withOverrides } from './classNames';
import { resolveColor, shiftColorLevel } from './colors';
import { useKitConfig } from './kitConfig';
import { CONTROL_HEIGHTS, type ControlSize } from './kitConstants';
import { Spinner } from './Spinner';
import { useControlSize } from './useControlSize';

export interface ButtonProps extends Omit<ComponentProps<'button'>, 'color'> {
  variant?: 'solid' | 'twoTone' | 'plain' | 'default';
  size?: ControlSize;
  /** A colour ("blue-600") or a hue ("red"); the theme gives what is missing. */
  color?: string;
  shape?: 'round' | 'circle' | 'none';
  block?: boolean;
  icon?: ReactNode;
  loading?: boolean;
  active?: boolean;
}

type Look = Pick<ButtonProps, 'variant' | 'active'> & { isLive: boolean; hue: string; level: string };

function colorClasses({ variant, active, isLive, hue, level }: Look): string {
  const [darker, lighter] = shiftColorLevel(level);
  if (variant === 'solid') {
    if (active) return `text-white bg-${hue}-${darker}`;
    return classNames(
      `text-white bg-${hue}-${level}`,
      isLive && `hover:bg-${hue}-${lighter} active:bg-${hue}-${darker}`,
    );
  }
  if (variant === 'twoTone') {
    const text = `text-${hue}-${level} dark:text-${hue}-50`;
    if (active) return `${text} bg-${hue}-200 dark:bg-${hue}-500/40`;
    return classNames(
      `${text} bg-${hue}-50 dark:bg-${hue}-500/20`,
      isLive && `hover:bg-${hue}-100 active:bg-${hue}-200`,
      isLive && `dark:hover:bg-${hue}-500/30 dark:active:bg-${hue}-500/40`,
    );
  }
  return classNames(
    variant === 'plain' ? 'button-plain' : 'button-default',
    active && 'button-active',
    isLive && !active && 'button-live',
  );
}

export function Button({
  children,
  variant = 'default',
  size,
  color,
  shape = 'round',
  block = false,
  icon,
  loading = false,
  active = false,
  disabled = false,
  onClick,
  className,
  type = 'button',
  ...rest
}: ButtonProps) {
  const config = useKitConfig();
  const controlSize = useControlSize(size);
  const height = CONTROL_HEIGHTS[controlSize];
  const isIdle = disabled || loading;
  const hasLabel = children !== undefined && children !== null && children !== false && children !== '';
  const isIconOnly = Boolean(icon) && !hasLabel;

  // The native button stays enabled, so that it can be focused and explain itself by its tooltip.
  function handleClick(event: MouseEvent<HTMLButtonElement>) {
    if (isIdle) event.preventDefault();
    else onClick?.(event);
  }

  const own = classNames(
    'button',
    `button-${controlSize} h-${height}`,
    isIconOnly && `button-icon-only w-${height}`,
    `radius-${shape}`,
    block && 'w-full',
    colorClasses({ variant, active, isLive: !isIdle, ...resolveColor(color, config) }),
    isIdle && 'button-disabled',
  );

  return (
    <button
      aria-disabled={isIdle || undefined}
      aria-busy={loading || undefined}
      {...rest}
      type={type}
      className={withOverrides(own, className)}
      onClick={handleClick}
    >
      {loading && (hasLabel || icon) && (
        <Spinner enableTheme={false} size="1.25em" className={hasLabel ? 'me-1.5' : undefined} />
      )}
      {!loading && icon && <span className={classNames('button-icon', hasLabel && 'me-1.5')}>{icon}</span>}
      {children}
    </button>
  );
}
