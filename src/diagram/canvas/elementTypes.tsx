import type { EdgeTypes, NodeProps, NodeTypes } from '@xyflow/react';
import { memo } from 'react';
import { usePresence } from '@/diagram/far/usePresence';
import { EntityHandles } from '@/diagram/nodes/EntityHandles';
import { EntityNode } from '@/diagram/nodes/EntityNode';
import { ImageNode } from '@/diagram/nodes/ImageNode';
import { MemoNode } from '@/diagram/nodes/MemoNode';
import { RelationshipEdge } from '@/diagram/relationships/RelationshipEdge';
import { useCanvasState } from '@/diagram/view/canvasState';
import type { EntityNodeData } from '@/model/records/nodes';

/** Far away the entity is part of the picture; what is left of it takes the pointer. */
const EntityOnCanvas = memo(function EntityOnCanvas(props: NodeProps) {
  const presence = usePresence();
  // A thousand boxes with 56 handles each are too many: only the one at the pointer has them.
  const isNear = useCanvasState((state) => state.nearNode === props.id);
  if (presence !== 'here') {
    const { width, height } = props;
    return <div className={presence === 'coming' ? 'entity-box' : undefined} style={{ width, height }} />;
  }
  return (
    <>
      <EntityNode id={props.id} data={props.data as EntityNodeData} selected={props.selected} />
      {isNear && <EntityHandles />}
    </>
  );
});

/** A box need not be drawn again for a new place, which it gets with every step of a drag. */
const looksAlike = (before: NodeProps, after: NodeProps): boolean =>
  before.id === after.id && before.data === after.data && before.selected === after.selected;

// The canvas knows its elements by name only; each component knows the record behind its own.
export const nodeTypes: NodeTypes = {
  entityNode: EntityOnCanvas,
  memoNode: memo(MemoNode as NodeTypes[string], looksAlike),
  imageNode: memo(ImageNode as NodeTypes[string], looksAlike),
};

export const edgeTypes: EdgeTypes = { custom: RelationshipEdge as EdgeTypes[string] };
