import type { ComponentProps } from 'react';
import { Avatar } from './Avatar';
import { Tooltip } from './Tooltip';
import { useColorByName } from './useColorByName';

type GroupProps = ComponentProps<typeof Avatar.Group>;

export interface UserAvatarsProps<User> extends Omit<GroupProps, 'children'> {
  users: User[];
  /** The fields of a user that hold the name and the picture. */
  nameKey?: string;
  imgKey?: string;
}

const initialOf = (name: string) => [...name.trim()][0];

/** A group of users: each by picture or initial, with the full name as hint. */
export function UserAvatars<User extends object>({
  users,
  nameKey = 'name',
  imgKey = 'img',
  chained = true,
  omittedAvatarTooltip = true,
  omittedAvatarProps,
  ...group
}: UserAvatarsProps<User>) {
  const colorOf = useColorByName();
  const look = { shape: 'circle', size: 30 } as const;
  const textOf = (user: User, key: string) => {
    const text = (user as Record<string, unknown>)[key];
    return typeof text === 'string' ? text : '';
  };
  return (
    <Avatar.Group
      {...group}
      chained={chained}
      omittedAvatarTooltip={omittedAvatarTooltip}
      omittedAvatarProps={{ ...look, ...omittedAvatarProps }}
    >
      {users.map((user, at) => {
        const name = textOf(user, nameKey);
        const picture = textOf(user, imgKey);
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: two users may bear the same name
          <Tooltip key={at} title={name}>
            <Avatar
              {...look}
              src={picture || undefined}
              className={picture ? undefined : `${colorOf(name)} text-white`}
            >
              {initialOf(name)}
            </Avatar>
          </Tooltip>
        );
      })}
    </Avatar.Group>
  );
}
