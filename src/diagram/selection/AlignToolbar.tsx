/*
 * Draws eight buttons in three groups that align or distribute the selected boxes. The table below
 * drives the drawing: an entry holds a button's title, the kind handed to alignSelection, and the
 * icon. On a click, alignSelection commits pending drafts and writes the new places to the model.
 */
import { useReactFlow } from '@xyflow/react';
import {
  AlignCenterHorizontal,
  AlignCenterVertical,
  AlignEndHorizontal,
  AlignEndVertical,
  AlignHorizontalSpaceAround,
  AlignStartHorizontal,
  AlignStartVertical,
  AlignVerticalSpaceAround,
  type LucideIcon,
} from 'lucide-react';
import type { Alignment } from '@/model/layout/alignNodes';
import type { Point } from '@/model/records/nodes';
import { SelectionTool, ToolButton } from './SelectionTool';
import { alignSelection } from './selection';

/**
 * Kinds also serve as React keys, a group taking that of its first entry, so they must stay
 * distinct. The icons are named after the axis the boxes line up on, which is why
 * 'center-horizontal' goes with AlignCenterVertical.
 */
const ALIGNMENTS: [title: string, kind: Alignment, Icon: LucideIcon][][] = [
  [
    ['좌측 정렬', 'left', AlignStartVertical],
    ['수평 중앙', 'center-horizontal', AlignCenterVertical],
    ['우측 정렬', 'right', AlignEndVertical],
  ],
  [
    ['상단 정렬', 'top', AlignStartHorizontal],
    ['수직 중앙', 'center-vertical', AlignCenterHorizontal],
    ['하단 정렬', 'bottom', AlignEndHorizontal],
  ],
  [
    ['수평 분산', 'distribute-horizontal', AlignHorizontalSpaceAround],
    ['수직 분산', 'distribute-vertical', AlignVerticalSpaceAround],
  ],
];

/** Lines the selected boxes up. */
export function AlignToolbar({ at }: { at: Point }) {
  const canvas = useReactFlow();
  return (
    <SelectionTool at={at} className="align-toolbar">
      {ALIGNMENTS.map((group) => (
        <div key={group[0][1]}>
          {group.map(([title, kind, Icon]) => (
            <ToolButton key={kind} title={title} Icon={Icon} onClick={() => alignSelection(canvas, kind)} />
          ))}
        </div>
      ))}
    </SelectionTool>
  );
}
