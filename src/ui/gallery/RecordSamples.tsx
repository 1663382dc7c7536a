/*
 * Shows a form over one nested record, with its parts grouped in folds. The form gets the whole
 * record and its setter, and each part names its field by a dotted path, so no part needs a
 * handler of its own here.
 */
import { useState } from 'react';
import {
  CheckPart,
  ChoicePart,
  EnabledPart,
  Fold,
  ListPart,
  NumberPart,
  RadioPart,
  RecordForm,
} from '@/ui/kit';
import { Section } from './Section';

/**
 * The keys must match the paths below: "fk.weight" means fk, then weight, which starts at 0.4.
 * Renaming a key means changing its path too.
 */
const CRITERIA = {
  fk: { enabled: true, weight: 0.4, suffixes: ['ID', '코드'] },
  result: { minScore: 70, showAll: false, sortBy: 'score', scope: 'model' },
};

export function RecordSamples() {
  // The type is inferred from CRITERIA, so sortBy and scope are plain strings to the compiler, not
  // limited to the options offered.
  const [criteria, setCriteria] = useState(CRITERIA);
  return (
    <Section title="Fold, RecordForm">
      <RecordForm value={criteria} onChange={setCriteria}>
        <Fold title="관계 추정 기준">
          <Fold isInner title="FK 패턴" aside={<EnabledPart path="fk.enabled" label="FK 패턴" />}>
            <NumberPart path="fk.weight" label="가중치" min={0} max={1} step={0.1} isBounded />
            <ListPart path="fk.suffixes" label="접미어" />
          </Fold>
          <Fold isInner title="결과 설정">
            <NumberPart path="result.minScore" label="최소 점수" min={0} max={100} isWhole emptyValue={70} />
            <CheckPart path="result.showAll" label="모든 엔터티 표시" note="점수가 낮아도 보여 줍니다." />
            <ChoicePart path="result.sortBy" label="정렬 기준" options={{ score: '점수', name: '이름' }} />
            <RadioPart
              path="result.scope"
              label="범위"
              options={{ model: '현재 모델', project: '프로젝트' }}
            />
          </Fold>
        </Fold>
      </RecordForm>
    </Section>
  );
}
