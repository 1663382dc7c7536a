import type { Sheet } from '@/exchange/spreadsheet/sheets';

/** What a result comes to, as the first sheet of its workbook. */
export const summarySheet = (title: string, figures: Record<string, string | number>): Sheet => ({
  name: '요약',
  hasHeading: false,
  rows: [
    { label: title },
    {},
    ...Object.entries(figures).map(([label, value]) => ({ label, value })),
    { label: '생성일시', value: new Date().toLocaleString('ko-KR') },
  ],
});

/** A table as a sheet; `widths` gives the columns with their widths in characters. */
export function tableSheet(name: string, widths: Record<string, number>, cells: unknown[][]): Sheet {
  const columns = Object.entries(widths).map(([column, width]) => ({ name: column, width }));
  const toRow = (row: unknown[]) => Object.fromEntries(columns.map((column, i) => [column.name, row[i]]));
  return { name, columns, rows: cells.map(toRow) };
}
