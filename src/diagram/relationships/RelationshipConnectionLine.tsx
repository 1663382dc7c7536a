import type { ConnectionLineComponentProps } from '@xyflow/react';
import { useAppSelector } from '@/core/state/store';

/** The line that follows the pointer while a relationship is being drawn. */
export function RelationshipConnectionLine({
  fromX,
  fromY,
  toX,
  toY,
  connectionLineStyle,
}: ConnectionLineComponentProps) {
  const isDashed = useAppSelector((state) => state.base.common.relType === 'NR');
  return (
    <path
      d={`M ${fromX} ${fromY} L ${toX} ${toY}`}
      style={connectionLineStyle}
      fill="none"
      stroke="gray"
      strokeWidth={1.5}
      strokeDasharray={isDashed ? '4,4' : '0'}
    />
  );
}
