import {
  type ComponentProps,
  type CSSProperties,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useEffectEvent,
  useState,
} from 'react';
import { CloseButton } from './CloseButton';
import { classNames } from './classNames';
import { type Status, StatusIcon } from './StatusIcon';

/** How long a card outside the toast service stays after its close button was pressed. */
const REMOVAL_DELAY_MS = 400;

export interface NotificationProps extends Omit<ComponentProps<'div'>, 'title' | 'children'> {
  type?: Status;
  title?: ReactNode;
  children?: ReactNode | (() => ReactNode);
  /** Milliseconds in view after which `onClose` is called; zero or less means never. */
  duration?: number;
  onClose?: (event?: MouseEvent) => void;
  closable?: boolean;
  width?: CSSProperties['width'];
  customIcon?: ReactNode;
  /** Set by the toast service, which takes the card away itself. */
  triggerByToast?: boolean;
}

export function Notification({
  type,
  title,
  children,
  duration = 3000,
  onClose,
  closable = false,
  width = 350,
  customIcon,
  triggerByToast = false,
  className,
  style,
  ...rest
}: NotificationProps) {
  const [phase, setPhase] = useState<'show' | 'hiding' | 'hide'>('show');
  const expire = useEffectEvent(() => onClose?.());

  useEffect(() => {
    if (phase === 'show') {
      if (duration <= 0) return;
      let timer: ReturnType<typeof setTimeout> | undefined;
      // While the window is out of sight, as one that was restored in the background, nobody can read the message.
      const begin = () => {
        clearTimeout(timer);
        if (!document.hidden) timer = setTimeout(() => expire(), duration);
      };
      begin();
      document.addEventListener('visibilitychange', begin);
      return () => {
        clearTimeout(timer);
        document.removeEventListener('visibilitychange', begin);
      };
    }
    if (phase === 'hiding' && !triggerByToast) {
      const timer = setTimeout(() => setPhase('hide'), REMOVAL_DELAY_MS);
      return () => clearTimeout(timer);
    }
  }, [phase, duration, triggerByToast]);

  if (phase === 'hide') return null;

  const text = typeof children === 'function' ? children() : children;
  return (
    <div
      role={type === 'danger' ? 'alert' : 'status'}
      {...rest}
      className={classNames('notification', className)}
      style={{ width, ...style }}
    >
      <div className={classNames('notification-row', !text && 'items-center', closable && 'pe-12')}>
        {customIcon ?? (type && <StatusIcon type={type} size={20} />)}
        <div className="min-w-0 flex-1">
          {title && <div className={classNames('notification-title', Boolean(text) && 'mb-1')}>{title}</div>}
          {text}
        </div>
      </div>
      {closable && (
        <CloseButton
          className="notification-close"
          onClick={(event) => {
            setPhase('hiding');
            onClose?.(event);
          }}
        />
      )}
    </div>
  );
}
