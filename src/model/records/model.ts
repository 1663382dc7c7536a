import type { AttrGroup } from './attributes';
import type { DiagramEdge } from './edges';
import { randomId } from './ids';
import type { DiagramNode, Viewport } from './nodes';

/** An exclusive arc: of its lines into one entity only one holds at a time. */
export interface ExclusiveGroup {
  id: string;
  edgeIds: string[];
  targetEntityId: string;
  notation: string;
  mergeAttributes: boolean;
  mergedAttributeName: string;
  createdAt: string;
}

/** The lines from a supertype to its subtypes. */
export interface SubtypeGroup {
  id: string;
  edgeIds: string[];
  sourceEntityId: string;
  notation: string;
  isExclusive: boolean;
  isComplete: boolean;
  discriminator: string;
  createdAt: string;
}

/** Per-model settings that travel with the model. */
export interface ModelConfig extends Record<string, unknown> {
  lastModified?: string;
  diagramMode?: 'L' | 'P';
  autoAdjustEdges?: boolean;
  tableName?: string;
  columnName?: string;
}

export interface ModelStats {
  entityCount: number;
  attrCount: number;
}

/** A state of a model that several people worked on, as all of them had it. */
export interface SharedState {
  /** The state's own name comes last, after those of the states that it was made from. */
  names: string[];
  state: ModelRecord;
}

/** One model of the workspace. Fields that this program doesn't know are kept as they are. */
export interface ModelRecord {
  /** Unique among the open models. */
  key: string;
  /** The id on the model server; empty for a model that exists only here. */
  mdlrmdlId: string;
  dgrmVerNo?: string;
  modelName: string;
  modelDescription: string;
  projectNm: string;
  /** How the model came into the workspace, for example "신규". */
  openMethod: string;
  nodes: DiagramNode[];
  edges: DiagramEdge[];
  /** The attributes, one group per entity. */
  attrs: AttrGroup[];
  viewport: Viewport | Record<string, never>;
  modelConfig: ModelConfig;
  exclusiveGroups: ExclusiveGroup[];
  subtypeGroups: SubtypeGroup[];
  /** The model has changes that are not saved yet. */
  changed: boolean;
  isModified?: boolean;
  /** The model was made here and never saved: when it is closed nothing is left of it. */
  isOnlyHere?: boolean;
  isSample?: boolean;
  /** How much the model held when it was last opened from the server or saved there. */
  initialStats?: ModelStats;
  /** Saves whose answer never came, by their ids: the server may have them or not. */
  unsureSaves?: string[];
  /** The last states on which this one builds that others may know too, newest first. */
  sharedStates?: SharedState[];
  /** A copy from a share group: the server's id of what it was made from, and where it was shared. */
  sourceMdlrmdlId?: string;
  sharedGroupId?: string;
  sharedAsmtNm?: string;
  [otherKey: string]: unknown;
}

export const EMPTY_MODEL: ModelRecord = {
  key: '',
  mdlrmdlId: '',
  modelName: '',
  modelDescription: '',
  projectNm: '',
  openMethod: '',
  nodes: [],
  edges: [],
  attrs: [],
  viewport: {},
  modelConfig: {},
  exclusiveGroups: [],
  subtypeGroups: [],
  changed: false,
};

export interface NewModel {
  modelName: string;
  modelDescription?: string;
  openMethod?: string;
  additionalData?: Partial<ModelRecord>;
}

export const createNewModel = ({
  modelName,
  modelDescription = '',
  openMethod = '신규',
  additionalData,
}: NewModel): ModelRecord => ({
  ...EMPTY_MODEL,
  key: randomId(10),
  isOnlyHere: true,
  modelName: modelName.trim(),
  modelDescription: modelDescription.trim(),
  openMethod,
  ...additionalData,
});

/** `wanted`, or `wanted` with the number after the highest one taken. */
export function generateUniqueModelName(wanted: string, taken: string[] = []): string {
  const base = wanted.trim() || '새모델';
  if (!taken.includes(base)) return base;
  const numbers = taken
    .filter((name) => name.startsWith(`${base}_`))
    .map((name) => name.slice(base.length + 1))
    .filter((tail) => /^\d+$/.test(tail))
    .map(Number);
  return `${base}_${Math.max(0, ...numbers) + 1}`;
}

/** Whether closing the model would lose work. */
export const isUnsaved = (model: ModelRecord): boolean => model.changed || !!model.isModified;

/** What a model is known by. Its key stays when it comes to the server and gets an id there. */
export const identityOf = ({ mdlrmdlId, key }: Pick<ModelRecord, 'mdlrmdlId' | 'key'>): string =>
  key || mdlrmdlId;

/** Whether two records are the same model, also when it was closed and came back from the server meanwhile. */
export const isSameModel = (one: ModelRecord, other: ModelRecord): boolean =>
  one.key === other.key || (!!one.mdlrmdlId && one.mdlrmdlId === other.mdlrmdlId);

/** The names of a list or map of models, in order. */
export const getModelNames = (models: ModelRecord[] | Record<string, ModelRecord>): string[] =>
  Object.values(models).map((model) => model.modelName);

/** `model` without what it keeps of the server's record it came from: a copy or a file has none. */
export function withoutOrigin(model: ModelRecord): ModelRecord {
  const {
    initialStats,
    unsureSaves,
    sharedStates,
    sourceMdlrmdlId,
    sharedGroupId,
    sharedAsmtNm,
    ...content
  } = model;
  return content as ModelRecord;
}
