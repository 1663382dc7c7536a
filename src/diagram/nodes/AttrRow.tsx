/*
 * Draws one attribute of an entity as a row: warning and quality marks, symbol, name, data type
 * and tools. The row in focus swaps its name for an input field. What is typed there lives in a
 * local draft, goes to keepTypedAttribute as it changes, and reaches the model through
 * renameAttribute once commit runs, either from the field or when the row lets go of its
 * attribute. Opening popups, dragging and finding the neighbouring row are left to the parent
 * through callbacks.
 */
import { TriangleAlert } from 'lucide-react';
import { type CSSProperties, type MouseEvent, memo, useEffect, useRef, useState } from 'react';
import { belongsToLine, renameAttribute, updateAttribute } from '@/editing/attributes';
import { forgetTypedName, keepTypedAttribute } from '@/editing/typedNames';
import { typeText } from '@/model/attributes/typeText';
import type { AttrItem, AttrSymbol } from '@/model/records/attributes';
import { isCompleteName } from '@/model/records/names';
import { isCarried } from '@/model/relationships/carriedKeys';
import { classNames } from '@/ui/kit';
import { AttrNameField, type FindNeighbour } from './AttrNameField';
import { AttrTools } from './AttrTools';
import { focusAttribute } from './attributeFocus';
import { NameText } from './NameText';
import { QualityIndicator } from './quality/QualityIndicator';
import { readableColor } from './readableColor';
import { removeRow } from './removeRow';

export type RowPopup = 'symbol' | 'style' | 'warnings';

interface AttrRowProps {
  entityId: string;
  item: AttrItem;
  isPhysical: boolean;
  /** The physical name as scripts have it; the open field has the stored one. */
  columnName: string;
  /** What stands for a physical name that is not stored. */
  suggestion: string;
  isFocused: boolean;
  isSelected: boolean;
  /** The row is under the pointer in a drag; others keep still. */
  dragState?: 'dragged' | 'other';
  /** A line that carries the attribute is pointed at. */
  isHighlighted: boolean;
  warningCount: number;
  isSurveyed: boolean;
  /** The box is as wide as its text: each row keeps room for its other name and its type. */
  isFit: boolean;
  tableName: string;
  shift?: string;
  findNeighbour: FindNeighbour;
  /**
   * The opener is the clicked button itself: the popup takes its position from it and closes once
   * it has left the page.
   */
  onOpen: (popup: RowPopup, item: AttrItem, opener: Element) => void;
  onGrip: (item: AttrItem) => void;
}

/**
 * A symbol without an entry here has no class, and the row then hides its symbol button.
 */
export const SYMBOL_CLASSES: Partial<Record<AttrSymbol, string>> = {
  '#': 'attr-symbol-identifier',
  '*': 'attr-symbol-mandatory',
  o: 'attr-symbol-optional',
};

/**
 * Takes an element out of sight but keeps its space, so the name does not shift sideways when a
 * symbol is missing.
 */
const HIDDEN: CSSProperties = { visibility: 'hidden' };

/** Older models have the length in a field of another name. */
const typeLabel = (item: AttrItem): string =>
  typeText({ ...item, dataLength: item.dataLength || (item.length as AttrItem['dataLength']) });

/**
 * The highlight wins over the attribute's own colour, and that wins over the grey of a guess. A
 * guessed name with '#c62828' is drawn in the readable form of that red; with '#000000' it has no
 * own colour and falls back to the guess colour.
 */
function nameStyle(item: AttrItem, isGuess: boolean, isHighlighted: boolean): CSSProperties {
  const { fontColor, bold, italic, strikethrough } = item.style ?? {};
  // Black is what a name has anyway; on a dark page that is white.
  const ownColor = fontColor && fontColor !== '#000000' ? readableColor(fontColor) : undefined;
  return {
    color: isHighlighted ? 'var(--attr-highlight)' : ownColor || (isGuess ? 'var(--attr-guess)' : undefined),
    fontWeight: item.isIdentifier || bold || isHighlighted ? 700 : undefined,
    fontStyle: italic ? 'italic' : undefined,
    textDecoration: strikethrough ? 'line-through' : undefined,
  };
}

export const AttrRow = memo(function AttrRow(props: AttrRowProps) {
  const { entityId, item, isPhysical, suggestion, isFocused, dragState, warningCount, onOpen } = props;
  // The open field has to start from what is stored, or committing it could store a name that was
  // only derived for display.
  const physicalName = isFocused ? item.physicalName : props.columnName;
  const stored = (isPhysical ? physicalName : item.text) ?? '';
  // The draft remembers its attribute because one mounted row can be handed another item. Text
  // typed for the previous attribute then no longer matches item.id and is not shown for the new
  // one.
  const [draft, setDraft] = useState<{ itemId: string; text: string }>();
  const typed = draft?.itemId === item.id ? draft.text : undefined;
  // commit is created once and would otherwise see the values of the first render for good.
  // Through this ref it reads the current draft and mode.
  const latest = useRef({ draft, isPhysical });
  latest.current = { draft, isPhysical };
  // The suggestion stands in for an empty physical name only. In the logical view an empty name
  // stays empty.
  const modelName = isPhysical ? stored || suggestion : stored;
  // With ?? a draft of '' counts as typed, so a field that was emptied stays empty instead of
  // springing back to the stored name or the suggestion.
  const name = typed ?? modelName;

  // The ref is written before the state, so a commit that follows in the same event already finds
  // the last letter without waiting for a render.
  const type = (text: string) => {
    latest.current.draft = { itemId: item.id, text };
    setDraft(latest.current.draft);
    keepTypedAttribute(entityId, item.id, text, isPhysical);
  };
  // Writes the draft under the id it was typed for, since the row may show another attribute by
  // now. The draft is cleared before the rename, so a second call, such as the one from the
  // effect's cleanup, finds nothing and returns true. Otherwise the result says whether the rename
  // went through.
  const commit = useRef((): boolean => {
    const { draft: last, isPhysical: isPhysicalName } = latest.current;
    if (!last) return true;
    latest.current.draft = undefined;
    setDraft(undefined);
    forgetTypedName();
    return renameAttribute(entityId, last.itemId, last.text, isPhysicalName).isDone;
  }).current;

  // Stays the same while one attribute is open. When it changes or the row unmounts, the cleanup
  // of the effect below commits the draft that is left.
  const openId = isFocused ? item.id : undefined;
  // A field that closes by itself, because its box left the view, keeps what was typed.
  useEffect(() => (openId ? () => void commit() : undefined), [openId, commit]);

  const isForeignKey = isCarried(item);
  const foreignKeyMark = isForeignKey ? ' (FK)' : '';
  // A physical name counts as a guess while nothing is stored and nothing has been typed. The
  // first letter typed takes the guess colour away.
  const look = nameStyle(item, isPhysical && !stored && !typed, props.isHighlighted);
  const symbolClass = SYMBOL_CLASSES[item.symbol ?? ''];
  // The type gives way to the tools in the focused and in the dragged row. In a fit box its button
  // is still rendered, only invisible, so the width holds.
  const isTypeShown = isPhysical && !isFocused && dragState !== 'dragged';
  const shownName = <NameText name={name || '\u00a0'.repeat(9)} style={look} />;
  const hasTools = isFocused && !dragState;
  // Without stopping the event here, the click would go on to the row's own handler and put the
  // focus on the attribute as well.
  const open = (popup: RowPopup) => (event: MouseEvent<HTMLButtonElement>) => {
    event.stopPropagation();
    onOpen(popup, item, event.currentTarget);
  };

  // Only the field goes on to the next row. Buttons are each row's own: popups close with them, tools find their place.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the keys belong to the name field
    <div
      className={classNames(
        'attr-row',
        props.isSelected && 'attr-row-selected',
        isFocused && 'attr-row-focused',
        dragState === 'dragged' && 'attr-row-dragged',
      )}
      style={props.shift ? { transform: props.shift } : undefined}
      onMouseDown={(event) => event.stopPropagation()}
      onClick={(event) => {
        // With a modifier the click is about boxes: it selects or copies this one.
        if (event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) return;
        // A plain click must not reach the box behind the row. Inside the field that is already
        // open it only moves the caret, so focusAttribute is not called again.
        event.stopPropagation();
        if (!isFocused || !(event.target instanceof HTMLInputElement))
          focusAttribute(entityId, item, { isClick: true });
      }}
    >
      {warningCount > 0 && (
        <button
          key={`warnings-${item.id}`}
          type="button"
          className="attr-warning nodrag"
          tabIndex={-1}
          aria-label="속성 주의사항"
          onClick={open('warnings')}
        >
          <TriangleAlert size={14} />
        </button>
      )}
      {(item.qualityResult || props.isSurveyed) && (
        <QualityIndicator
          qualityResult={item.qualityResult}
          showEmpty={!item.qualityResult}
          tableName={props.tableName}
          columnName={props.columnName}
        />
      )}
      <button
        key={`symbol-${item.id}`}
        type="button"
        tabIndex={-1}
        className={classNames('attr-symbol nodrag', symbolClass)}
        style={symbolClass && isCompleteName(typed ?? item.text) ? undefined : HIDDEN}
        aria-label="속성 구분"
        onClick={open('symbol')}
      >
        {symbolClass && item.symbol}
      </button>
      <span className={classNames('attr-name', !name && !isFocused && 'is-blank')} data-attr-name>
        {props.isFit && (
          <span className="attr-name-copy">
            {[item.text, props.columnName].map((text) => text + foreignKeyMark).join('\n')}
          </span>
        )}
        {isFocused || isForeignKey ? (
          <span className="attr-name-shown">
            {isFocused ? (
              <AttrNameField
                entityId={entityId}
                item={item}
                isPhysical={isPhysical}
                value={name}
                isTyped={name !== modelName}
                look={look}
                onType={type}
                commit={commit}
                findNeighbour={props.findNeighbour}
              />
            ) : (
              shownName
            )}
            {isForeignKey && <span className="attr-foreign">{foreignKeyMark}</span>}
          </span>
        ) : (
          shownName
        )}
      </span>
      {item.dataType && (isTypeShown || props.isFit) && (
        <button
          type="button"
          tabIndex={-1}
          title="데이터 타입"
          className="attr-type nodrag"
          style={isTypeShown ? undefined : HIDDEN}
          onClick={(event) => {
            // Changing the type is not meant to open the name, which a click that reached the row
            // would do.
            event.stopPropagation();
            // Steps through the indexes 0 to 3 and round again: a missing index counts as 0 and
            // becomes 1, and 3 gives 4 % 4 = 0.
            updateAttribute(entityId, item.id, { dataTypeIndex: (Number(item.dataTypeIndex ?? 0) + 1) % 4 });
          }}
        >
          {typeLabel(item)}
        </button>
      )}
      {(hasTools || dragState === 'dragged') && (
        <AttrTools
          key={`tools-${item.id}`}
          isFull={hasTools && !belongsToLine(item)}
          onStyle={open('style')}
          onDelete={() => removeRow(entityId, item.id)}
          onGrip={() => props.onGrip(item)}
        />
      )}
    </div>
  );
});
