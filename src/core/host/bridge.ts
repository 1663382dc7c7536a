/** What the desktop host answers to a request to save a file. */
export type SaveAnswer =
  | { success: true; filePath: string }
  | { success: false; canceled: true }
  | { success: false; canceled?: undefined; error: string };

export interface ExportJsonRequest {
  /** Suggested file name. */
  defaultPath: string;
  content: string;
}

export interface ExportExcelRequest {
  /** Suggested file name. */
  defaultPath: string;
  buffer: Uint8Array<ArrayBuffer>;
}

export interface ExportFileRequest {
  /** Suggested file name, with its ending. */
  defaultPath: string;
  content: Blob;
}

/** One file of the sample folder, parsed but not checked. */
export interface SampleModelFile {
  fileName: string;
  filePath: string;
  data: unknown;
  /** `data` has a list `models` that holds several model records. */
  isMultiModel: boolean;
}

export interface SampleModelsAnswer {
  success: boolean;
  models: SampleModelFile[];
  error?: string;
}

/** An uncaught error of the page, for the host's log. */
export interface ErrorReport {
  message: string;
  stack?: string;
}

/** A user's own key for a provider of language models. */
export interface SavedApiKey {
  name: string;
  key: string;
  /** ISO time. */
  savedAt: string;
  nickname: string;
  /** Kept until the user deletes it; others end with the window. */
  isPermanent: boolean;
}

export interface ApiKeyChange {
  /** Names of keys that go, whatever their lifetime. */
  forget: string[] | 'all';
  keep?: SavedApiKey;
}

/** The only door between the page and the desktop host. */
export interface DesktopBridge {
  readonly isDesktop: true;
  getSampleModels(): Promise<SampleModelsAnswer>;
  exportJson(request: ExportJsonRequest): Promise<SaveAnswer>;
  exportExcel(request: ExportExcelRequest): Promise<SaveAnswer>;
  /** Files of every other kind: scripts, pictures, documents, tables. */
  exportFile(request: ExportFileRequest): Promise<SaveAnswer>;
  /** Keeps the files of the open models as they were before this start. Answers where, or nothing when that failed. */
  keepDamagedWork(): Promise<string | undefined>;
  loadApiKeys(): Promise<SavedApiKey[]>;
  /** False when the keys stay as they were. */
  changeApiKeys(change: ApiKeyChange): Promise<boolean>;
}

declare global {
  /** Absent in a plain web browser. */
  var desktopBridge: DesktopBridge | undefined;
}

/** Whether the page runs in the desktop host, with its native dialogs. */
export function isDesktopRuntime(): boolean {
  return globalThis.desktopBridge?.isDesktop === true;
}
