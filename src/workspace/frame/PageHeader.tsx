/*
 * Places the account and command menus on the left, the diagram tools, toggles, notifications and
 * brand on the right. It holds no state and hands the controls no props. Taking it off the page
 * also removes the `CommandHost` that `HeaderMenuBar` mounts, which matters to commands chosen
 * elsewhere, such as in the favourites.
 */
import { BetaBadge } from '@/ui/brand/BetaBadge';
import { Logo } from '@/ui/brand/Logo';
import { classNames, HEADER_HEIGHT_CLASS } from '@/ui/kit';
import { DarkModeToggle } from './DarkModeToggle';
import { HeaderMenuBar } from './HeaderMenuBar';
import { HeaderToolbar } from './HeaderToolbar';
import { NotificationDropdown } from './NotificationDropdown';
import { TraceToggle } from './TraceToggle';
import { UserDropdown } from './UserDropdown';

/** Menus at the left edge, the tools of the diagram at the right one. */
export function PageHeader() {
  return (
    <header className={classNames('page-header', HEADER_HEIGHT_CLASS)}>
      <div className="flex items-center gap-2">
        <UserDropdown />
        <HeaderMenuBar />
      </div>
      <div className="flex items-center gap-1">
        <HeaderToolbar />
        <DarkModeToggle />
        <TraceToggle />
        <NotificationDropdown />
        <span className="header-brand">
          <BetaBadge />
          <Logo className="h-[18px]" />
        </span>
      </div>
    </header>
  );
}
