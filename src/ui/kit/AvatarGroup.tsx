/*
 * Shows a row of avatars up to a limit and ends it with one more that counts those left out. That
 * last one takes its size and shape from the first element among the children, unless
 * `omittedAvatarProps` says otherwise.
 */
import { Children, type ComponentProps, isValidElement, type ReactNode } from 'react';
import { classNames } from './classNames';
import { type AvatarProps, SingleAvatar } from './SingleAvatar';
import { Tooltip } from './Tooltip';

interface Props extends ComponentProps<'div'> {
  maxCount?: number;
  /** Lets the avatars overlap. */
  chained?: boolean;
  omittedAvatarTooltip?: boolean;
  omittedAvatarProps?: AvatarProps;
  omittedAvatarContent?: ReactNode;
  onOmittedAvatarClick?: () => void;
}

export function AvatarGroup({
  maxCount = 3,
  chained = false,
  omittedAvatarTooltip = false,
  omittedAvatarProps,
  omittedAvatarContent,
  onOmittedAvatarClick,
  className,
  children,
  ...rest
}: Props) {
  // `toArray` drops null, undefined and booleans, so children left out by a condition aren't
  // counted.
  const avatars = Children.toArray(children);
  // A `maxCount` of 0 turns the limit off. Five avatars with a limit of 3 give 2: three are drawn,
  // then "+2".
  const omitted = maxCount ? Math.max(0, avatars.length - maxCount) : 0;
  // The avatar that stands for the others is drawn like them.
  const first = avatars.find((avatar) => isValidElement<AvatarProps>(avatar));
  const others = omitted > 0 && (
    <SingleAvatar
      size={first?.props.size}
      shape={first?.props.shape}
      {...omittedAvatarProps}
      onClick={onOmittedAvatarClick}
    >
      {omittedAvatarContent ?? `+${omitted}`}
    </SingleAvatar>
  );
  return (
    <div {...rest} className={classNames('avatar-group', chained && 'avatar-group-chained', className)}>
      {omitted > 0 ? avatars.slice(0, maxCount) : avatars}
      {others && omittedAvatarTooltip ? <Tooltip title={`${omitted} More`}>{others}</Tooltip> : others}
    </div>
  );
}
