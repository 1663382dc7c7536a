import { AvatarGroup } from './AvatarGroup';
import { SingleAvatar } from './SingleAvatar';

export type { AvatarProps } from './SingleAvatar';

/** A person's picture, icon or initials. */
export const Avatar = Object.assign(SingleAvatar, { Group: AvatarGroup });
