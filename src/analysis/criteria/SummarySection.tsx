/*
 * Lays out the form for merging several entities into a summary entity; it keeps no state, and
 * each part edits the value at its path. Settings with and without effect stand side by side, so
 * the notice is placed at three levels: on a whole box, around one control with `Unheeded`, or as
 * the `note` of a checkbox. When a setting comes into use, its notice has to go at the level where
 * it stands. The paths follow `defaultSummaryCriteria`.
 */
import { Layers } from 'lucide-react';
import { CheckPart, ChoicePart, NumberPart, RecordBox, TextPart } from '@/ui/kit';
import { CriteriaSection, LLM_MODELS } from './CriteriaSection';
import { UNHEEDED, Unheeded } from './Unheeded';

/**
 * `${common}.similarNameMatch.enabled` becomes
 * `attributeAnalysis.commonAttributeDetection.similarNameMatch.enabled`. The other attribute rules
 * sit one level higher, directly under `attributeAnalysis`, and so don't use it.
 */
const common = 'attributeAnalysis.commonAttributeDetection';

/**
 * Four settings carry no notice: `useLLM`, `entityPrefix`, `appendDataType` and
 * `groupedUseLogicalName`. The keys of each choice are what is stored, so they must include the
 * default. `pkHandling` and `pkGeneration` look alike but differ: both know "new" and "first", yet
 * only the former has "merge" and only the latter "composite". The summary types are spelled out
 * here and not read from `summaryType.options`.
 */
export const SummarySection = () => (
  <CriteriaSection
    title="엔터티 요약 기준"
    icon={<Layers size={16} aria-hidden />}
    asksLLM
    tag="병합/추상화/대표 선정"
    example={'고객기본, 고객연락처, 고객주소 → 통합 엔터티 "고객_요약"'}
  >
    <RecordBox title="LLM 분석 설정">
      <CheckPart path="useLLM" label="LLM을 사용하여 분석" />
      <Unheeded>
        <ChoicePart path="llmModel" label="LLM 모델" options={LLM_MODELS} />
      </Unheeded>
    </RecordBox>
    <RecordBox title="요약 유형" note={UNHEEDED}>
      <ChoicePart
        path="summaryType.default"
        label="기본 요약 방식"
        options={{ merge: '병합 (Merge)', abstract: '추상화 (Abstract)', representative: '대표 선정' }}
      />
      <ul className="record-note">
        <li>• 병합: 선택된 엔터티들을 하나로 통합</li>
        <li>• 추상화: 공통 속성만 추출하여 상위 엔터티 생성</li>
        <li>• 대표 선정: 가장 대표적인 엔터티를 선택</li>
      </ul>
    </RecordBox>
    <RecordBox title="속성 분석 규칙" note={UNHEEDED}>
      <CheckPart path={`${common}.exactNameMatch`} label="정확한 이름 매칭" />
      <CheckPart path={`${common}.similarNameMatch.enabled`} label="유사 이름 매칭" />
      <CheckPart path="attributeAnalysis.includeUniqueAttributes" label="고유 속성 포함" />
      <CheckPart path="attributeAnalysis.preserveRequiredAttributes" label="필수 속성 유지" />
      <ChoicePart
        path="attributeAnalysis.pkHandling"
        label="PK 처리 방식"
        options={{ merge: '병합', new: '새로 생성', first: '첫 번째 사용' }}
      />
    </RecordBox>
    <RecordBox title="요약 엔터티 생성 설정">
      <TextPart path="summaryEntity.entityPrefix" label="엔터티 접두사" placeholder="예: [SM]" />
      <Unheeded>
        <TextPart path="summaryEntity.namingPattern" label="명명 패턴" placeholder="{firstEntity}_요약" />
      </Unheeded>
      <Unheeded>
        <NumberPart
          path="summaryEntity.maxAttributes"
          label="최대 속성 수"
          min={10}
          max={100}
          isWhole
          isBounded
        />
      </Unheeded>
      <Unheeded>
        <ChoicePart
          path="summaryEntity.pkGeneration"
          label="PK 생성 방식"
          options={{ new: '새로 생성', composite: '복합키', first: '첫 번째 사용' }}
        />
      </Unheeded>
    </RecordBox>
    <RecordBox title="결과 표시 설정">
      <CheckPart path="result.appendDataType" label="데이터 타입 표시" />
      <CheckPart path="result.groupedUseLogicalName" label="그룹핑 시 논리명 사용" />
      <CheckPart path="result.showAttributeMapping" label="속성 매핑 표시" note={UNHEEDED} />
      <CheckPart path="result.includeSourceInfo" label="원본 정보 포함" note={UNHEEDED} />
    </RecordBox>
  </CriteriaSection>
);
