/*
 * Turns the heatmap into a sheet with the same layout: a row of rule names, a row of totals and
 * one row per band. Values and looks are built as two separate grids that match by position, so a
 * row or column added to one has to be added to the other.
 */
import type { CellLook, Sheet } from '@/exchange/spreadsheet/sheets';
import { type Heatmap, QUALITY_HEATMAP_RULES, QUALITY_RATIO_BANDS, type RuleCategory } from './heatmap';

const PLAIN: CellLook = { size: 9, border: 'FFD0D0D0' };
const CATEGORIES: Record<RuleCategory, CellLook> = {
  common: { fill: 'FFEFF6FF', color: 'FF1D4ED8' },
  string: { fill: 'FFF5F3FF', color: 'FF7C3AED' },
  number: { fill: 'FFFFF7ED', color: 'FFC2410C' },
};

/** From white to blue, as two digits for each colour. */
function heatFill(share: number): string {
  // A share of 0.5 gives 147, 187 and 250.5, rounded to 251, and so FF93BBFB.
  const channels = [235 - 176 * share, 244 - 114 * share, 255 - 9 * share];
  const digits = channels.map((channel) => Math.round(channel).toString(16).padStart(2, '0'));
  return `FF${digits.join('').toUpperCase()}`;
}

function countLook(count: number, maxCount: number): CellLook {
  // Leaving early for 0 also keeps the division below from meeting a maximum of 0.
  if (count === 0) return PLAIN;
  const share = count / maxCount;
  // White text stands on the darker half: with a maximum of 10, a count of 6 gets it and 5 does
  // not.
  return {
    ...PLAIN,
    isBold: true,
    fill: heatFill(share),
    color: share > 0.5 ? 'FFFFFFFF' : 'FF1F2937',
  };
}

/** The heatmap as a sheet that looks like it. */
export function heatmapSheet({ rules, maxCount }: Heatmap): Sheet {
  const labels = QUALITY_HEATMAP_RULES.map(({ label }) => label.replace('\n', ' '));
  // Cells are keyed by position, '0' for the name and '1' onwards for the rules, which has to
  // match the column names given below.
  const row = (name: string, cells: (string | number)[]) =>
    Object.fromEntries([name, ...cells].map((cell, i) => [`${i}`, cell]));
  const bold: CellLook = { ...PLAIN, isBold: true };
  const total = { ...bold, fill: 'FFF9FAFB' };
  return {
    name: '품질조사요약',
    hasHeading: false,
    columns: ['비율구간', ...labels].map((_, i) => ({ name: `${i}`, width: i === 0 ? 16 : 10 })),
    rows: [
      row('비율구간', labels),
      row(
        '조사 컬럼수',
        rules.map((rule) => rule.total),
      ),
      ...QUALITY_RATIO_BANDS.map(({ label }, band) =>
        row(
          label,
          rules.map(({ counts }) => counts[band]),
        ),
      ),
    ],
    rowHeights: [25],
    looks: [
      [
        { ...bold, fill: 'FFF3F4F6' },
        ...QUALITY_HEATMAP_RULES.map(({ category }) => ({ ...bold, ...CATEGORIES[category] })),
      ],
      [total, ...rules.map(() => total)],
      ...QUALITY_RATIO_BANDS.map((_, band) => [
        { ...bold, fill: 'FFFFFFFF' },
        ...rules.map(({ counts }) => countLook(counts[band], maxCount)),
      ]),
    ],
  };
}
