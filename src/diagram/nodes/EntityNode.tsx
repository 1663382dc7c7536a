import type { Node, NodeProps } from '@xyflow/react';
import { memo } from 'react';
import { useAppSelector } from '@/core/state/store';
import { headerColor } from '@/model/notation/entityColors';
import { findAttrGroup } from '@/model/records/lookups';
import type { EntityNodeData } from '@/model/records/nodes';

/** An entity with its attributes. */
export const EntityNode = memo(function EntityNode({ id, data, selected }: NodeProps<Node<EntityNodeData>>) {
  const group = useAppSelector((state) => findAttrGroup(state.base.common.modelInfo.attrs, id));
  const diagramMode = useAppSelector((state) => state.base.common.diagramMode);
  const isDark = useAppSelector((state) => state.theme.mode === 'dark');
  const isLogical = diagramMode === 'L';
  return (
    <div
      className={`h-full overflow-hidden rounded-[10px] border-[2px] bg-white text-xs text-gray-900 dark:bg-gray-800 dark:text-gray-100 ${
        selected ? 'border-[#4a90e2] dark:border-[#60a5fa]' : 'border-gray-400 dark:border-gray-500'
      }`}
    >
      <div
        className="flex h-[26px] items-center justify-center truncate px-2 font-bold"
        style={{ background: headerColor(data, diagramMode, isDark) }}
      >
        {(!isLogical && data.physicalName) || data.entityName}
      </div>
      {group?.items.map((item) => (
        <div key={item.id} className="flex h-6 items-center gap-1 px-2">
          <span className="w-3 text-center font-bold">{item.text && item.symbol}</span>
          <span className="truncate">{(!isLogical && item.physicalName) || item.text}</span>
        </div>
      ))}
    </div>
  );
});
