import { randomId } from './ids';

/** "#" identifier, "*" mandatory, "o" optional. */
export type AttrSymbol = '#' | '*' | 'o' | '';

export interface AttrTextStyle {
  fontColor?: string;
  bold?: boolean;
  italic?: boolean;
  strikethrough?: boolean;
}

/** What a data-quality inspection found in the column of an attribute. What wasn't counted is absent. */
export interface QualityResult {
  columnType: string;
  totalCount: number;
  nullCount?: number;
  blankCount?: number;
  zeroCount?: number;
  emptyRatio: number;
}

export interface QualitySummary {
  totalAttributes: number;
  attributesWithQuality: number;
  avgEmptyRatio: number;
  /** Absent when nobody has counted them. */
  totalNullCount?: number;
  totalBlankCount: number;
  totalZeroCount: number;
  totalRecordCount: number;
  columnTypes: Record<string, number>;
  overallEmptyRatio: number;
}

/** Lines that carry an attribute, as stored: none (absent or ''), one id, or a list. Read it with `toEdgeIdList`. */
export type StoredEdgeIds = string | string[] | undefined;

/** One attribute of an entity. Fields that this program doesn't know are kept as they are. */
export interface AttrItem {
  id: string;
  /** Logical name; relationships refer to the attribute by it. */
  text: string;
  physicalName?: string;
  symbol?: AttrSymbol;
  isIdentifier?: boolean;
  isNotNull?: boolean;
  edgeId?: StoredEdgeIds;
  description?: string;
  dataType?: string;
  dataLength?: string | number;
  dataPrecision?: string | number;
  defaultValue?: string;
  domainName?: string;
  infoTypeName?: string;
  dataTypeCn?: string;
  style?: AttrTextStyle;
  qualityResult?: QualityResult;
  /** True on an attribute that a relationship put into the entity. */
  isWithEdge?: boolean;
  /** On a key: whether it may stay empty, as its symbol says. */
  nullable?: boolean;
  /** Name of the parent attribute this one was copied from. */
  sourceText?: string;
  [otherKey: string]: unknown;
}

/** The fields of an attribute that hold a text of the user's, beside its name. Whatever treats them all goes by these. */
export const ATTR_TEXTS = [
  'physicalName',
  'description',
  'dataType',
  'defaultValue',
  'domainName',
  'infoTypeName',
];

/** The attributes of one entity, in display order. */
export interface AttrGroup {
  entityId: string;
  items: AttrItem[];
  /** Keys beside the identifier, each as the ids of its attributes. One that lost an attribute holds no more. */
  uniqueKeys?: string[][];
  qualitySummary?: QualitySummary;
  /** ISO time of the latest inspection among the attributes. */
  inspectedAt?: string;
}

/** The attribute that stands in an entity that has no real one yet. */
export function createEmptyAttr(id = randomId(10)): AttrItem {
  return {
    id,
    text: '',
    description: '',
    physicalName: '',
    domainName: '',
    dataTypeCn: '',
    symbol: 'o',
    isIdentifier: false,
    isNotNull: false,
    edgeId: [],
    dataTypeAbbrCn: 'x',
    dataTypeIndex: 0,
  };
}

export const createEmptyAttrGroup = (entityId: string): AttrGroup => ({
  entityId,
  items: [createEmptyAttr()],
});

/** An entity always keeps a row to type in: `items`, or one empty attribute when there is none. */
export const neverEmpty = (items: AttrItem[]): AttrItem[] => (items.length > 0 ? items : [createEmptyAttr()]);

const NO_EDGES: string[] = [];

export function toEdgeIdList(edgeId: StoredEdgeIds): string[] {
  if (Array.isArray(edgeId)) return edgeId;
  return edgeId ? [edgeId] : NO_EDGES;
}

/** What an attribute's symbol says of it. A key (`item`) says it once more. */
export const marksOf = (
  symbol: AttrSymbol,
  item?: Pick<AttrItem, 'nullable'>,
): Required<Pick<AttrItem, 'symbol' | 'isIdentifier' | 'isNotNull'>> & Pick<AttrItem, 'nullable'> => ({
  symbol,
  isIdentifier: symbol === '#',
  isNotNull: symbol === '#' || symbol === '*',
  ...(item?.nullable !== undefined && { nullable: symbol !== '#' && symbol !== '*' }),
});

/** False for a row that still waits for a name: who works on tables may give an attribute a physical one only. */
export const isNamed = ({ text, physicalName, edgeId }: AttrItem): boolean =>
  !!text.trim() || !!physicalName?.trim() || toEdgeIdList(edgeId).some(Boolean);
