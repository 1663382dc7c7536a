import { Settings2, Trash2 } from 'lucide-react';
import { useEffect } from 'react';
import { deleteLines } from '@/diagram/selection/deletion';
import { closeLineMenu, setLineMenu, showLineTools, useIsMenuOpen } from '@/diagram/view/lineMenu';
import { useTools } from '@/diagram/view/useTools';

/** The two icons above the middle of a line: delete it, or open its settings. */
export function EdgeControls({ lineId }: { lineId: string }) {
  const tools = useTools<HTMLSpanElement>('.relationship-label');
  useEffect(showLineTools, []);
  const isOpen = useIsMenuOpen(lineId);
  return (
    <span
      {...tools}
      className="relationship-controls"
      // A double click may have been meant for the line, which the pointer has just left.
      onClickCapture={(event) => event.detail > 1 && event.stopPropagation()}
      onDoubleClickCapture={(event) => event.stopPropagation()}
    >
      <button
        type="button"
        aria-label="Delete edge"
        title="관계선 삭제"
        className="text-red-500"
        onClick={(event) => {
          event.stopPropagation();
          closeLineMenu();
          deleteLines([lineId]);
        }}
      >
        <Trash2 size={16} />
      </button>
      <button
        type="button"
        aria-label="Edge settings"
        title="관계 설정"
        onClick={(event) => {
          event.stopPropagation();
          const { currentTarget: opener } = event;
          const { right, top } = opener.getBoundingClientRect();
          setLineMenu(isOpen ? undefined : { lineId, x: right + 10, y: top - 30, opener });
        }}
      >
        <Settings2 size={16} />
      </button>
    </span>
  );
}
