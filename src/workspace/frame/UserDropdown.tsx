/*
 * Shows who is signed in, links to his settings pages and leads him out. Signing out goes through
 * `askToLeave`, which gathers what would be lost and lets `lossOf` put it into words. If there is
 * something to lose, a question comes first and its confirmation signs out; otherwise the sign-out
 * starts at once.
 */
import { BarChart3, LogOut, type LucideIcon, UserRound, Users } from 'lucide-react';
import { useState } from 'react';
import { isAsFound, ownRecords } from '@/account/session/leftWork';
import { signOut } from '@/account/session/signOut';
import { openSettings } from '@/core/state/settingsSlice';
import { listModels, useAppDispatch, useAppSelector } from '@/core/state/store';
import type { UserState } from '@/core/state/userSlice';
import { listKept } from '@/core/storage/forgetUser';
import { modelDataDB } from '@/core/storage/modelDataDB';
import { getEditionConfig } from '@/core/support/edition';
import { modelsToSave } from '@/editing/models';
import type { ModelRecord } from '@/model/records/model';
import { Avatar, Dropdown, Question } from '@/ui/kit';
import { SETTINGS_PAGES } from '@/workspace/settings/settingsPages';
import { avatarOf, pickRandomAvatar } from './avatars';

/** Fields that only some ways of signing in bring along. */
type SignedInUser = UserState & Partial<Record<'userName' | 'userType' | 'userRole', string>>;

/**
 * More than a label: an account whose name equals it is given the random guest portrait too.
 */
const GUEST = 'Guest';

/** The user's own pages of the settings drawer. */
const USER_MENU_ITEMS: [key: string, label: string, icon: LucideIcon][] = [
  ['profile', '프로파일', UserRound],
  ['shareGroups', '공유그룹', Users],
  ['statistics', '통계', BarChart3],
];

/**
 * Google and Naver users are known by their email; for others the first filled one of `loginId`,
 * `userName` and the guest name counts, so an empty string is passed over.
 */
const accountOf = (user: SignedInUser): string =>
  user.loginType === 'google' || user.loginType === 'naver'
    ? user.email
    : user.loginId || user.userName || GUEST;

const { isStandalone } = getEditionConfig();

/** What a sign-out costs; nothing where all is on the server. */
function lossOf(open: ModelRecord[], unsaved: ModelRecord[], kept: string[]) {
  // Gives a list so that it can be spread: models A and B under the label X become one item, "X(A,
  // B)", and no models add nothing at all.
  const listed = (label: string, models: ModelRecord[]) =>
    models.length > 0 ? [`${label}(${models.map((model) => model.modelName).join(', ')})`] : [];
  // A window that saves nothing deletes nothing: the models belong to another one.
  const goes =
    isStandalone && !modelDataDB.isReadOnly
      ? [...listed('열린 모델', open), '표준사전', '분석 결과', 'API 키', '시스템 프롬프트']
      : [...listed('저장하지 않은 모델', unsaved), ...kept];
  // `undefined` means that no question is needed. A standalone window that may write never gets
  // here with an empty list, as its fixed items are always in it, so there the user is asked each
  // time.
  if (goes.length === 0) return undefined;
  return {
    title: unsaved.length > 0 ? '저장하지 않은 모델이 있습니다' : '이 컴퓨터의 작업이 지워집니다',
    message: `로그아웃하면 다음이 모두 지워지고 되돌릴 수 없습니다: ${goes.join(', ')}`,
  };
}

/** Who is working here, his own settings, and the way out. */
export function UserDropdown() {
  const dispatch = useAppDispatch();
  const user: SignedInUser = useAppSelector((state) => state.auth.user);
  // The function itself is passed, so React calls it for the first render only and the portrait
  // does not change while the component stays mounted.
  const [guestAvatar] = useState(pickRandomAvatar);
  // Kept apart from `isAsking`: closing the question turns only that flag off, and the title and
  // message stay as they were.
  const [loss, setLoss] = useState<ReturnType<typeof lossOf>>();
  const [isAsking, setIsAsking] = useState(false);
  const name = user.name || GUEST;
  // Entries without a matching page in `SETTINGS_PAGES` are left out, so no item opens a page that
  // is not there; if none is left, the second divider goes too.
  const pages = USER_MENU_ITEMS.filter(([key]) => SETTINGS_PAGES.some((page) => page.key === key));

  const askToLeave = async () => {
    // A read-only window counts only what `ownRecords` gives; any other waits for the list from
    // storage. This is the one wait, and it must come before the models are read.
    const kept = modelDataDB.isReadOnly ? ownRecords() : await listKept();
    // Only now: the user goes on drawing while the disk answers.
    const next = lossOf(
      listModels(),
      modelsToSave().filter((model) => !isAsFound(model)),
      kept,
    );
    // The text is set together with the flag, so the question opens with the loss just worked out
    // and not with that of an earlier try.
    setLoss(next);
    setIsAsking(!!next);
    if (!next) void signOut();
  };

  return (
    <>
      <Dropdown
        placement="bottom-end"
        menuStyle={{ width: 200 }}
        renderTitle={
          <span className="header-menu-title h-12">
            <Avatar
              size={40}
              src={!user.userId || name === GUEST ? guestAvatar : avatarOf(user)}
              icon={<UserRound size={20} aria-hidden />}
            />
            <span className="max-w-[120px] text-start leading-tight max-lg:hidden">
              <b className="block truncate">{name}</b>
              <span className="block truncate text-xs font-normal text-quiet">
                {user.userType || user.userRole || '일반사용자'}
              </span>
            </span>
          </span>
        }
      >
        <Dropdown.Item variant="header" className="px-3 py-2">
          <b className="block truncate">{accountOf(user)}</b>
          <span className="block truncate text-xs text-quiet">{user.userId || GUEST}</span>
        </Dropdown.Item>
        <Dropdown.Item variant="divider" />
        {pages.map(([menuKey, label, Icon]) => (
          <Dropdown.Item key={menuKey} onClick={() => dispatch(openSettings({ menu: menuKey }))}>
            <Icon size={16} aria-hidden />
            {label}
          </Dropdown.Item>
        ))}
        {pages.length > 0 && <Dropdown.Item variant="divider" />}
        <Dropdown.Item onClick={() => void askToLeave()}>
          <LogOut size={16} aria-hidden />
          Sign Out
        </Dropdown.Item>
      </Dropdown>
      <Question
        isOpen={isAsking}
        type="warning"
        {...loss}
        focusCancel
        confirmText="로그아웃"
        confirmButtonColor="red-600"
        onClose={() => setIsAsking(false)}
        onConfirm={() => void signOut()}
      />
    </>
  );
}
