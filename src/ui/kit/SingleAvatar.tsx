/*
 * Draws a picture, an icon or a short text in a box of fixed size, as a button when there is
 * something to do on a press and as a span otherwise. The picture comes first; without one, or
 * once it has failed to load, the icon takes its place, and without an icon the text. That text is
 * measured after layout and shrunk to the room the box leaves it.
 */
import { type ComponentProps, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { classNames } from './classNames';

const SIZES = { sm: 32, md: 40, lg: 48 };
const DEFAULT_COLORS = 'bg-gray-400 text-gray-100 dark:bg-gray-600';
const INITIALS_MARGIN_PX = 8;

export interface AvatarProps extends Omit<ComponentProps<'span'>, 'onClick'> {
  src?: string;
  icon?: ReactNode;
  shape?: 'circle' | 'rounded' | 'square';
  size?: keyof typeof SIZES | number;
  onClick?: () => void;
}

/** Draws its text smaller when it is wider than the avatar. */
function Initials({ children, room }: { children: ReactNode; room: number }) {
  const text = useRef<HTMLSpanElement>(null);
  const [scale, setScale] = useState(1);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text has another width
  useLayoutEffect(() => {
    const width = text.current?.offsetWidth;
    // A width of 0, as for an empty text, keeps the former scale and avoids a division by zero. In
    // the 40 px avatar the room is 32, so a text 48 px wide is drawn at 0.67 and one 20 px wide
    // stays at 1.
    if (width) setScale(Math.min(1, room / width));
  }, [children, room]);
  return (
    <span ref={text} className="whitespace-nowrap" style={{ scale }}>
      {children}
    </span>
  );
}

export function SingleAvatar({
  src,
  icon,
  children,
  shape = 'circle',
  size = 'md',
  className,
  style,
  onClick,
  ...rest
}: AvatarProps) {
  // Holds the address that failed instead of a flag, so a new `src` is tried without any reset.
  const [missing, setMissing] = useState<string>();
  const pixels = typeof size === 'number' ? size : (SIZES[size] ?? SIZES.md);
  // One background class from outside drops all default colours, that of the text included. A
  // prefixed class such as `hover:bg-red-500` does not count.
  const isColored = /(^| )bg-/.test(className ?? '');
  const hasPicture = src && src !== missing;

  const shared = {
    className: classNames('avatar', `avatar-${shape}`, !isColored && DEFAULT_COLORS, className),
    style: { width: pixels, height: pixels, ...style },
  };
  const content = hasPicture ? (
    <img src={src} alt="" onError={() => setMissing(src)} />
  ) : (
    (icon ?? <Initials room={pixels - INITIALS_MARGIN_PX}>{children}</Initials>)
  );

  if (!onClick) {
    return (
      <span {...rest} {...shared}>
        {content}
      </span>
    );
  }
  return (
    // The two elements share every property that an avatar is given.
    <button {...(rest as ComponentProps<'button'>)} {...shared} type="button" onClick={onClick}>
      {content}
    </button>
  );
}
