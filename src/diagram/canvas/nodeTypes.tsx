import type { NodeProps, NodeTypes } from '@xyflow/react';
import { memo } from 'react';
import { EntityNode } from '@/diagram/nodes/EntityNode';
import { ImageNode } from '@/diagram/nodes/ImageNode';
import { MemoNode } from '@/diagram/nodes/MemoNode';
import { useIsFar } from './FarPicture';

/** Far away the entity is part of the picture; what is left of it takes the pointer. */
const EntityOnCanvas = memo(function EntityOnCanvas(props: NodeProps) {
  const isFar = useIsFar();
  if (isFar) return <div style={{ width: props.width, height: props.height }} />;
  return <EntityNode {...(props as Parameters<typeof EntityNode>[0])} />;
});

export const nodeTypes: NodeTypes = {
  entityNode: EntityOnCanvas,
  memoNode: MemoNode as NodeTypes[string],
  imageNode: ImageNode as NodeTypes[string],
};
