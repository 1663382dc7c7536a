/*
 * Shows a bell with a menu of notifications and lets the user mark them read, one at a time or all
 * together. Both ways go through `read`, which replaces the list in the component's state; the dot
 * on the bell and the dot of each row follow from that list.
 */
import { Bell, CalendarClock, CircleCheck, CircleX, MailCheck } from 'lucide-react';
import { useState } from 'react';
import { Avatar, Badge, Button, classNames, Dropdown, Tooltip, useColorByName } from '@/ui/kit';
import { SAMPLE_NOTIFICATIONS, type UserNotification } from './notifications';

/** The user's notifications, with a dot on the bell while one is unread. */
export function NotificationDropdown() {
  // Read marks live only in this state, so they start over from the samples at each mount.
  const [list, setList] = useState(SAMPLE_NOTIFICATIONS);
  const bell = <Bell size={18} strokeWidth={1.75} aria-label="알림" />;
  // Takes a test for the entries to mark. Those that match are copied with `readed` set, the
  // others keep their identity, so a row can pick itself out with `===`.
  const read = (isRead: (entry: UserNotification) => boolean) =>
    setList(list.map((entry) => (isRead(entry) ? { ...entry, readed: true } : entry)));

  // The rows are buttons inside `header` items, not items of their own, and so a press leaves the
  // menu open. With `tabIndex` -1 they are reached by the arrow keys, not by Tab.
  return (
    <Dropdown
      placement="bottom-end"
      menuClass="min-w-[280px] md:min-w-[340px]"
      renderTitle={
        <span className="header-button">
          {list.every((entry) => entry.readed) ? (
            bell
          ) : (
            <Badge badgeStyle={{ top: 3, right: 6 }}>{bell}</Badge>
          )}
        </span>
      }
    >
      <Dropdown.Item variant="header" className="flex items-center justify-between px-3 py-1.5">
        <h6>Notifications</h6>
        <Tooltip title="Mark all as read">
          <Button
            variant="plain"
            shape="circle"
            size="sm"
            icon={<MailCheck />}
            role="menuitem"
            tabIndex={-1}
            onClick={() => read(() => true)}
          />
        </Tooltip>
      </Dropdown.Item>
      <Dropdown.Item variant="header" className="max-h-72 overflow-y-auto">
        {list.map((entry) => (
          <button
            key={entry.id}
            type="button"
            role="menuitem"
            tabIndex={-1}
            className="flex w-full gap-3 border-b border-gray-200 px-3 py-2.5 text-start -outline-offset-2 last:border-b-0 hover:bg-gray-100 dark:border-gray-600 dark:hover:bg-gray-600"
            onClick={() => read((other) => other === entry)}
          >
            <NotificationAvatar {...entry} />
            <span className="grow">
              {entry.target && <b>{entry.target} </b>}
              {entry.description}
              <span className="block text-xs text-quiet">{entry.date}</span>
            </span>
            <span
              className={classNames(
                'mt-1.5 size-1.5 shrink-0 rounded-full',
                entry.readed ? 'bg-gray-300 dark:bg-gray-500' : 'bg-blue-600',
              )}
            />
          </button>
        ))}
      </Dropdown.Item>
    </Dropdown>
  );
}

function NotificationAvatar({ type, target, status }: UserNotification) {
  // Called ahead of the branches because a hook must run on each render, though only type 0 uses
  // the colour.
  const colorOf = useColorByName();
  // The first two characters stand in for a picture: a target of "Minsu" shows "Mi".
  if (type === 0) return <Avatar className={`text-white ${colorOf(target)}`}>{target.slice(0, 2)}</Avatar>;
  if (type === 1) {
    return <Avatar className="bg-blue-100 text-blue-600" icon={<CalendarClock size={20} aria-hidden />} />;
  }
  // Whatever is neither type 0 nor type 1 ends here, and a status other than `succeed` gets the
  // red cross.
  return status === 'succeed' ? (
    <Avatar className="bg-emerald-100 text-emerald-600" icon={<CircleCheck size={20} aria-hidden />} />
  ) : (
    <Avatar className="bg-red-100 text-red-600" icon={<CircleX size={20} aria-hidden />} />
  );
}
