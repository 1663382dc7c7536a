/*
 * Provides the floating frame for the selection's tools and the button they are filled with. After
 * each render the frame measures itself and its parent, works out how far it has to move to stay
 * in the canvas area, and writes its place straight to the style before the browser paints.
 */
import type { LucideIcon } from 'lucide-react';
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { canvasArea } from '@/diagram/view/canvasArea';
import { shiftInto } from '@/diagram/view/shiftIntoView';
import type { Point } from '@/model/records/nodes';
import { classNames } from '@/ui/kit';

interface SelectionToolProps {
  /** The middle of the tool, on the canvas. */
  at: Point;
  className?: string;
  children: ReactNode;
}

/** Floats over the canvas beside the selected boxes, and never out of it. */
export function SelectionTool({ at, className, children }: SelectionToolProps) {
  const tool = useRef<HTMLDivElement>(null);
  // With every drawing: the canvas may have become narrower.
  useLayoutEffect(() => {
    // The parent element is taken for the canvas, so the tool must be rendered directly inside it.
    const canvas = tool.current?.parentElement;
    if (!tool.current || !canvas) return;
    const { left, top } = canvas.getBoundingClientRect();
    const place = { left: left + at.x, top: top + at.y };
    const { offsetWidth: width, offsetHeight: height, style } = tool.current;
    // The given point is the middle: a tool 200 wide and 40 high placed at (300, 100) has its
    // corner at (200, 80).
    const corner = { left: place.left - width / 2, top: place.top - height / 2 };
    const own = { ...corner, right: corner.left + width, bottom: corner.top + height };
    const { x, y } = shiftInto(own, canvasArea(canvas));
    // The rectangle was checked in page coordinates, but the style is relative to the canvas. It
    // holds the shifted middle, with no half width taken off.
    style.left = `${at.x + x}px`;
    style.top = `${at.y + y}px`;
  });
  return (
    <div ref={tool} className={classNames('selection-tool', className)}>
      {children}
    </div>
  );
}

interface ToolButtonProps {
  title: string;
  Icon: LucideIcon;
  /**
   * Without it the button shows only its icon, and the title becomes its accessible name.
   */
  label?: string;
  isDanger?: boolean;
  onClick: () => void;
}

export function ToolButton({ title, Icon, label, isDanger, onClick }: ToolButtonProps) {
  return (
    <button
      type="button"
      title={title}
      aria-label={label ?? title}
      className={classNames(isDanger && 'text-red-600 dark:text-red-400')}
      onClick={onClick}
    >
      <Icon size={16} aria-hidden />
      {label && <span>{label}</span>}
    </button>
  );
}
