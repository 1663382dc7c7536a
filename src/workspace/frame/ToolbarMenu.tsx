import type { LucideIcon } from 'lucide-react';
import { Dropdown } from '@/ui/kit';
import { MenuIcon } from '@/workspace/commands/MenuIcon';
import type { CommandEntry, MenuGroup, ToolbarMenuEntry } from '@/workspace/commands/toolbarMenus';
import { FavoriteSwitch } from './FavoriteSwitch';

interface Props {
  group: MenuGroup;
  title: string;
  icon: LucideIcon;
  entries: ToolbarMenuEntry[];
  onSelect: (code: string) => void;
}

const MENU_STYLE = { width: 220 };
const ROW_STYLE = { height: 40 };

/** One menu of the header: the label runs a command, the icon makes it a favourite. */
export function ToolbarMenu({ group, title, icon: Icon, entries, onSelect }: Props) {
  const command = ({ shortLabel, label }: CommandEntry) => (
    <Dropdown.Item key={shortLabel} eventKey={shortLabel} style={ROW_STYLE}>
      <FavoriteSwitch group={group} code={shortLabel} />
      {label}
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
        if (entry.type === 'divider') return <Dropdown.Item key={position} variant="divider" />;
        if (entry.type !== 'submenu') return command(entry);
        return (
          <Dropdown.Item
            key={entry.shortLabel}
            style={ROW_STYLE}
            submenu={<Dropdown.Menu style={MENU_STYLE}>{entry.children?.map(command)}</Dropdown.Menu>}
          >
            <span className="favorite-switch">
              <MenuIcon shortLabel={entry.shortLabel} />
            </span>
            {entry.label}
          </Dropdown.Item>
        );
      })}
    </Dropdown>
  );
}
