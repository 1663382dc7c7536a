/*
 * Lays out the form for the criteria of the term survey, with paths relative to the record of the
 * surrounding RecordForm. Of these settings the scope decides which models the survey begins with;
 * the box at the end is plain text and changes nothing.
 */
import { Info } from 'lucide-react';
import { UNHEEDED } from '@/analysis/criteria/Unheeded';
import { CheckPart, ChoicePart, Fold, RadioPart, useRecordPart } from '@/ui/kit';

/**
 * The keys are what `result.sortBy` stores, the right side is the label.
 */
const SORT_OPTIONS = { logicalName: '논리명', physicalName: '물리명', usageCount: '사용 횟수' };

export const TermCriteria = () => (
  <>
    <Fold isInner title="조사 범위">
      <p className="record-note">용어 후보 조사의 범위를 설정합니다.</p>
      <Scope />
    </Fold>
    <Fold isInner title="조사 대상" note={UNHEEDED}>
      <p className="record-note">용어 후보로 추출할 대상을 선택합니다.</p>
      <CheckPart
        path="targets.includeEntityNames"
        label="엔터티명 포함"
        note="엔터티/테이블명을 용어 후보로 추출합니다."
      />
      <CheckPart
        path="targets.includeAttributeNames"
        label="속성명 포함"
        note="속성/컬럼명을 용어 후보로 추출합니다."
      />
    </Fold>
    <Fold isInner title="결과 설정" note={UNHEEDED}>
      <CheckPart
        path="result.showUsageLocations"
        label="사용 위치 표시"
        note="용어가 사용된 모델.엔터티.속성 위치를 표시합니다."
      />
      <CheckPart
        path="result.groupByLogicalName"
        label="논리명 기준 그룹화"
        note="동일한 논리명을 가진 용어를 그룹화합니다."
      />
      <ChoicePart path="result.sortBy" label="정렬 기준" options={SORT_OPTIONS} />
    </Fold>
    <section className="record-box">
      <h6 className="flex items-center gap-1.5">
        <Info size={15} className="text-blue-600 dark:text-blue-300" aria-hidden />
        용어 후보 조사 결과
      </h6>
      <ul className="text-quiet">
        <li>용어 논리명, 용어 물리명</li>
        <li>사용 위치: 모델명.엔터티명.속성명</li>
        <li>모델 단위 및 프로젝트 단위 결과 저장</li>
      </ul>
    </section>
  </>
);

/**
 * The second choice matters only for a whole project, so it is hidden for a single model, which is
 * the default; its value is kept meanwhile. With `all` the survey window begins with every model
 * of the project ticked, with `selected` it begins with none ticked and the user picks them there.
 */
function Scope() {
  const [type] = useRecordPart('scope.type');
  return (
    <>
      <RadioPart
        path="scope.type"
        label="조사 범위"
        options={{ model: '현재 모델', project: '현재 프로젝트' }}
      />
      {type === 'project' && (
        <>
          <RadioPart
            path="scope.projectScope"
            label="프로젝트 내 모델 범위"
            options={{ all: '전체 모델', selected: '선택한 모델' }}
          />
          <p className="record-note">※ 선택한 모델 옵션은 조사 실행 시 다이얼로그에서 모델을 선택합니다.</p>
        </>
      )}
    </>
  );
}
