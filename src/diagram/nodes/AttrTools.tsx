/*
 * Renders the small tool strip of a row: style and delete where the attribute may be edited, and a
 * grip in any case. It changes nothing itself; the row passes in what each button does. While
 * useHasLineTools answers true the strip gets the class invisible but stays mounted.
 */
import { GripVertical, Palette, Trash2 } from 'lucide-react';
import type { MouseEventHandler } from 'react';
import { useHasLineTools } from '@/diagram/view/lineMenu';
import { useTools } from '@/diagram/view/useTools';
import { classNames } from '@/ui/kit';

interface AttrToolsProps {
  /** False for a key that a line carries: it can only be moved. */
  isFull: boolean;
  onStyle: MouseEventHandler<HTMLButtonElement>;
  onDelete: () => void;
  onGrip: () => void;
}

/** The buttons beside the attribute in focus. */
export function AttrTools({ isFull, onStyle, onDelete, onGrip }: AttrToolsProps) {
  const tools = useTools<HTMLSpanElement>('.attr-row');
  const isAway = useHasLineTools();
  return (
    <span {...tools} className={classNames('attr-tools nodrag', isAway && 'invisible')}>
      {isFull && (
        <>
          <button type="button" tabIndex={-1} title="텍스트 스타일 설정" onClick={onStyle}>
            <Palette size={14} />
          </button>
          <button
            type="button"
            tabIndex={-1}
            aria-label="Delete item"
            title="속성 삭제"
            onClick={(event) => {
              // The row's click handler would otherwise focus the attribute that is just being
              // deleted.
              event.stopPropagation();
              onDelete();
            }}
          >
            <Trash2 size={14} />
          </button>
        </>
      )}
      <button
        type="button"
        tabIndex={-1}
        title="드래그하여 이동"
        className="attr-grip"
        onMouseDown={(event) => {
          // Dragging starts on mouse down, not on click. Preventing the default keeps the browser
          // from selecting text and from moving the focus out of the open name field.
          event.preventDefault();
          event.stopPropagation();
          onGrip();
        }}
      >
        <GripVertical size={14} />
      </button>
    </span>
  );
}
