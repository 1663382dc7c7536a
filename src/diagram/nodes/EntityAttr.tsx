/*
 * Lists the attributes of one entity and holds what its rows share: selection, open popup and
 * drag. The store supplies the items, the view mode and the focus; from these come the rows shown,
 * their warnings and their suggested physical names. Keys reach the list through a handler that is
 * registered while this entity has the focus, and mouse actions come back from the rows as
 * callbacks. Rows are memoised, so those callbacks should keep their identity between renders.
 */
import { memo, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { activeModel, type RootState, useAppSelector } from '@/core/state/store';
import { useNameDecomposition } from '@/core/state/useNameDecomposition';
import { itemsOfGroup } from '@/editing/attributes';
import { computeAttributeWarnings } from '@/model/attributes/attributeWarnings';
import { firstPhysicalName } from '@/model/attributes/decomposeName';
import { physicalNameIn } from '@/model/attributes/nameColumns';
import { isShownRow, ROW_HEIGHT } from '@/model/layout/boxSize';
import type { AttrItem } from '@/model/records/attributes';
import { findAttrGroup } from '@/model/records/lookups';
import { carriesLine } from '@/model/relationships/carriedKeys';
import { AttributePopups, type OpenPopup } from './AttributePopups';
import { AttrRow, type RowPopup } from './AttrRow';
import { registerEntityKeyboardHandler } from './entityKeyboard';
import { handleListKey } from './listKeys';
import { COLUMN_GAP, shiftOf, useRowDrag } from './useRowDrag';

/**
 * One shared object, because the component compares the selection with it by identity to see
 * whether there is anything to clear.
 */
const NO_SELECTION: ReadonlySet<string> = new Set();
const NO_WARNINGS = new Map<string, string[]>();

const hoveredLine = ({ base }: RootState) => base.common.hoveredEdgeId;
/**
 * The focus id belongs to a line only while the focus area is 'edge'; in other areas it names
 * something else.
 */
const focusedLine = ({ base: { common } }: RootState) =>
  common.focusInfo.focusArea === 'edge' ? common.focusInfo.id : undefined;

/** The attributes of an entity: one row each, edited in place. */
export const EntityAttr = memo(function EntityAttr({
  entityId,
  columnCount = 1,
  isFit,
  tableName,
}: {
  entityId: string;
  columnCount?: number;
  isFit: boolean;
  tableName: string;
}) {
  const group = useAppSelector((state) => findAttrGroup(state.base.common.modelInfo.attrs, entityId));
  // Any mode other than 'L' is treated as physical.
  const isPhysical = useAppSelector((state) => state.base.common.diagramMode !== 'L');
  const viewMode = useAppSelector((state) => state.base.common.viewMode);
  // For an entity without the focus this is undefined, so moving from row to row elsewhere does
  // not draw it again.
  const focusedId = useAppSelector(({ base: { common } }) =>
    common.focusInfo.entityId === entityId ? common.focusInfo.attrId : undefined,
  );
  // Kept apart from focusedId: an entity can have the focus with no attribute open, and it needs
  // its key handler then too.
  const isInFocus = useAppSelector(({ base }) => base.common.focusInfo.entityId === entityId);
  const items = itemsOfGroup(group, entityId);
  const lines = [useLineInto(items, hoveredLine), useLineInto(items, focusedLine)];
  const { decomposeColumnName } = useNameDecomposition();
  const shown = useMemo(
    () => items.filter((item) => isShownRow(item, viewMode, focusedId)),
    [items, viewMode, focusedId],
  );
  const warnings = useWarnings(items, isPhysical, focusedId !== undefined);

  const [selection, setSelection] = useState(NO_SELECTION);
  const [popup, setPopup] = useState<OpenPopup>();
  const list = useRef<HTMLDivElement>(null);
  const { drag, startDrag } = useRowDrag(entityId, list, shown, columnCount);

  const isFocusHere = focusedId !== undefined;
  // A selection lives only as long as an attribute here has the focus. State is set during the
  // render, which is allowed because the identity check makes it happen once; a fresh empty Set in
  // place of the constant would loop.
  if (!isFocusHere && selection !== NO_SELECTION) setSelection(NO_SELECTION);

  // Lets the key handler and findNeighbour read current values without being made anew, so the
  // handler need not be registered again for each keystroke.
  const latest = useRef({ entityId, items, isPhysical, shown, focusedId, selection, select: setSelection });
  latest.current = { entityId, items, isPhysical, shown, focusedId, selection, select: setSelection };
  // The function returned by the registration is the cleanup: the handler goes when the focus
  // leaves this entity or the component unmounts.
  useEffect(() => {
    if (!isInFocus) return;
    return registerEntityKeyboardHandler(entityId, {
      onKeyDown: (event) => handleListKey(event, { ...latest.current, list: list.current }),
    });
  }, [entityId, isInFocus]);

  // Looks among the rows on show, not among all items. Past either end, as with step -1 from the
  // first row, the index finds nothing and the result is undefined, as it is for an unknown id.
  const findNeighbour = useCallback((itemId: string, step: 1 | -1) => {
    const rows = latest.current.shown;
    const index = rows.findIndex((item) => item.id === itemId);
    return index < 0 ? undefined : rows[index + step];
  }, []);
  // Asking again for the popup that is already open closes it; another kind or another attribute
  // replaces it.
  const open = useCallback(
    (kind: RowPopup, item: AttrItem, opener: Element) =>
      setPopup((before) =>
        before?.kind === kind && before.itemId === item.id ? undefined : { kind, itemId: item.id, opener },
      ),
    [],
  );

  // Seven rows in two columns give ceil(3.5) = 4 per column. An empty list still gets 1, since a
  // CSS repeat of 0 is not valid.
  const rowsPerColumn = Math.max(1, Math.ceil(shown.length / columnCount));
  // In a fit box the compact view still renders the attributes it omits, in a second grid below,
  // because the box is as wide as the text of all of them.
  const leftOut = isFit && viewMode === 'compact' ? items.filter((item) => !shown.includes(item)) : [];
  // One attribute with a quality result is enough for all rows to show an indicator, empty where
  // there is none.
  const isSurveyed = items.some(({ qualityResult }) => qualityResult);
  // Builds a row for either grid. A name is suggested only in the physical view, and only if the
  // attribute has a logical name to decompose and no stored physical one.
  const row = (item: AttrItem, index: number) => (
    <AttrRow
      // Rows share one field: an input method forgets a letter typed while the keyboard goes to another. Figures may be
      // pinned beside a row that has them, which stays for itself.
      key={item.id === focusedId && !item.qualityResult ? 'open' : item.id}
      entityId={entityId}
      item={item}
      isPhysical={isPhysical}
      columnName={physicalNameIn(items, item)}
      suggestion={
        isPhysical && !item.physicalName && item.text ? firstPhysicalName(decomposeColumnName(item.text)) : ''
      }
      isFocused={item.id === focusedId}
      isSelected={selection.has(item.id)}
      isHighlighted={lines.some((line) => line && carriesLine(item, line))}
      warningCount={warnings.get(item.id)?.length ?? 0}
      isSurveyed={isSurveyed}
      tableName={tableName}
      isFit={isFit}
      dragState={drag && (drag.id === item.id ? 'dragged' : 'other')}
      shift={drag && shiftOf(index, drag, rowsPerColumn, list.current)}
      findNeighbour={findNeighbour}
      onOpen={open}
      onGrip={startDrag}
    />
  );
  const gridTemplateColumns = `repeat(${columnCount}, minmax(0, 1fr))`;
  return (
    <>
      <div
        ref={list}
        className="entity-attributes"
        style={{
          gridTemplateRows: `repeat(${rowsPerColumn}, ${ROW_HEIGHT}px)`,
          gridTemplateColumns,
          columnGap: COLUMN_GAP,
        }}
        onClickCapture={() => setSelection(NO_SELECTION)}
      >
        {shown.map(row)}
        {popup && (
          <AttributePopups
            popup={popup}
            entityId={entityId}
            item={items.find((item) => item.id === popup.itemId)}
            warnings={warnings.get(popup.itemId)}
            onClose={() => setPopup(undefined)}
          />
        )}
      </div>
      {leftOut.length > 0 && (
        <div className="entity-attributes is-left-out" style={{ gridTemplateColumns, columnGap: COLUMN_GAP }}>
          {leftOut.map(row)}
        </div>
      )}
    </>
  );
});

/** The line that `select` finds, if it brings any of these attributes: no other box is drawn again for it. */
const useLineInto = (items: AttrItem[], select: (state: RootState) => string | null | undefined) =>
  useAppSelector((state) => {
    const line = select(state);
    return line && items.some((item) => carriesLine(item, line)) ? line : undefined;
  });

/** Only the entity that is being edited tells what is doubtful. */
function useWarnings(items: AttrItem[], isPhysical: boolean, isActive: boolean): Map<string, string[]> {
  // An entity that is not being edited selects undefined, so changes to lines do not draw it
  // again; it then gets the shared empty map.
  const edges = useAppSelector((state) => (isActive ? state.base.common.modelInfo.edges : undefined));
  return useMemo(
    () => (edges ? computeAttributeWarnings(items, { ...activeModel(), edges }, isPhysical) : NO_WARNINGS),
    [items, edges, isPhysical],
  );
}
