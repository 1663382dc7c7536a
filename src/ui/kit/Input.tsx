import {
  type ChangeEvent,
  type ComponentProps,
  type CompositionEvent,
  type ElementType,
  type KeyboardEvent,
  type ReactNode,
  type Ref,
  useLayoutEffect,
  useRef,
  useState,
  type WheelEvent,
} from 'react';
import { classNames, withOverrides } from './classNames';
import { type FormBinding, hasShownError } from './formBinding';
import { CONTROL_HEIGHTS, type ControlSize } from './kitConstants';
import { useControlSize } from './useControlSize';
import { useFieldKeys } from './useFieldKeys';
import { useThemeColors } from './useThemeColors';

export interface InputProps
  extends Omit<ComponentProps<'input'>, 'size' | 'prefix' | 'form' | 'value' | 'ref'>,
    FormBinding {
  value?: string | number | null;
  size?: ControlSize;
  invalid?: boolean;
  prefix?: ReactNode;
  suffix?: ReactNode;
  textArea?: boolean;
  rows?: number;
  asElement?: ElementType;
  unstyle?: boolean;
  ref?: Ref<HTMLInputElement> | Ref<HTMLTextAreaElement>;
  /** Also called for an Enter that ends a Korean syllable, once the text is whole; `onKeyDown` never hears of that. */
  onEnter?: () => void;
}

/** The width of an adornment in pixels; zero keeps the last one, for a hidden field measures nothing. */
function useMeasuredWidth(content: ReactNode) {
  const box = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState<number>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: other content has another width
  useLayoutEffect(() => {
    const measured = box.current?.offsetWidth;
    if (measured) setWidth(measured);
  }, [content]);
  return { box, padding: content && width ? `${width / 16 + 1}rem` : undefined };
}

/**
 * While a syllable is being composed the field shows what the user types, whatever the screen makes of
 * it: a value written from outside would break the syllable or double it. Keys pressed meanwhile belong
 * to the composition, so the Enter that ends it submits no form.
 */
function useComposition(
  props: Pick<InputProps, 'onChange' | 'onEnter' | 'onKeyDown' | 'onCompositionStart' | 'onCompositionEnd'>,
) {
  const [draft, setDraft] = useState<string>();
  const { onEnter } = props;
  const keys = useFieldKeys((key, event) => {
    if (key !== 'Enter' || event?.shiftKey) return;
    // Else Enter would also press the button that the focus goes to.
    event?.preventDefault();
    event?.stopPropagation();
    onEnter?.();
  });
  return {
    draft,
    handlers: {
      onChange(event: ChangeEvent<HTMLInputElement>) {
        setDraft((current) => (current === undefined ? undefined : event.target.value));
        props.onChange?.(event);
      },
      onKeyDown(event: KeyboardEvent<HTMLInputElement>) {
        if (onEnter && event.code !== 'Tab') keys.onKeyDown(event);
        if (!event.nativeEvent.isComposing) props.onKeyDown?.(event);
      },
      onCompositionStart(event: CompositionEvent<HTMLInputElement>) {
        setDraft(event.currentTarget.value);
        props.onCompositionStart?.(event);
      },
      onCompositionEnd(event: CompositionEvent<HTMLInputElement>) {
        setDraft(undefined);
        if (onEnter) keys.onCompositionEnd(event);
        props.onCompositionEnd?.(event);
      },
    },
  };
}

export function Input({
  value,
  defaultValue: _ignored,
  type = 'text',
  size,
  invalid,
  disabled,
  prefix,
  suffix,
  textArea = false,
  asElement: Field = 'input',
  unstyle = false,
  style,
  field,
  form,
  className,
  ref,
  onChange = field?.onChange,
  onEnter,
  onKeyDown,
  onCompositionStart,
  onCompositionEnd,
  onWheel,
  ...rest
}: InputProps) {
  const controlSize = useControlSize(size);
  const start = useMeasuredWidth(prefix);
  const end = useMeasuredWidth(suffix);
  const { draft, handlers } = useComposition({
    onChange,
    onEnter,
    onKeyDown,
    onCompositionStart,
    onCompositionEnd,
  });

  const isInvalid = invalid ?? hasShownError({ field, form });
  const colors = useThemeColors();
  const own = classNames(
    'input',
    textArea ? 'input-textarea' : `input-${controlSize} h-${CONTROL_HEIGHTS[controlSize]}`,
    isInvalid ? 'input-invalid' : 'focus:ring-(--theme) focus:border-(--theme)',
    disabled && 'input-disabled',
  );
  const isWrapped = !textArea && Boolean(prefix || suffix);

  const shared = {
    'aria-invalid': isInvalid || undefined,
    name: field?.name,
    onBlur: field?.onBlur,
    ...rest,
    ...handlers,
    onWheel(event: WheelEvent<HTMLInputElement>) {
      // The browser would change the number, although the user only scrolls the page.
      if (type === 'number') event.currentTarget.blur();
      onWheel?.(event);
    },
    ref,
    disabled,
    value: draft ?? value ?? (field?.value as string | undefined) ?? '',
    className: unstyle ? className : withOverrides(own, isWrapped ? undefined : className),
  };

  if (textArea) {
    // Both elements take the same properties here; only the types of their events differ.
    return (
      <textarea {...(shared as unknown as ComponentProps<'textarea'>)} style={{ ...colors, ...style }} />
    );
  }

  const padding = { paddingInlineStart: start.padding, paddingInlineEnd: end.padding };
  const element = <Field {...shared} type={type} style={{ ...colors, ...padding, ...style }} />;
  if (!isWrapped) return element;

  return (
    <span className={classNames('input-wrapper', className)}>
      {prefix && (
        <div ref={start.box} className="input-prefix">
          {prefix}
        </div>
      )}
      {element}
      {suffix && (
        <div ref={end.box} className="input-suffix">
          {suffix}
        </div>
      )}
    </span>
  );
}
