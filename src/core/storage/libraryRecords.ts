import { isRecord } from '@/core/support/nested';
import { textOrNumber } from '@/core/support/textOrNumber';
import { EMPTY_MODEL, type ModelRecord } from '@/model/records/model';
import type { Viewport } from '@/model/records/nodes';
import { readModel } from '@/model/records/readModel';

export const FIRST_VERSION = 100;
/** Owns the models of nobody in particular. */
export const LOCAL_USER = 'local';

type Diagram = Pick<ModelRecord, 'nodes' | 'edges' | 'attrs' | 'exclusiveGroups' | 'subtypeGroups'>;

export interface LocalModelSummary {
  mdlrmdlId: string;
  modelNm: string;
  modelDc: string;
  /** "100" at first, one more with every update. */
  dgrmVerNo: string;
  createdAt: string;
  updatedAt: string;
  hasPreview: boolean;
}

/** A model as the library keeps it. */
export interface LocalModelRecord extends LocalModelSummary, Diagram {
  userId: string;
  /** The name of the file that it came from. */
  importedFrom?: string;
}

/** A model of the workspace, or one that the library has given out. */
export type ModelToKeep = Partial<ModelRecord> & { modelNm?: string; modelDc?: string };

export interface ModelPreviewRecord {
  /** A data URL. */
  imageData: string;
  updatedAt: string;
}

/** Where a model was last looked at. */
export interface ViewportRecord extends Viewport {
  updatedAt: string;
}

export const fieldsOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

export const diagramOf = (model: Partial<Diagram>): Diagram => ({
  nodes: model.nodes ?? [],
  edges: model.edges ?? [],
  attrs: model.attrs ?? [],
  exclusiveGroups: model.exclusiveGroups ?? [],
  subtypeGroups: model.subtypeGroups ?? [],
});

export const readDiagram = (value: unknown): Diagram => diagramOf(readModel(value) ?? EMPTY_MODEL);

export const newModelFields = (mdlrmdlId: string, userId: string | undefined, time: string) => ({
  mdlrmdlId,
  dgrmVerNo: String(FIRST_VERSION),
  userId: userId || LOCAL_USER,
  createdAt: time,
  updatedAt: time,
  hasPreview: false,
});

export function readSummary(mdlrmdlId: string, value: unknown): LocalModelSummary {
  const stored = fieldsOf(value);
  return {
    mdlrmdlId,
    modelNm: textOrNumber(stored.modelNm),
    modelDc: textOrNumber(stored.modelDc),
    dgrmVerNo: textOrNumber(stored.dgrmVerNo) || String(FIRST_VERSION),
    createdAt: textOrNumber(stored.createdAt),
    updatedAt: textOrNumber(stored.updatedAt),
    hasPreview: stored.hasPreview === true,
  };
}

/** What a file brings into the library: its groups of lines stay behind. Throws when `text` holds no record. */
export function readLibraryFile(text: string, fileName: string) {
  const file: unknown = JSON.parse(text);
  if (!isRecord(file)) throw new Error('The file holds no record');
  const { nodes, edges, attrs } = file;
  return {
    ...readDiagram({ nodes, edges, attrs }),
    modelNm: textOrNumber(file.modelNm) || textOrNumber(file.modelName) || fileName.replace('.json', ''),
    modelDc: textOrNumber(file.modelDc) || textOrNumber(file.modelDescription),
    importedFrom: fileName,
  };
}

export function readViewportRecord(value: unknown): ViewportRecord | null {
  const { x, y, zoom, updatedAt } = fieldsOf(value);
  if (typeof x !== 'number' || typeof y !== 'number') return null;
  return { x, y, zoom: typeof zoom === 'number' ? zoom : 1, updatedAt: textOrNumber(updatedAt) };
}
