/*
 * Chooses and shows the popup that a row has asked for: symbol menu, warnings or text style. The
 * parent holds which one is open and supplies the attribute as it is now; choices go straight to
 * the editing functions with the entity and attribute ids. Each popup is placed from the rectangle
 * of the button that opened it.
 */
import { useLayoutEffect } from 'react';
import { changeStyle, setSymbol } from '@/editing/attributes';
import { SYMBOL_ENTRIES } from '@/model/attributes/symbols';
import type { AttrItem } from '@/model/records/attributes';
import { classNames, FloatingBox } from '@/ui/kit';
import { AttributeStylePopover } from './AttributeStylePopover';
import { type RowPopup, SYMBOL_CLASSES } from './AttrRow';

export interface OpenPopup {
  kind: RowPopup;
  /**
   * An id and not the item, so an open popup follows changes to the attribute.
   */
  itemId: string;
  opener: Element;
}

interface AttributePopupsProps {
  popup: OpenPopup;
  entityId: string;
  item: AttrItem | undefined;
  warnings: string[] | undefined;
  onClose: () => void;
}

/** What a row opens beside itself; one at a time. */
export function AttributePopups({ popup, entityId, item, warnings, onClose }: AttributePopupsProps) {
  const { kind, opener } = popup;
  // A popup goes with the button that opened it.
  useLayoutEffect(() => {
    // There is no dependency list on purpose: the button can vanish with any render, so this is
    // checked after each one, before the browser paints.
    if (!opener.isConnected) onClose();
  });
  // The attribute may have been deleted while its popup was open.
  if (!item) return null;
  if (kind === 'symbol') return <SymbolMenu {...{ entityId, item, opener, onClose }} />;
  if (kind === 'warnings') {
    // The last warning can disappear while the popup is open; then there is nothing to list.
    return warnings ? <AttributeWarningsPopup {...{ warnings, opener, onClose }} /> : null;
  }
  return (
    <AttributeStylePopover
      opener={opener}
      currentStyles={item.style}
      onClose={onClose}
      onStyleChange={(style) => changeStyle(entityId, item.id, style)}
    />
  );
}

type Opened = { opener: Element; onClose: () => void };

function SymbolMenu({ entityId, item, opener, onClose }: Opened & { entityId: string; item: AttrItem }) {
  const icon = opener.getBoundingClientRect();
  return (
    <FloatingBox
      at={{ x: icon.left, y: icon.bottom + 2 }}
      opener={opener}
      onClose={onClose}
      className="symbol-menu"
      label="속성 구분"
    >
      {SYMBOL_ENTRIES.map(({ symbol, name }) => (
        <button
          key={symbol}
          type="button"
          className={classNames('symbol-entry', item.symbol === symbol && 'is-current')}
          onClick={() => {
            // The menu closes before the symbol is written, so it does not stay up for the change
            // it caused.
            onClose();
            setSymbol(entityId, item.id, symbol);
          }}
        >
          <span className={`attr-symbol ${SYMBOL_CLASSES[symbol]}`}>{symbol}</span>
          {name}
        </button>
      ))}
    </FloatingBox>
  );
}

function AttributeWarningsPopup({ warnings, opener, onClose }: Opened & { warnings: string[] }) {
  // The popup starts 190 pixels left of the icon but at least 8 from the window's edge: an icon at
  // 400 gives 210, one at 150 gives -40 and so 8.
  const icon = opener.getBoundingClientRect();
  return (
    <FloatingBox
      at={{ x: Math.max(8, icon.left - 190), y: Math.max(8, icon.top - 10) }}
      opener={opener}
      onClose={onClose}
      className="warnings-popup"
      label="속성 주의사항"
      title="속성 주의사항"
    >
      {warnings.map((text) => (
        <p key={text}>{text}</p>
      ))}
    </FloatingBox>
  );
}
