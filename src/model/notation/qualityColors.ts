/**
 * Mixes the colours for data quality: a column's type picks the hue, and the share of empty values
 * pulls the fill towards the theme's background. Fill and border both go through `typeColor`,
 * which treats an unknown type as `string`, and `write` rounds the channels only at the end.
 * `dominantColumnType` reduces the type counts of a table to one type that can be coloured the
 * same way.
 */
type Channels = [red: number, green: number, blue: number];

const TYPE_COLORS: Record<'light' | 'dark', Record<string, Channels>> = {
  light: { string: [59, 130, 246], number: [34, 197, 94], date: [168, 85, 247] },
  dark: { string: [96, 165, 250], number: [74, 222, 128], date: [192, 132, 252] },
};
const BACKGROUNDS: Record<'light' | 'dark', Channels> = { light: [255, 255, 255], dark: [31, 41, 55] };

const theme = (isDark: boolean) => (isDark ? 'dark' : 'light');
const write = (channels: number[]): string => `rgb(${channels.map(Math.round).join(', ')})`;

function typeColor(columnType: string, isDark: boolean): Channels {
  const colors = TYPE_COLORS[theme(isDark)];
  // Only own keys count, or a type named `toString` would yield an inherited function instead of
  // channels.
  return Object.hasOwn(colors, columnType) ? colors[columnType] : colors.string;
}

/** The hue tells the column's type, the depth how full the column is. */
export function qualityFillColor(emptyRatio: number, columnType: string, isDark: boolean): string {
  const background = BACKGROUNDS[theme(isDark)];
  // The weight runs from 1 for a full column down to 0.15 for an empty one, which thus keeps a
  // trace of its hue.
  const weight = 0.15 + 0.85 * (1 - emptyRatio);
  return write(
    typeColor(columnType, isDark).map((channel, i) => channel * weight + background[i] * (1 - weight)),
  );
}

export const qualityBorderColor = (columnType: string, isDark: boolean): string =>
  write(typeColor(columnType, isDark).map((channel) => channel * (isDark ? 0.7 : 0.8)));

/** The type most columns have; of two equally frequent ones the first. */
export function dominantColumnType(columnTypes: Record<string, number> = {}): string {
  let dominant = 'string';
  let most = 0;
  for (const [type, count] of Object.entries(columnTypes)) {
    if (count > most) [dominant, most] = [type, count];
  }
  return dominant;
}
