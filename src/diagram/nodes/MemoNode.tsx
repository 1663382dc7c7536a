import type { Node, NodeProps } from '@xyflow/react';
import { memo } from 'react';
import type { MemoNodeData } from '@/model/records/nodes';

export const MemoNode = memo(function MemoNode({ data }: NodeProps<Node<MemoNodeData>>) {
  return (
    <div
      className="h-full overflow-hidden p-2 whitespace-pre-wrap"
      style={{
        background: data.backgroundColor,
        color: data.fontColor,
        fontSize: data.fontSize,
        fontFamily: data.fontFamily,
        border: data.border,
      }}
    >
      {data.showTitle && <strong className="block">{data.title}</strong>}
      {data.content}
    </div>
  );
});
