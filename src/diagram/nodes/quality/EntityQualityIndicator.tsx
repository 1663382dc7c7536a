/*
 * Draws one coloured square for the survey of a whole entity and hands QualitySquare the figures
 * for its popover. The fill comes from the overall empty ratio and the dominant column type, the
 * border from that type alone. The figures follow from the props on each render; only the dark
 * mode is read from elsewhere.
 */
import { memo } from 'react';
import { dominantColumnType, qualityBorderColor, qualityFillColor } from '@/model/notation/qualityColors';
import {
  formatInspectionDate,
  formatQualityCount,
  formatQualityPercent,
  qualityTypeLabel,
} from '@/model/notation/qualityTexts';
import type { QualitySummary } from '@/model/records/attributes';
import { useDarkMode } from '@/ui/useDarkMode';
import { QualityFigure, QualitySquare } from './QualitySquare';

interface EntityQualityIndicatorProps {
  qualitySummary: QualitySummary;
  /**
   * Without it the popover leaves out the line with the survey date.
   */
  inspectedAt?: string;
  /**
   * Subtitle of the popover when physicalName is empty.
   */
  entityName: string;
  physicalName: string;
}

/** How full the table of an entity is. */
export const EntityQualityIndicator = memo(function EntityQualityIndicator({
  qualitySummary,
  inspectedAt,
  entityName,
  physicalName,
}: EntityQualityIndicatorProps) {
  const [isDark] = useDarkMode();
  const { columnTypes, overallEmptyRatio, totalNullCount, totalBlankCount, totalZeroCount } = qualitySummary;
  // An entity mixes columns of several types, but the square has one colour, so a single type has
  // to speak for all of them.
  const type = dominantColumnType(columnTypes);
  const total = (label: string, count: number) => (
    <QualityFigure label={label}>{formatQualityCount(count)}건</QualityFigure>
  );
  // Types without a column get no chip. The null total appears even when it is 0, as long as it is
  // defined, while blanks and zeros need a count above 0. Missing totals enter the sum as 0: 3
  // nulls, no blank total and 2 zeros make 5.
  return (
    <QualitySquare
      fill={qualityFillColor(overallEmptyRatio ?? 0, type, isDark)}
      border={qualityBorderColor(type, isDark)}
      boxWidth={260}
      title="테이블 데이터 품질조사 결과"
      subtitle={physicalName || entityName}
    >
      <QualityFigure label="조사 속성">
        {qualitySummary.attributesWithQuality} / {qualitySummary.totalAttributes}개
      </QualityFigure>
      {total('조사 건수', qualitySummary.totalRecordCount)}
      <hr />
      <p className="quality-caption">컬럼 유형 분포</p>
      <p className="quality-chips">
        {['string', 'number', 'date']
          .filter((name) => columnTypes?.[name] > 0)
          .map((name) => (
            <span
              key={name}
              style={{
                background: qualityFillColor(0.9, name, isDark),
                borderColor: qualityBorderColor(name, isDark),
              }}
            >
              {qualityTypeLabel(name)} {columnTypes[name]}
            </span>
          ))}
      </p>
      <hr />
      {totalNullCount !== undefined && total('널값 합계', totalNullCount)}
      {totalBlankCount > 0 && total('공백값 합계', totalBlankCount)}
      {totalZeroCount > 0 && total('0값 합계', totalZeroCount)}
      <hr className="is-dashed" />
      <QualityFigure label="전체 빈 데이터" ratio={formatQualityPercent(overallEmptyRatio)}>
        {formatQualityCount((totalNullCount ?? 0) + (totalBlankCount ?? 0) + (totalZeroCount ?? 0))}건
      </QualityFigure>
      {inspectedAt && (
        <>
          <hr />
          <QualityFigure label="조사일">{formatInspectionDate(inspectedAt)}</QualityFigure>
        </>
      )}
    </QualitySquare>
  );
});
