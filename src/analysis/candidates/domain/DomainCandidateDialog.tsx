/*
 * Lets the user choose what domains are looked for in, asks the language model once and shows the
 * answer as a table that can be saved as CSV. The chosen source decides the evidence; `survey`
 * checks it, turns it into a prompt and hands that to `ask`. A prompt edited in the settings bar
 * goes to `ask` directly, past those checks, and counts as "custom". The table, the footer and the
 * CSV all read the one `result` that `useAnalysis` holds.
 */
import { FileCode2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import { LlmBar } from '@/analysis/asking/LlmBar';
import { LLM_IS_OFF } from '@/analysis/asking/llmModels';
import { addUsage } from '@/analysis/asking/usage';
import { dictionaryIn } from '@/analysis/candidates/findDictionary';
import type { TermCandidateEntry } from '@/analysis/candidates/term/records';
import { modelsForLlm, termsForLlm } from '@/analysis/criteria/namesForLlm';
import { useLlm } from '@/analysis/criteria/useLlm';
import { ResultView } from '@/analysis/results/ResultView';
import { SaveButton } from '@/analysis/results/SaveButton';
import { datedName, saveCsv } from '@/analysis/results/saveResult';
import { AnalysisWindow, type AnalysisWindowProps } from '@/analysis/structure/frame/AnalysisWindow';
import { useAnalysis } from '@/analysis/structure/frame/useAnalysis';
import { useStateFor } from '@/analysis/structure/frame/useStateFor';
import { projectModelsOf, tickedModels } from '@/analysis/workflow/scope';
import { tellUser } from '@/core/bus/tellUser';
import { useAppSelector } from '@/core/state/store';
import { identityOf } from '@/model/records/model';
import type { ResultColumn } from '@/ui/table/columns';
import { askForDomains } from './askForDomains';
import { DomainSourceChooser } from './DomainSourceChooser';
import {
  buildDomainCandidatePrompt,
  type DomainEvidence,
  dataTypeLines,
  describeLimits,
  termLines,
} from './domainPrompt';
import type { DomainCandidateEntry, DomainSource, DomainSurveyResult } from './records';

/**
 * The chooser offers no "custom", so that label turns up only in the footer, after an edited
 * prompt was sent.
 */
const LABELS: Record<DomainSource, string> = {
  termResult: '용어 후보 기반',
  model: '현재 모델 기반',
  project: '프로젝트 기반',
  custom: '사용자 정의',
};

/**
 * One shared array, so that the rows keep their identity from render to render while there is no
 * result.
 */
const NO_DOMAINS: DomainCandidateEntry[] = [];

/**
 * An empty length or precision shows as "-" here only; the CSV gets the empty text itself through
 * `cellsOf`.
 */
const COLUMNS: ResultColumn<DomainCandidateEntry>[] = [
  {
    key: 'classifierWord',
    header: '분류어(한글)',
    text: (domain) => domain.classifierWord,
  },
  {
    key: 'abbreviation',
    header: '약어',
    cell: (domain) => <span className="font-mono">{domain.abbreviation}</span>,
    text: (domain) => domain.abbreviation,
  },
  {
    key: 'dataType',
    header: '데이터타입',
    cell: (domain) => <span className="font-mono">{domain.dataType}</span>,
    text: (domain) => domain.dataType,
  },
  { key: 'length', header: '길이', cell: (domain) => domain.length || '-', width: '0 0 5rem' },
  { key: 'precision', header: '정밀도', cell: (domain) => domain.precision || '-', width: '0 0 5rem' },
  {
    key: 'usedTerms',
    header: '사용 용어',
    text: ({ usedTerms }) => usedTerms,
    width: 3,
  },
];

/**
 * The order has to match `CSV_HEADER`, since nothing else ties a value to its heading.
 */
const cellsOf = (domain: DomainCandidateEntry) => [
  domain.classifierWord,
  domain.abbreviation,
  domain.dataType,
  domain.length,
  domain.precision,
  domain.usedTerms,
];
const CSV_HEADER = '"분류어(한글)","약어","데이터타입","길이","정밀도","사용용어"';

/** Finds out which kinds of data the terms of a model stand for, and which data types go with them. */
export default function DomainCandidateDialog({ isOpen, onClose }: AnalysisWindowProps) {
  const { result, run, start } = useAnalysis<DomainSurveyResult>('domainCandidate');
  const model = useAppSelector((state) => state.base.common.modelInfo);
  const openModels = useAppSelector((state) => state.base.common.multiModelData);
  const termRecord = useAppSelector(
    (state) => state.base.daExtension.termCandidateWorkflow[identityOf(model)],
  );
  // Counts what the fifth step of the term survey has built; a survey that stopped before it
  // counts as 0 terms.
  const termCount = dictionaryIn(termRecord, 'step5').length;
  // A model without a project name is looked up under "default".
  const projectModels = projectModelsOf(
    { projectNm: model.projectNm || 'default' },
    Object.values(openModels),
  );

  const { llm, setLlm } = useLlm('standardDomainCriteria');
  // The first argument says whether there are terms, not how many: going from 5 terms to 6 leaves
  // it as it is, and only a dictionary that appears or vanishes changes it.
  const [source, setSource] = useStateFor<DomainSource>(
    termCount > 0,
    termCount > 0 ? 'termResult' : 'model',
  );
  const [ticked, setTicked] = useState<string[]>([]);
  // Ticks outlive a change of the model, but are matched with the models of the present project,
  // so a tick made in another project counts for nothing.
  const chosen = tickedModels(projectModels, { ticked });
  const asking = { key: 'standardDomainCriteria', shown: model } as const;
  // The term source uses the current model as well: its data types go into the question beside the
  // terms.
  const { models, leftOut } = modelsForLlm(source === 'project' ? chosen : [model], asking);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the models of the project follow from these
  const evidence = useMemo((): DomainEvidence & { leftOut: string } => {
    // A closed window gathers no lines, however large the models are.
    if (!isOpen) return { terms: [], dataTypes: [], leftOut };
    // With the other sources the question holds data types only, even when a term dictionary
    // exists.
    const found = source === 'termResult' ? dictionaryIn<TermCandidateEntry>(termRecord, 'step5') : [];
    const usersOf = ({ usageLocations = [] }: TermCandidateEntry) =>
      usageLocations.map(({ modelName }) => modelName);
    const known = { ...asking, openModels: Object.values(openModels), isClosedKept: false };
    // When both the models and the terms have a note on what was left out, the one about the
    // models is shown.
    const dictionary = termsForLlm(found, usersOf, known);
    return {
      terms: termLines(dictionary.terms),
      dataTypes: dataTypeLines(models),
      leftOut: leftOut || dictionary.leftOut,
    };
  }, [isOpen, source, ticked, termRecord, model, openModels]);
  // Empty while everything fits; 31 data types, for instance, give "데이터타입 31개 중 30개".
  const limits = describeLimits(evidence);

  // Both ways of asking end here. `asked` is stored with the domains, so that the footer names the
  // source they came from even after another one is chosen.
  const ask = (question: string, asked: DomainSource, about: string) =>
    start(
      async ({ signal }) => {
        const { domains, usageInfo } = await askForDomains(question, llm, signal);
        // Only a custom question goes on from the result before it: 1200 tokens then and 300 now
        // make 1500. The other sources start counting afresh.
        const earlier = asked === 'custom' ? result?.usageInfo : undefined;
        return { domains, source: asked, usageInfo: usageInfo && addUsage(earlier, usageInfo) };
      },
      {
        name: '도메인 후보 분석',
        failure: '분석 중 오류가 발생했습니다.',
        done: ({ domains }) => `${domains.length}개 도메인 분석 완료${about}`,
      },
    );
  const survey = () => {
    if (source === 'project' && chosen.length === 0)
      return tellUser('분석할 모델을 선택해주세요.', 'warning');
    // A dictionary alone is not enough: `termLines` drops terms that lack one of their names, so
    // there may be no line although the chooser counts terms. A note on what was left out explains
    // the gap better than the general message.
    if (evidence.terms.length + evidence.dataTypes.length === 0) {
      return tellUser(evidence.leftOut || '분석할 용어나 데이터타입이 없습니다.', 'warning');
    }
    // Counts the models that `modelsForLlm` gave back, which can be fewer than the ticked ones.
    const label = source === 'project' ? `${models.length}개 모델 기반` : LABELS[source];
    // The message may end in "(현재 모델 기반, 데이터타입 31개 중 30개)". Filtering saves it a stray comma when
    // nothing exceeds the limit, and trimming a blank when nothing was left out.
    void ask(
      buildDomainCandidatePrompt(evidence),
      source,
      ` (${[label, limits].filter(Boolean).join(', ')}) ${evidence.leftOut}`.trimEnd(),
    );
  };

  const domains = result?.domains ?? NO_DOMAINS;
  const save = () => saveCsv(datedName('도메인사전', model.modelName), CSV_HEADER, domains.map(cellsOf));

  // No prompt can be written while a run is going on, as `writePrompt` is undefined until it ends.
  return (
    <AnalysisWindow
      isOpen={isOpen}
      onClose={onClose}
      title="도메인 후보 조사"
      icon={FileCode2}
      width={1100}
      height={700}
      runLabel="분석 실행"
      busyText="도메인 후보 분석 중..."
      note={!llm.useLLM && LLM_IS_OFF}
      canRun={llm.useLLM}
      run={run}
      onRun={survey}
      settings={{
        title: '설정',
        content: (
          <LlmBar
            // A prompt that the user has edited is about one model, so another model starts with a fresh one.
            key={model.key}
            llm={llm}
            setLlm={setLlm}
            usageInfo={result?.usageInfo}
            writePrompt={run ? undefined : () => buildDomainCandidatePrompt(evidence)}
            onRun={(edited) => ask(edited, 'custom', '')}
          />
        ),
      }}
      footer={result && `총 ${domains.length}개 도메인 (${LABELS[result.source]})`}
    >
      <DomainSourceChooser
        source={source}
        onChoose={setSource}
        termCount={termCount}
        model={model}
        projectModels={projectModels}
        chosen={chosen}
        ticked={ticked}
        onTick={setTicked}
      />
      {evidence.leftOut && <p className="survey-note">{evidence.leftOut}</p>}
      {limits && <p className="survey-note">한 번에 물을 수 있는 만큼만 분석합니다: {limits}</p>}
      <ResultView
        label="도메인 후보"
        rows={domains}
        columns={COLUMNS}
        rowKey={({ id }) => id}
        initialSorting={{ key: 'classifierWord', order: 'asc' }}
        searchText="도메인 검색..."
        actions={() => (
          <SaveButton disabled={domains.length === 0} onSave={save}>
            CSV 다운로드
          </SaveButton>
        )}
        emptyText="분석을 실행해주세요"
      />
    </AnalysisWindow>
  );
}
