/*
 * Stores, changes and releases groups of relationship lines in the active model. Saving splits by
 * kind: an exclusive group may also merge or split key attributes, so it runs through
 * `runKeyChange`, while a subtype group only replaces its own list through `editModel`. Both
 * resolve the line ids first and refuse bad input before the model is touched. The user is told of
 * a result only once the change is done.
 */
import { tellUser } from '@/core/bus/tellUser';
import { activeModel } from '@/core/state/store';
import { randomId } from '@/model/records/ids';
import { findLine } from '@/model/records/lookups';
import type { ExclusiveGroup, ModelRecord, SubtypeGroup } from '@/model/records/model';
import { findMergedKey } from '@/model/relationships/exclusiveKeys';
import { type AttrMergeInfo, mergeAttributes, mergeKeys } from '@/model/relationships/mergeAttributes';
import { checkGroup, type GroupKind, putGroup } from '@/model/relationships/relationshipGroups';
import { splitMergedKey } from '@/model/relationships/splitMergedKey';
import { type Answer, done, refuse } from './answer';
import { editModel } from './editModel';
import { runKeyChange } from './questions';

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

export interface GroupToSave {
  kind: GroupKind;
  lineIds: string[];
  options: GroupOptions;
  /** The group as it stands in the model; a new one has none. */
  group?: ExclusiveGroup | SubtypeGroup;
  /** The attributes that are to become one with the group. */
  mergeInfo?: AttrMergeInfo;
}

const description = '관계 그룹 변경';

/** Stores a group of lines and tells of it. */
export const saveGroup = (group: GroupToSave): Answer =>
  group.kind === 'exclusive' ? saveExclusive(group) : saveSubtypes(group);

/**
 * An existing group keeps its id, notation and creation time through an edit; only a new one gets
 * fresh values.
 */
const identityOf = (group: ExclusiveGroup | SubtypeGroup | undefined) => ({
  id: group?.id ?? randomId(10),
  notation: group?.notation ?? 'BARKER',
  createdAt: group?.createdAt ?? new Date().toISOString(),
});

/**
 * Ids without a line in the active model drop out: of three ids with one unknown, two lines
 * remain, and the messages count two.
 */
const linesOf = (lineIds: string[]) => {
  const { edges } = activeModel();
  return lineIds.flatMap((id) => findLine(edges, id) ?? []);
};

function saveExclusive({ lineIds, options, group, mergeInfo }: GroupToSave): Answer {
  // With the arc off, only the attributes are merged: a failed group check doesn't stop it, and no
  // group is stored.
  const isMergeOnly = !!mergeInfo && options.mergeAttributes && !options.hasArc;
  const lines = linesOf(lineIds);
  const check = checkGroup(activeModel(), 'exclusive', lines, group?.id);
  if (!isMergeOnly && !check.valid) return refuse(check.reason);
  // A name of blanks alone trims to nothing and is refused; without merging, the stored name is
  // always empty.
  const mergedAttributeName = options.mergeAttributes ? options.mergedAttributeName.trim() : '';
  if (options.mergeAttributes && !mergedAttributeName) return refuse('통합 속성명을 입력하세요.');

  // Reached only after the group check has passed, since a pure merge returns earlier; `lines[0]`
  // relies on that.
  const withGroup = (model: ModelRecord): ModelRecord => {
    const next = {
      ...identityOf(group),
      edgeIds: lines.map((line) => line.id),
      targetEntityId: lines[0].target,
      mergeAttributes: options.mergeAttributes,
      mergedAttributeName,
    };
    return { ...model, exclusiveGroups: putGroup(model.exclusiveGroups, next) };
  };
  const answer = runKeyChange(
    (model) => {
      // Without merging, the empty list names no line to the split. With merging, the ids of the
      // picked lines are handed over.
      const split = splitMergedKey(model, group, options.mergeAttributes ? lineIds : []);
      if (!options.mergeAttributes) return { ...split, model: withGroup(split.model) };
      const renamed = mergeInfo ? mergeAttributes(model, mergeInfo, mergedAttributeName) : split;
      if (renamed.warning || isMergeOnly) return renamed;
      // More lines may have been picked since.
      const merged = mergeKeys(renamed.model, lines, mergedAttributeName, findMergedKey(model, group));
      // On a warning the model from before the change goes back, so neither the split nor the
      // renaming is kept, and the group isn't stored.
      return merged.warning ? { ...merged, model } : { ...renamed, model: withGroup(merged.model) };
    },
    { description },
  );
  if (!answer.isDone) return answer;
  // An existing group is tested first, so editing one reports a change even when attributes were
  // merged too.
  if (group) tellUser(`배타적 관계가 수정되었습니다. (${lines.length}개 관계선)`);
  else if (isMergeOnly) tellUser('속성이 통합되었습니다.');
  else if (options.mergeAttributes) tellUser('속성이 통합되고 배타적 관계가 설정되었습니다.');
  else tellUser(`${lines.length}개의 관계선에 배타적 관계가 설정되었습니다.`);
  return answer;
}

function saveSubtypes({ lineIds, options, group }: GroupToSave): Answer {
  const lines = linesOf(lineIds);
  const check = checkGroup(activeModel(), 'subtype', lines, group?.id);
  if (!check.valid) return refuse(check.reason);
  const next: SubtypeGroup = {
    ...identityOf(group),
    edgeIds: lines.map((line) => line.id),
    sourceEntityId: lines[0].source,
    isExclusive: options.isExclusive,
    isComplete: options.isComplete,
    discriminator: options.discriminator.trim(),
  };
  // Returns just the subtype list, leaving nodes, lines and attributes out of the change.
  editModel((model) => ({ subtypeGroups: putGroup(model.subtypeGroups, next) }), { description });
  tellUser(
    group
      ? `서브타입 관계가 수정되었습니다. (${lines.length}개 관계선)`
      : `${lines.length}개의 관계선에 서브타입 관계가 설정되었습니다.`,
  );
  return done({});
}

export function releaseGroup(kind: GroupKind, id: string): void {
  const name = kind === 'exclusive' ? 'exclusiveGroups' : 'subtypeGroups';
  const isOther = (group: { id: string }) => group.id !== id;
  const { isDone } = runKeyChange(
    (model) => {
      const groups: (ExclusiveGroup | SubtypeGroup)[] = model[name];
      const released = groups.find((group) => !isOther(group));
      // The split gets the whole group, so it must be looked up before the filter below drops it;
      // an unknown id passes undefined.
      const split = splitMergedKey(model, released);
      // The filtered list is written last, over the split model, under whichever key `name` holds.
      return { ...split, model: { ...split.model, [name]: groups.filter(isOther) } };
    },
    { description },
  );
  if (isDone) tellUser(`${kind === 'exclusive' ? '배타적' : '서브타입'} 관계가 해제되었습니다.`);
}
