import type { LoggingMode } from '@/core/support/logging';
import type { ViewMode } from '@/model/layout/boxSize';
import type { RelType } from '@/model/records/edges';
import { EMPTY_MODEL, type ModelRecord } from '@/model/records/model';
import { readToggles } from './toggles';

/** Which object was clicked last. The side panel shows it as it stands in the model. */
export interface FocusInfo {
  focusArea: '' | 'model' | 'entity' | 'property' | 'edge' | 'memo' | 'image';
  id?: string;
  entityId?: string;
  attrId?: string;
}

/** The standard that the company keeps on its server, as it was read last. */
export interface DictionaryCache {
  words: DictionaryWord[];
  terms: DictionaryTerm[];
  domainGroup: DomainGroup[];
  infotype: Infotype[];
  /** Lists that are on their way, or didn't come. */
  loads: Partial<Record<ServerList, 'loading' | 'failed'>>;
}

export type ServerList = 'words' | 'terms' | 'domainGroup' | 'infotype';

export interface DictionaryWord {
  wdNm: string;
  wdAbbrNm: string;
  meanCn?: string;
  wdEngCn?: string;
}

export interface DictionaryTerm {
  termNm: string;
  termAbbrNm: string;
  meanCn?: string;
  termEngNm?: string;
}

/** Names that end in `dmnGrpNm` belong to the group, and usually have its infotype `repInftpNm`. */
export interface DomainGroup {
  dmnGrpNm: string;
  repInftpNm?: string;
}

/** A data type with a name of its own. */
export interface Infotype {
  inftpNm: string;
  dmnGrpNm?: string;
  datpNm?: string;
  datpLen?: string;
  dataPrisLen?: string;
}

export interface LocationHistoryEntry {
  modelKey: string;
  modelName: string;
  entityId: string | null;
  entityName: string | null;
  attrId: string | null;
  attrName: string | null;
  attrIndex?: number;
  type: string;
  displayText: string;
  timestamp: number;
}

/** One operation the backend offers, as its registry names it. */
export interface ApiRegistryEntry {
  apiNm: string;
  httpMtdNm: string;
  uriCn: string;
  [otherKey: string]: unknown;
}

export interface Progress {
  current: number;
  total: number;
}

/** The shared model on which the user works together with others; without an id there is none. */
export interface LiveParticipation {
  mdlrmdlId: string;
  /** What he changes reaches the others. */
  canWrite: boolean;
  /** The model is his own: what he saves of it stays that model. */
  isOwn: boolean;
  /** The model has come. */
  isOpen: boolean;
}

export interface CommonState {
  /** The active model: every screen reads it, and edits change it. */
  modelInfo: ModelRecord;
  /** All open models by their key. */
  multiModelData: Record<string, ModelRecord>;
  canUndo: boolean;
  canRedo: boolean;
  focusInfo: FocusInfo;
  /** Logical or physical names. */
  diagramMode: 'L' | 'P';
  relType: RelType;
  viewMode: ViewMode;
  edgeLabelVisible: boolean;
  isDetailVisible: boolean;
  userLoggingMode: LoggingMode;
  dictionary: DictionaryCache;
  liveParticipation: LiveParticipation;
  status: 'idle' | 'loading' | 'succeeded' | 'failed';
  error: unknown;
  apiList: ApiRegistryEntry[];
  apiListLoaded: boolean;
  persistLoaded: boolean;
  modelDataRestored: boolean;
  isModelLoading: boolean;
  isSaving: boolean;
  modelLoadingProgress: Progress;
  savingProgress: Progress;
  hoveredEdgeId: string | null;
  selectionMode: 'align' | 'copy' | 'move' | null;
  autoAdjustEdges: boolean;
  locationHistory: { items: LocationHistoryEntry[]; currentIndex: number };
}

const toggles = readToggles();

export const NOT_LIVE: LiveParticipation = { mdlrmdlId: '', canWrite: false, isOwn: false, isOpen: false };

export const NO_PROGRESS: Progress = { current: 0, total: 0 };

export const initialState: CommonState = {
  modelInfo: EMPTY_MODEL,
  multiModelData: {},
  canUndo: false,
  canRedo: false,
  focusInfo: { focusArea: '' },
  diagramMode: toggles.diagramMode === 'P' ? 'P' : 'L',
  relType: 'IR',
  viewMode: 'detailed',
  edgeLabelVisible: false,
  isDetailVisible: false,
  userLoggingMode: 'B',
  dictionary: { words: [], terms: [], domainGroup: [], infotype: [], loads: {} },
  liveParticipation: NOT_LIVE,
  status: 'idle',
  error: null,
  apiList: [],
  apiListLoaded: false,
  persistLoaded: false,
  modelDataRestored: false,
  isModelLoading: false,
  isSaving: false,
  modelLoadingProgress: NO_PROGRESS,
  savingProgress: NO_PROGRESS,
  hoveredEdgeId: null,
  selectionMode: null,
  autoAdjustEdges: toggles.autoAdjustEdges === true,
  locationHistory: { items: [], currentIndex: -1 },
};
