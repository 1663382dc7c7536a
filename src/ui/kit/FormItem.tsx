/*
 * Lays out a control with its label and its error message. The container passes layout and label
 * width down through one context and the control size through another. An item puts its own props
 * before these, then hands its resolved size on, so that the control inside agrees with the label.
 */
import { AnimatePresence, motion } from 'motion/react';
import { type ComponentProps, type CSSProperties, createContext, type ReactNode, useContext } from 'react';
import { classNames } from './classNames';
import { CONTROL_HEIGHTS, type ControlSize, type FORM_LAYOUTS } from './kitConstants';
import { FormSizeContext, useControlSize } from './useControlSize';

type FormLayout = (typeof FORM_LAYOUTS)[keyof typeof FORM_LAYOUTS];

interface FormShape {
  /**
   * Pixels, applied as a minimum and only in the horizontal layout, so a longer label still
   * widens.
   */
  labelWidth: number;
  layout: FormLayout;
}

/**
 * These values serve an item that stands outside any container.
 */
const FormContext = createContext<FormShape>({ labelWidth: 100, layout: 'vertical' });

export interface FormContainerProps extends ComponentProps<'div'>, Partial<FormShape> {
  size?: ControlSize;
}

/** Gives the items inside it one layout, label width and control size. */
export function FormContainer({
  layout = 'vertical',
  labelWidth = 100,
  size,
  className,
  ...rest
}: FormContainerProps) {
  // Both contexts are set even when no props are given: a container nested in another starts again
  // from the defaults and hides the outer size.
  return (
    <FormContext value={{ labelWidth, layout }}>
      <FormSizeContext value={size}>
        <div {...rest} className={classNames('form-container', `form-${layout}`, className)} />
      </FormSizeContext>
    </FormContext>
  );
}

export interface FormItemProps extends ComponentProps<'div'>, Partial<FormShape> {
  label?: ReactNode;
  /**
   * Alone decides whether the message shows; an `errorMessage` on a valid item stays hidden.
   */
  invalid?: boolean;
  errorMessage?: ReactNode;
  /** Marks a field that must be filled in. */
  asterisk?: boolean;
  /**
   * Drawn inside the label, after its text and before the colon.
   */
  extra?: ReactNode;
  htmlFor?: string;
  size?: ControlSize;
  labelClass?: string;
  /** Of the label. */
  style?: CSSProperties;
}

/** A control with its label and, when invalid, the reason. */
export function FormItem({
  label,
  invalid = false,
  errorMessage,
  asterisk = false,
  extra,
  htmlFor,
  size,
  layout: ownLayout,
  labelWidth: ownLabelWidth,
  labelClass,
  style,
  className,
  children,
  ...rest
}: FormItemProps) {
  const form = useContext(FormContext);
  const itemSize = useControlSize(size);
  // Only a missing value falls back to the container, so a `labelWidth` of 0 counts: within a
  // container of 100 it gives a minimum width of 0.
  const layout = ownLayout ?? form.layout;
  const labelWidth = ownLabelWidth ?? form.labelWidth;

  // The message is keyed by its text, so another text is another element: the old one slides out
  // before the new one slides in. When the item turns valid, `AnimatePresence` keeps the message
  // until its exit has run.
  return (
    <div {...rest} className={classNames('form-item', `form-${layout}`, invalid && 'invalid', className)}>
      <label
        htmlFor={htmlFor}
        className={classNames(
          'form-label',
          Boolean(label) && `form-label-${layout}`,
          layout !== 'vertical' && `h-${CONTROL_HEIGHTS[itemSize]}`,
          labelClass,
        )}
        style={{ minWidth: layout === 'horizontal' ? labelWidth : undefined, ...style }}
      >
        {asterisk && <span className="me-1 text-red-600 dark:text-red-400">*</span>}
        {label}
        {extra}
        {Boolean(label) && layout !== 'vertical' && ':'}
      </label>
      <FormSizeContext value={itemSize}>
        <div className="form-control">
          {children}
          <AnimatePresence mode="wait">
            {invalid && (
              <motion.div
                key={String(errorMessage)}
                role="alert"
                className="form-explain"
                initial={{ opacity: 0, y: -10 }}
                animate={{ opacity: 1, y: 3 }}
                exit={{ opacity: 0, y: -10 }}
                transition={{ duration: 0.15, type: 'tween' }}
              >
                {errorMessage}
              </motion.div>
            )}
          </AnimatePresence>
        </div>
      </FormSizeContext>
    </div>
  );
}
