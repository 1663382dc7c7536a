/*
 * Keeps the list of word candidates and joins the ways to fill it. Words come from the language
 * model, an uploaded sheet, the dialog or edits in the table, and they end up in the result of
 * `step2`. From that list and the rows of `step1` the component works out on each render which
 * terms are still to be asked about, so a new word can shorten the next run. Changes by hand go
 * through `keep`; uploads and questions go through `run`, which hands them a job with the stored
 * results.
 */
import { Plus, Trash2, Upload } from 'lucide-react';
import { useMemo, useState } from 'react';
import { LlmBar } from '@/analysis/asking/LlmBar';
import { LLM_IS_OFF } from '@/analysis/asking/llmModels';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv } from '@/analysis/results/saveResult';
import { useRowEditor } from '@/analysis/results/useRowEditor';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { tellUser } from '@/core/bus/tellUser';
import { pickFile } from '@/core/host/pickFile';
import { openWorkbook } from '@/exchange/worker/openWorkbook';
import { Button, Radio } from '@/ui/kit';
import type { ResultColumn } from '@/ui/table/columns';
import { AddWordDialog } from './AddWordDialog';
import { askForWords, BATCH_SIZE, targetsForLlm, termsForRun, USUAL_TERM_COUNT } from './extractWords';
import { findTargets } from './findTargets';
import { type FoundWord, mergeWords, noteRefused } from './mergeWords';
import { readWordSheet } from './readWordSheet';
import type { WordCandidate, WordSurvey } from './records';
import { buildWordExtractionPrompt } from './wordPrompt';

/**
 * One shared array, since a fresh `[]` on each render would make the memo of `findTargets` run
 * again every time.
 */
const NO_WORDS: WordCandidate[] = [];
const NOTHING: ReadonlySet<string> = new Set();
const idOf = ({ id }: WordCandidate) => id;
/**
 * Same order as the header in `save`, which names the columns by position.
 */
const textsOf = (word: WordCandidate) => [word.korean, word.abbreviation, word.english, word.attributes];

/** The list of words, and the ways to fill it: by the language model, from a file, by hand. */
export function StepWordCandidateExtraction() {
  const { model, results, result, canRun, run, change, llm, setLlm, outdatedHint } = useStepRun<
    WordSurvey,
    'step2'
  >();
  const words = result?.words ?? NO_WORDS;
  const { step1 } = results;
  const asked = result?.asked;
  // Depends on `asked` as well as on the words: a reply adds the names of its terms there even if
  // it brings no new word.
  const found = useMemo(
    () => findTargets(step1?.analysisResults ?? [], step1?.analysisSource ?? 'model', words, asked),
    [step1, words, asked],
  );
  // Narrows the terms to those that the language model may see; `leftOut` is shown as a note below
  // the head.
  const { terms: targets, leftOut } = targetsForLlm(found, step1?.analysisSource, model);
  const { itemCount = USUAL_TERM_COUNT } = llm;
  // Uses the same helpers as `extractWords`, so the number on the button follows the same rules as
  // a run. With a count of 10 and 7 targets it is 7; without a setting it is at most
  // `USUAL_TERM_COUNT`.
  const toAsk = termsForRun(targets, llm);
  const [chosen, setChosen] = useState(NOTHING);
  const [isAdding, setIsAdding] = useState(false);

  // Stores a list changed by hand, together with the refused words worked out from the list before
  // and after. Without this step a deleted word could come back: `addWords` drops refused words
  // from replies, and `wordCandidates` does not borrow them from the terms. The other fields, such
  // as `asked`, are carried over.
  const keep = (next: WordCandidate[]) =>
    change({ ...result, words: next, refused: noteRefused(result?.refused, words, next) });
  const add = (word: FoundWord) => {
    const merged = mergeWords(words, [word]);
    // Nothing is stored when the merge adds no entry.
    if (merged.addedCount === 0) return tellUser('이미 존재하는 단어입니다.', 'warning');
    keep(merged.words);
    tellUser('단어가 추가되었습니다.');
  };
  const remove = () => {
    keep(words.filter(({ id }) => !chosen.has(id)));
    setChosen(NOTHING);
    // `chosen` is still the set of this render, so the count is right although the state was
    // emptied one line above.
    tellUser(`${chosen.size}개 단어가 삭제되었습니다.`);
  };
  const upload = async () => {
    const file = await pickFile('.csv,.xlsx,.xls');
    // Without a file no run is started, so the step's result stays as it is.
    if (!file) return;
    await run(async ({ results: { step2 }, signal, say }) => {
      // Taken from the job and not from `words` of the render that opened the file picker, which
      // may be out of date by the time a file is chosen.
      const { words: before = [], refused } = step2 ?? {};
      const found = await readWordSheet(file, (workbook) => openWorkbook(workbook, signal));
      const merged = mergeWords(before, found);
      say(`업로드 완료: ${merged.addedCount}개 추가, ${merged.mergedCount}개 병합`);
      // Spreading `step2` keeps the terms already asked about and the usage figures; only the
      // words and the refused ones are replaced.
      return { ...step2, words: merged.words, refused: noteRefused(refused, before, merged.words) };
    });
  };
  const editor = useRowEditor({
    rows: words,
    rowKey: idOf,
    fields: ['korean', 'abbreviation', 'english', 'attributes'],
    // An emptied cell falls back to the old text, so a field cannot be cleared here. Abbreviations
    // are stored in capitals: `cust` becomes `CUST`.
    onSave: (word, texts) => {
      const edited = {
        ...word,
        korean: texts.korean || word.korean,
        abbreviation: (texts.abbreviation || word.abbreviation).toUpperCase(),
        english: texts.english || word.english,
        attributes: texts.attributes || word.attributes,
      };
      // Finds the row by identity, so `word` has to be the very object from `words`; a copy would
      // match nothing and the edit would be lost.
      keep(words.map((other) => (other === word ? edited : other)));
    },
  });
  const columns: ResultColumn<WordCandidate>[] = [
    editor.column('korean', '한글 단어'),
    editor.column('abbreviation', '약어'),
    editor.column('english', '영문명'),
    editor.column('attributes', '사용 속성명', { width: 2 }),
  ];

  const save = () =>
    saveCsv(datedName('단어후보', model.modelName), '한글단어,약어,영문명,사용속성명', words.map(textsOf));

  const writePrompt = () => {
    // Returns no prompt when there is nothing to ask about.
    if (targets.length === 0) {
      tellUser('LLM 분석 대상이 없습니다.', 'warning');
      return;
    }
    // The prompt covers a single batch, while `totalItems` counts the whole run. With 45 terms to
    // ask about, it shows the first 30 and reports 45 in total.
    const asked = toAsk.slice(0, BATCH_SIZE);
    const prompt = buildWordExtractionPrompt(asked, words);
    return { prompt, totalItems: toAsk.length, previewItems: asked.length };
  };

  return (
    <>
      <StepHead
        runLabel={`LLM 추출 (${toAsk.length}개)`}
        canRun={canRun}
        hasWork={targets.length > 0 && llm.useLLM}
        onRun={() => run()}
        hint={canRun ? outdatedHint || (!llm.useLLM && LLM_IS_OFF) : '대상 확인 단계를 먼저 완료해주세요'}
      >
        <span>
          LLM 대상: {targets.length}개
          {canRun &&
            ` (미완전 분해 ${step1?.analysisResults.filter(({ state }) => state !== '완전').length}개 용어)`}
        </span>
        {targets.length > 0 && (
          <Radio.Group
            value={itemCount}
            onChange={(next) => setLlm({ itemCount: next })}
            aria-label="요청 개수"
          >
            <span className="me-2">요청 개수:</span>
            <Radio value={10} disabled={targets.length < 10}>
              10개
            </Radio>
            <Radio value={USUAL_TERM_COUNT} disabled={targets.length < USUAL_TERM_COUNT}>
              {USUAL_TERM_COUNT}개
            </Radio>
            <Radio value="all">전체 ({targets.length}개)</Radio>
          </Radio.Group>
        )}
      </StepHead>
      {leftOut && <p className="survey-note">{leftOut}</p>}
      <LlmBar
        llm={llm}
        setLlm={setLlm}
        usageInfo={result?.usageInfo}
        writePrompt={writePrompt}
        onRun={(prompt) => run((job) => askForWords(job, prompt))}
      />
      <ResultView
        label="단어 후보"
        rows={words}
        columns={columns}
        rowKey={idOf}
        rowHeight={44}
        ticks={{ ticked: chosen, onTick: setChosen }}
        initialSorting={{ key: 'korean', order: 'asc' }}
        isMarked={({ id }) => chosen.has(id)}
        figures={(shown) => (
          <>
            <span>단어 후보: {shown.length}개</span>
            {chosen.size > 0 && <span>선택: {chosen.size}개</span>}
          </>
        )}
        actions={() => (
          <span className="result-actions">
            <Button size="xs" icon={<Plus />} onClick={() => setIsAdding(true)}>
              추가
            </Button>
            <Button size="xs" icon={<Trash2 />} disabled={chosen.size === 0} onClick={remove}>
              삭제
            </Button>
            <Button size="xs" icon={<Upload />} onClick={() => void upload()}>
              업로드
            </Button>
            <SaveButton disabled={words.length === 0} onSave={save}>
              다운로드
            </SaveButton>
          </span>
        )}
        emptyText={
          canRun
            ? '단어 후보가 없습니다. 추가하거나 LLM 추출을 실행하세요.'
            : '대상 확인 단계를 먼저 완료해주세요'
        }
      />
      <AddWordDialog isOpen={isAdding} onClose={() => setIsAdding(false)} onAdd={add} />
    </>
  );
}
