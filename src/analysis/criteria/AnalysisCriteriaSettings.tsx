/*
 * Shows the criteria of a model in sections and holds what is changed in them until it is applied.
 * A section shows its pending edit if there is one, and otherwise the stored criteria as
 * `readCriteria` completes them. The category being edited is kept apart, in `form`, and is merged
 * into its list when another one is opened or when everything is applied. A refused category stops
 * either step and leaves the form as it is.
 */
import { RotateCcw, Save } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { tellUser } from '@/core/bus/tellUser';
import { useAppSelector } from '@/core/state/store';
import { storeModelConfig } from '@/editing/models';
import { Button, RecordForm } from '@/ui/kit';
import { type AnalysisCriteria, DEFAULT_ANALYSIS_CRITERIA, readCriteria } from './analysisCriteria';
import { CandidateKeySection } from './CandidateKeySection';
import type { CategoryForm } from './CategoryTable';
import { ClassificationSection, type OpenForm } from './ClassificationSection';
import { CoreEntitySection } from './CoreEntitySection';
import { addCategory, refusalOf, replaceCategory } from './categoryList';
import { RelationshipSection } from './RelationshipSection';
import { SummarySection } from './SummarySection';
import './criteria.css';

type Key = keyof AnalysisCriteria;

/**
 * Criteria that are edited and not applied yet. `of` are the stored ones they began with: once others are stored, the
 * edit no longer counts.
 */
type Edits = { [Edited in Key]?: { of: unknown; value: AnalysisCriteria[Edited] } };

/** What the analyses of a model go by. Nothing reaches the model before "적용". */
export default function AnalysisCriteriaSettings() {
  const stored = useAppSelector((state) => state.base.common.modelInfo.modelConfig);
  const [edits, setEdits] = useState<Edits>({});
  const [form, setForm] = useState<CategoryForm>();
  const criteriaOf = <Shown extends Key>(key: Shown): AnalysisCriteria[Shown] => {
    const edit = edits[key];
    // Compared by identity, so storing a new object under the key is enough to retire the edit; no
    // one has to clear `edits` after applying.
    return edit && edit.of === stored[key] ? edit.value : readCriteria(stored, key);
  };
  // Replaces only the keys in `values`, and notes for each the stored object it was based on.
  const change = (values: Partial<AnalysisCriteria>) =>
    setEdits((before) => ({
      ...before,
      ...Object.fromEntries(Object.entries(values).map(([key, value]) => [key, { of: stored[key], value }])),
    }));
  /** The criteria with the class that is being edited; nothing when it is refused, and then the user is told why. */
  const takeForm = () => {
    const classification = criteriaOf('entityClassificationCriteria');
    if (!form) return classification;
    const list = `${form.list}Classification` as const;
    const { categories } = classification[list];
    // `form.key` is the key under which the category stands in the list, `form.edited.key` the one
    // typed since. With "new1" changed to "partner", the entry is found by the first and checked
    // by the second.
    const refusal = refusalOf(categories, form.key, form.edited);
    if (refusal) return void tellUser(`편집 중인 "${form.edited.name}": ${refusal}`, 'warning');
    const next = replaceCategory(categories, form.key, form.edited);
    return { ...classification, [list]: { ...classification[list], categories: next } };
  };
  const openForm: OpenForm = (list, chosen) => {
    // Must come before `addCategory`, so that the new key is chosen against a list that already
    // has the category just edited.
    const classification = takeForm();
    if (!classification) return;
    const key = `${list}Classification` as const;
    const { categories, added } = addCategory(classification[key].categories);
    const edited = chosen ?? added;
    // Needed for a chosen category too: `setForm` below replaces the former form, and its content
    // would be lost if it weren't in the edits by then. The list with the added category is used
    // only when none was chosen.
    change({
      entityClassificationCriteria: chosen
        ? classification
        : { ...classification, [key]: { ...classification[key], categories } },
    });
    setForm({ list, key: edited.key, edited });
  };
  // Gives the order on the page and also the keys that `apply` collects, so criteria without an
  // entry here would be neither shown nor stored.
  const sections: [Key, ReactNode][] = [
    ['analysisRuleset', <CoreEntitySection key="core" />],
    ['relationshipCriteria', <RelationshipSection key="relationship" />],
    [
      'entityClassificationCriteria',
      <ClassificationSection key="classification" form={form} openForm={openForm} setForm={setForm} />,
    ],
    ['candidateKeyCriteria', <CandidateKeySection key="candidateKey" />],
    ['summaryCriteria', <SummarySection key="summary" />],
  ];

  const apply = () => {
    // Comes first because a refused category must keep all criteria from being stored, not just
    // its own.
    const entityClassificationCriteria = takeForm();
    if (!entityClassificationCriteria) return;
    // Sections nobody touched are included, so the model gets complete criteria, defaults among
    // them.
    const criteria = Object.fromEntries(sections.map(([key]) => [key, criteriaOf(key)]));
    setForm(undefined);
    // The classification is spread last to win over the one in `criteria`, which lacks the content
    // of the open form.
    storeModelConfig({ ...criteria, entityClassificationCriteria }, '분석 기준이 저장되었습니다.');
  };
  const reset = () => {
    // An open form would otherwise be merged into the default categories at the next "적용". The
    // defaults themselves are only an edit until then.
    setForm(undefined);
    change(DEFAULT_ANALYSIS_CRITERIA);
  };

  return (
    <>
      <header className="sticky -top-1 z-10 -mt-1 flex flex-wrap items-start gap-2 bg-white pt-1 pb-4 dark:bg-gray-800">
        <div className="grow">
          <h4>분석 기준</h4>
          <p className="record-note -mt-1">
            핵심엔터티 파악, 관계 추정, 엔터티 분류 등 모델 분석을 위한 기준을 설정합니다.
          </p>
        </div>
        <Button size="sm" icon={<RotateCcw />} onClick={reset}>
          초기화
        </Button>
        <Button size="sm" variant="solid" icon={<Save />} onClick={apply}>
          적용
        </Button>
      </header>
      {sections.map(([key, section]) => (
        <RecordForm
          key={key}
          value={criteriaOf(key) as object}
          onChange={(value) => change({ [key]: value })}
        >
          {section}
        </RecordForm>
      ))}
    </>
  );
}
