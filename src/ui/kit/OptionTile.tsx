import { CircleCheck } from 'lucide-react';
import type { ComponentProps } from 'react';
import { classNames } from './classNames';
import { colorName } from './colors';
import { useKitConfig } from './kitConfig';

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
  children,
  ...rest
}: OptionTileProps) {
  const color = colorName(undefined, useKitConfig());
  return (
    <button
      type="button"
      aria-pressed={active}
      {...rest}
      className={classNames(
        'option-tile',
        defaultGutter && 'p-4',
        active && `ring-1 ring-${color}`,
        className,
      )}
    >
      <span className="min-w-0 grow">{children}</span>
      {active && <CircleCheck className={`size-5 shrink-0 text-${color}`} aria-hidden />}
    </button>
  );
}
