/*
 * Lays out the form for the criteria of the domain survey. The paths are relative to the record of
 * the surrounding RecordForm, so the parts read and change `standardDomainCriteria` there and keep
 * no state themselves. Mappings and common domains can only be read, through CriteriaTable.
 */
import { UNHEEDED } from '@/analysis/criteria/Unheeded';
import { CheckPart, EnabledPart, Fold, NumberPart, RecordBox, useRecordPart } from '@/ui/kit';
import { CriteriaTable } from './CriteriaTable';

/**
 * The keys are the fields of a row and their order is that of the columns. Precision has no
 * column: `NO15_2` shows length 15 but not its 2.
 */
const DOMAIN_COLUMNS = { name: '도메인명', dataType: '데이터타입', length: '길이', description: '설명' };

export const DomainCriteria = () => (
  <>
    <CheckPart path="useLLM" label="LLM 사용" note="AI를 활용하여 더 정확한 도메인 분석을 수행합니다." />
    <Fold
      isInner
      title="데이터타입 약어 매핑"
      note={UNHEEDED}
      aside={<EnabledPart path="dataTypeAbbreviations.enabled" label="데이터타입 약어 매핑" />}
    >
      <CriteriaTable path="dataTypeAbbreviations.mappings" columns={{ key: '데이터타입', value: '약어' }} />
    </Fold>
    <Fold
      isInner
      title="도메인 명명 규칙"
      note={UNHEEDED}
      aside={<EnabledPart path="domainNaming.enabled" label="도메인 명명 규칙" />}
    >
      <h6>공통 도메인 정의</h6>
      <CriteriaTable path="domainNaming.rules.commonDomains.domains" columns={DOMAIN_COLUMNS} />
    </Fold>
    <RecordBox title="결과 설정" note={UNHEEDED}>
      <CheckPart path="result.showUndefinedDomains" label="미정의 도메인 표시" />
      <CheckPart path="result.suggestDomainMerge" label="도메인 통합 제안" />
      <LeastUsage />
    </RecordBox>
  </>
);

/**
 * Shows the threshold only while merging is suggested. Hiding it leaves the stored number alone,
 * so it is back when the tick returns.
 */
function LeastUsage() {
  const [isMerging] = useRecordPart('result.suggestDomainMerge');
  if (!isMerging) return null;
  return <NumberPart path="result.minUsageForMerge" label="최소 사용 횟수" min={1} max={10} emptyValue={3} />;
}
