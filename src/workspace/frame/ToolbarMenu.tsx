/*
 * Turns one menu's entries into a dropdown: dividers, plain commands, and submenus one level deep.
 * A command's code travels as `eventKey` and comes back through the dropdown's `onSelect`, which
 * passes it on to the caller. Presses on the icon stop inside `FavoriteSwitch` and never become a
 * choice.
 */
import { Dropdown } from '@/ui/kit';
import type { Command } from '@/workspace/commands/command';
import type { Menu } from '@/workspace/commands/menus';
import { FavoriteSwitch } from './FavoriteSwitch';

interface Props extends Menu {
  onSelect: (code: string) => void;
}

const MENU_STYLE = { width: 220 };
const ROW_STYLE = { height: 40 };

/** One menu of the header: the label runs a command, the icon makes it a favourite. */
export function ToolbarMenu({ title, icon: Icon, entries, onSelect }: Props) {
  // Serves both levels, so a command looks and acts the same inside a submenu as outside.
  const row = (command: Command) => (
    <Dropdown.Item key={command.code} eventKey={command.code} style={ROW_STYLE}>
      <FavoriteSwitch command={command} />
      {command.label}
    </Dropdown.Item>
  );
  return (
    <Dropdown
      renderTitle={
        <span className="header-menu-title">
          <Icon size={16} strokeWidth={1.75} aria-hidden />
          {title}
        </span>
      }
      menuStyle={MENU_STYLE}
      onSelect={(code) => code && onSelect(code)}
    >
      {entries.map((entry, position) => {
        // biome-ignore lint/suspicious/noArrayIndexKey: dividers have nothing else, and the list is fixed
        if (entry === 'divider') return <Dropdown.Item key={position} variant="divider" />;
        if (!entry.commands) return row(entry);
        // The heading of a submenu has no `eventKey`, hence no code to run, and its icon is a
        // plain span: only single commands can become favourites.
        return (
          <Dropdown.Item
            key={entry.code}
            style={ROW_STYLE}
            submenu={<Dropdown.Menu style={MENU_STYLE}>{entry.commands.map(row)}</Dropdown.Menu>}
          >
            <span className="favorite-switch">
              <entry.icon size={20} strokeWidth={1.75} aria-hidden />
            </span>
            {entry.label}
          </Dropdown.Item>
        );
      })}
    </Dropdown>
  );
}
