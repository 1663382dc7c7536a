/*
 * Lets the user choose dark mode, a theme colour and its level. The mode goes through its own
 * hook, while colour and level are read from the theme slice and dispatched to it. Each choice
 * takes effect at once, as there is no button to apply it.
 */
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { setThemeColor, setThemeColorLevel } from '@/core/state/themeSlice';
import { Select, Switcher } from '@/ui/kit';
import { useDarkMode } from '@/ui/useDarkMode';
import { SettingsRow } from './SettingsRow';

const COLORS =
  'Red Orange Amber Yellow Lime Green Emerald Teal Cyan Sky Blue Indigo Violet Purple Fuchsia Pink Rose'.split(
    ' ',
  );
/**
 * The lower-case value is what the store holds and what the swatch puts into its CSS variable:
 * "Red" at level 500 becomes --color-red-500. A colour or level added here needs such a variable,
 * or its swatch stays without a fill.
 */
const COLOR_OPTIONS = COLORS.map((label) => ({ label, value: label.toLowerCase() }));
/**
 * The values are numbers, so the stored level goes through Number before the strict comparison; a
 * stored "500" would otherwise match no option.
 */
const LEVEL_OPTIONS = [400, 500, 600, 700, 800, 900].map((value) => ({ label: String(value), value }));

interface ColorOption {
  label: string;
  value: string;
}

export function ThemeSettings() {
  const dispatch = useAppDispatch();
  const [isDark, setMode] = useDarkMode();
  // The level also colours the swatches in the list of colours, so choosing another level repaints
  // them.
  const { themeColor, primaryColorLevel } = useAppSelector((state) => state.theme);

  return (
    <>
      <h4 className="mb-3">테마 설정</h4>
      <SettingsRow title="Dark Mode" text="Switch theme to dark mode">
        <Switcher checked={isDark} onChange={() => setMode(isDark ? 'light' : 'dark')} />
      </SettingsRow>
      <h6 className="mt-4 mb-2">Theme</h6>
      <div className="flex gap-2">
        <Select
          className="w-48"
          aria-label="색상"
          isSearchable={false}
          options={COLOR_OPTIONS}
          value={COLOR_OPTIONS.find((option) => option.value === themeColor)}
          formatOptionLabel={({ label, value }: ColorOption) => (
            <span className="flex items-center gap-2">
              <span
                className="size-3 rounded-full"
                style={{ background: `var(--color-${value}-${primaryColorLevel})` }}
              />
              {label}
            </span>
          )}
          onChange={(option: ColorOption | null) => option && dispatch(setThemeColor(option.value))}
        />
        <Select
          className="w-28"
          aria-label="색상 단계"
          isSearchable={false}
          options={LEVEL_OPTIONS}
          value={LEVEL_OPTIONS.find((option) => option.value === Number(primaryColorLevel))}
          onChange={(option: (typeof LEVEL_OPTIONS)[number] | null) =>
            option && dispatch(setThemeColorLevel(option.value))
          }
        />
      </div>
    </>
  );
}
