/*
 * Draws a navigation list whose look, marked rows and select handler are shared through one
 * context. Rows read the context for their defaults and report a click first to their own handler,
 * then to that of the menu. Collapsible rows keep their open state themselves and take only its
 * first value from the menu.
 */
import { ChevronDown } from 'lucide-react';
import { AnimatePresence, motion } from 'motion/react';
import {
  type ComponentProps,
  createContext,
  type MouseEvent,
  type ReactNode,
  useContext,
  useState,
} from 'react';
import { classNames } from './classNames';
import { MenuItem, type MenuItemProps } from './MenuItem';
import { useThemeColors } from './useThemeColors';

interface MenuSettings {
  menuItemHeight: number;
  variant: 'light' | 'dark' | 'themed' | 'transparent';
  /** Only the icons of the rows have room. */
  sideCollapsed: boolean;
  /**
   * Read only when a collapsible row mounts; a later change opens or closes nothing.
   */
  defaultExpandedKeys: string[];
  /**
   * Read on every render, unlike the expanded keys, so a new list moves the mark at once.
   */
  defaultActiveKeys: string[];
  onSelect?: (eventKey: string | undefined, event: MouseEvent) => void;
}

const DEFAULTS: MenuSettings = {
  menuItemHeight: 40,
  variant: 'light',
  sideCollapsed: false,
  defaultExpandedKeys: [],
  defaultActiveKeys: [],
};

/**
 * The defaults let the parts render outside a menu too; a select then reaches only the row's own
 * handler.
 */
const SettingsContext = createContext(DEFAULTS);

export interface MenuProps extends Omit<ComponentProps<'nav'>, 'onSelect'>, Partial<MenuSettings> {}

/** A vertical list that leads through the application. */
export function Menu({
  menuItemHeight = DEFAULTS.menuItemHeight,
  variant = DEFAULTS.variant,
  sideCollapsed = false,
  defaultExpandedKeys = DEFAULTS.defaultExpandedKeys,
  defaultActiveKeys = DEFAULTS.defaultActiveKeys,
  onSelect,
  className,
  style,
  ...rest
}: MenuProps) {
  const colors = useThemeColors();
  return (
    <SettingsContext
      value={{ menuItemHeight, variant, sideCollapsed, defaultExpandedKeys, defaultActiveKeys, onSelect }}
    >
      <nav
        {...rest}
        className={classNames('menu', `menu-${variant}`, className)}
        style={{ ...colors, ...style }}
      />
    </SettingsContext>
  );
}

function NavigationItem({ eventKey, onSelect, ...rest }: MenuItemProps) {
  const menu = useContext(SettingsContext);
  // A row without a key is never marked by the menu.
  const isActive = eventKey !== undefined && menu.defaultActiveKeys.includes(eventKey);
  // The order of the props matters: those before `rest` are defaults that a row may override, such
  // as its height, while the key and the select handler after it always hold.
  return (
    <MenuItem
      asElement="button"
      type="button"
      aria-current={isActive ? 'page' : undefined}
      isActive={isActive}
      menuItemHeight={menu.menuItemHeight}
      variant={menu.variant}
      {...rest}
      eventKey={eventKey}
      onSelect={(key, event) => {
        // `MenuItem` calls this only for an enabled row, so a disabled one tells neither handler.
        onSelect?.(key, event);
        menu.onSelect?.(key, event);
      }}
    />
  );
}

export interface MenuCollapseProps extends Omit<ComponentProps<'div'>, 'onToggle'> {
  label?: ReactNode;
  eventKey?: string;
  expanded?: boolean;
  onToggle?: (isExpanded: boolean) => void;
}

/** A row whose own rows slide open below it. */
function MenuCollapse({
  label,
  eventKey,
  expanded = false,
  onToggle,
  className,
  children,
  ...rest
}: MenuCollapseProps) {
  const menu = useContext(SettingsContext);
  // `expanded` is a starting value as well: once mounted, only clicks change the state.
  const [isExpanded, setIsExpanded] = useState(
    expanded || (eventKey !== undefined && menu.defaultExpandedKeys.includes(eventKey)),
  );
  // The header gets no `onSelect`, so a click on it toggles without telling the menu. Closed rows
  // leave the page once their exit has run, and lose their state with it. `initial={false}` shows
  // a row that mounts open without sliding.
  return (
    <div {...rest} className={classNames('menu-collapse', className)}>
      <MenuItem
        asElement="button"
        type="button"
        menuItemHeight={40}
        variant={menu.variant}
        aria-expanded={isExpanded}
        onClick={() => {
          setIsExpanded(!isExpanded);
          // `isExpanded` is still the value of this render: on opening it is false, so `onToggle`
          // hears true.
          onToggle?.(!isExpanded);
        }}
      >
        {label}
        {!menu.sideCollapsed && (
          <ChevronDown
            className={classNames('menu-item-arrow transition-transform', isExpanded && 'rotate-180')}
            aria-hidden
          />
        )}
      </MenuItem>
      <AnimatePresence initial={false}>
        {isExpanded && (
          <motion.div
            className="overflow-hidden ps-4"
            initial={{ height: 0, opacity: 0 }}
            animate={{ height: 'auto', opacity: 1 }}
            exit={{ height: 0, opacity: 0 }}
            transition={{ duration: 0.15 }}
          >
            {children}
          </motion.div>
        )}
      </AnimatePresence>
    </div>
  );
}

export interface MenuGroupProps extends ComponentProps<'div'> {
  label?: ReactNode;
}

/** Rows under a common title. */
function MenuGroup({ label, className, children, ...rest }: MenuGroupProps) {
  // Collapsing the side hides the title alone; the rows below it stay.
  const { sideCollapsed } = useContext(SettingsContext);
  return (
    <div {...rest} className={classNames('menu-group', className)}>
      {label && !sideCollapsed && <div className="menu-title">{label}</div>}
      {children}
    </div>
  );
}

Menu.MenuItem = NavigationItem;
Menu.MenuCollapse = MenuCollapse;
Menu.MenuGroup = MenuGroup;
