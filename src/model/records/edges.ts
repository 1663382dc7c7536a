import { type AttrItem, type AttrSymbol, toEdgeIdList } from './attributes';
import { randomId } from './ids';

/** What the next connection draws: identifying, non-identifying, or a suggestion. */
export type RelType = 'IR' | 'NR' | 'UR';

export interface EdgeData extends Record<string, unknown> {
  isIdenRel?: boolean;
  /** False for a suggestion: a line that carries no keys yet. */
  isConfirmed?: boolean;
  markerStart?: string;
  markerEnd?: string;
  sourceHandle?: string;
  targetHandle?: string;
  /** True when the child's keys may stay empty. */
  nullCheck?: boolean;
  /** One-entry maps: parent identifier name → name of the key it became in the child. */
  nameMaps?: Record<string, string>[];
  /** By the ids of its keys, what they were before the line was identifying: for the way back. */
  symbolsBefore?: Record<string, AttrSymbol>;
  label?: string;
  physicalLabel?: string;
  /** Absent: the workspace setting decides. */
  labelVisible?: boolean;
  matchedAttributeName?: string;
  matchedParentAttributeName?: string;
}

/** A relationship from the parent (source) to the child (target). */
export interface DiagramEdge {
  id: string;
  source: string;
  target: string;
  sourceHandle?: string | null;
  targetHandle?: string | null;
  type?: string;
  selected?: boolean;
  style?: { stroke?: string; strokeWidth?: number; strokeDasharray?: string };
  data?: EdgeData;
}

export const EDGE_ID_PREFIX = 'diagram__edge-';

export interface Connection {
  source: string;
  target: string;
  sourceHandle: string;
  targetHandle: string;
}

export const makeEdgeId = ({ source, sourceHandle, target, targetHandle }: Connection): string =>
  `${EDGE_ID_PREFIX}${source}${sourceHandle}-${target}${targetHandle}-${randomId(6)}`;

const prefixOf = (isIdenRel: boolean): string => (isIdenRel ? '_' : '..');
const dashOf = (isIdenRel: boolean): string => (isIdenRel ? '0' : '4,4');

/** `kind`: identifying or not, or a line type. `extra` wins over it. */
export function createNewEdge(
  connection: Connection,
  kind: boolean | string,
  extra: EdgeData = {},
): DiagramEdge {
  const { source, target, sourceHandle, targetHandle } = connection;
  const isIdenRel = extra.isIdenRel ?? (typeof kind === 'boolean' ? kind : kind === 'IR');
  const prefix = prefixOf(isIdenRel);
  return {
    id: makeEdgeId(connection),
    source,
    target,
    sourceHandle,
    targetHandle,
    type: 'custom',
    selected: false,
    style: { stroke: '#B1B1B7', strokeWidth: 2, strokeDasharray: dashOf(isIdenRel) },
    data: {
      ...extra,
      isIdenRel,
      isConfirmed: extra.isConfirmed ?? true,
      markerStart: extra.markerStart || prefix + (extra.nullCheck ? 'ZeroOrOne' : 'OnlyOne'),
      markerEnd: extra.markerEnd || `${prefix}ZeroOneOrMore`,
      sourceHandle,
      targetHandle,
    },
  };
}

/** `line` as an identifying or a non-identifying one; its ends keep their shapes, but no identifier is optional. */
export function withKind(line: DiagramEdge, isIdenRel: boolean): DiagramEdge {
  const { markerStart, markerEnd, nullCheck } = line.data ?? {};
  const mark = (marker = '', fallback: string) =>
    prefixOf(isIdenRel) + (marker.replace(/^[._]+/, '') || fallback);
  return {
    ...line,
    style: { ...line.style, strokeDasharray: dashOf(isIdenRel) },
    data: {
      ...line.data,
      isIdenRel,
      symbolsBefore: undefined,
      nullCheck: isIdenRel ? undefined : nullCheck,
      markerStart: mark(isIdenRel ? '' : markerStart, 'OnlyOne'),
      markerEnd: mark(markerEnd, 'ZeroOneOrMore'),
    },
  };
}

/** `line` as one whose keys may be empty, or not; its start shows which. */
export function withOptionality(line: DiagramEdge, isOptional: boolean): DiagramEdge {
  const { nullCheck = false, markerStart = '' } = line.data ?? {};
  if (nullCheck === isOptional && markerStart.endsWith('ZeroOrOne') === isOptional) return line;
  const marks = { nullCheck: isOptional, markerStart: isOptional ? '_ZeroOrOne' : '_OnlyOne' };
  return { ...line, data: { ...line.data, ...marks } };
}

/**
 * A non-identifying line is optional exactly when one of its keys may be empty: the columns decide, and the line's
 * switch and its start show it. Keys without a symbol, as older spreadsheets gave them, leave it to the line.
 */
export function followKeys(line: DiagramEdge, childItems: AttrItem[]): DiagramEdge {
  const { isConfirmed, isIdenRel } = line.data ?? {};
  const keys = childItems.filter((item) => item.symbol && toEdgeIdList(item.edgeId).includes(line.id));
  if (isConfirmed === false || isIdenRel || keys.length === 0) return line;
  return withOptionality(
    line,
    keys.some(({ symbol }) => symbol === 'o'),
  );
}

const joinNames = (names: string[]): string =>
  names.length > 2 ? `${names.slice(0, 2).join(', ')} 등` : names.join(', ');

/** A line's names, from the keys it carries. */
export const buildEdgeLabels = (items: AttrItem[]): { label: string; physicalLabel: string } => ({
  label: joinNames(items.map((item) => item.text)),
  physicalLabel: joinNames(items.map((item) => item.physicalName || item.text)),
});
