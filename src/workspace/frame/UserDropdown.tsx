import { LogOut, UserRound } from 'lucide-react';
import { signOut } from '@/account/session/signOut';
import { useAppSelector } from '@/core/state/store';
import type { UserState } from '@/core/state/userSlice';
import { Avatar, Dropdown } from '@/ui/kit';

/** Fields that only some ways of signing in bring along. */
type SignedInUser = UserState & Partial<Record<'nickname' | 'userName' | 'userType' | 'userRole', string>>;

const accountOf = (user: SignedInUser): string =>
  user.loginType === 'google' || user.loginType === 'naver'
    ? user.email
    : user.loginId || user.userName || 'Guest';

/** Who is signed in, and the way out. */
export function UserDropdown() {
  const user: SignedInUser = useAppSelector((state) => state.auth.user);
  const { avatarPath } = user.userConfigCn;
  return (
    <Dropdown
      placement="bottom-end"
      menuStyle={{ width: 200 }}
      renderTitle={
        <span className="header-menu-title h-12">
          <Avatar
            size={40}
            src={typeof avatarPath === 'string' ? avatarPath : undefined}
            icon={<UserRound size={20} aria-hidden />}
          />
          <span className="max-w-[120px] text-start leading-tight max-md:hidden">
            <b className="block truncate">{user.nickname || user.name || user.userName || 'Guest'}</b>
            <span className="block truncate text-xs font-normal text-gray-500 dark:text-gray-400">
              {user.userType || user.userRole || '일반사용자'}
            </span>
          </span>
        </span>
      }
    >
      <Dropdown.Item variant="header" className="px-3 py-2">
        <b className="block truncate">{accountOf(user)}</b>
        <span className="block truncate text-xs text-gray-500 dark:text-gray-400">
          {user.userId || 'Guest'}
        </span>
      </Dropdown.Item>
      <Dropdown.Item variant="divider" />
      <Dropdown.Item eventKey="signOut" onClick={() => void signOut()}>
        <LogOut size={16} aria-hidden />
        Sign Out
      </Dropdown.Item>
    </Dropdown>
  );
}
