/*
 * Shows one list of the standard dictionary as an editable table, with `about` supplying what
 * differs between the lists. Rows come from the full run in step 3 or a CSV file and are kept in
 * step 4. New rows pass through `follow`, which updates the dictionary and returns what the step
 * stores, so the two move together. Registering is a separate act on the complete rows, preceded
 * by a trial run that may raise a question.
 */
import { BookCheck, Upload } from 'lucide-react';
import { type ReactNode, useEffect, useEffectEvent, useMemo, useState } from 'react';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv } from '@/analysis/results/saveResult';
import { type RowEditor, useRowEditor } from '@/analysis/results/useRowEditor';
import type { CandidateOf, DictionaryStep, FullRunResult } from '@/analysis/standard/records';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { tellUser } from '@/core/bus/tellUser';
import { readCsv } from '@/core/csv/readCsv';
import { pickFile } from '@/core/host/pickFile';
import type { StepKey } from '@/core/state/daExtensionSlice';
import { useAppSelector } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { messageFor, UserError } from '@/core/support/UserError';
import { readText } from '@/exchange/json/readText';
import { followRows } from '@/model/dictionary/changeDictionary';
import { registerRows } from '@/model/dictionary/registerRows';
import {
  type DictionaryItem,
  type DictionaryList,
  EMPTY_DICTIONARY,
  isComplete,
  keyOf,
  type StandardDictionary,
} from '@/model/dictionary/standardDictionary';
import { Button, Question } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { currentRows } from './currentRows';
import { type Heading, readItems, writeItems } from './dictionaryFiles';
import { changeDictionary, dictionaryOf } from './dictionaryService';
import { takeCandidates } from './takeCandidates';
import '@/analysis/standard/standard.css';

type FieldOf<List extends DictionaryList> = keyof CandidateOf<List> & string;

/** What one of the three lists is, and how it is shown. */
export interface DictionaryDescription<List extends DictionaryList, Field extends FieldOf<List>> {
  list: List;
  title: string;
  /** What one row is, as "단어". */
  noun: string;
  /** With the particles that messages need, as "단어가" and "단어를". */
  subject: string;
  object: string;
  note: string;
  /** What makes a row complete. */
  needs: string;
  /**
   * Picks this list's candidates out of a full run, before takeCandidates combines them with the
   * rows at hand.
   */
  candidatesOf(result: FullRunResult): CandidateOf<List>[];
  fields: readonly Field[];
  /** What a field shows and what a typed text gives, where one text says several things, such as "10,2". */
  textOf?(row: CandidateOf<List>, field: Field): string;
  /**
   * Its result is spread over the raw texts on saving, so it wins wherever both name the same
   * field.
   */
  read?(texts: Record<Field, string>): Partial<CandidateOf<List>>;
  columns(editor: RowEditor<CandidateOf<List>, Field>): ResultColumn<CandidateOf<List>>[];
  fileName: string;
  headings: readonly Heading<List>[];
  next?: StepKey;
  /** What speaks against these entries, if anything. */
  doubt?(entries: DictionaryItem<List>[], dictionary: StandardDictionary): string;
}

interface Props<List extends DictionaryList, Field extends FieldOf<List>> {
  about: DictionaryDescription<List, Field>;
  /** What else can be done with the rows. `save` stores others in their place. */
  tools?: (rows: CandidateOf<List>[], save: (rows: CandidateOf<List>[]) => void) => ReactNode;
  /** Gives a row whose name was put together from others the name that these make now. */
  compose?: (row: CandidateOf<List>) => CandidateOf<List>;
}

/**
 * One shared array, so that `rows` keeps its identity while there is no result. A new [] per
 * render would make the memos below compute again each time.
 */
const NO_ROWS: never[] = [];

/**
 * A function, so the time is that of the change and not of loading the module.
 */
const changedNow = () => ({ updatedAt: new Date().toISOString(), updatedFrom: '표준분석' });

/** Whether a row has a name, from a language model or the user: without one there is nothing to work with. */
const isNamed = ({ status, manuallyEdited }: { status?: string; manuallyEdited?: boolean }) =>
  status !== 'pending' || !!manuallyEdited;

/** Lets the user correct what the full run proposes for one list of the dictionary, and register it. */
export function DictionaryScreen<List extends DictionaryList, Field extends FieldOf<List>>({
  about,
  tools,
  compose,
}: Props<List, Field>) {
  const { list, noun, subject } = about;
  // The steps of the three lists are alike, so the type of one stands for all.
  const { result, latestResult, results, run, change, modelKey, goToStep } = useStepRun<
    { step3: FullRunResult; step4: DictionaryStep<List> },
    'step4'
  >();
  const entryCount = useAppSelector(
    ({ base }) => (base.standardDictionary[modelKey] ?? EMPTY_DICTIONARY)[list].length,
  );
  const rows: CandidateOf<List>[] = result?.rows ?? NO_ROWS;
  // Three sets nest here: `rows` is what the step keeps, `listed` what the table shows, `valid`
  // what can be registered. With 10 rows, 2 of them pending and unedited and 1 listed but
  // incomplete, the figures say 10 in total, 7 valid and 3 unfinished, though the table has 8
  // rows.
  const listed = useMemo(() => rows.filter(isNamed), [rows]);
  const valid = useMemo(() => listed.filter((row) => isComplete(list, row)), [list, listed]);

  const [question, setQuestion] = useState('');

  // Rows get to the dictionary through here, for following and registering alike, so both see the
  // same choice by key.
  const entriesOf = (all: CandidateOf<List>[]) => [...currentRows(all, (row) => keyOf(list, row)).values()];
  /** Lets the dictionary follow the new rows. Answers what the step is to keep. */
  const follow = (next: CandidateOf<List>[], takenFrom?: string): DictionaryStep<List> => {
    // Pending rows are held back from the dictionary but stay in `rows`, so the step doesn't lose
    // them.
    changeDictionary(modelKey, (dictionary) => followRows(dictionary, list, entriesOf(next.filter(isNamed))));
    // `takenFrom` is the timestamp of the full run whose candidates were taken. Edits and uploads
    // pass none and keep the stored one; losing it would make the effect below take the candidates
    // again.
    return { rows: next, takenFrom: takenFrom ?? latestResult()?.takenFrom };
  };
  const save = (next: CandidateOf<List>[], takenFrom?: string) => change(follow(next, takenFrom));

  const { step3 } = results;
  const takenFrom = result?.takenFrom;
  const newest = step3?.timestamp;
  // An effect event sees the current rows and `compose` without being a dependency, so editing a
  // row doesn't set off another merge.
  const catchUp = useEffectEvent(() => {
    if (!step3) return;
    // Storing `newest` along with the rows makes both timestamps equal, which brings the effect to
    // rest.
    save(takeCandidates(list, rows, about.candidatesOf(step3), dictionaryOf(modelKey), compose), newest);
  });
  // Runs when step 3 has a newer result than the one taken, also if that happened before this
  // screen opened. Without a step 3 result catchUp returns at once.
  useEffect(() => {
    if (newest !== takenFrom) catchUp();
  }, [newest, takenFrom]);

  const editor = useRowEditor<CandidateOf<List>, Field>({
    rows,
    rowKey: ({ id }) => id,
    fields: about.fields,
    textOf: about.textOf,
    onSave(row, texts) {
      // Later spreads win: parsed values replace the raw texts, and the marks at the end replace
      // what the row had. For a field typed as "10,2", `read` can so give separate values.
      const edited: CandidateOf<List> = {
        ...row,
        ...texts,
        ...about.read?.(texts),
        ...changedNow(),
        manuallyEdited: true,
        status: 'completed',
      };
      // Compares by identity, so `row` has to be the very object in `rows`; a copy would match
      // nothing and the edit would be lost.
      save(rows.map((other) => (other === row ? edited : other)));
      tellUser(`${subject} 수정되었습니다.`);
    },
  });

  // Computes the registration afresh from the dictionary as it is now, not from the trial run in
  // askAndRegister, since entries may have changed while the question was open.
  const register = (isConfirmed = false) => {
    const { dictionary, added, changed, kept, removed } = registerRows(
      dictionaryOf(modelKey),
      list,
      entriesOf(valid),
    );
    changeDictionary(modelKey, () => dictionary);
    // Kept and removed entries don't count as done. If there are some and nothing was added or
    // changed, the text says that nothing new was registered, and `left` gives the reasons.
    const isDone = added + changed > 0;
    const counts = `신규 ${added.toLocaleString()}개, 변경 ${changed.toLocaleString()}개`;
    const nothing = kept + removed > 0 ? `새로 등록된 ${subject} 없습니다.` : '모두 이미 등록되어 있습니다.';
    const text = isDone ? `${subject} 사전에 등록되었습니다. (${counts})` : nothing;
    const left = [
      kept > 0 && `표준사전에서 정한 ${noun} ${kept.toLocaleString()}개는 그대로 두었습니다.`,
      removed > 0 &&
        `표준사전에서 삭제한 ${noun} ${removed.toLocaleString()}개는 제외했습니다. 다시 넣으려면 행을 편집해주세요.`,
    ];
    // Covers the valid rows whether or not this run changed them, so the doubt is wider than the
    // one asked about beforehand.
    const keys = new Set(valid.map((row) => keyOf(list, row)));
    // Terms that were registered earlier may contradict their words by now, too.
    const doubt = isConfirmed ? '' : doubtIn(dictionary, (entry) => keys.has(keyOf(list, entry)));
    tellUser([text, ...left, doubt].filter(Boolean).join(' '));
  };
  const doubtIn = (dictionary: StandardDictionary, isMeant: (entry: DictionaryItem) => boolean) =>
    about.doubt?.(dictionary[list].filter(isMeant) as DictionaryItem<List>[], dictionary) ?? '';
  // Registers on trial and throws the dictionary away, just to learn which entries would be new.
  // Without a doubt about those it registers at once; otherwise the question opens, and confirming
  // it calls `register(true)`, which doesn't repeat the doubt.
  const askAndRegister = () => {
    const before = dictionaryOf(modelKey);
    const { dictionary } = registerRows(before, list, entriesOf(valid));
    // Compared by identity: an entry that registerRows carries over as the same object is not
    // asked about again.
    const known = new Set<DictionaryItem>(before[list]);
    const doubt = doubtIn(dictionary, (entry) => !known.has(entry));
    if (doubt) setQuestion(`${doubt} 그대로 등록하시겠습니까?`);
    else register();
  };
  const readFile = async (file: File) => {
    try {
      return readItems(list, about.headings, readCsv(await readText(file))) as CandidateOf<List>[];
    } catch (error) {
      logError('CSV 파싱 오류:', error);
      throw new UserError(messageFor(error, 'CSV 파일 파싱 중 오류가 발생했습니다.'));
    }
  };
  const upload = async () => {
    const file = await pickFile('.csv');
    // Calling off the file choice ends here, before a run begins, so the step stays untouched.
    if (!file) return;
    await run(async ({ say, signal }) => {
      const items = await readFile(file);
      // Reading takes time. If the run was called off meanwhile, this stops before `follow`
      // changes the dictionary.
      signal.throwIfAborted();
      // The first field is taken for the logical name, so the order of `about.fields` matters.
      const [logicalField] = about.fields;
      // A key or a logical name is enough. Incomplete rows come in too and can be finished in the
      // table.
      const added = items.filter((item) => keyOf(list, item) || item[logicalField]);
      if (added.length === 0) throw new UserError('CSV 파일에서 유효한 데이터를 찾을 수 없습니다.');
      // Taken once, so the rows of one file share a time. Inside this callback the name hides the
      // `change` of useStepRun.
      const change = changedNow();
      say(`${added.length}개의 ${about.object} 가져왔습니다.`);
      // Reads the stored rows now rather than using `rows` from the render, so edits made while
      // the file was read are kept. The new rows go to the end.
      return follow([...(latestResult()?.rows ?? []), ...added.map((item) => ({ ...item, ...change }))]);
    });
  };
  // Writes `rows`, not `listed`, so the file also holds pending rows that the table leaves out.
  const download = () =>
    saveCsv(datedName(about.fileName), about.headings.join(','), writeItems(list, about.headings, rows));

  // The tools receive the full `rows` as well: `save` replaces the whole list, and passing
  // `listed` would drop the pending ones.
  return (
    <>
      <div className="criteria-part">
        <strong>{about.title}</strong>
        <span className="grow text-xs text-quiet">{about.note}</span>
        {tools?.(rows, save)}
      </div>
      <ResultView
        label={about.title}
        rows={listed}
        columns={about.columns(editor)}
        rowKey={({ id }) => id}
        toneOf={(row) => (isComplete(list, row) ? undefined : 'bad')}
        figures={
          <>
            <span>전체: {rows.length.toLocaleString()}개</span>
            <span>유효: {valid.length.toLocaleString()}개</span>
            {valid.length < rows.length && (
              <span title={`${about.needs}이 모두 있어야 합니다.`}>
                미완료: {(rows.length - valid.length).toLocaleString()}개
              </span>
            )}
            {entryCount > 0 && <span>누적 사전: {entryCount.toLocaleString()}개</span>}
          </>
        }
        actions={() => (
          <span className="result-actions">
            <Button size="xs" icon={<Upload />} disabled={!result} onClick={() => void upload()}>
              CSV 업로드
            </Button>
            <SaveButton disabled={!result} onSave={download}>
              CSV 다운로드
            </SaveButton>
          </span>
        )}
        emptyText={
          result
            ? `도출된 ${subject} 없습니다.`
            : `${noun} 후보가 없습니다. Step 3 (전체 실행)을 먼저 완료해주세요.`
        }
      />
      <footer className="criteria-foot">
        <Button size="sm" icon={<BookCheck />} disabled={valid.length === 0} onClick={askAndRegister}>
          사전 등록 ({valid.length.toLocaleString()}개)
        </Button>
        {about.next && (
          <Button size="sm" variant="solid" onClick={() => goToStep(about.next as StepKey)}>
            다음 단계
          </Button>
        )}
      </footer>
      <Question
        isOpen={question !== ''}
        type="warning"
        title="사전 등록"
        message={question}
        confirmText="등록"
        onClose={() => setQuestion('')}
        onConfirm={() => register(true)}
      />
    </>
  );
}
