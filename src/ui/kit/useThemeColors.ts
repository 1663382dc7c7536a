import type { CSSProperties } from 'react';
import { resolveColor, shiftColorLevel } from './colors';
import { type KitConfig, useKitConfig } from './kitConfig';

/**
 * A colour ("red-600", "red", or nothing for the theme's) with its neighbours and tints, as style variables. Set
 * them on a control's outermost element; in it, classes as `bg-(--theme)` and the style sheets take them.
 */
export function themeColors(color: string | undefined, config: KitConfig): CSSProperties {
  const { hue, level } = resolveColor(color, config);
  const [darker, lighter] = shiftColorLevel(level);
  const value = (step: string | undefined) => `var(--color-${hue}-${step})`;
  return {
    '--theme': value(level),
    '--theme-darker': value(darker),
    '--theme-lighter': value(lighter),
    '--theme-50': value('50'),
    '--theme-100': value('100'),
    '--theme-200': value('200'),
    '--theme-500': value('500'),
    // React's types know no custom properties.
  } as CSSProperties;
}

export const useThemeColors = (color?: string): CSSProperties => themeColors(color, useKitConfig());
