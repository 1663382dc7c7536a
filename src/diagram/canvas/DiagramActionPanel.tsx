/*
 * Draws a row of icon buttons from one table; a click only emits the command's code as
 * `toolBarSelect`, and the work is left to the listeners of that event.
 */
import { FileOutput, Image, type LucideIcon, MessageSquare } from 'lucide-react';
import { EventBus } from '@/core/bus/EventBus';
import { Tooltip } from '@/ui/kit';

/** Commands at hand in the corner of the diagram. */
const ACTIONS: [command: string, label: string, icon: LucideIcon][] = [
  ['AC', 'AI 채팅', MessageSquare],
  ['IM', '이미지다운로드', Image],
  ['PF', 'PDF내보내기', FileOutput],
];

/**
 * The icon is `aria-hidden`, so the label must name the button.
 */
export const DiagramActionPanel = () => (
  <div className="diagram-actions">
    {ACTIONS.map(([command, label, Icon]) => (
      <Tooltip key={command} title={label}>
        <button type="button" aria-label={label} onClick={() => EventBus.emit('toolBarSelect', command)}>
          <Icon size={16} aria-hidden />
        </button>
      </Tooltip>
    ))}
  </div>
);
