/*
 * Shows the criteria of the four surveys as one form and saves them with the model on show. Stored
 * criteria are completed from the defaults, each section edits its own part through a RecordForm,
 * and the edits stay in local state until they are saved. Saving stores the config, makes the
 * survey windows forget choices that would override it, announces the change and closes the
 * settings.
 */
import { BookA, Database, PencilLine, Save, Tags } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { EventBus } from '@/core/bus/EventBus';
import { closeSettings } from '@/core/state/settingsSlice';
import { activeModel, useAppDispatch, useAppSelector } from '@/core/state/store';
import { setAt } from '@/core/support/nested';
import { storeModelConfig } from '@/editing/models';
import { identityOf } from '@/model/records/model';
import { Button, Fold, RecordForm } from '@/ui/kit';
import { DomainCriteria } from './DomainCriteria';
import { forgetChoices } from './forgetChoices';
import { NameCriteria } from './NameCriteria';
import { DEFAULT_CRITERIA, readStandardCriteria, type StandardCriteria } from './standardCriteria';
import { TermCriteria } from './TermCriteria';
import { WordCriteria } from './WordCriteria';

/**
 * The key picks the part of the criteria that the body edits; the paths inside the body are
 * relative to that part.
 */
interface Section {
  key: keyof StandardCriteria;
  title: string;
  icon: ReactNode;
  body: ReactNode;
}

const SECTIONS: Section[] = [
  {
    key: 'standardNameCriteria',
    title: '명명규칙 조사 기준 (SN)',
    icon: <PencilLine size={16} aria-hidden />,
    body: <NameCriteria />,
  },
  {
    key: 'standardWordCriteria',
    title: '단어 후보 조사 기준 (SW)',
    icon: <BookA size={16} aria-hidden />,
    body: <WordCriteria />,
  },
  {
    key: 'standardTermCriteria',
    title: '용어 후보 조사 기준 (ST)',
    icon: <Tags size={16} aria-hidden />,
    body: <TermCriteria />,
  },
  {
    key: 'standardDomainCriteria',
    title: '도메인 후보 조사 기준 (SD)',
    icon: <Database size={16} aria-hidden />,
    body: <DomainCriteria />,
  },
];

/** Empties the list of chosen models where all models of the project are to be surveyed. */
const settleScope = (criteria: StandardCriteria['standardTermCriteria']) =>
  criteria.scope.projectScope === 'all' && criteria.scope.selectedModels.length > 0
    ? setAt(criteria, 'scope.selectedModels', [])
    : criteria;

/** The criteria of the four surveys. Nothing reaches the model before "저장". */
export default function StandardCriteriaSettings() {
  const dispatch = useAppDispatch();
  const stored = useAppSelector((state) => state.base.common.modelInfo.modelConfig);
  // `of` remembers the config the edits were made on. It is compared by identity, so edits are
  // dropped as soon as another model is shown or the config is replaced from elsewhere.
  const [edited, setEdited] = useState<{ of: typeof stored; criteria: StandardCriteria }>();
  const criteria = edited?.of === stored ? edited.criteria : readStandardCriteria(stored);
  // Takes the complete criteria, not just the changed section. The scope is settled on each edit,
  // so a list of chosen models can't outlive a change to `all`.
  const edit = (next: StandardCriteria) =>
    setEdited({
      of: stored,
      criteria: { ...next, standardTermCriteria: settleScope(next.standardTermCriteria) },
    });

  // Without a stored config nothing else happens: the settings stay open and the edits are kept.
  // The windows' choices are forgotten only after storing, so that they begin again with the new
  // criteria; the settings close without waiting for that.
  const save = () => {
    const modelConfig = storeModelConfig(criteria);
    if (!modelConfig) return;
    void forgetChoices(identityOf(activeModel()));
    EventBus.emit('standardInvestigationCriteriaChanged', modelConfig);
    dispatch(closeSettings());
  };

  return (
    <>
      <header className="sticky -top-1 z-10 -mt-1 flex flex-wrap items-center gap-2 bg-white pt-1 pb-4 dark:bg-gray-800">
        <h4 className="grow">표준조사 기준 설정</h4>
        <Button size="sm" onClick={() => edit(DEFAULT_CRITERIA)}>
          기본값으로 초기화
        </Button>
        <Button size="sm" variant="solid" icon={<Save />} onClick={save}>
          저장
        </Button>
      </header>
      {SECTIONS.map(({ key, title, icon, body }) => (
        <RecordForm key={key} value={criteria[key]} onChange={(value) => edit({ ...criteria, [key]: value })}>
          <Fold title={title} icon={icon}>
            {body}
          </Fold>
        </RecordForm>
      ))}
    </>
  );
}
