import type { ChangeEventHandler, FocusEventHandler } from 'react';

/** What a form library's field wrapper hands to a control. */
export interface FormBinding<Value = unknown> {
  field?: {
    name: string;
    value?: Value;
    // biome-ignore lint/suspicious/noExplicitAny: one binding serves inputs, boxes and text areas alike
    onChange?: ChangeEventHandler<any>;
    // biome-ignore lint/suspicious/noExplicitAny: as above
    onBlur?: FocusEventHandler<any>;
  };
  form?: { touched: object; errors: object };
}

/** A field shows its fault only once the user has been there. */
export function hasShownError({ field, form }: FormBinding): boolean {
  if (!field || !form) return false;
  const { touched, errors } = form as Record<'touched' | 'errors', Record<string, unknown>>;
  return Boolean(touched[field.name] && errors[field.name]);
}
