/*
 * Gives the boxes of a diagram their types and builds new ones from partial templates. The `type`
 * string of a box decides which `data` it carries, and the guards narrow a box by that string.
 * Each create function returns a fresh box with defaults filled in and adds it to no list, so
 * placing it in a model is up to the caller.
 */
import { randomId } from './ids';
import { isLogicalOnlyName, withoutControls } from './names';

export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

export interface Viewport extends Point {
  zoom: number;
}

export interface EntityNodeData extends Record<string, unknown> {
  /** Equal to the node's id. */
  entityId: string;
  entityName: string;
  entityDescription?: string;
  physicalName?: string;
  lifecycle?: string;
  /** True for an entity without a physical table: hidden in the physical view. */
  logicalOnly?: boolean;
  sizeMode?: 'default' | 'fit';
  isExpanded?: boolean;
  columnCount?: number;
}

export interface MemoNodeData extends Record<string, unknown> {
  title: string;
  content: string;
  preset: string;
  backgroundColor: string;
  fontColor: string;
  fontSize: number;
  fontFamily: string;
  shape: string;
  showTitle: boolean;
  border: string;
  width: number;
  height: number;
}

export interface ImageNodeData extends Record<string, unknown> {
  url: string;
  width: number;
  height: number;
  objectFit: string;
}

interface Box<Type extends string, Data extends Record<string, unknown>> {
  id: string;
  type: Type;
  position: Point;
  data: Data;
  measured?: { width?: number; height?: number };
  width?: number;
  height?: number;
  selected?: boolean;
  dragging?: boolean;
  zIndex?: number;
  /** "add" marks an entity made in this sitting. */
  entityType?: string;
}

export type EntityBox = Box<'entityNode', EntityNodeData>;
export type MemoBox = Box<'memoNode', MemoNodeData>;
export type ImageBox = Box<'imageNode', ImageNodeData>;

/** One box of the diagram. */
export type DiagramNode = EntityBox | MemoBox | ImageBox;

export const isEntity = (node: DiagramNode): node is EntityBox => node.type === 'entityNode';
export const isMemo = (node: DiagramNode): node is MemoBox => node.type === 'memoNode';

/**
 * Shared by all boxes created without a position. A position must therefore be replaced as a
 * whole: writing to its x or y would move every other box that holds it.
 */
const ORIGIN: Point = { x: 0, y: 0 };

export interface EntityTemplate {
  id?: string;
  position?: Point;
  entityType?: string;
  entityName?: string;
  entityDescription?: string;
  physicalName?: string;
  data?: Partial<EntityNodeData>;
}

/** What an entity is called until somebody names it. */
export const NEW_ENTITY_NAME = '새엔터티명';

/** Stands where nobody has described an entity yet. */
export const NEW_ENTITY_DESCRIPTION = '신규엔터티 설명...';

export function createNewNode(template: EntityTemplate = {}): EntityBox {
  const id = template.id || `randomnode_${randomId()}`;
  const data = template.data ?? {};
  // `data` wins over the template's own fields, and an empty text counts as missing. Control
  // characters go before the fallbacks below, so a name made only of them gives way to the
  // physical name, then to NEW_ENTITY_NAME.
  const entityName = withoutControls(data.entityName || template.entityName || '');
  const physicalName = withoutControls(data.physicalName || template.physicalName || '');
  // Other fields of `data` survive because it is spread first. An explicit logicalOnly of false
  // holds even for a name like "[임시] 주문"; without the flag, that name gives true.
  return {
    id,
    type: 'entityNode',
    position: template.position ?? ORIGIN,
    entityType: template.entityType || 'add',
    data: {
      ...data,
      entityId: data.entityId || id,
      entityName: entityName || physicalName || NEW_ENTITY_NAME,
      entityDescription: data.entityDescription || template.entityDescription || NEW_ENTITY_DESCRIPTION,
      physicalName,
      lifecycle: data.lifecycle || '설계',
      logicalOnly: data.logicalOnly ?? isLogicalOnlyName(entityName),
    },
  };
}

export const DEFAULT_MEMO: MemoNodeData = {
  title: '',
  content: '',
  preset: 'memo',
  backgroundColor: '#ffffd8',
  fontColor: '#333333',
  fontSize: 12,
  fontFamily: 'Arial, sans-serif',
  shape: 'memo',
  showTitle: false,
  border: '1px solid #ccc',
  width: 200,
  height: 100,
};

export type MemoTemplate = Partial<MemoNodeData> & { position?: Point };

export function createNewMemoNode(template: MemoTemplate = {}): MemoBox {
  const { position, ...fields } = template;
  // Empty values must not replace a default: a fontSize of 0 is dropped here, and the memo gets
  // 12. A showTitle of false is dropped too, which changes nothing as long as the default is
  // false.
  const given = Object.entries(fields).filter(([, value]) => value);
  return {
    id: `memo_${randomId()}`,
    type: 'memoNode',
    position: position ?? ORIGIN,
    data: { ...DEFAULT_MEMO, ...Object.fromEntries(given) },
  };
}

export interface ImageTemplate {
  position?: Point;
  url?: string;
  width?: number;
  height?: number;
}

/**
 * A width or height of 0 counts as missing and becomes 300 or 200.
 */
export function createNewImageNode(template: ImageTemplate = {}): ImageBox {
  return {
    id: `image_${randomId()}`,
    type: 'imageNode',
    position: template.position ?? ORIGIN,
    data: {
      url: template.url ?? '',
      width: template.width || 300,
      height: template.height || 200,
      objectFit: 'contain',
    },
  };
}
