/*
 * Couples a text field with a panel drawn into the body of the page. The owner holds the open
 * state and the text; this code turns presses and keys into `onOpen`, `onClose`, `onClear` and
 * `onTyped`. Since the panel lies outside the field in the page but inside it for React, presses
 * need both elements checked, while key events bubble from one to the other. `Panel` is mounted
 * while open, places itself and returns the focus when it goes.
 */
import { CalendarDays, X } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { Input, type InputProps } from '@/ui/kit/Input';
import { LAYERS, layerAbove } from '@/ui/kit/layers';
import { useEscape } from '@/ui/kit/useEscape';
import { useMenuPlace } from '@/ui/kit/useMenuPlace';
import { useOutsidePress } from '@/ui/kit/useOutsidePress';

/** What the fields of all date pickers have in common. */
export interface PickerFieldOptions
  extends Pick<
    InputProps,
    'size' | 'disabled' | 'placeholder' | 'className' | 'id' | 'name' | 'invalid' | 'aria-label' | 'prefix'
  > {
  /**
   * The clear mark takes the place of the calendar icon, provided there is an `onClear` and the
   * field is enabled.
   */
  clearable?: boolean;
}

interface Props extends PickerFieldOptions {
  text: string;
  isOpen: boolean;
  onOpen: () => void;
  onClose: () => void;
  /** Only while there is something to clear. */
  onClear?: () => void;
  /** Makes the field one to type in. */
  onType?: (text: string) => void;
  /**
   * Called on Enter in a field to type in and whenever the field loses the focus, so it must bear
   * being called twice or with nothing typed.
   */
  onTyped?: () => void;
  children: ReactNode;
}

const PANEL_GAP_PX = 10;

/** A field with a panel that opens below it. */
export function PickerField({
  text,
  isOpen,
  onOpen,
  onClose,
  onClear,
  onType,
  onTyped,
  disabled,
  clearable = true,
  className,
  children,
  ...input
}: Props) {
  const field = useRef<HTMLSpanElement>(null);
  const panel = useRef<HTMLDivElement>(null);
  // Both elements are named, for the panel is no descendant of the field in the page: a press on a
  // day would otherwise count as outside and close it.
  useOutsidePress([field, panel], onClose, isOpen);
  useEscape(panel, onClose, isOpen);

  // In a field to type in, Enter takes the text, so ArrowDown is the key that opens the panel. In
  // a read-only field both keys open it.
  const openByKey = (event: KeyboardEvent) => {
    if (event.key === 'Enter' && onType) onTyped?.();
    else if (event.key === 'ArrowDown' || event.key === 'Enter') {
      onOpen();
      // Waits a frame so that the panel is drawn. The selector finds the one day that takes part
      // in the Tab order; without such a day nothing is focused.
      requestAnimationFrame(() => panel.current?.querySelector<HTMLElement>('td [tabindex="0"]')?.focus());
    } else return;
    // Keeps Enter from submitting a surrounding form. Other keys have returned before this.
    event.preventDefault();
  };
  // Also hears keys from the panel, which reach it through the React tree. While open, Escape is
  // used up here, so that a surrounding layer does not close too; while closed, it passes on.
  const closeByKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !isOpen) return;
    event.stopPropagation();
    onClose();
  };

  const clearMark = (
    <button
      type="button"
      className="flex"
      aria-label="지우기"
      onClick={(event) => {
        // The press is meant for clearing alone and must not reach click handlers around the
        // button.
        event.stopPropagation();
        onClear?.();
      }}
    >
      <X className="size-4" aria-hidden />
    </button>
  );

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of the field and of its panel
    <span ref={field} className="picker" onKeyDown={closeByKey}>
      <Input
        {...input}
        className={className}
        value={text}
        disabled={disabled}
        readOnly={!onType}
        autoComplete="off"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        suffix={
          clearable && onClear && !disabled ? clearMark : <CalendarDays className="size-4" aria-hidden />
        }
        onClick={() => !disabled && onOpen()}
        onChange={(event) => onType?.(event.target.value)}
        onBlur={onTyped}
        onKeyDown={openByKey}
      />
      {isOpen &&
        createPortal(
          <Panel field={field} panel={panel}>
            {children}
          </Panel>,
          document.body,
        )}
    </span>
  );
}

interface PanelProps {
  field: { current: HTMLElement | null };
  panel: { current: HTMLDivElement | null };
  children: ReactNode;
}

/**
 * A component of its own, so that its placing and its focus handling begin and end with each
 * opening.
 */
function Panel({ field, panel, children }: PanelProps) {
  const place = useMenuPlace(panel, field, 'bottom-start', undefined, PANEL_GAP_PX);
  // Until a place is known there are no offsets. The height limit is taken out so that it does not
  // end up in the style.
  const { maxHeight: _room, ...offsets } = place ?? {};

  // Whoever was in the panel when it closes goes on from the field.
  useLayoutEffect(() => {
    // Read now, because the refs may already be emptied when the cleanup runs.
    const [box, input] = [panel.current, field.current?.querySelector('input')];
    return () => {
      // A layout cleanup runs before the element leaves the page, so the focus can still be found
      // inside it; a plain effect would come too late. If the user has gone elsewhere, the focus
      // is left there.
      if (box?.contains(document.activeElement)) input?.focus();
    };
  }, [panel, field]);
  return (
    <div
      ref={panel}
      role="dialog"
      aria-label="날짜 선택"
      className="picker-panel"
      style={{ zIndex: layerAbove(LAYERS.menu), ...offsets }}
    >
      {children}
    </div>
  );
}
