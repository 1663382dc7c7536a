/*
 * Supplies the pieces that react-select draws in place of its own: options, marks and the menu's
 * list. The list has two paths: short or mixed content goes to the library's own list, while a
 * long run of plain options goes through a virtualizer that draws only the rows near the view. On
 * the long path the scrolling element is shared between the library and the virtualizer, and the
 * focused option is brought into view here, since it may not be drawn yet.
 */
import { useVirtualizer } from '@tanstack/react-virtual';
import { Check, ChevronDown, X } from 'lucide-react';
import { Children, isValidElement, type ReactNode, useLayoutEffect, useRef } from 'react';
import {
  type ClearIndicatorProps,
  components,
  type DropdownIndicatorProps,
  type GroupBase,
  type MenuListProps,
  type OptionProps,
} from 'react-select';
import { classNames } from './classNames';
import { Spinner } from './Spinner';
import { setRef } from './setRef';

/** Above this many options only those in view are drawn. */
const LONG_LIST = 100;
/**
 * Only a first guess in pixels; a drawn row is measured and its real height then counts.
 */
const USUAL_ROW_HEIGHT = 32;

/**
 * `innerProps` and `innerRef` must both reach the outer element: through them the library handles
 * the pointer and finds the focused option.
 */
function Option<T, IsMulti extends boolean>(props: OptionProps<T, IsMulti, GroupBase<T>>) {
  const { innerProps, innerRef, isDisabled, isFocused, isSelected, children } = props;
  return (
    <div
      {...innerProps}
      ref={innerRef}
      aria-disabled={isDisabled || undefined}
      className={classNames(
        'select-option',
        isFocused && 'select-option-focused',
        isSelected && 'select-option-selected',
        isDisabled && 'select-option-disabled',
      )}
    >
      <span className="min-w-0 grow">{children}</span>
      {isSelected && <Check className="size-4 shrink-0" aria-hidden />}
    </div>
  );
}

function DropdownIndicator<T, IsMulti extends boolean>({
  innerProps,
}: DropdownIndicatorProps<T, IsMulti, GroupBase<T>>) {
  return (
    <div {...innerProps} className="select-mark">
      <ChevronDown aria-hidden />
    </div>
  );
}

function ClearIndicator<T, IsMulti extends boolean>({
  innerProps,
}: ClearIndicatorProps<T, IsMulti, GroupBase<T>>) {
  return (
    <div {...innerProps} className="select-mark">
      <X aria-hidden />
    </div>
  );
}

function LoadingIndicator() {
  return (
    <div className="select-mark">
      <Spinner size={16} />
    </div>
  );
}

/**
 * With 100 rows the library's list is used, with 101 the long one.
 */
function MenuList<T, IsMulti extends boolean>(props: MenuListProps<T, IsMulti, GroupBase<T>>) {
  const rows = Children.toArray(props.children);
  // Groups and messages such as the one for no options carry no `isFocused`; a single such row
  // sends the whole list down the library's path.
  const isPlain = rows.every((row) => isValidElement<object>(row) && 'isFocused' in row.props);
  if (rows.length <= LONG_LIST || !isPlain) return <components.MenuList {...props} />;
  return <LongMenuList {...props} rows={rows} />;
}

function LongMenuList<T, IsMulti extends boolean>({
  rows,
  ...props
}: MenuListProps<T, IsMulti, GroupBase<T>> & { rows: ReactNode[] }) {
  const box = useRef<HTMLDivElement | null>(null);
  const list = useVirtualizer({
    count: rows.length,
    getScrollElement: () => box.current,
    estimateSize: () => USUAL_ROW_HEIGHT,
    overscan: 8,
  });

  // This is -1 when no row has the focus, and the list then stays where it is.
  const focused = rows.findIndex((row) => isValidElement<{ isFocused: boolean }>(row) && row.props.isFocused);
  useLayoutEffect(() => {
    // With 'auto' a row already in view causes no scrolling, so moving the pointer over rows does
    // not shift them.
    if (focused >= 0) list.scrollToIndex(focused, { align: 'auto' });
  }, [focused, list]);

  const shown = list.getVirtualItems();
  return (
    <components.MenuList
      {...props}
      innerRef={(element) => {
        // Both need this element: the virtualizer reads the scroll position from it, and the
        // library keeps its own reference.
        box.current = element;
        setRef(props.innerRef, element);
      }}
    >
      {/* The rows have no places of their own: by those the library would scroll back to the top at each arrow key. */}
      <div style={{ height: list.getTotalSize(), paddingTop: shown[0]?.start }}>
        {shown.map(({ index }) => (
          <div key={index} ref={list.measureElement} data-index={index}>
            {rows[index]}
          </div>
        ))}
      </div>
    </components.MenuList>
  );
}

/**
 * Defined once outside any component, so the types stay the same between renders; new ones each
 * time would make React mount the parts afresh. A null part draws nothing.
 */
export const selectParts = {
  IndicatorSeparator: null,
  Option,
  DropdownIndicator,
  ClearIndicator,
  LoadingIndicator,
  MenuList,
};
