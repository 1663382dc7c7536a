/*
 * Edits how relationships between entities are guessed: the naming patterns of foreign keys, the
 * confidence levels, what is left out and how results are listed. The note on the section as a
 * whole says that none of this has an effect yet, so the single parts carry no such note. Most
 * controls bind themselves to a path; `Threshold` and `HistoryPatterns` read and write the record
 * themselves, because they combine several values. The paths follow `defaultRelationshipCriteria`.
 */
import { Waypoints } from 'lucide-react';
import {
  CheckPart,
  ChoicePart,
  classNames,
  EnabledPart,
  Fold,
  ListBox,
  ListPart,
  NumberBox,
  NumberPart,
  useRecordPart,
} from '@/ui/kit';
import { CriteriaSection, WeightBox, WeightText } from './CriteriaSection';
import { UNHEEDED } from './Unheeded';

/**
 * The keys are also those under `confidence` in the record, and "high" becomes the path
 * `confidence.high`. Their order is the order of the rows. The names are fixed here, while the
 * descriptions come from the record.
 */
const LEVELS = {
  high: { name: '높음', look: 'bg-green-100 text-green-800 dark:bg-green-500/20 dark:text-green-200' },
  medium: { name: '보통', look: 'bg-yellow-100 text-yellow-800 dark:bg-yellow-500/20 dark:text-yellow-200' },
  low: { name: '낮음', look: 'bg-gray-200 text-gray-700 dark:bg-gray-600 dark:text-gray-200' },
};

/**
 * The exclusions differ in shape: `selfRelation` and `existingRelation` are plain booleans, while
 * `historyTables` is a record with its own `enabled` and `patterns`, hence the longer path. The
 * keys offered for `result.minConfidence` have to be levels that exist under `confidence`.
 */
export const RelationshipSection = () => (
  <CriteriaSection
    title="관계 추정 기준"
    icon={<Waypoints size={16} aria-hidden />}
    note={UNHEEDED}
    tag="FK 패턴/신뢰도/유형 추정"
    example={'"고객ID", "상품코드"처럼 FK 패턴을 가진 속성이 있으면 "고객" → "주문" 관계를 추천'}
  >
    <Fold
      isInner
      lead={<EnabledPart path="fkPatterns.enabled" label="FK 패턴 매칭" />}
      title={
        <>
          FK 패턴 매칭
          <WeightText path="fkPatterns.weight" />
        </>
      }
      aside={<WeightBox path="fkPatterns.weight" label="FK 패턴 매칭 가중치" />}
    >
      <ListPart path="fkPatterns.patterns.suffixes" label="접미어 패턴 (ID, 코드, 번호 등):" />
      <ListPart path="fkPatterns.patterns.prefixes" label="접두어 패턴 (FK_, REF_ 등):" />
      <CheckPart path="fkPatterns.patterns.useEntityNameMatch" label="엔터티명 + 접미어 패턴 매칭 사용" />
    </Fold>
    <Fold isInner title="신뢰도 기준">
      {Object.entries(LEVELS).map(([level, { name, look }]) => (
        <Threshold key={level} path={`confidence.${level}`} name={name} look={look} />
      ))}
    </Fold>
    <Fold isInner title="제외 조건">
      <CheckPart path="exclusions.rules.selfRelation" label="같은 엔터티 간 관계 제외" />
      <CheckPart path="exclusions.rules.existingRelation" label="이미 존재하는 관계 제외" />
      <CheckPart path="exclusions.rules.historyTables.enabled" label="이력/로그 테이블 제외" />
      <HistoryPatterns />
    </Fold>
    <Fold isInner title="결과 설정">
      <NumberPart path="result.maxSuggestions" label="최대 추천 수" min={1} max={100} isWhole isBounded />
      <ChoicePart
        path="result.minConfidence"
        label="최소 신뢰도"
        options={{ high: '높음', medium: '보통', low: '낮음' }}
      />
      <ChoicePart
        path="result.sortBy"
        label="정렬 기준"
        options={{ confidence: '신뢰도', entityName: '엔터티명' }}
      />
    </Fold>
  </CriteriaSection>
);

/**
 * One row for a confidence level, with the description as plain text and the threshold as an
 * input.
 */
function Threshold({ path, name, look }: { path: string; name: string; look: string }) {
  const [description] = useRecordPart(`${path}.description`);
  // A whole percentage from 0 to 100, unlike the weights, which are fractions from 0 to 1: the
  // default for "high" is 80, not 0.8. What is no number leaves the box empty.
  const [threshold, change] = useRecordPart(`${path}.threshold`);
  return (
    <div className="flex items-center gap-3">
      <span className={classNames('criteria-level', look)}>{name}</span>
      <span className="min-w-0 grow">{String(description ?? '')}</span>
      <NumberBox
        size="xs"
        className="w-20 text-end"
        aria-label={`${name} 기준`}
        min={0}
        max={100}
        isWhole
        isBounded
        value={typeof threshold === 'number' ? threshold : undefined}
        onChange={change}
      />
      %
    </div>
  );
}

/**
 * Uses `ListBox` directly rather than `ListPart`, since it has no visible label and depends on a
 * second value.
 */
function HistoryPatterns() {
  const path = 'exclusions.rules.historyTables';
  // The same value as the checkbox above it, so unticking that one disables the list. A missing
  // value disables it too, whereas the rules of the core entities count as on without one.
  const [isUsed] = useRecordPart(`${path}.enabled`);
  // The patterns stay in the record while the list is disabled and are there again when it is
  // switched on. What is no list is shown as an empty one.
  const [patterns, change] = useRecordPart(`${path}.patterns`);
  return (
    <ListBox
      size="sm"
      aria-label="이력/로그 테이블 패턴"
      placeholder="이력, 로그, HIST, LOG..."
      disabled={!isUsed}
      value={Array.isArray(patterns) ? patterns.map(String) : []}
      onChange={change}
    />
  );
}
