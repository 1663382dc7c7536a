import type { CSSProperties } from 'react';
import { resolveColor } from './colors';
import { useKitConfig } from './kitConfig';

/**
 * The theme's colour and its two lightest tints as style variables, for style rules that take
 * them in several states. Set them on a control's outermost element.
 */
export function useThemeColors(): CSSProperties {
  const { hue, level } = resolveColor(undefined, useKitConfig());
  return {
    '--theme': `var(--color-${hue}-${level})`,
    '--theme-50': `var(--color-${hue}-50)`,
    '--theme-100': `var(--color-${hue}-100)`,
    // React's types know no custom properties.
  } as CSSProperties;
}
