/*
 * Lays out the form for the criteria of the name survey, with paths relative to the record of the
 * surrounding RecordForm. Entity and attribute names share one layout, Rules, which finds its
 * values by the name of the group it is given.
 */
import { UNHEEDED } from '@/analysis/criteria/Unheeded';
import { CheckPart, ChoicePart, EnabledPart, Fold, NumberPart, RecordBox } from '@/ui/kit';

/**
 * The keys are the values stored in the criteria, the right side is what the user reads:
 * `LOWER_SNAKE_CASE` is shown as `lower_snake_case`.
 */
const FORMATS = {
  UPPER_SNAKE_CASE: 'UPPER_SNAKE_CASE',
  LOWER_SNAKE_CASE: 'lower_snake_case',
  PASCAL_CASE: 'PascalCase',
};

export const NameCriteria = () => (
  <>
    <CheckPart path="useLLM" label="LLM 사용" note="AI를 활용하여 더 정확한 명칭 분석을 수행합니다." />
    <Rules group="entityNameRules" title="엔터티/테이블명 규칙" hasMaxLength />
    <Rules group="attributeNameRules" title="속성/컬럼명 규칙" />
    <RecordBox title="결과 설정" note={UNHEEDED}>
      <NumberPart path="result.minScore" label="최소 점수" min={0} max={100} emptyValue={70} />
      <CheckPart path="result.showAllEntities" label="모든 엔터티 표시" />
    </RecordBox>
  </>
);

/**
 * Both groups hold a `maxLength` in the defaults, but the field appears only with `hasMaxLength`,
 * which just the entity names set.
 */
function Rules({
  group,
  title,
  hasMaxLength = false,
}: {
  group: string;
  title: string;
  hasMaxLength?: boolean;
}) {
  // For `entityNameRules` the shortest length is thus found at
  // `entityNameRules.rules.logicalName.patterns.minLength`. A group must have this nesting, as
  // `naming` builds it.
  const logical = `${group}.rules.logicalName.patterns`;
  return (
    <Fold
      isInner
      title={title}
      note={UNHEEDED}
      aside={<EnabledPart path={`${group}.enabled`} label={title} />}
    >
      <div className="grid grid-cols-2 gap-8">
        <div className="flex flex-col gap-1">
          <h6>논리명 규칙</h6>
          <NumberPart path={`${logical}.minLength`} label="최소 길이" min={1} max={10} emptyValue={2} />
          {hasMaxLength && (
            <NumberPart path={`${logical}.maxLength`} label="최대 길이" min={10} max={100} emptyValue={50} />
          )}
        </div>
        <div className="flex flex-col gap-1">
          <h6>물리명 규칙</h6>
          <ChoicePart path={`${group}.rules.physicalName.patterns.format`} label="형식" options={FORMATS} />
        </div>
      </div>
    </Fold>
  );
}
