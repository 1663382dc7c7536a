/*
 * Turns the rows on show into a dated file in which each name stands beside the way it was found.
 */
import { datedName, saveCsv, saveWorkbook } from '@/analysis/results/saveResult';
import { METHODS } from './columns';

import type { NameKind } from './nameKinds';
import { isByHand } from './proposeNames';
import type { DecidedName } from './records';
import { isUnfit } from './useFitness';

/**
 * A name typed by the user counts as his own whatever method the row still carries, so `isByHand`
 * is asked first.
 */
const methodOf = (row: DecidedName): string => METHODS[isByHand(row) ? 'own' : row.method].label;

/** Offers the names on show as a file: those of entities as CSV, those of attributes as a workbook. */
export function saveNames({ noun }: NameKind, modelName: string, rows: DecidedName[]): Promise<void> {
  if (noun === '엔터티') {
    return saveCsv(
      datedName('엔터티정제결과', modelName),
      '물리명,원본 엔터티명,정제된 엔터티명,정제 방법',
      rows.map((row) => [row.physicalName, row.name, row.finalName, methodOf(row)]),
    );
  }
  // Rows may come from several models, so the model stands in a column and not in the file name.
  const sheet = rows.map((row) => ({
    엔터티: row.entityName,
    물리명: row.physicalName,
    원본속성명: row.name,
    정제된속성명: row.finalName,
    정제방법: isByHand(row) || row.method !== 'none' ? methodOf(row) : '없음',
    상태: isUnfit(row) ? '부적합' : '적합',
    모델명: row.modelName,
  }));
  return saveWorkbook(datedName('속성명정제결과'), [{ name: '속성명정제결과', rows: sheet }], '');
}
