/*
 * Shows the refined names stored for the model on show, one tab for entities and one for
 * attributes, and writes the chosen ones into that model or a copy. Choices of both tabs live in
 * one set of keys, so applying covers both whichever tab is open, while deleting concerns just the
 * open one. The stored names come from the state under the model's key; restoring the model also
 * drops them. Restoring and deleting first go through one shared question.
 */
import { ArrowRight, Check, ListChecks, Undo2 } from 'lucide-react';
import { useDeferredValue, useMemo, useState } from 'react';
import { ResultFoot } from '@/analysis/results/ResultFoot';
import { AnalysisFrame, type AnalysisWindowProps } from '@/analysis/structure/frame/AnalysisWindow';
import { useStateFor } from '@/analysis/structure/frame/useStateFor';
import { tellUser } from '@/core/bus/tellUser';
import { type RefinedName, type RefineResultName, workflowActions } from '@/core/state/daExtensionSlice';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { identityOf } from '@/model/records/model';
import { Blank, Button, Progress, Question, Radio, Tabs } from '@/ui/kit';
import { applyRefinedNames, countRefinedNames } from './applyRefinedNames';
import { applyToActiveModel, applyToCopy, restoreActiveModel, tellRefused } from './applyToModel';
import { RefinedAttributeList, RefinedEntityList, refinedNameKey } from './RefinedNameList';

/**
 * Ties each kind of stored result to its noun and its list. The satisfies clause makes the
 * compiler ask for an entry here when a kind is added to RefineResultName.
 */
const KINDS = {
  entityRefineResult: { noun: '엔터티', List: RefinedEntityList },
  attributeRefineResult: { noun: '속성', List: RefinedAttributeList },
} as const satisfies Record<RefineResultName, object>;

/**
 * Object.keys keeps the order written above. The tabs follow it, and so does the destructuring
 * into entities and attributes below, so swapping the entries would swap those two.
 */
const KIND_NAMES = Object.keys(KINDS) as RefineResultName[];
/**
 * Shared empty list: a new one on each render would change the owner below and the memos that
 * depend on it.
 */
const NO_NAMES: RefinedName[] = [];

/** Writes the names that the refinements have decided on into the model on show, or takes them back. */
export default function RefineResultApplyDialog({ isOpen, onClose }: AnalysisWindowProps) {
  // The tab is held outside the frame, so it doesn't depend on RefinedNames staying mounted.
  const [tab, setTab] = useState<RefineResultName>('entityRefineResult');
  return (
    <AnalysisFrame isOpen={isOpen} onClose={onClose} width={900} height={650}>
      <RefinedNames tab={tab} onTab={setTab} onClose={onClose} />
    </AnalysisFrame>
  );
}

interface Props {
  tab: RefineResultName;
  onTab: (tab: RefineResultName) => void;
  onClose: () => void;
}

function RefinedNames({ tab, onTab, onClose }: Props) {
  const dispatch = useAppDispatch();
  const model = useAppSelector(({ base }) => base.common.modelInfo);
  // The stored results are looked up under this key, and a model without an identity uses
  // 'default'. Forgetting has to use the same key.
  const modelKey = identityOf(model) || 'default';
  // The two selectors are hooks, so they are written out in a fixed order and not called in a loop
  // over the kinds.
  const results = {
    entityRefineResult: useAppSelector(({ base }) => base.daExtension.entityRefineResult[modelKey]),
    attributeRefineResult: useAppSelector(({ base }) => base.daExtension.attributeRefineResult[modelKey]),
  };
  const namesOf = (kind: RefineResultName) => results[kind]?.names ?? NO_NAMES;
  const all = KIND_NAMES.flatMap(namesOf);
  // Starting choice: the names of both kinds are ticked.
  const everyKey = new Set(all.map(refinedNameKey));
  const [entities, attributes] = KIND_NAMES.map(namesOf);
  // The pair stands for the results that the choice and the copy option belong to. It is memoized
  // so that it becomes a new array only when one of the two lists changes, not on each render.
  const owner = useMemo(() => [entities, attributes], [entities, attributes]);
  const [chosen, setChosen] = useStateFor<ReadonlySet<string>>(owner, everyKey);
  const [isCopy, setIsCopy] = useStateFor(owner, false);
  // Which question is open; undefined means none. The title, message and confirming action all
  // follow from it.
  const [question, setQuestion] = useState<'restore' | 'delete'>();
  // Counted in the model itself and not in the stored results, so restoring can still be offered
  // after those have been deleted.
  const refinedCount = useMemo(() => countRefinedNames(model), [model]);

  // Working out the refused names goes through the model, so it may lag behind the ticks and a
  // click stays quick. Applying uses the current choice, not this one.
  const settled = useDeferredValue(chosen);
  const refused = useMemo(() => {
    const names = [...entities, ...attributes].filter((name) => settled.has(refinedNameKey(name)));
    return tellRefused(applyRefinedNames(model, names).refused);
  }, [model, entities, attributes, settled]);

  // Takes the chosen names of both kinds, not just of the open tab, which is also what the number
  // on the button counts. The window closes only if the writing reports success; otherwise it
  // stays open with the choice intact.
  const apply = () => {
    const names = all.filter((name) => chosen.has(refinedNameKey(name)));
    if (isCopy ? applyToCopy(names) : applyToActiveModel(names)) onClose();
  };
  // Storing undefined under the model's key drops the result of this model for the given kinds.
  const forget = (kinds: RefineResultName[]) => {
    for (const kind of kinds) {
      dispatch(workflowActions.storeRefinedNames({ kind, names: { [modelKey]: undefined } }));
    }
  };
  // The stored names of both kinds are forgotten only after the model has been restored, so a
  // failed restore leaves them to be applied again.
  const restore = () => restoreActiveModel() && forget(KIND_NAMES);
  const { noun, List } = KINDS[tab];
  const deleteShown = () => {
    forget([tab]);
    tellUser(`${noun}명 정제 결과가 삭제되었습니다.`);
  };

  const shown = namesOf(tab);
  const isAllChosen = shown.every((name) => chosen.has(refinedNameKey(name)));
  // Works on the open tab alone, as it starts from a copy of the whole choice. With two entities
  // chosen and none of three attributes, it goes from two to five on the attribute tab, and back
  // to two when pressed again.
  const turnAll = () => {
    const next = new Set(chosen);
    for (const key of shown.map(refinedNameKey)) isAllChosen ? next.delete(key) : next.add(key);
    setChosen(next);
  };
  // Counts the kinds that have names, so with entities done and attributes not, the progress is 1
  // of 2, or 50 percent.
  const doneCount = KIND_NAMES.filter((kind) => namesOf(kind).length > 0).length;

  return (
    <>
      <header className="analysis-header">
        <ListChecks size={18} className="title-icon" aria-hidden />
        <h4>정제결과 반영</h4>
        <span className="min-w-0 grow text-quiet truncate">({model.modelName || '미지정'})</span>
        {refinedCount > 0 && (
          <Button size="sm" icon={<Undo2 />} onClick={() => setQuestion('restore')}>
            원복
          </Button>
        )}
      </header>
      <div className="flex items-center gap-3">
        <span className="shrink-0">정제 현황:</span>
        <Progress percent={(doneCount / KIND_NAMES.length) * 100} size="sm" />
      </div>
      <Tabs
        className="flex min-h-0 grow flex-col gap-3"
        value={tab}
        onChange={(next) => onTab(next as RefineResultName)}
      >
        <Tabs.TabList className="shrink-0 items-center">
          {KIND_NAMES.map((kind, i) => {
            const { length } = namesOf(kind);
            return [
              i > 0 && <ArrowRight key="arrow" size={14} className="text-gray-400" aria-hidden />,
              <Tabs.TabNav key={kind} value={kind} icon={length > 0 && <Check />}>
                {KINDS[kind].noun}명 정제 결과{length > 0 && ` (${length.toLocaleString()})`}
              </Tabs.TabNav>,
            ];
          })}
        </Tabs.TabList>
        <Tabs.TabContent value={tab} className="flex min-h-0 grow flex-col gap-3">
          {shown.length === 0 ? (
            <Blank
              icon={ListChecks}
              lines={[`${noun}명 정제 결과가 없습니다.`, `모델정제 > ${noun}명 정제를 먼저 수행하세요.`]}
            />
          ) : (
            <>
              <div className="flex items-center justify-between">
                <span>총 {shown.length.toLocaleString()}개 변경</span>
                <Button size="xs" onClick={turnAll}>
                  {isAllChosen ? '전체 해제' : '전체 선택'}
                </Button>
              </div>
              <List names={shown} chosen={chosen} onChoose={setChosen} />
              <ResultFoot label="정제 시간" timestamp={results[tab]?.timestamp} />
            </>
          )}
        </Tabs.TabContent>
      </Tabs>
      <div className="flex items-center gap-4">
        <span>적용 옵션</span>
        <Radio.Group
          value={isCopy ? 'clone' : 'overwrite'}
          onChange={(mode) => setIsCopy(mode === 'clone')}
          aria-label="적용 옵션"
        >
          <Radio value="overwrite">현재 모델에 덮어쓰기{!isCopy && ' (원복 가능)'}</Radio>
          <Radio value="clone">복제본 생성{isCopy && ` (${model.modelName}[정제])`}</Radio>
        </Radio.Group>
      </div>
      {refused && <p className="text-amber-700 dark:text-amber-400">{refused}</p>}
      <footer className="analysis-footer">
        <Button size="sm" disabled={shown.length === 0} onClick={() => setQuestion('delete')}>
          결과 삭제
        </Button>
        <span className="grow" />
        <Button size="sm" onClick={onClose}>
          닫기
        </Button>
        <Button size="sm" variant="solid" disabled={chosen.size === 0} onClick={apply}>
          적용 ({chosen.size.toLocaleString()}개)
        </Button>
      </footer>
      <Question
        isOpen={question !== undefined}
        type="warning"
        title={question === 'restore' ? '원복' : '결과 삭제'}
        message={
          question === 'restore'
            ? `정제된 이름을 원래대로 되돌리시겠습니까? (지금까지 정제한 이름 ${refinedCount.toLocaleString()}개)`
            : '정제 결과를 삭제하시겠습니까?'
        }
        confirmText={question === 'restore' ? '원복' : '삭제'}
        focusConfirm
        onClose={() => setQuestion(undefined)}
        onConfirm={question === 'restore' ? restore : deleteShown}
      />
    </>
  );
}
