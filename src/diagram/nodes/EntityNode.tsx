/*
 * Puts an entity together on the canvas: badge, header with quality mark and name, attribute list
 * and toolbar. It reads the diagram mode, the dark mode and the selection and passes them down as
 * plain props; the editing is done in the header and the list. Keys and toolbar depend on the same
 * condition, that this entity is selected and no other node is.
 */
import type { Node, NodeProps } from '@xyflow/react';
import { memo, useMemo } from 'react';
import { useAppSelector } from '@/core/state/store';
import { useCanvasState } from '@/diagram/view/canvasState';
import { summariseQuality } from '@/model/attributes/quality';
import { headerColor } from '@/model/notation/entityColors';
import { findAttrGroup } from '@/model/records/lookups';
import type { EntityNodeData } from '@/model/records/nodes';
import { classNames } from '@/ui/kit';
import { useDarkMode } from '@/ui/useDarkMode';
import { EntityAttr } from './EntityAttr';
import { EntityName } from './EntityName';
import { EntityToolbar } from './EntityToolbar';
import { LifecycleBadge } from './LifecycleBadge';
import { EntityQualityIndicator } from './quality/EntityQualityIndicator';
import './entity.css';
import './popovers.css';

type EntityNodeProps = Pick<NodeProps<Node<EntityNodeData>>, 'id' | 'data' | 'selected'>;

/** An entity with its attributes, edited where it stands. */
export const EntityNode = memo(function EntityNode({ id, data, selected }: EntityNodeProps) {
  const diagramMode = useAppSelector((state) => state.base.common.diagramMode);
  const [isDark] = useDarkMode();
  // The selector gives a boolean and not the set, so the entity is drawn again only when the count
  // crosses from one to two or back, not when a third node joins.
  const isOnlyOne = useCanvasState((state) => state.selectedNodes.size <= 1);
  const isFit = data.sizeMode === 'fit';
  // The header mark and the attribute list both expect a string, so a missing physical name
  // becomes ''.
  const physicalName = data.physicalName ?? '';
  return (
    <>
      <LifecycleBadge lifecycle={data.lifecycle} />
      <div className={classNames('entity-box', selected && 'is-selected')}>
        <EntityName
          id={id}
          data={data}
          isPhysical={diagramMode !== 'L'}
          hasKeys={isOnlyOne && !!selected}
          color={headerColor(data, diagramMode, isDark)}
        >
          <TableQuality id={id} entityName={data.entityName} physicalName={physicalName} />
        </EntityName>
        <EntityAttr entityId={id} columnCount={data.columnCount} isFit={isFit} tableName={physicalName} />
      </div>
      {isOnlyOne && selected && <EntityToolbar id={id} data={data} />}
    </>
  );
});

/**
 * A component of its own, so that a change to the attributes alone need not draw the whole node
 * again. The two names are passed on unchanged.
 */
function TableQuality({ id, ...names }: { id: string; entityName: string; physicalName: string }) {
  // Without a group for this entity there is no summary, and nothing is rendered.
  const group = useAppSelector((state) => findAttrGroup(state.base.common.modelInfo.attrs, id));
  // The stored summary knows nothing of attributes that came or went since.
  const summary = useMemo(() => group && summariseQuality(group.items), [group]);
  return (
    summary && <EntityQualityIndicator qualitySummary={summary} inspectedAt={group?.inspectedAt} {...names} />
  );
}
