/*
 * Connects a Formik field to a labelled input of the kit. Formik finds the value by name, while
 * the label finds the input by a generated id.
 */
import { Field, type FieldProps } from 'formik';
import { type ComponentType, useId } from 'react';
import { FormItem, Input, type InputProps } from '@/ui/kit';

interface Props extends InputProps {
  name: string;
  label: string;
  control?: ComponentType<InputProps>;
}

/** A labelled text field of a form. Its fault shows once the user has been there. */
export function FormField({
  name,
  label,
  control: Control = Input,
  asterisk,
  ...rest
}: Props & { asterisk?: boolean }) {
  // Unique for each instance, so two forms on a page may both have a field of the same name.
  const id = useId();
  return (
    <Field name={name}>
      {({ field, form, meta }: FieldProps) => (
        <FormItem
          label={label}
          htmlFor={id}
          asterisk={asterisk}
          invalid={!!meta.touched && !!meta.error}
          errorMessage={meta.error}
        >
          <Control {...rest} id={id} field={field} form={form} />
        </FormItem>
      )}
    </Field>
  );
}
