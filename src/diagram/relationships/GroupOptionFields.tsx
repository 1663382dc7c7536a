/*
 * Provides the form fields for the options of the two kinds of groups. The fields are controlled:
 * values come from the options passed in, and each change is reported as a partial object. The
 * owner has to merge that into its options, or the field falls back to its old value.
 */
import type { GroupOptions } from '@/editing/groups';
import { Checkbox, Input } from '@/ui/kit';

interface OptionsProps {
  options: GroupOptions;
  onChange: (changes: Partial<GroupOptions>) => void;
}

/**
 * Sits inside a checkbox label, hence a span shown as a block and not a paragraph.
 */
export const Caption = ({ children }: { children: string }) => (
  <span className="block text-xs text-quiet">{children}</span>
);

/**
 * Ticking the merge reveals the name field. The arc box needs isMerge as well, so in other cases
 * the user cannot change hasArc here.
 */
export function ExclusiveOptions({ options, onChange, isMerge }: OptionsProps & { isMerge: boolean }) {
  // Unticking the merge only hides the name field; the name stays in the options and is there
  // again when the box is ticked.
  const { mergeAttributes, mergedAttributeName, hasArc } = options;
  return (
    <div className="grid gap-2">
      <Checkbox checked={mergeAttributes} onChange={(isTicked) => onChange({ mergeAttributes: isTicked })}>
        속성 통합
        <Caption>
          {mergeAttributes ? '하나의 통합 속성으로 정의됩니다' : '각각의 참조 속성(FK)으로 정의됩니다'}
        </Caption>
      </Checkbox>
      {mergeAttributes && (
        <Input
          size="sm"
          placeholder="통합 속성명 입력 (예: PARENT_ID)"
          aria-label="통합 속성명"
          value={mergedAttributeName}
          onChange={({ target }) => onChange({ mergedAttributeName: target.value })}
        />
      )}
      {isMerge && mergeAttributes && (
        <Checkbox checked={hasArc} onChange={(isTicked) => onChange({ hasArc: isTicked })}>
          배타적 관계 마커 추가
          <Caption>
            {hasArc ? '다이어그램에 배타적 관계 Arc 표시' : '속성 통합만 적용 (배타적 관계 마커 없음)'}
          </Caption>
        </Checkbox>
      )}
    </div>
  );
}

/**
 * Both ticks are independent, so all four combinations can be chosen, and each label tells what
 * its tick adds to the drawing. The discriminator may stay empty.
 */
export function SubtypeOptions({ options, onChange }: OptionsProps) {
  const { isExclusive, isComplete, discriminator } = options;
  return (
    <div className="grid gap-2">
      <Checkbox checked={isExclusive} onChange={(isTicked) => onChange({ isExclusive: isTicked })}>
        배타적 (Exclusive){isExclusive && ' - X원 표시'}
      </Checkbox>
      <Checkbox checked={isComplete} onChange={(isTicked) => onChange({ isComplete: isTicked })}>
        완전 (Complete){isComplete && ' - 이중선 표시'}
      </Checkbox>
      <Input
        size="sm"
        placeholder="구분자 (Discriminator) - 선택사항"
        aria-label="구분자"
        value={discriminator}
        onChange={({ target }) => onChange({ discriminator: target.value })}
      />
    </div>
  );
}
