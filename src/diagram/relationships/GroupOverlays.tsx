import { ViewportPortal } from '@xyflow/react';
import { useEffect } from 'react';
import { useAppSelector } from '@/core/state/store';
import { ExclusiveArcOverlay } from './ExclusiveArcOverlay';
import { cancelGroupEdit, useGroupEdit } from './groupEdit';
import { RelationshipGroupDialog } from './RelationshipGroupDialog';
import { SubtypeGroupOverlay } from './SubtypeGroupOverlay';

/** Arcs and subtype groups over the lines. */
export function GroupDrawings() {
  const exclusiveGroups = useAppSelector((state) => state.base.common.modelInfo.exclusiveGroups);
  const subtypeGroups = useAppSelector((state) => state.base.common.modelInfo.subtypeGroups);
  return (
    <>
      {exclusiveGroups?.map((group) => (
        <ExclusiveArcOverlay key={group.id} group={group} />
      ))}
      {subtypeGroups?.map((group) => (
        <SubtypeGroupOverlay key={group.id} group={group} />
      ))}
    </>
  );
}

/** The drawings of groups, and the panel in which a group is put together. */
export function GroupOverlays() {
  const edit = useGroupEdit();
  const modelKey = useAppSelector((state) => state.base.common.modelInfo.key);
  // biome-ignore lint/correctness/useExhaustiveDependencies: lines picked in one model mean nothing in the next
  useEffect(() => cancelGroupEdit, [modelKey]);
  const { group, mergeInfo } = edit ?? {};
  const key = group?.id ?? (mergeInfo ? `${mergeInfo.sourceItem.id} ${mergeInfo.newValue}` : 'new');
  return (
    <ViewportPortal>
      <GroupDrawings />
      {edit && <RelationshipGroupDialog key={key} edit={edit} />}
    </ViewportPortal>
  );
}
