import { useState } from 'react';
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
  const button = opener.getBoundingClientRect();
  // Whoever opened it by key goes on in it by key, and comes back.
  const [isByKey] = useState(() => opener.matches(':focus-visible'));
  const close = () => {
    if (isByKey) opener.focus();
    onClose();
  };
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
      onClose={close}
      onPressOutside={onClose}
      className="entity-menu"
      label="더보기"
    >
      {items.map(({ text, act, isDelete }, i) => (
        <button
          key={text}
          type="button"
          // biome-ignore lint/a11y/noAutofocus: the menu was just asked for
          autoFocus={isByKey && i === 0}
          className={classNames(isDelete && 'is-delete')}
          onClick={() => {
            close();
            act();
          }}
        >
          {text}
        </button>
      ))}
    </FloatingBox>
  );
}
