/*
 * Turns the result of reading a workbook into one of three views: the reason why reading failed, a
 * list of what the workbook lacks, or a success box with counts and any warnings. The checks run
 * in that order, and each relies on the one before having returned.
 */
import type { ReactNode } from 'react';
import type { WorkbookContent } from '@/exchange/spreadsheet/readModels';
import { isEntity } from '@/model/records/nodes';
import { Alert } from '@/ui/kit';
import { Findings } from './Findings';

/** What was found in a file, or why it could not be read. */
export type WorkbookResult =
  (WorkbookContent & { sheetCount: number; failure?: undefined }) | { failure: string; models?: undefined };

const FORMAT_NAMES = { standard: '백업 형식', 'table-definition': '테이블 정의서 형식' };

/** Tells what a workbook holds, or what it lacks. */
export function WorkbookReport({ result }: { result: WorkbookResult }) {
  // This test also narrows the type: below it the content fields are known to exist.
  if (result.failure !== undefined) return <Failed>• {result.failure}</Failed>;
  const { isValid, format, missingSheets, missingColumns, warnings, models, sheetCount } = result;
  // The file could be read here but didn't pass the check, so everything found lacking is listed
  // together.
  if (!isValid) {
    return (
      <Failed>
        {format && <p>• 감지된 형식: {FORMAT_NAMES[format]}</p>}
        {missingSheets.length > 0 && <p>• 누락된 시트: {missingSheets.join(', ')}</p>}
        {missingColumns.map(({ sheet, columns }) => (
          <p key={sheet}>
            • [{sheet}] 누락된 컬럼: {columns.join(', ')}
          </p>
        ))}
        {warnings.map((warning) => (
          <p key={warning}>• {warning}</p>
        ))}
      </Failed>
    );
  }
  const tableCount = models.reduce((sum, { nodes }) => sum + nodes.filter(isEntity).length, 0);
  // Models without a project add nothing, and a shared project counts once: "A", "A" and none give
  // 1.
  const projectCount = new Set(models.flatMap(({ projectNm }) => projectNm || [])).size;
  return (
    <>
      <Alert type="success" showIcon className="text-sm">
        <strong>파일 검증 성공</strong>
        {format && <p>• 형식: {FORMAT_NAMES[format]}</p>}
        <p>
          • 시트 {sheetCount}개 / 모델 {models.length}개 / 테이블 {tableCount}개
          {projectCount > 0 && ` / 프로젝트 ${projectCount}개`}
        </p>
      </Alert>
      <Findings title="경고" texts={warnings.map((warning) => `⚠️ ${warning}`)} />
    </>
  );
}

const Failed = ({ children }: { children: ReactNode }) => (
  <Alert type="danger" showIcon className="text-sm">
    <strong>파일 검증 실패</strong>
    <div>{children}</div>
  </Alert>
);
