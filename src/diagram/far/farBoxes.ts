/*
 * Draws the single boxes of the far picture: the fill of framing memos, and entities with either a
 * header and rows or, further out, a name across the whole box. Shape and border come first and
 * text after them, so that it lies on top. Sizes are in units of the diagram, because the caller
 * has already set the transform; what must keep its size on the screen is divided by the zoom. The
 * caller also sets the text baseline to the middle, on which the placing of names and rows relies.
 */
import { physicalNameIn } from '@/model/attributes/nameColumns';
import { emsOf, HEADER_HEIGHT, isShownRow, ROW_HEIGHT, type ViewMode } from '@/model/layout/boxSize';
import { headerColor, SYMBOL_COLORS } from '@/model/notation/entityColors';
import { isFrame, memoRadius, memoStyleOf } from '@/model/notation/memoStyles';
import type { AttrGroup } from '@/model/records/attributes';
import { attributesOf } from '@/model/records/lookups';
import type { EntityNodeData } from '@/model/records/nodes';
import { type Frame, frameOf, type GroupBox } from '@/model/relationships/groupGeometry';
import { fitName, LINE_HEIGHT, waysToBreak } from './fitName';

export interface FarBox extends GroupBox {
  type?: string;
  selected?: boolean;
  data: Record<string, unknown>;
}

/** What the look of all boxes depends on. */
export interface BoxSettings {
  attrs: AttrGroup[];
  diagramMode: string;
  viewMode: ViewMode;
  isDark: boolean;
  /** Below this zoom the whole box bears its name instead of rows. */
  rowsFrom?: number;
}

/** From this zoom on downwards entities and lines are one picture. */
export const FAR_ZOOM = 0.5;
/** Below this zoom rows are too small to be read. */
const ROWS_FROM = 0.4;
/** How large the name of a box without rows is to be, in pixels of the screen. */
const NAME_SIZE = 14;

const FONT = '"Pretendard Variable", Pretendard, "Noto Sans KR", "Malgun Gothic", sans-serif';

const COLORS = {
  light: { box: '#ffffff', border: '#9ca3af', text: '#111827', selected: '#4a90e2' },
  dark: { box: '#1f2937', border: '#6b7280', text: '#f3f4f6', selected: '#60a5fa' },
};

/**
 * Cuts a text that is wider than `ems` and ends it with an ellipsis, for which 0.6 em is kept
 * free. At least one character stays, however narrow the room.
 */
const shortened = (text: string, ems: number): string => {
  if (emsOf(text) <= ems) return text;
  let end = text.length;
  while (end > 1 && emsOf(text.slice(0, end)) > ems - 0.6) end -= 1;
  return `${text.slice(0, end)}…`;
};

/**
 * In mode 'L' the entity name is taken; in other modes a physical name goes first unless it is
 * blank.
 */
const nameOf = (data: EntityNodeData, diagramMode: string): string =>
  (diagramMode !== 'L' && data.physicalName?.trim()) || data.entityName || '';

function drawRows(context: CanvasRenderingContext2D, settings: BoxSettings, box: FarBox, frame: Frame): void {
  const colors = COLORS[settings.isDark ? 'dark' : 'light'];
  const all = attributesOf(settings, box.id);
  const items = all.filter((item) => isShownRow(item, settings.viewMode));
  // A missing, zero or unreadable count becomes 1, and so does a negative one, so the divisions
  // below hold.
  const columns = Math.max(Number(box.data.columnCount) || 1, 1);
  // Columns are filled from top to bottom: 7 rows in 3 columns make 3, 3 and 1, and index 4 lands
  // in the second column, second row.
  const perColumn = Math.ceil(items.length / columns);
  const columnWidth = frame.width / columns;
  context.font = `12px ${FONT}`;
  for (const [index, item] of items.entries()) {
    const x = frame.x + 8 + columnWidth * Math.floor(index / perColumn);
    const y = frame.y + HEADER_HEIGHT + ROW_HEIGHT * (index % perColumn) + ROW_HEIGHT / 2;
    // A row without text is not drawn but keeps its place, since places go by index.
    if (!item.text) continue;
    if (item.symbol) {
      context.fillStyle = SYMBOL_COLORS[item.symbol];
      context.fillText(item.symbol, x, y);
    }
    context.fillStyle = item.style?.fontColor && !settings.isDark ? item.style.fontColor : colors.text;
    const name = (settings.diagramMode !== 'L' && physicalNameIn(all, item)) || item.text;
    // Of each column 8 units lie before the symbol and 14 between symbol and name, which leaves 6
    // at the end. A column 220 wide has room for (220 - 28) / 12 = 16 ems.
    context.fillText(shortened(name, (columnWidth - 28) / 12), x + 14, y);
  }
}

/**
 * Keyed by the data of a box, so an entry goes when the data does. The name is kept along with it
 * because another diagram mode can change the name while the data stays the same.
 */
const brokenNames = new WeakMap<object, { name: string; ways: ReturnType<typeof waysToBreak> }>();

function drawName(
  context: CanvasRenderingContext2D,
  name: string,
  box: FarBox,
  zoom: number,
  hasRows: boolean,
): void {
  let broken = brokenNames.get(box.data);
  if (broken?.name !== name) {
    broken = { name, ways: waysToBreak(name) };
    brokenNames.set(box.data, broken);
  }
  const { x, y, width, height } = frameOf(box);
  const room = { width: width * 0.9, height: hasRows ? HEADER_HEIGHT : height * 0.9 };
  // In a header the name grows as the box shrinks, so that nothing jumps where the picture takes over.
  const wanted = hasRows ? 12 + (FAR_ZOOM - zoom) * 80 : NAME_SIZE / zoom;
  // With rows the wanted size is 12 at zoom 0.5 and 20 at zoom 0.4. Without them it is 14 / zoom,
  // so 70 units at zoom 0.2, which are 14 pixels on the screen.
  const { lines, fontSize } = fitName(broken.ways, room, wanted);
  context.font = `600 ${fontSize}px ${FONT}`;
  const middle = y + (hasRows ? HEADER_HEIGHT : height) / 2;
  for (const [i, line] of lines.entries()) {
    context.fillText(line, x + width / 2, middle + (i - (lines.length - 1) / 2) * fontSize * LINE_HEIGHT);
  }
}

/** The colour of a memo that frames entities; the canvas shows the rest of it above the picture. */
export function drawFrame(context: CanvasRenderingContext2D, box: FarBox): void {
  const style = memoStyleOf(box.data);
  if (!isFrame(style)) return;
  const { x, y, width, height } = frameOf(box);
  const radius = style.shape === 'circle' ? width / 2 : Number.parseFloat(memoRadius(style.shape));
  // A canvas ignores a colour it cannot read and keeps the last one, so this makes such a memo
  // invisible instead of giving it the colour of something else.
  context.fillStyle = 'transparent';
  context.fillStyle = style.backgroundColor;
  context.beginPath();
  context.roundRect(x, y, width, height, radius);
  context.fill();
}

export function drawBox(
  context: CanvasRenderingContext2D,
  settings: BoxSettings,
  box: FarBox,
  zoom: number,
): void {
  const colors = COLORS[settings.isDark ? 'dark' : 'light'];
  const frame = frameOf(box);
  const { x, y, width, height } = frame;
  const data = box.data as EntityNodeData;
  const hasRows = zoom >= (settings.rowsFrom ?? ROWS_FROM);

  const header = headerColor(data, settings.diagramMode, settings.isDark);
  context.beginPath();
  context.roundRect(x, y, width, height, 10);
  // Without rows the whole box is a label.
  context.fillStyle = hasRows ? colors.box : header;
  context.fill();
  if (hasRows) {
    context.fillStyle = header;
    context.beginPath();
    context.roundRect(x, y, width, HEADER_HEIGHT, [10, 10, 0, 0]);
    context.fill();
    // The header has replaced the current path, so the outline of the whole box is laid again for
    // the border.
    context.beginPath();
    context.roundRect(x, y, width, height, 10);
  }
  context.strokeStyle = box.selected ? colors.selected : colors.border;
  // The second value keeps the border visible from afar: at zoom 0.2 a plain one is 2.5 units
  // wide, half a pixel, and a selected one 10 units, two pixels.
  context.lineWidth = Math.max(box.selected ? 3 : 1.5, (box.selected ? 2 : 0.5) / zoom);
  context.stroke();

  context.fillStyle = colors.text;
  context.textAlign = 'center';
  drawName(context, nameOf(data, settings.diagramMode), box, zoom, hasRows);
  context.textAlign = 'left';
  if (hasRows) drawRows(context, settings, box, frame);
}
