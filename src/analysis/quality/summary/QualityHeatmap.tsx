/*
 * Shows a matrix of rules against ratio bands, each cell holding a number of columns, beside a
 * list of the tables. The results come from the parent, are narrowed to the chosen table and go
 * through buildHeatmap; the workbook is made from the same heatmap, the image from the rendered
 * figure. The chosen table is state of this component, while the filter belongs to the parent:
 * pressing a cell reports rule, band and table upwards, and the filter that comes back marks the
 * cell. Choosing a table changes the counts but leaves the filter as it is.
 */
import { FileImage, FileSpreadsheet } from 'lucide-react';
import { useMemo, useRef, useState } from 'react';
import type { QualityResultFilter, QualityResultRow } from '@/analysis/quality/survey/records';
import { datedName, saveWorkbook } from '@/analysis/results/saveResult';
import { tellUser } from '@/core/bus/tellUser';
import { saveFile } from '@/core/host/saveFile';
import { logError } from '@/core/support/logging';
import { captureElement } from '@/exchange/picture/domToSvg';
import { svgToPng } from '@/exchange/picture/drawSvg';
import { Button, CloseButton, classNames } from '@/ui/kit';
import {
  buildHeatmap,
  countResults,
  listTables,
  QUALITY_HEATMAP_RULES,
  QUALITY_RATIO_BANDS,
} from './heatmap';
import { heatmapSheet } from './heatmapSheet';
import { TableList } from './TableList';

interface Props {
  results: QualityResultRow[];
  filter: QualityResultFilter | undefined;
  onFilter: (filter: QualityResultFilter) => void;
}

/** The more columns there are, the deeper the blue. */
const heatColor = (share: number) => (share > 0 ? `hsl(210, 80%, ${95 - 45 * share}%)` : 'transparent');

/**
 * The lowest step uses 0.001 because heatColor makes a share of 0 transparent. A share of 4/9
 * gives a lightness of 95 - 20 = 75%, a share of 1 gives 50%.
 */
const LEGEND = [
  ['낮음', heatColor(0.001)],
  ['중간', heatColor(4 / 9)],
  ['높음', heatColor(1)],
];
/**
 * The second entry completes a class name such as quality-common, which the headings of the rules
 * use too, so legend and table share their colours.
 */
const CATEGORIES = [
  ['공통', 'common'],
  ['문자', 'string'],
  ['숫자', 'number'],
];

async function saveHeatmapImage(element: HTMLElement, name: string): Promise<void> {
  // The scroll size also covers content that is scrolled out of view; the visible size would cut
  // it off.
  const { scrollWidth: width, scrollHeight: height } = element;
  // The button does not wait for the promise, so a failure has to be caught here or it would end
  // as an unhandled rejection.
  try {
    const svg = await captureElement(element, { width, height, background: '#ffffff' }).toSvg();
    await saveFile(await svgToPng(svg, { width, height }, 2), name, '.png');
  } catch (error) {
    logError('이미지 다운로드 오류:', error);
    tellUser('이미지 다운로드 중 오류가 발생했습니다.', 'warning');
  }
}

/** How many columns have how large a part of their rows in what each rule looks for. */
export function QualityHeatmap({ results, filter, onFilter }: Props) {
  const [chosenTable, setTableName] = useState<string>();
  const picture = useRef<HTMLElement>(null);
  const tables = useMemo(() => listTables(results), [results]);
  // The choice can outlive its table when other results come in. A name that is no longer listed
  // counts as no choice, without the state having to be reset.
  const tableName = tables.some((table) => table.tableName === chosenTable) ? chosenTable : undefined;
  const heatmap = useMemo(
    () => buildHeatmap(tableName ? results.filter((row) => row.tableName === tableName) : results),
    [results, tableName],
  );
  // Taken from all results, also while a table is chosen, so these figures can be larger than
  // those in the heatmap.
  const counts = useMemo(() => countResults(results), [results]);
  const fileName = (kind: string) => datedName(kind, ...(tableName ? [tableName] : []));
  // The table is compared as well: a cell pressed for all tables is no longer marked once a single
  // table is chosen, though its filter still applies.
  const isChosen = (ruleCode: string, rangeKey: string) =>
    filter?.ruleCode === ruleCode && filter.rangeKey === rangeKey && filter.tableName === tableName;

  return (
    <section className="quality-heatmap">
      <header>
        <h5>결과 요약</h5>
        <span className="text-quiet">
          (테이블 {counts.tables}개, 컬럼 {counts.columns}개, 규칙 {counts.rules}개, 결과{' '}
          {results.length.toLocaleString()}건, 조사대상행 {(results[0]?.totalCount ?? 0).toLocaleString()}건)
        </span>
        {tableName && (
          <span className="quality-chosen">
            테이블: {tableName}
            <CloseButton title="테이블 선택 해제" onClick={() => setTableName(undefined)} />
          </span>
        )}
        <span className="grow" />
        <Button
          size="xs"
          icon={<FileSpreadsheet />}
          onClick={() => void saveWorkbook(fileName('품질조사_요약'), [heatmapSheet(heatmap)], '')}
        >
          엑셀
        </Button>
        <Button
          size="xs"
          icon={<FileImage />}
          onClick={() =>
            picture.current && void saveHeatmapImage(picture.current, fileName('품질조사_히트맵'))
          }
        >
          이미지
        </Button>
      </header>
      <div className="quality-halves">
        <TableList tables={tables} chosen={tableName} onChoose={setTableName} />
        <figure ref={picture}>
          <figcaption>규칙별 비율 분포 (컬럼 수)</figcaption>
          <table>
            <thead>
              <tr>
                <th>비율구간</th>
                {QUALITY_HEATMAP_RULES.map(({ code, label, category }) => (
                  <th key={code} className={`quality-${category}`}>
                    {label}
                  </th>
                ))}
              </tr>
              <tr>
                <th>조사 컬럼수</th>
                {heatmap.rules.map(({ total }, rule) => (
                  <td key={QUALITY_HEATMAP_RULES[rule].code}>{total}</td>
                ))}
              </tr>
            </thead>
            <tbody>
              {QUALITY_RATIO_BANDS.map(({ key, label }, band) => (
                <tr key={key}>
                  <th>{label}</th>
                  {QUALITY_HEATMAP_RULES.map(({ code, label: ruleLabel }, rule) => {
                    // Both indexes rely on buildHeatmap keeping the order of QUALITY_HEATMAP_RULES
                    // and QUALITY_RATIO_BANDS. The colour depends on the largest count: 4 columns
                    // where the maximum is 8 give a share of 0.5 and a lightness of 72.5%. When
                    // nothing is counted, 0 / 0 is NaN, which heatColor turns into transparent.
                    const count = heatmap.rules[rule].counts[band];
                    return (
                      <td key={code}>
                        <button
                          type="button"
                          aria-pressed={isChosen(code, key)}
                          title={`${ruleLabel.replace('\n', ' ')}: ${count}개 컬럼 (${label})`}
                          className={classNames(count === 0 && 'quality-none')}
                          style={{ background: heatColor(count / heatmap.maxCount) }}
                          onClick={() => onFilter({ ruleCode: code, rangeKey: key, tableName })}
                        >
                          {count}
                        </button>
                      </td>
                    );
                  })}
                </tr>
              ))}
            </tbody>
          </table>
          <p className="quality-legend">
            색상 범례:
            {LEGEND.map(([label, background]) => (
              <span key={label}>
                <i style={{ background }} />
                {label}
              </span>
            ))}
            {CATEGORIES.map(([label, category]) => (
              <span key={category}>
                <i className={`quality-${category}`} />
                {label}
              </span>
            ))}
          </p>
        </figure>
      </div>
    </section>
  );
}
