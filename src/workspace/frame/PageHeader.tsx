import { assetUrl } from '@/core/support/edition';
import { classNames, HEADER_HEIGHT_CLASS, Tooltip } from '@/ui/kit';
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
        <Tooltip title="Beta 버전 — 일부 기능이 변경될 수 있습니다" placement="bottom">
          <span className="beta-badge">BETA</span>
        </Tooltip>
        <img className="header-logo" src={assetUrl('img/logo/logo-light-full.png')} alt="Logo" />
      </div>
    </header>
  );
}
