import type { Node, NodeProps } from '@xyflow/react';
import { type CSSProperties, memo } from 'react';
import type { ImageNodeData } from '@/model/records/nodes';

export const ImageNode = memo(function ImageNode({ data }: NodeProps<Node<ImageNodeData>>) {
  const objectFit = data.objectFit as CSSProperties['objectFit'];
  return <img className="size-full" src={data.url} alt="" draggable={false} style={{ objectFit }} />;
});
