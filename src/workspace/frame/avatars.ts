import type { UserState } from '@/core/state/userSlice';
import { assetUrl } from '@/core/support/edition';

const FOLDER = assetUrl('img/avatars');

const DEFAULT_AVATAR_PATH = `${FOLDER}/default.svg`;

/** The pictures a user can choose from: the plain one, then portraits. */
export const avatarOptions = [
  { id: 'default', name: '기본', path: DEFAULT_AVATAR_PATH },
  ...Array.from({ length: 14 }, (_, i) => ({
    id: `avatar-${i + 1}`,
    name: `아바타 ${i + 1}`,
    path: `${FOLDER}/avartar${i + 1}.png`,
  })),
];

/** The picture that a user has chosen. Only those on offer are shown: an address from elsewhere would learn of him. */
export function avatarOf({ userConfigCn }: Pick<UserState, 'userConfigCn'>): string {
  const chosen = avatarOptions.find(({ path }) => path === userConfigCn.avatarPath);
  return chosen?.path ?? DEFAULT_AVATAR_PATH;
}

/** A portrait for somebody who has no picture of his own. */
export function pickRandomAvatar(): string {
  const [, ...portraits] = avatarOptions;
  return portraits[Math.floor(Math.random() * portraits.length)].path;
}
