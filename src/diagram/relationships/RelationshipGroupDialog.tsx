/*
 * Shows the floating panel in which selected lines become an exclusive arc or a subtype group, or
 * in which an existing group is changed or released. The selection comes in through the edit,
 * while the options and a kind chosen here are local state. Every render checks the lines against
 * the current model, and that result drives the status text and the apply button. A merge question
 * can open the same panel; its attribute merge may then be applied without an arc. Saving goes
 * through saveGroup, and the panel closes only if that succeeds.
 */
import { GitFork, Spline, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { tellUser } from '@/core/bus/tellUser';
import { useAppSelector } from '@/core/state/store';
import { focusMerged } from '@/diagram/nodes/attributeFocus';
import { type GroupOptions, releaseGroup, saveGroup } from '@/editing/groups';
import type { DiagramEdge } from '@/model/records/edges';
import { directionParticle } from '@/model/records/names';
import { checkGroup, type GroupKind } from '@/model/relationships/relationshipGroups';
import { Button, CloseButton, classNames, isEcho, isInTextField } from '@/ui/kit';
import { Caption, ExclusiveOptions, SubtypeOptions } from './GroupOptionFields';
import { cancelGroupEdit, type GroupEdit, initialOptions, toggleInGroup } from './groupEdit';
import { useEntityName } from './useEntityName';
import { useGroupPanelPlace } from './useGroupPanelPlace';

const COLORS = { exclusive: '#22c55e', subtype: '#8b5cf6' };

/**
 * A merge takes precedence over editing, and editing over the kind, so the order of these tests
 * matters.
 */
function titleOf(kind: GroupKind | undefined, isEditing: boolean, isMerge: boolean): string {
  if (isMerge) return '속성 통합 및 배타적 관계 설정';
  if (isEditing) return kind === 'subtype' ? '서브타입 관계 편집' : '배타적 관계 편집';
  if (kind === 'subtype') return '서브타입/수퍼타입 관계 설정';
  return kind === 'exclusive' ? '배타적 관계 설정' : '관계 그룹 설정';
}

/**
 * The caller passes mergeInfo only while the merge option is on. With it off, the hint falls back
 * to that of an ordinary group, although the title still speaks of a merge.
 */
function hintOf(kind: GroupKind | undefined, { group, mergeInfo }: Omit<GroupEdit, 'lineIds'>): string {
  if (mergeInfo) {
    const { oldValue, newValue } = mergeInfo;
    return `'${oldValue}' 속성을 '${newValue}'${directionParticle(newValue)} 변경하여 속성을 통합합니다.`;
  }
  if (group) return '관계선을 추가/제거하여 그룹을 수정하세요';
  return kind ? '관계선을 더블클릭하여 그룹에 추가하세요' : '위에서 관계 타입을 선택하세요';
}

/**
 * A component of its own because it calls hooks: inside the loop over the lines their number would
 * change with the selection, which React does not allow.
 */
function LineNames({ line }: { line: DiagramEdge }) {
  const [parent, child] = [useEntityName(line.source), useEntityName(line.target)];
  return (
    <span className="shared-row grow gap-1" title={`${parent} → ${child}`}>
      <span className="truncate">{parent}</span>→<span className="truncate">{child}</span>
    </span>
  );
}

const KINDS = [
  { kind: 'exclusive', name: '배타적 관계', hint: '(동일 타겟)', Icon: Spline },
  { kind: 'subtype', name: '서브타입', hint: '(동일 소스)', Icon: GitFork },
] as const;

/** Puts lines together as an exclusive arc or as subtypes of one entity, or changes such a group. */
export function RelationshipGroupDialog({ edit }: { edit: GroupEdit }) {
  const { lineIds, group, mergeInfo } = edit;
  const model = useAppSelector((state) => state.base.common.modelInfo);
  // Keeps the array of line ids for which the kind was chosen. It is later compared by identity,
  // so the edit must hold the same array for as long as the selection is unchanged; a copy with
  // equal ids would drop the choice.
  const [chosen, setChosen] = useState<{ kind: GroupKind; lineIds: string[] }>();
  const [options, setOptions] = useState(() => initialOptions(edit));
  const panel = useRef<HTMLDivElement>(null);
  const applyButton = useRef<HTMLButtonElement>(null);

  // Follows the order of the model, not that of the selection, and leaves out ids whose lines no
  // longer exist. The first of these lines is also the one that the panel is placed by.
  const lines = model.edges.filter((line) => lineIds.includes(line.id));
  const isMerge = !!mergeInfo;
  // Another line asks for the kind anew: what fitted the old selection may not fit the new one.
  const kind = edit.kind ?? (chosen?.lineIds === lineIds ? chosen.kind : undefined);
  // Until a kind is chosen the lines are checked as an exclusive group, but the apply button stays
  // disabled without a kind. The id of the group being edited goes along so that the check can
  // tell it from other groups.
  const check = checkGroup(model, kind ?? 'exclusive', lines, group?.id);
  const merging = options.mergeAttributes ? mergeInfo : undefined;
  // A merge without an arc forms no group, so a failed check neither blocks the apply button nor
  // shows up in the status.
  const isMergeOnly = !!merging && !options.hasArc;
  // Before a kind is chosen, the lines themselves hint at it: if they fail as an exclusive group
  // but pass as subtypes, the panel is placed as it would be for subtypes.
  const isBesideParent =
    kind === 'subtype' || (!kind && !check.valid && checkGroup(model, 'subtype', lines).valid);
  // One string for the settings that change which fields are shown, such as "subtype false", so
  // the placement can compare it as a plain value.
  const fields = `${kind} ${options.mergeAttributes}`;
  const place = useGroupPanelPlace({ panel, selection: lineIds, fields }, lines[0], isBesideParent);
  const isOver = lines.length === 0;
  // Once all its lines are gone the group is given up, or the next line that is picked would join it.
  useEffect(() => {
    // Done in an effect because it changes state outside this component, which must not happen
    // during rendering.
    if (isOver) cancelGroupEdit();
  }, [isOver]);
  // The field of the name that raised the question would take the keys that are meant as its answer, and at its caret
  // a syllable on its way.
  useEffect(() => {
    // Runs when the panel opens for a merge, or when another merge takes its place, but not when
    // options change. Otherwise each tick of a box would pull the focus back to the button.
    if (!mergeInfo) return;
    applyButton.current?.focus({ preventScroll: true });
    getSelection()?.removeAllRanges();
  }, [mergeInfo]);
  // Must stay below the hooks, since the number of hooks may not differ between renders.
  if (isOver || !place) return null;

  const change = (changes: Partial<GroupOptions>) => setOptions({ ...options, ...changes });
  const color = COLORS[kind ?? 'exclusive'];
  // Shared by cancelling and a successful save. After a merge question the focus goes back to the
  // attribute concerned, which must wait until the group edit has ended.
  const close = () => {
    cancelGroupEdit();
    if (mergeInfo) focusMerged(mergeInfo);
  };
  const apply = () => {
    if (!kind) return;
    const answer = saveGroup({ kind, lineIds, options, group, mergeInfo });
    // A refusal leaves the panel open with its options untouched, so the user can correct them and
    // apply again.
    if (!answer.isDone) tellUser(answer.reason, 'warning');
    else close();
  };
  const status = () => {
    if (!kind) return `${lines.length}개 관계선 선택됨 - 관계 타입을 선택하세요`;
    if (isMergeOnly) return '속성 통합만 적용됩니다';
    return check.valid ? `${lines.length}개 관계선 선택됨 ✓` : check.reason;
  };

  return (
    <div
      ref={panel}
      role="dialog"
      aria-label={titleOf(kind, !!group, isMerge)}
      className="relationship-group-panel nodrag nopan nowheel nokey"
      style={{ borderColor: color, ...place.style }}
      onKeyDown={(event) => {
        // Escape in a text field does not close the panel, so whatever was entered there is not
        // lost by that key.
        if (event.key === 'Escape' && !isInTextField(event.nativeEvent)) close();
        // The Enter that ended the name may still be held down, or come twice after a Korean one.
        if (event.key === 'Enter' && (event.repeat || isEcho(event))) event.preventDefault();
      }}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a handle for the mouse only */}
      <header onMouseDown={place.drag} style={{ background: `${color}20` }}>
        {kind === 'subtype' ? <GitFork size={15} color={color} /> : <Spline size={15} color={color} />}
        <strong className="grow">{titleOf(kind, !!group, isMerge)}</strong>
        <CloseButton title="닫기" onClick={close} />
      </header>
      {!edit.kind && (
        <div className="grid grid-cols-2 gap-2">
          {KINDS.map(({ kind: own, name, hint, Icon }) => (
            <button
              key={own}
              type="button"
              aria-pressed={kind === own}
              className="relationship-group-kind"
              style={kind === own ? { borderColor: COLORS[own] } : undefined}
              onClick={() => setChosen({ kind: own, lineIds })}
            >
              <Icon size={16} color={COLORS[own]} aria-hidden />
              <strong>{name}</strong>
              <Caption>{hint}</Caption>
            </button>
          ))}
        </div>
      )}
      <p
        className={classNames(
          merging && 'rounded-sm bg-amber-100 p-2 text-amber-800 dark:bg-amber-500/20 dark:text-amber-100',
        )}
      >
        {hintOf(kind, { group, mergeInfo: merging })}
      </p>
      <ul className="relationship-group-lines">
        {lines.map((line) => (
          <li key={line.id}>
            <LineNames line={line} />
            <button type="button" title="제거" aria-label="제거" onClick={() => toggleInGroup(line.id)}>
              <X size={14} />
            </button>
          </li>
        ))}
      </ul>
      {kind === 'exclusive' && <ExclusiveOptions options={options} onChange={change} isMerge={isMerge} />}
      {kind === 'subtype' && <SubtypeOptions options={options} onChange={change} />}
      <p role="status" style={{ color: check.valid || isMergeOnly ? color : '#f59e0b' }}>
        {status()}
      </p>
      <footer>
        {group && kind ? (
          <Button
            size="sm"
            variant="solid"
            color="red-600"
            onClick={() => {
              // Releases the stored group by its id, whatever has been changed in the panel since.
              // It ends the edit directly instead of calling close, so the focus is not moved to
              // an attribute.
              releaseGroup(kind, group.id);
              cancelGroupEdit();
            }}
          >
            해제
          </Button>
        ) : (
          <Button size="sm" onClick={close}>
            취소
          </Button>
        )}
        <Button
          ref={applyButton}
          size="sm"
          variant="solid"
          color={kind === 'subtype' ? 'violet-600' : 'green-600'}
          disabled={!kind || !(check.valid || isMergeOnly)}
          onClick={apply}
        >
          {group ? '저장' : '적용'}
        </Button>
      </footer>
    </div>
  );
}
