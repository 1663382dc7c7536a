/*
 * Turns one entry of the settings schema into a labelled control. A field with members renders
 * itself again for each of them, and the rest go to Control, which chooses the input by kind. No
 * values are kept here: they come down from the page, and changes go up through onChange, with the
 * member's key added on the way out of a group.
 */
import { useId } from 'react';
import { Checkbox, classNames, Input, Radio, Select } from '@/ui/kit';
import { DictionaryField } from './DictionaryField';
import { isFieldEnabled, type SettingsField, type SettingsValues, textFor } from './settingsSchema';

/**
 * Groups pass this on unchanged, so a member is judged by the values of the whole page and not
 * only by those of its group.
 */
export interface SettingsContext {
  /** All values of the page: which fields are open depends on others. */
  shown: SettingsValues;
  hasDescriptions: boolean;
  hasHelp: boolean;
}

/**
 * Control has no `member`, since it reports a bare value; the view around it knows where that
 * value belongs.
 */
interface ControlProps {
  field: SettingsField;
  value: unknown;
  disabled: boolean;
  onChange: (value: unknown) => void;
}

/**
 * The path has room for one member name, so groups are a single level deep.
 */
interface ViewProps extends Omit<ControlProps, 'onChange'> {
  context: SettingsContext;
  /** `member` names a field of the group. */
  onChange: (value: unknown, member?: string) => void;
}

/** One setting: its name, what it is for, its control, and what the present choice means. */
export function SettingsFieldView({ context, field, value, onChange, ...rest }: ViewProps) {
  // A member is disabled with its group or by its own condition. Only the control is blocked: the
  // value is still passed on and shown.
  const disabled = rest.disabled || !isFieldEnabled(field, context.shown);
  // The text can depend on the present value, so it may change with each choice. When descriptions
  // are switched off this is false and nothing is drawn.
  const description = context.hasDescriptions && textFor(field.description, value);
  const help = context.hasHelp && textFor(field.help, value);
  return (
    <div
      role="group"
      aria-label={field.title}
      className={classNames('setting', disabled && 'setting-disabled')}
    >
      <h6>
        {field.title}
        {field.isRequired && ' *'}
      </h6>
      {field.isUnheeded && <p className="setting-description">이 설정은 아직 반영되지 않습니다.</p>}
      {description && <p className="setting-description">{description}</p>}
      {field.fields ? (
        <div className="setting-members">
          {field.fields.map((member) => (
            <SettingsFieldView
              key={member.key}
              context={context}
              field={member}
              value={(value as SettingsValues | undefined)?.[member.key]}
              disabled={disabled}
              onChange={(part) => onChange(part, member.key)}
            />
          ))}
        </div>
      ) : (
        <Control field={field} value={value} disabled={disabled} onChange={(next) => onChange(next)} />
      )}
      {help && <p className="setting-help">{help}</p>}
    </div>
  );
}

/**
 * Reports strings from radios, lists from check boxes, and a string or undefined from a
 * dictionary. A stored value of an unexpected type is shown as empty and stays as it is until the
 * user changes it.
 */
function Control({ field, value, disabled, onChange }: ControlProps) {
  const { key, title, kind, options = {}, placeholder } = field;
  // The choices follow the order of the schema, except for codes that look like whole numbers,
  // which JavaScript lists first in rising order: "30" and "5" come out as 5, 30.
  const choices = Object.entries(options).map(([code, label]) => ({ value: code, label }));
  // Ties the radios of one setting together and keeps them apart from those of other settings. It
  // is called before the switch because React needs the same hooks on every render, whatever the
  // kind.
  const name = useId();
  switch (kind) {
    case 'radios':
      return (
        <div role="radiogroup" aria-label={title} className="setting-choices">
          {choices.map((choice) => (
            <Radio
              key={choice.value}
              name={name}
              value={choice.value}
              checked={value === choice.value}
              disabled={disabled}
              onChange={onChange}
            >
              {choice.label}
            </Radio>
          ))}
        </div>
      );
    case 'checks': {
      // Anything but a list, such as a setting that was never stored, counts as nothing ticked.
      const list = Array.isArray(value) ? value : [];
      return (
        <Checkbox.Group className="gap-x-4 gap-y-1" value={list} onChange={onChange}>
          {choices.map((choice) => (
            <Checkbox key={choice.value} value={choice.value} disabled={disabled}>
              {choice.label}
            </Checkbox>
          ))}
        </Checkbox.Group>
      );
    }
    case 'select': {
      // The empty choice comes first and carries the placeholder as its label; choosing it reports
      // an empty string. A stored code that is not among the options also shows this entry, but no
      // change is reported until the user picks something.
      const list = [{ value: '', label: placeholder ?? '' }, ...choices];
      return (
        <Select
          size="sm"
          className={classNames(field.isNarrow && 'w-48')}
          isSearchable={false}
          isDisabled={disabled}
          aria-label={title}
          options={list}
          value={list.find((choice) => choice.value === value) ?? list[0]}
          onChange={(choice) => onChange(choice?.value ?? '')}
        />
      );
    }
    case 'dictionary':
      return (
        <DictionaryField name={key} title={title} value={value} disabled={disabled} onChange={onChange} />
      );
    // Every other kind, or none, becomes a text box. The empty string for a missing value keeps
    // the input controlled, where undefined would let React treat it as uncontrolled.
    default:
      return (
        <Input
          size="sm"
          aria-label={title}
          placeholder={placeholder}
          disabled={disabled}
          value={typeof value === 'string' ? value : ''}
          onChange={({ target }) => onChange(target.value)}
        />
      );
  }
}
