/*
 * Wraps react-select in the kit's look, texts and sizes. Colours reach it two ways: `themeColors`
 * fills the library's palette, and `useStyles` sets the parts that the palette cannot express,
 * such as the ring of an invalid field. Both start from the kit's configuration, so they follow
 * its colour and dark mode. The list is drawn in the document's body, out of reach of a clipping
 * parent, and takes its layer from there.
 */
import type { ComponentType, KeyboardEvent } from 'react';
import ReactSelect, { type GroupBase, type Props as ReactSelectProps, type StylesConfig } from 'react-select';
import { classNames } from './classNames';
import { resolveColor } from './colors';
import { type FormBinding, hasShownError } from './formBinding';
import { useKitConfig } from './kitConfig';
import { CONTROL_HEIGHTS, type ControlSize } from './kitConstants';
import { LAYERS, layerAbove } from './layers';
import { selectParts } from './selectParts';
import { useControlSize } from './useControlSize';

type ListProps<Option, IsMulti extends boolean> = ReactSelectProps<Option, IsMulti, GroupBase<Option>>;

export interface SelectProps<Option, IsMulti extends boolean = false>
  extends Omit<ListProps<Option, IsMulti>, 'form'>,
    FormBinding {
  size?: ControlSize;
  /** As `isDisabled`. */
  disabled?: boolean;
  /** Another select component with the same properties. */
  componentAs?: ComponentType<ListProps<Option, IsMulti>>;
}

/** A list to choose from, searched by typing. */
export function Select<Option, IsMulti extends boolean = false>({
  size,
  disabled,
  isDisabled = disabled,
  componentAs: Component = ReactSelect,
  components,
  styles,
  field,
  form,
  className,
  placeholder = '선택',
  onKeyDown,
  ...rest
}: SelectProps<Option, IsMulti>) {
  const config = useKitConfig();
  const controlSize = useControlSize(size);
  const isInvalid = hasShownError({ field, form });

  const keepEscape = (event: KeyboardEvent<HTMLDivElement>) => {
    // The caller's handler runs before react-select's own, and preventing the default there also
    // stops the library from handling the key.
    onKeyDown?.(event);
    // The key that closes the list must not close the dialog around it too.
    const isOpen = (event.target as Element).getAttribute('aria-expanded') === 'true';
    // The list is still open at this point, as react-select closes it only after this handler.
    // With the list already closed, Escape passes on and can close the dialog.
    if (event.key === 'Escape' && isOpen) event.stopPropagation();
  };

  // Later props win: the caller's replace the field's binding and the label taken from the
  // placeholder, but not what follows them. In `styles` and `components` a caller's entry replaces
  // the whole part, so a `control` style of its own loses the ring and the height unless it sets
  // them again. `useStyles` is a hook, so no early return may come before this.
  return (
    <Component
      menuPortalTarget={document.body}
      menuPosition="fixed"
      menuPlacement="auto"
      aria-label={typeof placeholder === 'string' ? placeholder : undefined}
      noOptionsMessage={() => '선택할 항목이 없습니다.'}
      loadingMessage={() => '불러오는 중...'}
      // A form's binding speaks of native events; a screen that uses one passes its own `onChange`.
      {...(field as Partial<ListProps<Option, IsMulti>>)}
      {...rest}
      placeholder={placeholder}
      isDisabled={isDisabled}
      aria-invalid={isInvalid || undefined}
      className={classNames('select', `select-${controlSize}`, className)}
      classNamePrefix="select"
      components={{ ...selectParts, ...components }}
      styles={{ ...useStyles<Option, IsMulti>(controlSize, isInvalid), ...styles }}
      theme={(base) => ({ ...base, colors: { ...base.colors, ...themeColors(config) } })}
      onKeyDown={keepEscape}
    />
  );
}

/**
 * A surrounding row can set these variables to change one side's corners; without them the usual
 * radius holds.
 */
const START_RADIUS = 'var(--select-start-radius, var(--radius-md))';
const END_RADIUS = 'var(--select-end-radius, var(--radius-md))';

/**
 * Makes 'gray-600' into 'var(--color-gray-600)'.
 */
const color = (name: string) => `var(--color-${name})`;

/**
 * The result is laid over the library's palette, so names not listed here keep their default. In
 * react-select `primary` marks the chosen option, `primary25` the one in focus, `neutral0` the
 * background and `neutral80` the text.
 */
function themeColors(config: ReturnType<typeof useKitConfig>) {
  // No colour is passed, so hue and level come from the configuration: 'blue' and 600 would give
  // 'var(--color-blue-600)'.
  const { hue, level } = resolveColor(undefined, config);
  const isDark = config.mode === 'dark';
  const border = color(isDark ? 'gray-600' : 'gray-300');
  return {
    primary: color(`${hue}-${level}`),
    primary25: color(`${hue}-50`),
    primary50: color(`${hue}-100`),
    neutral0: isDark ? color('gray-800') : 'white',
    neutral5: color(isDark ? 'gray-700' : 'gray-100'),
    neutral10: color(isDark ? 'gray-600' : 'gray-200'),
    neutral20: border,
    neutral30: border,
    neutral40: color(isDark ? 'gray-500' : 'gray-400'),
    neutral50: color('gray-400'),
    neutral80: color(isDark ? 'gray-100' : 'gray-700'),
  };
}

function useStyles<Option, IsMulti extends boolean>(
  size: ControlSize,
  isInvalid: boolean,
): StylesConfig<Option, IsMulti> {
  const config = useKitConfig();
  const { hue, level } = resolveColor(undefined, config);
  // A quarter rem for each step, the default scale of Tailwind's `h-` classes, so 9 makes 2.25rem
  // and the select lines up with controls sized by such a class.
  const height = `${CONTROL_HEIGHTS[size] / 4}rem`;

  return {
    // With several values the height is left open, so that the control can grow as they wrap;
    // `minHeight` keeps it level with the others while there are few.
    control: (base, { isFocused, isMulti }) => {
      // An error outranks the focus, so an invalid field stays red while it is used. With neither,
      // this is false and the library's border remains. The hover rule repeats the border because
      // react-select would otherwise change it under the pointer.
      const ring = isInvalid ? color('red-500') : isFocused && color(`${hue}-${level}`);
      const borderColor = ring || base.borderColor;
      return {
        ...base,
        height: isMulti ? undefined : height,
        minHeight: height,
        // In a row of joined controls the style sheet squares the inner corners.
        borderRadius: `${START_RADIUS} ${END_RADIUS} ${END_RADIUS} ${START_RADIUS}`,
        borderColor,
        cursor: 'pointer',
        boxShadow: ring ? `0 0 0 1px ${ring}` : 'none',
        '&:hover': { borderColor },
      };
    },
    // A disabled control takes no pointer by itself, and so could not show its cursor.
    container: (base, { isDisabled }) => ({
      ...base,
      pointerEvents: 'auto',
      cursor: isDisabled ? 'not-allowed' : undefined,
    }),
    valueContainer: (base) => ({ ...base, padding: size === 'xs' ? '0 0.5rem' : '0 0.75rem' }),
    input: (base) => ({ ...base, margin: 0, padding: 0, input: { boxShadow: 'none !important' } }),
    // The portal hangs in the body beside any dialog, so it needs a layer of its own to lie above
    // one.
    menuPortal: (base) => ({ ...base, zIndex: layerAbove(LAYERS.menu) }),
    // In dark mode the list is gray-700, a step lighter than the control, which takes gray-800
    // from `neutral0`.
    menu: (base) => ({
      ...base,
      zIndex: 50,
      margin: '0.25rem 0',
      borderRadius: 'var(--radius-lg)',
      boxShadow: 'var(--shadow-lg)',
      backgroundColor: config.mode === 'dark' ? color('gray-700') : 'white',
    }),
  };
}
