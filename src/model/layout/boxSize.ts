import { physicalNameIn } from '@/model/attributes/nameColumns';
import { typeText } from '@/model/attributes/typeText';
import { type AttrGroup, type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import { findAttrGroup } from '@/model/records/lookups';
import {
  type DiagramNode,
  type EntityNodeData,
  type ImageNodeData,
  isEntity,
  isMemo,
  type MemoNodeData,
  type Size,
} from '@/model/records/nodes';
import type { Area } from './area';

/** Heights of an entity's header and of one attribute row, borders included. */
export const HEADER_HEIGHT = 28;
export const ROW_HEIGHT = 24;
/** Space below the last row; the border takes part of it. */
const FOOT_HEIGHT = 8;
const MIN_HEIGHT = 200;
const WIDTH = 180;
const EXPANDED_WIDTH = 300;
const MIN_WIDTH_BY_COLUMNS = [0, 0, 320, 460, 600];

/** "compact" shows only identifiers and foreign keys. */
export type ViewMode = 'detailed' | 'compact';

/** Whatever the view leaves out, the attribute `editedId` stays: nobody types in a row that isn't there. */
export const isShownRow = (item: AttrItem, viewMode: ViewMode, editedId?: string): boolean =>
  viewMode === 'detailed' ||
  !!item.isIdentifier ||
  toEdgeIdList(item.edgeId).length > 0 ||
  item.id === editedId;

/** How wide a text is in units of its font size, near enough to lay out by. */
export function emsOf(text: string): number {
  let ems = 0;
  for (const letter of text) ems += letter.charCodeAt(0) > 127 ? 0.88 : 0.6;
  return ems;
}

const FONT_SIZE = 12;
const TYPE_FONT_SIZE = 10;
const MIN_FIT_WIDTH = 180;
/** Borders, spaces and the symbol beside a row's name. */
const ROW_EXTRAS = 41;
const FOREIGN_KEY_MARK = 26;

/** The width of a box that fits its text, until it has been drawn. A row has room for both of its names. */
function estimateFitWidth(data: EntityNodeData, items: AttrItem[], columns: number): number {
  const longer = (...names: (string | undefined)[]) =>
    Math.max(...names.map((name) => emsOf(name ?? ''))) * FONT_SIZE;
  const rows = items.map((item) => {
    const { text, edgeId } = item;
    const type = item.dataType ? 8 + emsOf(typeText(item)) * TYPE_FONT_SIZE : 0;
    const mark = toEdgeIdList(edgeId).length > 0 ? FOREIGN_KEY_MARK : 0;
    return ROW_EXTRAS + longer(text, physicalNameIn(items, item)) + mark + type;
  });
  const header = longer(data.entityName, data.physicalName) + 25;
  return Math.ceil(Math.max(MIN_FIT_WIDTH, header, Math.max(0, ...rows) * columns));
}

/** The size of a box, computed so that nothing off screen has to be drawn to be measured. */
export function sizeOfNode(
  node: DiagramNode,
  items: AttrItem[] = [],
  viewMode: ViewMode = 'detailed',
  editedId?: string,
): Size {
  if (isMemo(node)) return sizeOfMemo(node.data);
  if (!isEntity(node)) return sizeOfImage(node.data);
  const { data } = node;
  const columns = Math.min(Math.max(data.columnCount ?? 1, 1), 4);
  const shown = items.filter((item) => isShownRow(item, viewMode, editedId));
  const height = HEADER_HEIGHT + ROW_HEIGHT * Math.ceil((shown.length || 1) / columns) + FOOT_HEIGHT;
  if (data.sizeMode === 'fit') return { width: estimateFitWidth(data, items, columns), height };
  const width = data.isExpanded ? EXPANDED_WIDTH : WIDTH;
  return { width: Math.max(width, MIN_WIDTH_BY_COLUMNS[columns]), height: Math.max(height, MIN_HEIGHT) };
}

/** A round memo is as high as it is wide. */
export function sizeOfMemo(data: Partial<MemoNodeData>): Size {
  const width = Math.max(data.width || 200, 100);
  const height = Math.max(data.height || 100, 50);
  const side = Math.max(width, height);
  return data.shape === 'circle' ? { width: side, height: side } : { width, height };
}

export const sizeOfImage = ({ width, height }: Partial<ImageNodeData>): Size => ({
  width: width || 300,
  height: height || 200,
});

/** The ground that a box covers. */
export function areaOf(node: DiagramNode, attrs: AttrGroup[]): Area {
  const { x, y } = node.position;
  const { width, height } = sizeOfNode(node, findAttrGroup(attrs, node.id)?.items);
  return { left: x, top: y, right: x + width, bottom: y + height };
}
