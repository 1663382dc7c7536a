/*
 * Turns the options chosen for a group into store writes, for exclusive groups and subtype groups
 * alike. The starting options come from the group being edited and, if there is one, a pending
 * merge of attributes. Saving checks the lines against the active model, then writes and announces
 * the result, or hands back the reason as text. A group write takes a snapshot first, except right
 * after a merge, which goes through runKeyChange.
 */
import type { UnknownAction } from '@reduxjs/toolkit';
import { EventBus } from '@/core/bus/EventBus';
import { takeSnapshot } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import type { DiagramEdge } from '@/model/records/edges';
import type { ExclusiveGroup, SubtypeGroup } from '@/model/records/model';
import { mergeAttributes } from '@/model/relationships/mergeAttributes';
import { checkGroup, type GroupKind } from '@/model/relationships/relationshipGroups';
import type { GroupEdit } from './groupEdit';
import { runKeyChange } from './keyQuestions';

/** What the user chose for a group of either kind. */
export interface GroupOptions {
  mergeAttributes: boolean;
  mergedAttributeName: string;
  /** Off: two attributes become one, and no arc is drawn. */
  hasArc: boolean;
  isExclusive: boolean;
  isComplete: boolean;
  discriminator: string;
}

/**
 * A pending merge wins over a stored group: its newValue becomes the name and merging starts
 * switched on. With neither, the result is no merge, an empty name, and an exclusive, incomplete
 * group.
 */
export function initialOptions({ group: known, mergeInfo }: GroupEdit): GroupOptions {
  // Both kinds are read as one partial shape, so a field that the other kind lacks comes out
  // undefined and takes its default.
  const group: Partial<ExclusiveGroup & SubtypeGroup> = known ?? {};
  return {
    mergeAttributes: !!mergeInfo || !!group.mergeAttributes,
    mergedAttributeName: mergeInfo?.newValue ?? group.mergedAttributeName ?? '',
    hasArc: true,
    isExclusive: group.isExclusive ?? true,
    isComplete: group.isComplete ?? false,
    discriminator: group.discriminator ?? '',
  };
}

/** Groups are no records of their own in the history: the model as it was is taken down first. */
function writeGroup(action: UnknownAction): void {
  takeSnapshot('관계 그룹 변경');
  store.dispatch(action);
}

const say = (text: string) => EventBus.emit('SHOW-MSG', text);

interface GroupToSave {
  kind: GroupKind;
  lines: DiagramEdge[];
  options: GroupOptions;
  edit: GroupEdit;
}

/** Stores the group and tells of it; or answers why it cannot be. */
export function saveGroup(group: GroupToSave): string | undefined {
  return group.kind === 'exclusive' ? saveExclusive(group) : saveSubtypes(group);
}

function saveExclusive({ lines, options, edit: { group, mergeInfo } }: GroupToSave): string | undefined {
  // Without an arc only the merge is wanted, so lines that fail the group check don't stop it.
  const isMergeOnly = !!mergeInfo && !options.hasArc;
  const check = checkGroup(activeModel(), 'exclusive', lines, group?.id);
  if (!isMergeOnly && !check.valid) return check.reason;
  // Trimmed before the test below, so a name of blanks counts as missing; with merging off the
  // stored name is emptied.
  const mergedAttributeName = options.mergeAttributes ? options.mergedAttributeName.trim() : '';
  if (options.mergeAttributes && !mergedAttributeName) return '통합 속성명을 입력하세요.';
  let write = writeGroup;
  if (mergeInfo && options.mergeAttributes) {
    // Comes after both refusals, so a rejected save leaves the model untouched.
    runKeyChange((model) => mergeAttributes(model, mergeInfo, mergedAttributeName));
    // One undo takes back both.
    write = store.dispatch;
  }

  const { mergeAttributes: isMerged } = options;
  const edgeIds = lines.map((line) => line.id);
  // The first line stands for all of them when the child is read, so the list must not be empty
  // here.
  const fields = { edgeIds, targetEntityId: lines[0].target, mergeAttributes: isMerged, mergedAttributeName };
  if (group) {
    write(commonActions.updateExclusiveGroup({ id: group.id, ...fields }));
    say(`배타적 관계가 수정되었습니다. (${lines.length}개 관계선)`);
  } else if (isMergeOnly) {
    say('속성이 통합되었습니다.');
  } else {
    // The notation is given at creation only; an update leaves it out.
    write(commonActions.addExclusiveGroup({ ...fields, notation: 'BARKER' }));
    say(
      mergeInfo
        ? '속성이 통합되고 배타적 관계가 설정되었습니다.'
        : `${lines.length}개의 관계선에 배타적 관계가 설정되었습니다.`,
    );
  }
  return undefined;
}

/**
 * The shared end is the parent here, so the entity is the first line's source, where an exclusive
 * group takes the target.
 */
function saveSubtypes({ lines, options, edit: { group } }: GroupToSave): string | undefined {
  const check = checkGroup(activeModel(), 'subtype', lines, group?.id);
  if (!check.valid) return check.reason;
  const fields = {
    edgeIds: lines.map((line) => line.id),
    sourceEntityId: lines[0].source,
    isExclusive: options.isExclusive,
    isComplete: options.isComplete,
    discriminator: options.discriminator.trim(),
  };
  if (group) {
    writeGroup(commonActions.updateSubtypeGroup({ id: group.id, ...fields }));
    say(`서브타입 관계가 수정되었습니다. (${lines.length}개 관계선)`);
  } else {
    writeGroup(commonActions.addSubtypeGroup({ ...fields, notation: 'BARKER' }));
    say(`${lines.length}개의 관계선에 서브타입 관계가 설정되었습니다.`);
  }
  return undefined;
}

export function releaseGroup(kind: GroupKind, id: string): void {
  if (kind === 'exclusive') {
    writeGroup(commonActions.removeExclusiveGroup(id));
    say('배타적 관계가 해제되었습니다.');
  } else {
    writeGroup(commonActions.removeSubtypeGroup(id));
    say('서브타입 관계가 해제되었습니다.');
  }
}
