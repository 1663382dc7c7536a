/*
 * Asks for confirmation before an uploaded analysis replaces the present one. The parent holds the
 * parsed workbook: setting it opens the dialog, and clearing it closes the dialog again. Nothing
 * is changed here; the parsed analysis is handed back unaltered through onRestore.
 */
import { Alert, Button, Dialog } from '@/ui/kit';
import { findWarnings, type ParsedAnalysis } from './readAnalysisWorkbook';

interface Props {
  /** Nothing while nobody restores anything. */
  parsed: ParsedAnalysis | undefined;
  modelKey: string;
  /**
   * Gets the whole parsed workbook, not just its result, and is expected to close the dialog by
   * clearing `parsed`.
   */
  onRestore: (parsed: ParsedAnalysis) => void;
  onClose: () => void;
}

/** Shows what a workbook holds before it takes the place of the result. */
export function RestoreDialog({ parsed, modelKey, onRestore, onClose }: Props) {
  if (!parsed) return null;
  const { result, exportTime, originalModelKey } = parsed;
  // Warnings are shown but don't block: the restore button stays enabled as long as there are
  // attribute results.
  const warnings = findWarnings(parsed, modelKey);
  const isEmpty = result.attributeResults.length === 0;
  // A time that can't be read gives an invalid Date rather than an exception, so it is tested
  // below and shown as "-".
  const time = new Date(exportTime);
  // The labels are also the React keys of the rows, so they have to differ.
  const facts = {
    '내보내기 시간': Number.isNaN(time.getTime()) ? '-' : time.toLocaleString('ko-KR'),
    '모델 키': originalModelKey || '-',
    '분석 진행': `${result.analyzedAttributeCount.toLocaleString()} / ${result.totalAttributes.toLocaleString()} 속성`,
    '완료 여부': result.completed ? '완료' : '부분 완료',
    '복원될 데이터': `용어 ${result.termCandidates.length}, 단어 ${result.wordCandidates.length}, 도메인 ${result.domainCandidates.length}`,
  };
  return (
    <Dialog isOpen width={500} onClose={onClose} onRequestClose={onClose}>
      <h5 className="mb-4">분석 결과 복원</h5>
      <dl className="restore-facts">
        {Object.entries(facts).map(([label, fact]) => (
          <div key={label} className="contents">
            <dt>{label}</dt>
            <dd className="min-w-0 truncate" title={fact}>
              {fact}
            </dd>
          </div>
        ))}
      </dl>
      {warnings.length > 0 && (
        <Alert showIcon className="mb-3">
          <strong>주의</strong>
          {warnings.map((warning) => (
            <p key={warning}>{warning}</p>
          ))}
        </Alert>
      )}
      {isEmpty && (
        <Alert type="danger" showIcon className="mb-3">
          <strong>오류</strong>
          <p>속성 결과가 없습니다.</p>
        </Alert>
      )}
      {!isEmpty && <p>현재 결과는 덮어씌워집니다.</p>}
      <footer className="mt-6 flex justify-end gap-2">
        <Button size="sm" onClick={onClose}>
          취소
        </Button>
        <Button size="sm" variant="solid" disabled={isEmpty} onClick={() => onRestore(parsed)}>
          복원
        </Button>
      </footer>
    </Dialog>
  );
}
