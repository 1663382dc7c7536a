/*
 * Shows and changes the settings of one relationship line: its switches, the visibility of its
 * name and its cardinality. The controls keep no state of their own; they read the line's data and
 * call editing actions with its id. Name visibility and cardinality also pass `visit`, which joins
 * their changes into one undo step. The cardinality is stored inside a marker name, which
 * `markerEndOf` builds and `shapeOf` takes apart again.
 */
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

/**
 * `type` is also the last part of the stored marker name, so a changed value would no longer match
 * the lines that already carry the old one.
 */
export const CARDINALITY_CHOICES = [
  { type: 'ZeroOneOrMore', name: 'Zero, One or More', range: '0..N' },
  { type: 'OneOrMore', name: 'One or More', range: '1..N' },
  { type: 'ZeroOrOne', name: 'Zero or One', range: '0..1' },
];

/**
 * `undefined` is a real third value here: it is what a line holds when it follows the global
 * setting.
 */
const LABEL_VISIBILITY_CHOICES = [
  { id: 'default', name: '기본', hint: '글로벌 설정 따라감', visible: undefined },
  { id: 'show', name: '표시', hint: '이 관계선 라벨 항상 표시', visible: true },
  { id: 'hide', name: '숨김', hint: '이 관계선 라벨 항상 숨김', visible: false },
];

/**
 * Takes what follows the last `_` or `.`: `_OneOrMore` and `..OneOrMore` both give `OneOrMore`.
 * Without a marker the result is an empty string, which matches no choice.
 */
export const shapeOf = (marker = ''): string | undefined => marker.split(/[_.]/).at(-1);

/**
 * The prefix tells an identifying line (`_`) from the others (`..`). A line without data gets
 * `..`.
 */
export const markerEndOf = (data: EdgeData | undefined, type: string): string =>
  (data?.isIdenRel ? '_' : '..') + type;

/** What can be switched on a line, beside it and in the side panel alike. */
export function lineSwitches({ id, data }: DiagramEdge) {
  // A missing `isConfirmed` counts as confirmed; only a line that says false is treated as a
  // suggestion.
  const { isIdenRel = false, nullCheck = false, isConfirmed = true } = data ?? {};
  return [
    {
      name: '식별',
      isOn: isIdenRel,
      isDisabled: !isConfirmed,
      // Locked until the line is confirmed.
      set: (isOn: boolean) => setIdentifying(id, isOn),
    },
    {
      name: '널허용',
      isOn: nullCheck,
      isDisabled: !isConfirmed || isIdenRel,
      // Locked for an identifying line too, whatever value `nullCheck` has.
      set: (isOn: boolean) => setNullCheck(id, isOn),
    },
    {
      name: '확정',
      isOn: isConfirmed,
      isDisabled: false,
      // This switch is never disabled, as it is the way to unlock the other two.
      set: (isOn: boolean) => (isOn ? confirmLine(id) : unconfirmLine(id)),
    },
  ] as const;
}

export function Options({ line }: { line: DiagramEdge }) {
  const { isConfirmed, ...data } = line.data ?? {};
  return (
    <fieldset>
      <legend>관계 옵션</legend>
      <div className="flex justify-between">
        {lineSwitches(line).map(({ name, isOn, isDisabled, set }) => (
          <Checkbox key={name} checked={isOn} disabled={isDisabled} onChange={set}>
            {name === '식별' ? '식별관계' : name}
          </Checkbox>
        ))}
      </div>
      {isConfirmed === false && (
        <p className="mt-1 text-xs text-amber-700 dark:text-amber-400">
          미확정 — 검토 후 확정하세요
          {data.matchedAttributeName &&
            ` (${data.matchedParentAttributeName ?? ''} → ${data.matchedAttributeName})`}
        </p>
      )}
    </fieldset>
  );
}

interface LookProps {
  line: DiagramEdge;
  /** What is changed in one visit is one undo step. */
  visit: string;
}

export function NameVisibility({ line, visit }: LookProps) {
  // A line without `labelVisible` finds the first choice, since undefined equals undefined. The
  // comparison is strict, so hiding (false) isn't mixed up with unset.
  const current = LABEL_VISIBILITY_CHOICES.find(({ visible }) => visible === line.data?.labelVisible);
  return (
    <fieldset>
      <legend>관계명 표시</legend>
      <Segment
        size="sm"
        value={current?.id ?? 'default'}
        onChange={([id]) => {
          // Turns the id back into the stored value. For the default choice this writes undefined,
          // which puts the line back under the global setting.
          const choice = LABEL_VISIBILITY_CHOICES.find((other) => other.id === id);
          changeLine(line.id, { labelVisible: choice?.visible }, visit);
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

export function Cardinality({ line, visit }: LookProps) {
  // The pressed button is found by shape alone, so it stays the same whether the marker starts
  // with `_` or `..`. A click builds the prefix anew from the line's current data.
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
            onClick={() => changeLine(line.id, { markerEnd: markerEndOf(line.data, type) }, visit)}
          >
            <CardinalityPicture type={type} isIdentifying={isIdenRel} isNullable={nullCheck} />
          </button>
        ))}
      </div>
    </fieldset>
  );
}
