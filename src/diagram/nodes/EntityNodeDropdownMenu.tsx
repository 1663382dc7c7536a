/*
 * Renders the popup list of commands for one entity, anchored under the button that opened it.
 * Choosing a command first asks the parent to close the menu and then runs the command. Export is
 * handed in by the parent, while the others act on the entity id directly.
 */
import { confirmNodeDelete } from '@/diagram/selection/deletion';
import { classNames, FloatingBox } from '@/ui/kit';
import { copyEntity, showProperties } from './entityCommands';

interface EntityNodeDropdownMenuProps {
  entityId: string;
  opener: HTMLElement;
  onClose: () => void;
  onExport: () => void;
}

/** The commands for one entity. */
export function EntityNodeDropdownMenu({ entityId, opener, onClose, onExport }: EntityNodeDropdownMenuProps) {
  // Viewport coordinates, read again at each render; the anchor below is the button's horizontal
  // centre, 5 pixels under its bottom edge.
  const button = opener.getBoundingClientRect();
  const items = [
    { text: 'Properties', act: () => showProperties(entityId) },
    { text: 'Copy', act: () => copyEntity(entityId) },
    { text: 'Export', act: onExport },
    { text: 'Delete', act: () => confirmNodeDelete(entityId), isDelete: true },
  ];
  return (
    <FloatingBox
      at={{ x: (button.left + button.right) / 2, y: button.bottom + 5 }}
      opener={opener}
      onClose={onClose}
      className="entity-menu"
      label="더보기"
    >
      {items.map(({ text, act, isDelete }) => (
        <button
          key={text}
          type="button"
          className={classNames(isDelete && 'is-delete')}
          onClick={() => {
            onClose();
            act();
          }}
        >
          {text}
        </button>
      ))}
    </FloatingBox>
  );
}
