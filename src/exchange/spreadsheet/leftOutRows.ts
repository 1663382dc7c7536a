import { type SheetRow, toJsonCell } from './sheets';

/** A cell as text without blanks around it; a missing one is empty. */
export const textIn = (row: SheetRow, column: string): string => toJsonCell(row[column]).trim();

/** What the user knows a row by. One without such a name says nothing that could be lost. */
export const ROW_NAMES: Record<string, (row: SheetRow) => string> = {
  '컬럼 목록': (row) => textIn(row, '컬럼 논리명') || textIn(row, '컬럼 물리명'),
  '관계 목록': (row) =>
    ['부모', '자식']
      .map((end) => textIn(row, `${end} 테이블 논리명`) || textIn(row, `${end} 테이블 물리명`))
      .filter(Boolean)
      .join(' → '),
  Attrs: (row) => textIn(row, 'text') || textIn(row, 'physicalName'),
  Edges: (row) => textIn(row, 'label') || textIn(row, 'id'),
};

/** The rows of a workbook that belong to a table or model that it doesn't hold. */
export class LeftOutRows {
  private readonly names = new Map<string, string[]>();

  add(sheet: string, kind: '테이블' | '모델', owner: string, row: SheetRow): void {
    const name = ROW_NAMES[sheet](row);
    if (!name) return;
    const place = `[${sheet}] ${owner ? `없는 ${kind} "${owner}"의` : `${kind}명이 없는`} 행`;
    const names = this.names.get(place);
    if (names) names.push(name);
    else this.names.set(place, [name]);
  }

  warnings(): string[] {
    return Array.from(this.names, ([place, names]) => `${place} ${names.length}개 제외: ${names.join(', ')}`);
  }
}
