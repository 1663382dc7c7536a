import type { KitConfig } from './kitConfig';

const HUES =
  'red orange amber yellow lime green emerald teal cyan sky blue indigo violet purple fuchsia pink rose gray'.split(
    ' ',
  );
const LEVELS = ['50', '100', '200', '300', '400', '500', '600', '700', '800', '900'];

/** The steps next to `level`: [darker, lighter]. The ends of the ladder answer themselves. */
export function shiftColorLevel(level: string | number): [darker: string, lighter: string | undefined] {
  const step = LEVELS.indexOf(String(level));
  if (step === 0 || step === LEVELS.length - 1) return [LEVELS[step], LEVELS[step]];
  return [LEVELS[step + 1], LEVELS[step - 1]];
}

type Theme = Pick<KitConfig, 'themeColor' | 'primaryColorLevel'>;

/** Reads "red-500" or "red". Whatever is missing or unknown comes from the theme. */
export function resolveColor(color: string | undefined, theme: Theme): { hue: string; level: string } {
  const [hue = '', level = ''] = (color ?? '').split('-');
  return {
    hue: HUES.includes(hue) ? hue : theme.themeColor,
    level: LEVELS.includes(level) ? level : String(theme.primaryColorLevel),
  };
}

/** The full name of a colour, as it stands in class names: "blue-600". */
export function colorName(color: string | undefined, theme: Theme): string {
  const { hue, level } = resolveColor(color, theme);
  return `${hue}-${level}`;
}
