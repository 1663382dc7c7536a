/*
 * Shows a drawer from the left with a menu of pages for one entity. The key held in the menu's
 * state picks an entry of `PAGES`, and that entry decides what stands beside the menu. Whether the
 * drawer is open is up to the caller, who hears of closing through `onClose`.
 */
import { useState } from 'react';
import type { EntityNodeData } from '@/model/records/nodes';
import { classNames, Drawer } from '@/ui/kit';
import { EntityExportDialog } from './EntityExportDialog';
import './settings.css';

/**
 * Keys must differ: the selection is matched by them and React tells the buttons apart by them.
 * The first entry is the page selected on mount.
 */
const PAGES = [
  { key: 'entityExport', label: 'Export', heading: '' },
  { key: 'entityProperties', label: '속성 설정', heading: '엔터티 속성 설정' },
  { key: 'entityRelations', label: '관계 설정', heading: '엔터티 관계 설정' },
];

interface EntitySettingsDrawerProps {
  isOpen: boolean;
  entityData: EntityNodeData;
  onClose: () => void;
}

/** The settings of one entity. */
export function EntitySettingsDrawer({ isOpen, entityData, onClose }: EntitySettingsDrawerProps) {
  return (
    <Drawer
      isOpen={isOpen}
      onClose={onClose}
      onRequestClose={onClose}
      title="Configuration"
      placement="left"
      // A strip of the page stays in sight: a press on it closes the drawer.
      width="min(1600px, 100vw - 4rem)"
      closable={false}
      showBackdrop={false}
      bodyClass="p-0"
    >
      <DrawerMenusMain entityData={entityData} />
    </Drawer>
  );
}

function DrawerMenusMain({ entityData }: { entityData: EntityNodeData }) {
  const [selectedMenu, setSelectedMenu] = useState(PAGES[0].key);
  // A page with a heading shows it above the entity's name; a page without one, or a key that
  // matches no page, falls through to the export dialog.
  const page = PAGES.find(({ key }) => key === selectedMenu);
  return (
    <div className="entity-settings">
      <nav aria-label="엔터티 설정">
        <h5>엔터티 설정</h5>
        {PAGES.map(({ key, label }) => (
          <button
            key={key}
            type="button"
            className={classNames(key === selectedMenu && 'is-current')}
            onClick={() => setSelectedMenu(key)}
          >
            {label}
          </button>
        ))}
      </nav>
      {page?.heading ? (
        <section>
          <h4>{page.heading}</h4>
          <p>엔터티: {entityData.entityName}</p>
        </section>
      ) : (
        <EntityExportDialog entityData={entityData} />
      )}
    </div>
  );
}
