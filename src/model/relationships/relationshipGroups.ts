import type { DiagramEdge } from '@/model/records/edges';
import type { ExclusiveGroup, ModelRecord, SubtypeGroup } from '@/model/records/model';

export type GroupKind = 'exclusive' | 'subtype';

type GroupCheck = { valid: false; reason: string };

/** May these lines form an exclusive arc? They lead from different parents into one child. */
export function validateExclusiveGroup(
  lines: DiagramEdge[],
  exclusiveGroups: ExclusiveGroup[] = [],
): GroupCheck | { valid: true; targetEntityId: string } {
  if (lines.length < 2) return refuse('배타적 관계를 설정하려면 최소 2개의 관계선이 필요합니다.');
  if (new Set(lines.map((line) => line.target)).size !== 1) {
    return refuse('모든 관계선이 동일한 엔터티로 도착해야 합니다.');
  }
  if (new Set(lines.map((line) => line.source)).size !== lines.length) {
    return refuse('배타적 관계의 소스 엔터티는 모두 달라야 합니다.');
  }
  if (isAnyGrouped(lines, exclusiveGroups)) {
    return refuse('선택한 관계선 중 이미 배타적 관계에 포함된 것이 있습니다.');
  }
  return { valid: true, targetEntityId: lines[0].target };
}

/** May these lines lead from one supertype to its subtypes? */
export function validateSubtypeGroup(
  lines: DiagramEdge[],
  subtypeGroups: SubtypeGroup[] = [],
  exclusiveGroups: ExclusiveGroup[] = [],
): (GroupCheck & { sourceEntityId: null }) | { valid: true; reason: ''; sourceEntityId: string } {
  const refuseSubtype = (reason: string) => ({ ...refuse(reason), sourceEntityId: null });
  if (lines.length < 2) return refuseSubtype('서브타입 관계 설정에는 최소 2개의 관계선이 필요합니다.');
  if (new Set(lines.map((line) => line.source)).size > 1) {
    return refuseSubtype('서브타입 관계는 동일한 수퍼타입(부모) 엔터티에서 출발해야 합니다.');
  }
  if (isAnyGrouped(lines, subtypeGroups)) {
    return refuseSubtype('선택된 관계선 중 일부가 이미 다른 서브타입 그룹에 속해 있습니다.');
  }
  if (isAnyGrouped(lines, exclusiveGroups)) {
    return refuseSubtype('선택된 관계선 중 일부가 배타적 관계(Arc) 그룹에 속해 있습니다.');
  }
  return { valid: true, reason: '', sourceEntityId: lines[0].source };
}

/** May these lines be a group of this kind? A group being edited does not stand in its own way. */
export function checkGroup(
  { exclusiveGroups = [], subtypeGroups = [] }: Pick<ModelRecord, 'exclusiveGroups' | 'subtypeGroups'>,
  kind: GroupKind,
  lines: DiagramEdge[],
  editedId?: string,
): { valid: true } | { valid: false; reason: string } {
  if (lines.length < 2) return { valid: false, reason: '2개 이상의 관계선을 선택하세요.' };
  const isOther = (group: { id: string }) => group.id !== editedId;
  return kind === 'exclusive'
    ? validateExclusiveGroup(lines, exclusiveGroups.filter(isOther))
    : validateSubtypeGroup(lines, subtypeGroups.filter(isOther), exclusiveGroups);
}

const refuse = (reason: string): GroupCheck => ({ valid: false, reason });

const isAnyGrouped = (lines: DiagramEdge[], groups: { edgeIds: string[] }[]): boolean =>
  lines.some((line) => groups.some((group) => group.edgeIds.includes(line.id)));

/** Takes removed lines out of all groups of a model. */
export function removeLinesFromGroups(model: ModelRecord, lineIds: ReadonlySet<string>): ModelRecord {
  const exclusiveGroups = withoutLines(model.exclusiveGroups, lineIds);
  const subtypeGroups = withoutLines(model.subtypeGroups, lineIds);
  const isSame = exclusiveGroups === model.exclusiveGroups && subtypeGroups === model.subtypeGroups;
  return isSame ? model : { ...model, exclusiveGroups, subtypeGroups };
}

/** `groups` without some lines; a group left with fewer than two is gone. */
export function withoutLines<Group extends { edgeIds: string[] }>(
  groups: Group[] = [],
  lineIds: ReadonlySet<string>,
): Group[] {
  if (!groups.some((group) => group.edgeIds.some((id) => lineIds.has(id)))) return groups;
  return groups.flatMap((group) => {
    const edgeIds = group.edgeIds.filter((id) => !lineIds.has(id));
    if (edgeIds.length === group.edgeIds.length) return [group];
    return edgeIds.length < 2 ? [] : [{ ...group, edgeIds }];
  });
}

/** Groups follow a line to its new id, unless its new ends no longer fit them. */
export function moveLineInGroups(model: ModelRecord, oldId: string, line: DiagramEdge): ModelRecord {
  const linesOf = (group: { edgeIds: string[] }) =>
    model.edges.filter(
      (edge) => edge.id === line.id || (edge.id !== oldId && group.edgeIds.includes(edge.id)),
    );
  const follow = <Group extends { edgeIds: string[] }>(
    groups: Group[] = [],
    fits: (group: Group) => boolean,
  ) =>
    groups.some((group) => group.edgeIds.includes(oldId))
      ? groups.map((group) =>
          group.edgeIds.includes(oldId) && fits(group)
            ? { ...group, edgeIds: group.edgeIds.map((id) => (id === oldId ? line.id : id)) }
            : group,
        )
      : groups;
  const exclusiveGroups = follow(
    model.exclusiveGroups,
    (group) => line.target === group.targetEntityId && validateExclusiveGroup(linesOf(group)).valid,
  );
  const subtypeGroups = follow(model.subtypeGroups, (group) => line.source === group.sourceEntityId);
  const isSame = exclusiveGroups === model.exclusiveGroups && subtypeGroups === model.subtypeGroups;
  return removeLinesFromGroups(
    isSame ? model : { ...model, exclusiveGroups, subtypeGroups },
    new Set([oldId]),
  );
}

/** Puts a group in the place of the one with its id, or adds it. */
export const putGroup = <Group extends { id: string }>(groups: Group[] = [], group: Group): Group[] =>
  groups.some((other) => other.id === group.id)
    ? groups.map((other) => (other.id === group.id ? group : other))
    : [...groups, group];
