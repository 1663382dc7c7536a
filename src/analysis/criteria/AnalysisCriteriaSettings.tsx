import { RotateCcw, Save } from 'lucide-react';
import { useState } from 'react';
import { useAppSelector } from '@/core/state/store';
import { storeModelConfig } from '@/editing/models';
import { Button, RecordForm } from '@/ui/kit';
import { type AnalysisCriteria, DEFAULT_ANALYSIS_CRITERIA, readCriteria } from './analysisCriteria';
import { CandidateKeySection } from './CandidateKeySection';
import { ClassificationSection } from './ClassificationSection';
import { CoreEntitySection } from './CoreEntitySection';
import { RelationshipSection } from './RelationshipSection';
import { SummarySection } from './SummarySection';
import './criteria.css';

type Key = keyof AnalysisCriteria;

const SECTIONS = [
  ['analysisRuleset', CoreEntitySection],
  ['relationshipCriteria', RelationshipSection],
  ['entityClassificationCriteria', ClassificationSection],
  ['candidateKeyCriteria', CandidateKeySection],
  ['summaryCriteria', SummarySection],
] as const;

/** What is edited, beside the stored criteria it began with: others stored meanwhile take its place. */
type Edits = { [Edited in Key]?: { of: unknown; value: AnalysisCriteria[Edited] } };

/** What the analyses of a model go by. Nothing reaches the model before "적용". */
export default function AnalysisCriteriaSettings() {
  const stored = useAppSelector((state) => state.base.common.modelInfo.modelConfig);
  const [edits, setEdits] = useState<Edits>({});

  const criteriaOf = <Shown extends Key>(key: Shown): AnalysisCriteria[Shown] => {
    const edit = edits[key];
    return edit && edit.of === stored[key] ? edit.value : readCriteria(stored, key);
  };
  const change = (values: Partial<AnalysisCriteria>) =>
    setEdits((before) => ({
      ...before,
      ...Object.fromEntries(Object.entries(values).map(([key, value]) => [key, { of: stored[key], value }])),
    }));
  const apply = () => {
    const criteria = Object.fromEntries(SECTIONS.map(([key]) => [key, criteriaOf(key)]));
    storeModelConfig(criteria, '분석 기준이 저장되었습니다.');
  };

  return (
    <>
      <header className="sticky top-0 z-10 flex flex-wrap items-center gap-2 bg-white pb-4 dark:bg-gray-800">
        <div className="grow">
          <h4>분석 기준</h4>
          <p className="record-note">
            핵심엔터티 파악, 관계 추정, 엔터티 분류 등 모델 분석을 위한 기준을 설정합니다.
          </p>
        </div>
        <Button size="sm" icon={<RotateCcw />} onClick={() => change(DEFAULT_ANALYSIS_CRITERIA)}>
          초기화
        </Button>
        <Button size="sm" variant="solid" icon={<Save />} onClick={apply}>
          적용
        </Button>
      </header>
      {SECTIONS.map(([key, Section]) => (
        <RecordForm
          key={key}
          value={criteriaOf(key) as object}
          onChange={(value) => change({ [key]: value })}
        >
          <Section />
        </RecordForm>
      ))}
    </>
  );
}
