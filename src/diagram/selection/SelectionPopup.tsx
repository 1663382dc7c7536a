/*
 * Draws the tools offered for a fresh selection, and a cancel button after them. The tools are a
 * list of plain objects whose fields are spread into ToolButton. Their handlers leave the popup in
 * different ways: some are wrapped so that the mode is reset afterwards, some switch to another
 * mode, and some leave this to the function they call.
 */
import { useReactFlow, useStoreApi } from '@xyflow/react';
import { Camera, Copy, CopyPlus, LayoutGrid, Move, Shrink, Trash2, X } from 'lucide-react';
import { canvasState } from '@/diagram/view/canvasState';
import type { Point } from '@/model/records/nodes';
import { turnSelectionIntoPicture } from './boxSelection';
import { copyNode, duplicateNodes } from './clipboard';
import { confirmNodeDelete } from './deletion';
import { SelectionTool, ToolButton } from './SelectionTool';
import { clearAllSelection, setSelectionMode, toggleSelectedEntitySizeMode } from './selection';

/** What can be done with a fresh selection. */
export function SelectionPopup({ at }: { at: Point }) {
  const canvas = useReactFlow();
  const api = useStoreApi();
  // Mode null hides the popup while the boxes stay selected. For a deletion this happens as soon
  // as the question is queued, not when it is answered.
  const finish = (command: () => void) => () => {
    command();
    setSelectionMode(null);
  };
  const tools = [
    { label: '복사', title: '복사 (Ctrl+C)', Icon: Copy, onClick: finish(copyNode) },
    {
      label: '복제',
      title: '복제 (Ctrl+C + Ctrl+V)',
      Icon: CopyPlus,
      onClick: finish(() => duplicateNodes(canvas, api.getState())),
    },
    {
      label: '정렬',
      title: '정렬 (Ctrl+드래그)',
      Icon: LayoutGrid,
      // Not wrapped in finish, which would reset the mode just set and keep the toolbar from
      // appearing.
      onClick: () => setSelectionMode('align'),
    },
    {
      label: '이미지',
      title: '이미지 복사 (Alt+드래그)',
      Icon: Camera,
      onClick: turnSelectionIntoPicture,
    },
    {
      label: 'fit',
      title: '속성 크기에 맞춤 (각 엔터티 fit 토글)',
      Icon: Shrink,
      // The toggle resets the mode itself, but only if an entity is among the selected boxes.
      onClick: () => toggleSelectedEntitySizeMode(canvas),
    },
    {
      label: '이동',
      title: '이동 — 클릭하면 이동 핸들이 표시됩니다',
      Icon: Move,
      onClick: () => setSelectionMode('move'),
    },
    {
      label: '삭제',
      title: '삭제 (Del)',
      Icon: Trash2,
      isDanger: true,
      onClick: finish(() => confirmNodeDelete([...canvasState.get().selectedNodes])),
    },
  ];
  return (
    <SelectionTool at={at}>
      {tools.map((tool) => (
        <ToolButton key={tool.label} {...tool} />
      ))}
      <ToolButton title="취소 (Esc)" Icon={X} onClick={clearAllSelection} />
    </SelectionTool>
  );
}
