import { QUALITY_RESULT_CSV_HEADERS, type ResultCsvCheck } from '@/analysis/quality/results/resultCsv';
import { Chip } from '@/analysis/structure/frame/Chip';
import { Alert } from '@/ui/kit';

/** What is wrong with a file of results. */
export const CsvCheck = ({ check: { headers, errors, warnings, rowCount } }: { check: ResultCsvCheck }) => (
  <Alert type="danger" className="shrink-0">
    <strong>CSV 검증 실패</strong> {rowCount > 0 && `(총 ${rowCount.toLocaleString()}행)`}
    {headers && (
      <p className="chip-row">
        예상 헤더:
        {QUALITY_RESULT_CSV_HEADERS.map((name) => (
          <Chip key={name} tone={headers.missing.includes(name) ? 'red' : 'green'}>
            {name}
          </Chip>
        ))}
      </p>
    )}
    {headers && headers.extra.length > 0 && (
      <p className="chip-row">
        추가 헤더:
        {headers.extra.map((name) => (
          <Chip key={name} tone="amber">
            {name}
          </Chip>
        ))}
      </p>
    )}
    <ul className="quality-errors">
      {errors.map((text) => (
        <li key={text}>오류: {text}</li>
      ))}
      {warnings.map((text) => (
        <li key={text}>경고: {text}</li>
      ))}
    </ul>
  </Alert>
);
