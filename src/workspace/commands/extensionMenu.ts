/*
 * Lists the rows of the extension menu as data: a chat switch, two windows on the top level and
 * five submenus. Apart from the chat, each command that acts opens a window made by `keptWindow`,
 * which takes the names of stored records and a function that imports the dialog. Opening it reads
 * those records through `loadKept` first and mounts the dialog only once that succeeds; otherwise
 * the user gets a warning and `onClose` is called. Where a row has `needs`, `modelWithContent`
 * builds the check here, and the check looks at the active model each time it is called.
 */
import {
  Activity,
  BookA,
  BookOpenText,
  Boxes,
  ClipboardCheck,
  FileCode2,
  FileDown,
  FileType,
  KeyRound,
  Layers,
  ListChecks,
  MessageSquare,
  Network,
  PencilLine,
  Search,
  Shapes,
  SpellCheck,
  Tags,
  WandSparkles,
  Waypoints,
  WholeWord,
} from 'lucide-react';
import { EventBus } from '@/core/bus/EventBus';
import { ANALYSTS, type MenuEntry } from './command';
import { keptWindow } from './keptWindow';
import { modelWithContent } from './needs';

/**
 * The names passed to `keptWindow` decide what is read before a dialog mounts, so they also cover
 * records that other dialogs name. CEA lists relationshipInference beside coreEntityAnalysis
 * because it shows whether relationships were suggested earlier; without that name it could mount
 * before those records are read. `editions` on a submenu row rules over everything inside it: a
 * developer, who is not among ANALYSTS, is left with AC STA STDICT MBO(ABO). A row inside can
 * narrow this further, as QM does by naming only the modeler, which leaves a viewer with QA(QI).
 */
export const extensionMenu: readonly MenuEntry[] = [
  {
    code: 'AC',
    label: 'AI 채팅',
    icon: MessageSquare,
    // Choosing this row only emits an event, so it has no window and no records to wait for. It
    // has neither `needs` nor `editions`, so it is offered in every edition and asks for no open
    // model. QI, QM, STA and STDICT go without `needs` too, while the remaining windows ask for a
    // model with nodes: `modelWithContent('분석할')` puts its word in front of the warning, giving
    // "분석할 모델이 없습니다", and answers false.
    run: () => EventBus.emit('TOGGLE-CHAT'),
  },
  {
    code: 'MA',
    label: '모델분석',
    icon: Network,
    editions: ANALYSTS,
    commands: [
      {
        code: 'CEA',
        label: '핵심엔터티 파악',
        icon: Activity,
        needs: modelWithContent('분석할'),
        window: keptWindow(
          ['coreEntityAnalysis', 'relationshipInference'],
          () => import('@/analysis/structure/coreEntities/CoreEntityAnalysisDialog'),
        ),
      },
      {
        code: 'RI',
        label: '관계 추정',
        icon: Waypoints,
        needs: modelWithContent('분석할'),
        window: keptWindow(
          ['relationshipInference'],
          () => import('@/analysis/structure/relationships/RelationshipInferenceDialog'),
        ),
      },
      {
        code: 'EC',
        label: '엔터티 분류',
        icon: Shapes,
        needs: modelWithContent('분류할'),
        window: keptWindow(
          ['entityClassification'],
          () => import('@/analysis/structure/classification/EntityClassificationDialog'),
        ),
      },
      {
        code: 'CK',
        label: '후보키 찾기',
        icon: KeyRound,
        needs: modelWithContent('분석할'),
        window: keptWindow(
          ['candidateKeyAnalysis', 'entityClassification'],
          () => import('@/analysis/structure/candidateKeys/CandidateKeyDialog'),
        ),
      },
      {
        code: 'ES',
        label: '엔터티 요약',
        icon: Layers,
        needs: modelWithContent('요약할'),
        window: keptWindow(
          ['entitySummary', 'candidateKeyAnalysis'],
          () => import('@/analysis/structure/summaries/EntitySummaryDialog'),
        ),
      },
    ],
  },
  {
    code: 'QA',
    label: '품질분석',
    icon: ClipboardCheck,
    editions: ANALYSTS,
    commands: [
      {
        code: 'QI',
        label: '품질조사',
        icon: ClipboardCheck,
        window: keptWindow(
          ['qualityInspectionWorkflow'],
          () => import('@/analysis/quality/QualityInspectionDialog'),
        ),
      },
      {
        code: 'QM',
        label: '모델반영',
        icon: ListChecks,
        editions: ['modeler'],
        window: keptWindow(
          ['qualityApplyWorkflow', 'qualityInspectionWorkflow'],
          () => import('@/analysis/quality/QualityApplyDialog'),
        ),
      },
    ],
  },
  {
    code: 'SI',
    label: '표준조사',
    icon: SpellCheck,
    editions: ANALYSTS,
    commands: [
      {
        code: 'SN',
        label: '명명규칙 조사',
        icon: PencilLine,
        needs: modelWithContent('조사할'),
        window: keptWindow(
          ['namingRuleWorkflow'],
          () => import('@/analysis/naming/rules/NamingRuleWorkflowDialog'),
        ),
      },
      {
        code: 'SW',
        label: '단어 후보 조사',
        icon: WholeWord,
        needs: modelWithContent('조사할'),
        window: keptWindow(
          ['wordCandidateWorkflow', 'termCandidateWorkflow'],
          () => import('@/analysis/candidates/word/WordCandidateWorkflowDialog'),
        ),
      },
      {
        code: 'ST',
        label: '용어 후보 조사',
        icon: Tags,
        needs: modelWithContent('조사할'),
        window: keptWindow(
          ['termCandidateWorkflow'],
          () => import('@/analysis/candidates/term/TermCandidateWorkflowDialog'),
        ),
      },
      {
        code: 'SD',
        label: '도메인 후보 조사',
        icon: FileCode2,
        needs: modelWithContent('조사할'),
        window: keptWindow(
          ['domainCandidate', 'termCandidateWorkflow'],
          () => import('@/analysis/candidates/domain/DomainCandidateDialog'),
        ),
      },
    ],
  },
  {
    code: 'STA',
    label: '표준분석',
    icon: BookOpenText,
    window: keptWindow(
      ['standardDictionary', 'standardAnalysisWorkflow'],
      () => import('@/analysis/standard/StandardAnalysisDialog'),
    ),
  },
  {
    code: 'STDICT',
    label: '표준사전',
    icon: BookA,
    window: keptWindow(
      ['standardDictionary', 'standardAnalysisWorkflow'],
      () => import('@/analysis/standard/manager/StandardDictionaryDialog'),
    ),
  },
  {
    code: 'MR',
    label: '모델정제',
    icon: WandSparkles,
    editions: ANALYSTS,
    commands: [
      {
        code: 'ENR',
        label: '엔터티명 정제',
        icon: Boxes,
        needs: modelWithContent('정제할'),
        window: keptWindow(
          ['entityRefineWorkflow', 'entityRefineResult'],
          () => import('@/analysis/naming/refinement/EntityRefineWorkflowDialog'),
        ),
      },
      {
        code: 'ANR',
        label: '속성명 정제',
        icon: FileType,
        needs: modelWithContent('정제할'),
        window: keptWindow(
          [
            'attributeRefineWorkflow',
            'attributeRefineResult',
            'wordCandidateWorkflow',
            'termCandidateWorkflow',
          ],
          () => import('@/analysis/naming/refinement/AttributeRefineWorkflowDialog'),
        ),
      },
      {
        code: 'RRA',
        label: '정제결과 반영',
        icon: ListChecks,
        needs: modelWithContent('반영할'),
        window: keptWindow(
          ['entityRefineResult', 'attributeRefineResult'],
          () => import('@/analysis/naming/refinement/RefineResultApplyDialog'),
        ),
      },
    ],
  },
  {
    code: 'MBO',
    label: '모델 일괄 작업',
    icon: Search,
    commands: [
      {
        code: 'ABO',
        label: '속성 일괄 작업',
        icon: FileDown,
        needs: modelWithContent('작업할'),
        window: keptWindow(
          ['attributeBatchWorkflow'],
          () => import('@/analysis/naming/batch/AttributeBatchDialog'),
        ),
      },
    ],
  },
];
