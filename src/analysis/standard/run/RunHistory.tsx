/*
 * Shows the progress of a full run as figures and as a foldable list of its passes. Both work from
 * the stored result and keep no state of their own. The fold is keyed by the number of passes, so
 * each new pass mounts it afresh and decides again whether it starts open.
 */
import type { ExecutionRecord, FullRunResult } from '@/analysis/standard/records';
import { Fold } from '@/ui/kit';

/** How far the analysis is, in a few numbers. */
export function RunFigures({
  totalAttributes,
  analyzedAttributeCount,
  wordCandidates,
  ...result
}: FullRunResult) {
  const remaining = totalAttributes - analyzedAttributeCount;
  const pending = wordCandidates.filter(({ status }) => status === 'pending').length;
  return (
    <>
      <span>
        속성 {analyzedAttributeCount.toLocaleString()}/{totalAttributes.toLocaleString()}
        {remaining > 0 && ` (${remaining.toLocaleString()}개 남음)`}
      </span>
      <span>
        단어 {wordCandidates.length.toLocaleString()}
        {pending > 0 && ` (${pending.toLocaleString()}개 대기)`}
      </span>
      <span>용어 {result.termCandidates.length.toLocaleString()}</span>
      <span>도메인 {result.domainCandidates.length.toLocaleString()}</span>
    </>
  );
}

/** How many passes are unfolded by themselves: a longer list would push the result out of sight. */
const MOST_OPEN = 3;

/**
 * With a former count of 2, the list starts folded; a third pass opens it, and a fourth folds it
 * again because it exceeds MOST_OPEN. Without a former count the first pass opens it.
 */
interface HistoryProps {
  records: ExecutionRecord[];
  /** How many there were when the step opened. */
  formerCount?: number;
}

/** The passes so far, oldest first. */
export const RunHistory = ({ records, formerCount }: HistoryProps) => (
  <Fold
    key={records.length}
    isInner
    startsOpen={records.length !== formerCount && records.length <= MOST_OPEN}
    title={`실행 기록 (${records.length}회)`}
  >
    <RecordList records={records} />
  </Fold>
);

/**
 * Shared by all rows, as building a formatter is costly. It throws on an invalid date, so a
 * record's timestamp must be readable.
 */
const TIME = new Intl.DateTimeFormat('ko-KR', { hour: '2-digit', minute: '2-digit' });

/**
 * The number of a pass is its position, so the records must stay in order. The range is part of
 * the key, which tells apart passes with the same timestamp.
 */
const RecordList = ({ records }: { records: ExecutionRecord[] }) => (
  <ol className="run-history">
    {records.map((record, i) => (
      <li key={record.timestamp + record.attributeRange}>
        <span>{i + 1}회</span>
        <span>속성 {record.attributeRange}</span>
        <span>
          LLM {record.llmRequestCount}회 요청{record.llmResponseCount > 0 && ' ✓'}
        </span>
        <span>
          누적: 단어 {record.wordCandidateCount} / 용어 {record.termCandidateCount} / 도메인{' '}
          {record.domainCandidateCount}
        </span>
        <time>{TIME.format(new Date(record.timestamp))}</time>
      </li>
    ))}
  </ol>
);
