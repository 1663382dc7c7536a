import { createContext, type HTMLAttributes, type ReactNode, useContext } from 'react';
import { classNames } from './classNames';
import { MenuContext } from './menuContext';
import { SubmenuRow } from './SubmenuRow';

/** Set directly inside a row that has already made room for the list. */
const IsPlacedContext = createContext(false);

export interface DropdownMenuProps extends Omit<HTMLAttributes<HTMLElement>, 'title'> {
  /** The label of the row that the list becomes inside another menu. */
  title?: ReactNode;
  activeKey?: string;
  disabled?: boolean;
}

/** A list of rows. Inside another menu it is a row of its own that opens the list beside it. */
export function DropdownMenu({ title, disabled, ...list }: DropdownMenuProps) {
  const isPlaced = useContext(IsPlacedContext);
  const isNested = useContext(MenuContext) !== null;
  if (isPlaced || !isNested) return <NestedList {...list} />;
  return (
    <SubmenuRow asElement="li" disabled={disabled} list={<NestedList {...list} />}>
      {title}
    </SubmenuRow>
  );
}

/** Gives the list inside `submenu` of a row its place, so that it does not become a row again. */
export function PlacedMenu({ children }: { children: ReactNode }) {
  return <IsPlacedContext value={true}>{children}</IsPlacedContext>;
}

function NestedList({
  activeKey,
  className,
  children,
  ...rest
}: Omit<DropdownMenuProps, 'title' | 'disabled'>) {
  const outer = useContext(MenuContext);
  const menu = {
    activeKeys: [...(outer?.activeKeys ?? []), ...(activeKey === undefined ? [] : [activeKey])],
    choose: outer?.choose ?? (() => {}),
  };
  return (
    <IsPlacedContext value={false}>
      <MenuContext value={menu}>
        {/* biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: a menu's rows are list items */}
        <ul role="menu" {...rest} className={classNames('dropdown-menu', className)}>
          {children}
        </ul>
      </MenuContext>
    </IsPlacedContext>
  );
}
