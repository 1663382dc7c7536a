/*
 * Draws a native button from a variant, a size, a shape and a state. The classes depend on all of
 * these, while the colours of the theme come in through the style. Being disabled and loading are
 * treated alike: the button looks idle and swallows its clicks, but can still be focused. The
 * caller's classes are merged last, over those worked out here.
 */
import type { ComponentProps, MouseEvent, ReactNode } from 'react';
import { classNames, withOverrides } from './classNames';
import { CONTROL_HEIGHTS, type ControlSize } from './kitConstants';
import { Spinner } from './Spinner';
import { useControlSize } from './useControlSize';
import { useThemeColors } from './useThemeColors';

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
  /** Enter presses it, wherever the focus is in its dialog; only fields have keys of their own. */
  isDefault?: boolean;
}

/**
 * Hover and press classes are given only when `isLive`, so an idle button doesn't answer the
 * pointer. An active button gets none of them in any variant, since it already shows its pressed
 * look.
 */
function colorClasses(variant: ButtonProps['variant'], active: boolean, isLive: boolean): string {
  if (variant === 'solid') {
    if (active) return 'text-white bg-(--theme-darker)';
    return classNames(
      'text-white bg-(--theme)',
      isLive && 'hover:bg-(--theme-lighter) active:bg-(--theme-darker)',
    );
  }
  if (variant === 'twoTone') {
    const text = 'text-(--theme) dark:text-(--theme-50)';
    if (active) return `${text} bg-(--theme-200) dark:bg-(--theme-500)/40`;
    return classNames(
      `${text} bg-(--theme-50) dark:bg-(--theme-500)/20`,
      isLive && 'hover:bg-(--theme-100) active:bg-(--theme-200)',
      isLive && 'dark:hover:bg-(--theme-500)/30 dark:active:bg-(--theme-500)/40',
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
  isDefault = false,
  autoFocus = isDefault,
  onClick,
  className,
  style,
  type = 'button',
  ...rest
}: ButtonProps) {
  const colors = useThemeColors(color);
  // Only these two variants are painted with the `--theme` classes; the others get just the
  // caller's style, and `color` has no effect on them.
  const isColored = variant === 'solid' || variant === 'twoTone';
  const controlSize = useControlSize(size);
  const height = CONTROL_HEIGHTS[controlSize];
  const isIdle = disabled || loading;
  // The number 0 counts as a label, since React draws it. An empty string doesn't, so with an icon
  // it gives a button as wide as it is high.
  const hasLabel = children !== undefined && children !== null && children !== false && children !== '';
  const isIconOnly = Boolean(icon) && !hasLabel;

  // The native button stays enabled, so that it can be focused and explain itself by its tooltip.
  function handleClick(event: MouseEvent<HTMLButtonElement>) {
    // `aria-disabled` stops nothing by itself: without `preventDefault` an idle submit button
    // would still send its form.
    if (isIdle) event.preventDefault();
    else onClick?.(event);
  }

  const own = classNames(
    'button',
    `button-${controlSize} h-${height}`,
    isIconOnly && `button-icon-only w-${height}`,
    `radius-${shape}`,
    block && 'w-full',
    colorClasses(variant, active, !isIdle),
    isIdle && 'button-disabled',
  );

  // The caller's other props can replace the aria attributes and `data-default`, but not `type`,
  // the classes or the click handler, which come after them. While loading, the spinner takes the
  // place of the icon.
  return (
    <button
      aria-disabled={isIdle || undefined}
      aria-busy={loading || undefined}
      // biome-ignore lint/a11y/noAutofocus: it is the answer of a question that has just opened
      autoFocus={autoFocus}
      data-default={isDefault || undefined}
      {...rest}
      type={type}
      className={withOverrides(own, className)}
      style={isColored ? { ...colors, ...style } : style}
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
