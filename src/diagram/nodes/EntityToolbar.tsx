/*
 * Draws a row of icon buttons that delete an entity or change how its node is displayed, and hosts
 * the dropdown menu and the settings drawer. The display buttons read the current state from the
 * node data and write a small patch through updateEntity, so the model and not this component
 * holds size, width and column count. Local state covers just the open menu and the open drawer.
 * Both are rendered inside the toolbar element.
 */
import {
  Columns2,
  Columns3,
  Columns4,
  Ellipsis,
  type LucideIcon,
  Maximize2,
  Minimize2,
  MoveHorizontal,
  RectangleVertical,
  Trash2,
} from 'lucide-react';
import { useState } from 'react';
import { useAppSelector } from '@/core/state/store';
import { confirmNodeDelete } from '@/diagram/selection/deletion';
import { useHasLineTools } from '@/diagram/view/lineMenu';
import { useTools } from '@/diagram/view/useTools';
import { updateEntity } from '@/editing/entities';
import type { EntityNodeData } from '@/model/records/nodes';
import { classNames } from '@/ui/kit';
import { EntityNodeDropdownMenu } from './EntityNodeDropdownMenu';
import { EntitySettingsDrawer } from './settings/EntitySettingsDrawer';

/**
 * Indexed by the current column count minus one. An entry shows the icon and colour of the present
 * state, while its label and next describe what a click leads to; the last entry wraps round to 1.
 */
const COLUMNS = [
  { Icon: RectangleVertical, next: 2, color: '', label: 'Show attributes in 2 columns' },
  { Icon: Columns2, next: 3, color: 'is-blue', label: 'Show attributes in 3 columns' },
  { Icon: Columns3, next: 4, color: 'is-green', label: 'Show attributes in 4 columns' },
  { Icon: Columns4, next: 1, color: 'is-amber', label: 'Show attributes in 1 column' },
];

/** The buttons beside the selected entity. */
export function EntityToolbar({ id, data }: { id: string; data: EntityNodeData }) {
  const tools = useTools<HTMLDivElement>('.react-flow__node');
  // Reduced to a boolean, so moving the focus from one attribute to another leaves the value
  // unchanged.
  const hasRowTools = useAppSelector(({ base: { common } }) => !!common.focusInfo.attrId);
  // The hook stands first because || skips its right side: after hasRowTools it would run in some
  // renders and not in others, which React forbids. The result just adds a class, so the toolbar
  // stays mounted and keeps its menu and drawer state.
  const isAway = useHasLineTools() || hasRowTools;
  const isFit = data.sizeMode === 'fit';
  const isWide = !!data.isExpanded;
  // A missing count means 1, and values outside 1 to 4 are clamped. With 3 the index is 2, so a
  // click writes 4; with 9 the count becomes 4, the index 3, and a click writes 1.
  const columns = COLUMNS[Math.min(Math.max(data.columnCount ?? 1, 1), 4) - 1];
  /** The button that the menu hangs below while it is open. */
  const [menuOpener, setMenuOpener] = useState<HTMLElement>();
  // Kept here and not in the menu, because Export closes the menu before it opens the drawer, and
  // state inside the menu would be gone by then.
  const [isDrawerOpen, setDrawerOpen] = useState(false);
  const change = (patch: Partial<EntityNodeData>) => updateEntity(id, patch);

  const button = (
    title: string,
    label: string,
    color: string,
    Icon: LucideIcon,
    act: (button: HTMLElement) => void,
  ) => (
    <button
      type="button"
      title={title}
      aria-label={label}
      className={classNames('entity-tool', color)}
      onClick={(event) => {
        event.stopPropagation();
        // currentTarget is the button itself even when the press lands on the icon within it; the
        // menu needs that element to measure its position.
        act(event.currentTarget);
      }}
    >
      <Icon size={14} />
    </button>
  );

  return (
    <div {...tools} className={classNames('entity-toolbar nodrag nopan', isAway && 'invisible')}>
      {button('엔터티 삭제', 'Delete entity', 'is-red', Trash2, () => confirmNodeDelete(id))}
      {button('더보기', 'More options', '', Ellipsis, (opener) =>
        setMenuOpener(menuOpener ? undefined : opener),
      )}
      {isFit
        ? button('기본 크기로', 'Restore default size', 'is-blue', Maximize2, () =>
            change({ sizeMode: 'default' }),
          )
        : button('속성 크기에 맞춤', 'Fit to content', '', Minimize2, () => change({ sizeMode: 'fit' }))}
      {isWide
        ? button('너비 축소', 'Shrink entity width', 'is-blue', MoveHorizontal, () =>
            change({ isExpanded: false }),
          )
        : button('너비 확장', 'Expand entity width', '', MoveHorizontal, () => change({ isExpanded: true }))}
      {button(`속성 ${columns.next}열로 표시`, columns.label, columns.color, columns.Icon, () =>
        change({ columnCount: columns.next }),
      )}
      {menuOpener && (
        <EntityNodeDropdownMenu
          entityId={id}
          opener={menuOpener}
          onClose={() => setMenuOpener(undefined)}
          onExport={() => setDrawerOpen(true)}
        />
      )}
      <EntitySettingsDrawer isOpen={isDrawerOpen} entityData={data} onClose={() => setDrawerOpen(false)} />
    </div>
  );
}
