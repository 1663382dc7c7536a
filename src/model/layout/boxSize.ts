import type { AttrItem } from '@/model/records/attributes';
import { toEdgeIdList } from '@/model/records/attributes';
import {
  type DiagramNode,
  type EntityNodeData,
  type ImageNodeData,
  isEntity,
  isMemo,
  type MemoNodeData,
} from '@/model/records/nodes';

export interface Size {
  width: number;
  height: number;
}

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

export const isShownRow = (item: AttrItem, viewMode: ViewMode): boolean =>
  viewMode === 'detailed' || !!item.isIdentifier || toEdgeIdList(item.edgeId).length > 0;

export const countShownRows = (items: AttrItem[] | undefined, viewMode: ViewMode): number => {
  if (!items?.length) return 1;
  return viewMode === 'detailed' ? items.length : items.filter((item) => isShownRow(item, viewMode)).length;
};

type SizeFields = Pick<EntityNodeData, 'sizeMode' | 'isExpanded' | 'columnCount'>;

/**
 * The size of an entity's box, computed so that nothing off screen has to be drawn to be measured.
 * A box that fits its content is as wide as its text: its width is an estimate until it has been drawn.
 */
export function entitySize(data: SizeFields, rows: number, fitWidth = WIDTH): Size {
  const columns = Math.min(Math.max(data.columnCount ?? 1, 1), 4);
  const lines = Math.ceil(rows / columns);
  const content = HEADER_HEIGHT + ROW_HEIGHT * lines + FOOT_HEIGHT;
  if (data.sizeMode === 'fit') return { width: fitWidth, height: content };
  return {
    width: Math.max(data.isExpanded ? EXPANDED_WIDTH : WIDTH, MIN_WIDTH_BY_COLUMNS[columns]),
    height: Math.max(content, MIN_HEIGHT),
  };
}

/** The size of any box as far as the record alone tells it. */
export function sizeOfNode(node: DiagramNode, rows = 1): Size {
  if (isEntity(node)) {
    const size = entitySize(node.data, rows, node.measured?.width);
    return size;
  }
  return isMemo(node) ? sizeOfMemo(node.data) : sizeOfImage(node.data);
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
