import {
  changeLine,
  confirmLine,
  setIdentifying,
  setNullCheck,
  unconfirmLine,
} from '@/editing/relationships';
import type { DiagramEdge, EdgeData } from '@/model/records/edges';
import { Checkbox, Segment } from '@/ui/kit';
import { CardinalityPicture } from './CardinalityPicture';

const CARDINALITY_CHOICES = [
  { type: 'ZeroOneOrMore', name: 'Zero, One or More' },
  { type: 'OneOrMore', name: 'One or More' },
  { type: 'ZeroOrOne', name: 'Zero or One' },
];

const LABEL_VISIBILITY_CHOICES = [
  { id: 'default', name: '기본', hint: '글로벌 설정 따라감', visible: undefined },
  { id: 'show', name: '표시', hint: '이 관계선 라벨 항상 표시', visible: true },
  { id: 'hide', name: '숨김', hint: '이 관계선 라벨 항상 숨김', visible: false },
];

export const shapeOf = (marker = ''): string | undefined => marker.split(/[_.]/).at(-1);

export const markerEndOf = (data: EdgeData | undefined, type: string): string =>
  (data?.isIdenRel ? '_' : '..') + type;

export function Options({ line }: { line: DiagramEdge }) {
  const { isIdenRel = false, nullCheck = false, isConfirmed, ...data } = line.data ?? {};
  const isSuggestion = isConfirmed === false;
  return (
    <fieldset>
      <legend>관계 옵션</legend>
      <div className="flex justify-between">
        <Checkbox
          checked={isIdenRel}
          disabled={isSuggestion}
          onChange={(isTicked) => setIdentifying(line.id, isTicked)}
        >
          식별관계
        </Checkbox>
        <Checkbox
          checked={nullCheck}
          disabled={isSuggestion || isIdenRel}
          onChange={(isTicked) => setNullCheck(line.id, isTicked)}
        >
          널허용
        </Checkbox>
        <Checkbox
          checked={!isSuggestion}
          onChange={(isTicked) => (isTicked ? confirmLine(line.id) : unconfirmLine(line.id))}
        >
          확정
        </Checkbox>
      </div>
      {isSuggestion && (
        <p className="mt-1 text-xs text-amber-600 dark:text-amber-400">
          미확정 — 검토 후 확정하세요
          {data.matchedAttributeName &&
            ` (${data.matchedParentAttributeName ?? ''} → ${data.matchedAttributeName})`}
        </p>
      )}
    </fieldset>
  );
}

export function NameVisibility({ line }: { line: DiagramEdge }) {
  const current = LABEL_VISIBILITY_CHOICES.find(({ visible }) => visible === line.data?.labelVisible);
  return (
    <fieldset>
      <legend>관계명 표시</legend>
      <Segment
        size="sm"
        value={current?.id ?? 'default'}
        onChange={([id]) => {
          const choice = LABEL_VISIBILITY_CHOICES.find((other) => other.id === id);
          changeLine(line.id, { labelVisible: choice?.visible });
        }}
      >
        {LABEL_VISIBILITY_CHOICES.map(({ id, name, hint }) => (
          <Segment.Item key={id} value={id} title={hint}>
            {name}
          </Segment.Item>
        ))}
      </Segment>
    </fieldset>
  );
}

export function Cardinality({ line }: { line: DiagramEdge }) {
  const { isIdenRel = false, nullCheck = false, markerEnd } = line.data ?? {};
  return (
    <fieldset>
      <legend>관계 타입</legend>
      <div className="grid grid-cols-3 gap-2">
        {CARDINALITY_CHOICES.map(({ type, name }) => (
          <button
            key={type}
            type="button"
            title={name}
            aria-label={name}
            aria-pressed={shapeOf(markerEnd) === type}
            className="relationship-cardinality"
            onClick={() => changeLine(line.id, { markerEnd: markerEndOf(line.data, type) })}
          >
            <CardinalityPicture type={type} isIdentifying={isIdenRel} isNullable={nullCheck} />
          </button>
        ))}
      </div>
    </fieldset>
  );
}
