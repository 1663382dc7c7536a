import { ViewportPortal } from '@xyflow/react';
import { useEffect } from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { useAppSelector } from '@/core/state/store';
import { ExclusiveArcOverlay } from './ExclusiveArcOverlay';
import {
  cancelGroupMode,
  cancelGroupModes,
  offerGroupForMerge,
  removeFromGroup,
  useGroupModes,
} from './groupMode';
import { RelationshipGroupDialog } from './RelationshipGroupDialog';
import { SubtypeGroupOverlay } from './SubtypeGroupOverlay';

/** Arcs and subtype groups over the lines, and the panels in which they are put together. */
export function GroupOverlays() {
  const exclusiveGroups = useAppSelector((state) => state.base.common.modelInfo.exclusiveGroups);
  const subtypeGroups = useAppSelector((state) => state.base.common.modelInfo.subtypeGroups);
  const { exclusive, subtype } = useGroupModes();
  const modelKey = useAppSelector((state) => state.base.common.modelInfo.key);
  // biome-ignore lint/correctness/useExhaustiveDependencies: lines picked in one model mean nothing in the next
  useEffect(() => cancelGroupModes, [modelKey]);
  useEvent('EXCLUSIVE_REL_FROM_ATTR_MERGE', offerGroupForMerge);
  return (
    <ViewportPortal>
      {exclusiveGroups?.map((group) => (
        <ExclusiveArcOverlay key={group.id} group={group} />
      ))}
      {subtypeGroups?.map((group) => (
        <SubtypeGroupOverlay key={group.id} group={group} />
      ))}
      {exclusive.active && (
        <RelationshipGroupDialog
          key={exclusive.editingGroup?.id ?? exclusive.mergeInfo?.sourceItem.id ?? 'new'}
          mode={exclusive}
          editingGroupType={exclusive.editingGroup ? 'exclusive' : undefined}
          onRemoveEdge={(id) => removeFromGroup('exclusive', id)}
          onClose={() => cancelGroupMode('exclusive')}
        />
      )}
      {subtype.active && (
        <RelationshipGroupDialog
          key={subtype.editingGroup?.id}
          mode={subtype}
          editingGroupType="subtype"
          onRemoveEdge={(id) => removeFromGroup('subtype', id)}
          onClose={() => cancelGroupMode('subtype')}
        />
      )}
    </ViewportPortal>
  );
}
