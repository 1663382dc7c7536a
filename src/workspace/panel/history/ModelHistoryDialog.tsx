/*
 * Lets the user look through the recorded steps of a model and open one of them as a new model.
 * The steps are read once the dialog is mounted; the chosen index then picks the step, from which
 * the preview, the figures and the copy all follow. After a copy is made, its name in `created`
 * replaces the whole view with a confirmation.
 */
import { History, MousePointerClick } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import type { HistoryEntry } from '@/core/history/historyManager';
import { useAppSelector } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';
import { Button, Dialog } from '@/ui/kit';
import { EntityPreview } from './EntityPreview';
import { countOf, findPreviewEntity, timeText } from './modelHistory';
import { Notice } from './Notice';
import { openEarlierState } from './openEarlierState';
import { readSteps } from './readSteps';
import { StepList } from './StepList';

interface Props {
  model: ModelRecord;
  onClose: () => void;
}

/** The steps of a model until the dialog opened; nothing while they are read. */
function useSteps(model: ModelRecord): HistoryEntry[] | undefined {
  // Undefined means still reading, an empty array means there are no steps; StepList shows a
  // different notice for each.
  const [past, setPast] = useState<HistoryEntry[]>();
  useEffect(() => {
    // Reading is asynchronous. If the dialog closes or gets another model first, the cleanup
    // lowers this flag and the late answer is dropped instead of overwriting newer steps.
    let isShown = true;
    void readSteps(model).then((steps) => isShown && setPast(steps));
    return () => {
      isShown = false;
    };
  }, [model]);
  return past;
}

/** What was changed in a model, step by step; any state on the way can be taken up again as a model of its own. */
export function ModelHistoryDialog({ model, onClose }: Props) {
  const past = useSteps(model);
  // A position in `past`, oldest first, and not the row on the screen, where the newest comes
  // first.
  const [index, setIndex] = useState<number>();
  const [created, setCreated] = useState('');
  // The store holds the current content of the active model only. For another model this stays
  // undefined, the last step has no later state to be compared with, and the figures fall back to
  // the `model` prop.
  const live = useAppSelector(({ base }) =>
    base.common.modelInfo.key === model.key ? base.common.modelInfo : undefined,
  );
  const step = index === undefined ? undefined : past?.[index];
  // findPreviewEntity reads past[index] without a check, so the index is tested here. It can still
  // find nothing, as in a state that holds only memos; then the action and time of the step are
  // shown instead.
  const preview = useMemo(
    () => (past && index !== undefined && past[index] ? findPreviewEntity(past, index, live) : undefined),
    [past, index, live],
  );

  // An empty name means that no copy was made yet. The branch stands after the hooks, so they run
  // in the same order before and after the copy.
  if (created) {
    return (
      <Dialog isOpen width={420} onClose={onClose} onRequestClose={onClose}>
        <h5>복제 열기</h5>
        <p className="mt-3">"{created}" 모델이 생성되었습니다.</p>
        <div className="dialog-buttons">
          {/* A button of its own: one that stood here before would not take the focus. */}
          <Button key="done" variant="solid" autoFocus onClick={onClose}>
            확인
          </Button>
        </div>
      </Dialog>
    );
  }
  return (
    <Dialog isOpen width={880} onClose={onClose} onRequestClose={onClose}>
      <h4 className="flex items-center gap-2 pe-8">
        <History size={18} className="title-icon" aria-hidden />
        <span className="truncate">{model.modelName} - 모델 이력</span>
      </h4>
      <div className="history">
        <div className="flex min-h-0 flex-col gap-4">
          <section className="flex min-h-0 grow flex-col">
            <h6>수정이력 ({past?.length ?? 0}개)</h6>
            <StepList past={past} index={index} onChoose={setIndex} />
          </section>
          <section>
            <h6>저장된 버전 (0개)</h6>
            <Notice title="저장된 버전이 없습니다.">버전 관리 API 구현 예정</Notice>
          </section>
        </div>
        <div className="flex min-h-0 flex-col gap-4">
          <section className="flex min-h-0 grow flex-col">
            <h6>{step ? '선택된 상태 정보' : '현재 모델 정보'}</h6>
            {step && preview ? (
              <EntityPreview node={preview} attrs={step.state.attrs} />
            ) : step ? (
              <Notice icon={<History size={22} />} title={`히스토리 #${(index ?? 0) + 1}`}>
                {step.action}
                <br />
                {timeText(step.timestamp)}
              </Notice>
            ) : (
              <Notice icon={<MousePointerClick size={22} />} title="왼쪽에서 이력을 선택하세요." />
            )}
          </section>
          <Figures
            model={step?.state ?? live ?? model}
            number={step && index !== undefined ? index + 1 : undefined}
          />
        </div>
      </div>
      <div className="dialog-buttons">
        <Button onClick={onClose}>닫기</Button>
        <Button
          variant="solid"
          disabled={!step}
          onClick={() => step && setCreated(openEarlierState(model.modelName, step))}
        >
          복제 열기
        </Button>
      </div>
    </Dialog>
  );
}

/** How big the model is, or was; `number` is the step that is chosen. */
function Figures({ model, number }: { model: ModelRecord; number?: number }) {
  // Counting walks the nodes and attributes, so it is repeated only when another state is passed
  // in.
  const { entities, lines, attributes } = useMemo(() => countOf(model), [model]);
  // The fourth row appears only for a chosen step. Its number counts from one, so index 0 is shown
  // as #1.
  const rows = [
    ['엔터티 수', `${entities}개`],
    ['관계선 수', `${lines}개`],
    ['속성 수', `${attributes}개`],
    ...(number === undefined ? [] : [['선택된 상태', `#${number}`]]),
  ];
  return (
    <section>
      <h6>모델 현황</h6>
      <dl className="history-figures">
        {rows.map(([name, value]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}
