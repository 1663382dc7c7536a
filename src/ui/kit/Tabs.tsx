/*
 * Joins a row of headers to their panels through a shared context that carries the open value, a
 * base for element ids and the way to change tabs. A header asks for a change on a press; the root
 * stores and reports it, and the headers and panels compare their own value with the open one.
 * Arrow keys end in the same press, so pointer and keyboard share one path. With `value` given,
 * the owner decides what is open.
 */
import {
  type ComponentProps,
  createContext,
  type KeyboardEvent,
  type ReactNode,
  useContext,
  useId,
  useState,
} from 'react';
import { classNames } from './classNames';
import { useThemeColors } from './useThemeColors';

interface OpenTab {
  id: string;
  value: string | undefined;
  variant: 'underline' | 'pill';
  change(value: string): void;
}

const TabsContext = createContext<OpenTab | null>(null);

/**
 * Throws at once when a part has no Tabs around it, so the parts can rely on the context being
 * there.
 */
function useTabs(): OpenTab {
  const tabs = useContext(TabsContext);
  if (!tabs) throw new Error('Parts of Tabs stand inside Tabs.');
  return tabs;
}

export interface TabsProps extends Omit<ComponentProps<'div'>, 'onChange' | 'defaultValue'> {
  value?: string;
  defaultValue?: string;
  onChange?: (value: string) => void;
  variant?: 'underline' | 'pill';
}

/** Shows one of several panels, each under its own header. */
export function Tabs({
  value,
  defaultValue,
  onChange,
  variant = 'underline',
  className,
  style,
  ...rest
}: TabsProps) {
  // Header and panel build their ids from this and the tab's value, which keeps two sets of tabs
  // with equal values apart. Within one set each value must be unique.
  const id = useId();
  const colors = useThemeColors();
  const [ownValue, setOwnValue] = useState(defaultValue);
  // Stores the choice even when `value` is given and hides it. Should `value` become undefined
  // later, the last choice shows.
  const change = (next: string) => {
    setOwnValue(next);
    onChange?.(next);
  };
  return (
    <TabsContext value={{ id, value: value ?? ownValue, variant, change }}>
      <div {...rest} className={classNames('tabs', className)} style={{ ...colors, ...style }} />
    </TabsContext>
  );
}

/** Arrow keys go from header to header and open the one they reach. */
function steerTabs(event: KeyboardEvent<HTMLElement>) {
  const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 };
  const step = steps[event.key];
  if (!step) return;
  // Disabled headers are left out, so the arrows pass over them.
  const headers = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=tab]:not(:disabled)')];
  const at = headers.indexOf(document.activeElement as HTMLElement);
  // Wraps at both ends. Among three headers, right from the last gives 3 % 3 = 0, the first; left
  // from the first gives -1, which `at` reads as the last.
  const next = headers.at((at + step) % headers.length);
  // Focus on something other than an enabled header gives -1 for `at`, for which the sum above
  // could still find a header.
  if (at < 0 || !next) return;
  event.preventDefault();
  event.stopPropagation();
  next.focus();
  next.click();
}

function TabList({ className, onKeyDown, ...rest }: ComponentProps<'div'>) {
  const { variant } = useTabs();
  return (
    <div
      role="tablist"
      {...rest}
      className={classNames('tab-list', `tab-list-${variant}`, className)}
      onKeyDown={(event) => {
        // The caller's handler runs first, but preventing the default there does not stop the
        // steering.
        onKeyDown?.(event);
        steerTabs(event);
      }}
    />
  );
}

interface TabNavProps extends ComponentProps<'button'> {
  value: string;
  disabled?: boolean;
  icon?: ReactNode;
}

function TabNav({ value, disabled = false, icon, className, children, onClick, ...rest }: TabNavProps) {
  const tabs = useTabs();
  const isCurrent = tabs.value === value;
  // Only the open tab can be reached with the Tab key, and the arrows lead to the others. While no
  // value is set, every header can be reached, or the keyboard would find no way in.
  return (
    <button
      type="button"
      role="tab"
      id={`${tabs.id}-tab-${value}`}
      aria-controls={`${tabs.id}-panel-${value}`}
      aria-selected={isCurrent}
      tabIndex={isCurrent || tabs.value === undefined ? 0 : -1}
      {...rest}
      disabled={disabled}
      className={classNames('tab-nav', `tab-nav-${tabs.variant}`, className)}
      onClick={(event) => {
        onClick?.(event);
        // Pressing the open tab runs the caller's `onClick` but reports no change.
        if (!isCurrent) tabs.change(value);
      }}
    >
      {icon && <span className="tab-nav-icon">{icon}</span>}
      {children}
    </button>
  );
}

/** A panel is built only while its tab is open. */
function TabContent({ value, className, children, ...rest }: ComponentProps<'div'> & { value: string }) {
  const tabs = useTabs();
  // The box of a closed panel stays, hidden, so that `aria-controls` has a target. Its children
  // are unmounted and lose their state.
  const isCurrent = tabs.value === value;
  return (
    <div
      role="tabpanel"
      id={`${tabs.id}-panel-${value}`}
      aria-labelledby={`${tabs.id}-tab-${value}`}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: from its header the keyboard goes on to the panel
      tabIndex={0}
      {...rest}
      hidden={!isCurrent}
      className={classNames('tab-content', className)}
    >
      {isCurrent && children}
    </div>
  );
}

Tabs.TabList = TabList;
Tabs.TabNav = TabNav;
Tabs.TabContent = TabContent;
