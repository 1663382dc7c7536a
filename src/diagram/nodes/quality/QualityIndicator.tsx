/*
 * Draws the coloured square for the survey of a single column and fills its popover with counts
 * and their shares. Without a result there is nothing to compute, so it ends early with a dashed
 * square or nothing at all.
 */
import { memo } from 'react';
import { qualityBorderColor, qualityFillColor } from '@/model/notation/qualityColors';
import { formatQualityCount, formatQualityPercent, qualityTypeLabel } from '@/model/notation/qualityTexts';
import type { QualityResult } from '@/model/records/attributes';
import { useDarkMode } from '@/ui/useDarkMode';
import { QualityFigure, QualitySquare } from './QualitySquare';

interface QualityIndicatorProps {
  qualityResult: QualityResult | undefined;
  /** Draws a dashed square for an attribute that was not surveyed. */
  showEmpty?: boolean;
  tableName: string;
  /**
   * An empty table or column name drops out of the subtitle together with its dot.
   */
  columnName: string;
}

/** How full the column of an attribute is. */
export const QualityIndicator = memo(function QualityIndicator({
  qualityResult,
  showEmpty = false,
  tableName,
  columnName,
}: QualityIndicatorProps) {
  // This hook has to stay above the early return, since React needs the same hooks in each render.
  const [isDark] = useDarkMode();
  if (!qualityResult) return showEmpty ? <span className="quality-square is-empty" /> : null;
  const { columnType, totalCount, nullCount, blankCount, zeroCount, emptyRatio } = qualityResult;
  // Share of all surveyed rows: 5 of 200 gives 0.025. A total of 0 or a missing one gives 0
  // instead of a division by zero.
  const share = (count: number) => formatQualityPercent(totalCount ? count / totalCount : 0);
  const figure = (label: string, count: number) => (
    <QualityFigure label={label} ratio={share(count)}>
      {formatQualityCount(count)}건
    </QualityFigure>
  );
  // Blanks get a line only in string columns and zeros only in number columns, and a count of 0 is
  // still shown there. An undefined count has no line.
  return (
    <QualitySquare
      fill={qualityFillColor(emptyRatio ?? 0, columnType, isDark)}
      border={qualityBorderColor(columnType, isDark)}
      boxWidth={200}
      title="데이터 품질조사 결과"
      subtitle={[tableName, columnName].filter(Boolean).join('.')}
    >
      <QualityFigure label="컬럼유형">{qualityTypeLabel(columnType)}</QualityFigure>
      <QualityFigure label="조사건수">{formatQualityCount(totalCount)}건</QualityFigure>
      <hr />
      {nullCount !== undefined && figure('널값', nullCount)}
      {columnType === 'string' && blankCount !== undefined && figure('공백값', blankCount)}
      {columnType === 'number' && zeroCount !== undefined && figure('0값', zeroCount)}
      <hr className="is-dashed" />
      <QualityFigure label="빈 데이터" ratio={formatQualityPercent(emptyRatio)}>
        {formatQualityCount((nullCount ?? 0) + (blankCount ?? 0) + (zeroCount ?? 0))}건
      </QualityFigure>
    </QualitySquare>
  );
});
