/** What the user wants of a save, as its dialog asks him. */
export interface CloudSaveRequest {
  /** Keys of the open models to save, when it is several of a project. */
  selectedModels?: string[];
  projectNm?: string;
  modelName?: string;
  description?: string;
  savePreview: boolean;
  shareWithGroup: boolean;
}
