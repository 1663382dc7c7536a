/*
 * Shows the term dictionary that follows from the attribute rows of step 4. A preview is built
 * from those rows directly, and the dictionary in the step's own result replaces it in the table
 * once there is one. Each entry becomes a table row, and an unfolded entry is followed by one
 * further row per usage location. Both exports read the dictionary and not the table rows, so
 * folding has no effect on what is saved.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import { useMemo, useState } from 'react';
import { ResultFoot } from '@/analysis/results/ResultFoot';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv, saveWorkbook } from '@/analysis/results/saveResult';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { Button } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { turnId } from '@/ui/table/turnId';
import { buildTermDictionary } from './buildTermDictionary';
import type { TermCandidateEntry, TermSurvey, TermUsageLocation } from './records';
import { countUsages, termSheets } from './termSheets';

/** A term, or one of the places that are unfolded below it. */
interface Row {
  /**
   * Place rows carry their owning entry as well, so the column functions can read it on either
   * kind of row.
   */
  entry: TermCandidateEntry;
  /**
   * Set on place rows alone; its presence is what makes the table draw a wide row instead of the
   * columns.
   */
  place?: TermUsageLocation;
  /**
   * The entry id, or for a place row the id, a space and the index of the place, which keeps the
   * rows of one entry apart.
   */
  key: string;
}

/**
 * A count of 4 or more is much, 2 and 3 are some, and 1 is once.
 */
const levelOf = (count: number) => (count > 3 ? 'usage-much' : count > 1 ? 'usage-some' : 'usage-once');

/** Shows which terms the chosen names make, and where each is used. */
export function StepTermCandidateDictionary() {
  const { model, results, result, canRun, hint, run } = useStepRun<TermSurvey, 'step5'>();
  const chosen = results.step4?.attributeRows;
  // Without a result of step 4 this is built from an empty list. Its length also feeds the total
  // in the head and decides whether there is work to run.
  const preview = useMemo(() => buildTermDictionary(chosen ?? []), [chosen]);
  const dictionary = result?.dictionary ?? preview;
  const [unfolded, setUnfolded] = useState<ReadonlySet<string>>(new Set());

  // An entry with id t1 and two places gives the key t1 while folded, and t1, t1 0, t1 1 once
  // unfolded. The place rows directly follow their entry in this list.
  const rows = useMemo(
    () =>
      dictionary.flatMap((entry): Row[] => [
        { entry, key: entry.id },
        ...(unfolded.has(entry.id)
          ? entry.usageLocations.map((place, i) => ({ entry, place, key: `${entry.id} ${i}` }))
          : []),
      ]),
    [dictionary, unfolded],
  );

  const columns: ResultColumn<Row>[] = [
    {
      key: 'fold',
      header: '',
      // An entry used once gets no button, as its single place is already named in the places
      // column.
      cell: ({ entry }) =>
        entry.usageCount > 1 && (
          <Button
            size="xs"
            variant="plain"
            title={unfolded.has(entry.id) ? '접기' : '펼치기'}
            aria-expanded={unfolded.has(entry.id)}
            icon={unfolded.has(entry.id) ? <ChevronDown /> : <ChevronRight />}
            onClick={() => setUnfolded(turnId(unfolded, entry.id))}
          />
        ),
      width: '0 0 3.5rem',
    },
    {
      key: 'logicalName',
      header: '용어논리명',
      text: ({ entry }) => entry.logicalName,
    },
    {
      key: 'physicalName',
      header: '용어물리명',
      cell: ({ entry }) => <span className="font-mono">{entry.physicalName}</span>,
      text: ({ entry }) => entry.physicalName,
    },
    {
      key: 'places',
      header: '사용 위치 목록',
      text: ({ entry }) => entry.usageLocationString,
      // The long list gives way to a pointer while the same places are listed below; the text
      // above keeps the full string either way.
      cell: ({ entry }) => (unfolded.has(entry.id) ? '아래에서 상세 보기' : entry.usageLocationString),
      width: 2,
    },
    {
      key: 'usageCount',
      header: '사용횟수',
      cell: ({ entry }) => <span className={levelOf(entry.usageCount)}>{entry.usageCount}</span>,
      // The bare number goes beside the styled cell, so the count stays available as a number and
      // not just as markup.
      value: ({ entry }) => entry.usageCount,
      width: '0 0 6rem',
    },
  ];

  // The cells must stay in the order of the header string, as nothing else ties the two together.
  const saveTable = () =>
    saveCsv(
      datedName('용어후보사전', model.modelName),
      '용어논리명,용어물리명,사용위치목록,사용횟수',
      dictionary.map((entry) => [
        entry.logicalName,
        entry.physicalName,
        entry.usageLocationString,
        entry.usageCount,
      ]),
    );
  const saveSheets = () =>
    saveWorkbook(datedName('용어후보사전', model.modelName), termSheets(dictionary, model.modelName));

  // The run button depends on the preview, while the save buttons depend on the dictionary being
  // shown. The total usage appears once the step has a result, because it is counted from that
  // result and not from the preview.
  return (
    <>
      <StepHead
        runLabel="사전 생성"
        canRun={canRun}
        hasWork={preview.length > 0}
        onRun={() => run()}
        hint={hint}
      >
        <strong>용어 후보 사전</strong>
        <span>총 용어: {preview.length}개</span>
        {result && <span>총 사용: {countUsages(result.dictionary)}회</span>}
      </StepHead>
      <ResultView
        label="용어 후보 사전"
        rows={rows}
        columns={columns}
        rowKey={({ key }) => key}
        initialSorting={{ key: 'logicalName', order: 'asc' }}
        wideRow={({ place }) => place && <Place {...place} />}
        actions={() => (
          <>
            <SaveButton disabled={dictionary.length === 0} onSave={saveTable}>
              CSV
            </SaveButton>
            <SaveButton disabled={dictionary.length === 0} onSave={saveSheets}>
              Excel
            </SaveButton>
          </>
        )}
        emptyText={hint || '선택된 용어 후보가 없습니다.'}
      />
      <ResultFoot label="생성일시" timestamp={result?.timestamp}>
        <span>모델: {model.modelName || '미지정'}</span>
        <span>출력 형식: 용어논리명, 용어물리명, 사용위치목록</span>
      </ResultFoot>
    </>
  );
}

/**
 * The model name and its brackets are left out when the place has no model name.
 */
const Place = (place: TermUsageLocation) => (
  <span className="truncate ps-10">
    └ {place.modelName && `[${place.modelName}] `}
    {place.entityLogicalName} ({place.entityPhysicalName}) . {place.attrLogicalName} ({place.attrPhysicalName}
    )
  </span>
);
