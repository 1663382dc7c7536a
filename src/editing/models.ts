import { EventBus } from '@/core/bus/EventBus';
import { tellUser } from '@/core/bus/tellUser';
import { forgetHistories } from '@/core/history/historyStorage';
import { commonActions } from '@/core/state/commonSlice';
import { focusModel } from '@/core/state/focusModel';
import { leaveKept, renameKeptProject, takeBackDictionaries } from '@/core/state/keptPlaces';
import { activeModel, findModel, listModels, modelAutosave, store } from '@/core/state/store';
import { canBeStored } from '@/core/storage/canBeStored';
import { randomId } from '@/model/records/ids';
import {
  createNewModel,
  generateUniqueModelName,
  getModelNames,
  isUnsaved,
  type ModelConfig,
  type ModelRecord,
  withoutOrigin,
} from '@/model/records/model';
import { type Answer, done, refuse } from './answer';
import { editModel, editOpenModel } from './editModel';
import { forgetQuestionsOf } from './questions';

const LOADING_SHOWN_MS = 100;

/** The model that leaves the screen keeps its view, and what is typed in its open fields. */
function settle(): void {
  if (activeModel().key) EventBus.emit('FLOW-SAVE', { isLeaving: true });
}

export interface ModelOrigin {
  /** How the models came here: "파일열기", "엑셀가져오기" or "DDL가져오기". */
  openMethod: string;
  /** The file's name without its extension: the next export offers it. */
  sourceFileName?: string;
  /** The models were chosen from a list: the user is told how many there are, even if it is one. */
  isCounted?: boolean;
  /** The models stand in no file from which they could be opened again: closing them has to ask. */
  isInNoFile?: boolean;
  /** What the user is told once they are open. */
  message?: string;
}

/** A model from outside belongs to no server and is a new one here, also when the same file is opened twice. */
function asNewModel(
  model: ModelRecord,
  { openMethod, sourceFileName, isInNoFile }: ModelOrigin,
): ModelRecord {
  const { dgrmVerNo: _version, isModified: _modified, isSample: _sample, ...content } = withoutOrigin(model);
  return {
    ...content,
    key: randomId(10),
    mdlrmdlId: '',
    modelName: model.modelName || sourceFileName || '새모델',
    openMethod,
    changed: false,
    ...(isInNoFile && { isModified: true, isOnlyHere: true }),
    ...(sourceFileName && { sourceFileName }),
  };
}

/**
 * Opens models from outside as new ones, shows the first of them and tells the user. Answers with what was opened: a
 * model that could not be kept over a restart is not.
 */
export function openModels(given: ModelRecord[], origin: ModelOrigin): ModelRecord[] {
  const { dispatch } = store;
  dispatch(commonActions.setModelLoading(true));
  const models = showModels(given.map((model) => asNewModel(model, origin)));
  void takeBackDictionaries(models);
  const count =
    models.length === 1 && !origin.isCounted
      ? '모델 데이터를 불러왔습니다.'
      : `${models.length}개의 모델이 불러와졌습니다.`;
  if (models.length > 0) tellUser(origin.message ?? count);
  setTimeout(() => dispatch(commonActions.setModelLoading(false)), LOADING_SHOWN_MS);
  return models;
}

/**
 * Opens models as they are, in the place of those with the same keys, and shows the first. Answers with what was
 * opened: a model that could not be kept over a restart is not, and the user is told.
 */
export function showModels(given: ModelRecord[]): ModelRecord[] {
  const models = given.filter(canBeStored);
  const refused = given.filter((model) => !models.includes(model));
  if (refused.length > 0) {
    const names = refused.map((model) => `"${model.modelName}"`).join(', ');
    const text = `${names} 모델은 너무 크거나 복잡해 저장할 수 없으므로 열지 않았습니다.`;
    tellUser(text, 'warning');
  }
  if (models.length === 0) return models;
  settle();
  store.dispatch(commonActions.openModels(models));
  forgetQuestionsOf(models.map((model) => model.key));
  return models;
}

export interface ModelNames {
  modelName: string;
  modelDescription?: string;
}

/** Every new model is made here: it gets a name of its own and takes the place of the active one. */
export function createModel({
  modelName,
  modelDescription = '',
}: ModelNames): Answer<{ model: ModelRecord }> {
  const wanted = modelName.trim();
  if (!wanted) {
    const reason = '모델명을 입력해주세요.';
    tellUser(reason, 'warning');
    return refuse(reason);
  }
  const taken = getModelNames(store.getState().base.common.multiModelData);
  const model = createNewModel({ modelName: generateUniqueModelName(wanted, taken), modelDescription });
  addModel(model);
  tellUser(`${model.modelName} 모델이 추가되었습니다.`);
  return done({ model });
}

/** Opens a model that was made here, and shows it. */
export function addModel(model: ModelRecord): void {
  settle();
  store.dispatch(commonActions.setModelInfo(model));
  focusModel();
}

interface Copying {
  modelName?: string;
  openMethod?: string;
  /** Tells the user of the copy, by the name that it got. */
  message?: (modelName: string) => string;
}

/** Adds a copy that belongs to no server and no file yet, and shows it. */
export function copyModel(source?: ModelRecord, { modelName, openMethod = '신규', message }: Copying = {}) {
  settle();
  const { dgrmVerNo: _version, sourceFileName: _file, ...content } = withoutOrigin(source ?? activeModel());
  const taken = getModelNames(store.getState().base.common.multiModelData);
  const copy: ModelRecord = {
    ...content,
    key: randomId(10),
    mdlrmdlId: '',
    modelName: generateUniqueModelName(modelName ?? `${content.modelName}_복제`, taken),
    openMethod,
    isModified: true,
    isOnlyHere: true,
  };
  store.dispatch(commonActions.setModelInfo(copy));
  tellUser(message?.(copy.modelName) ?? `'${content.modelName}' 모델이 복제되었습니다.`);
}

/** Shows another open model. */
export function showModel(key: string): void {
  if (activeModel().key === key) return;
  settle();
  if (!findModel(key)) return;
  store.dispatch(commonActions.setActiveModelKey(key));
  focusModel();
}

/** A model's name, its project and its settings are no steps of the diagram: undo leaves them. */
export const renameModel = (key: string, modelName: string): boolean =>
  editOpenModel(key, () => ({ modelName }));

/** Gives a project, and with it its open models except those that are `left`, another name. */
export function renameProject(
  name: string,
  projectNm: string,
  isLeft: (model: ModelRecord) => boolean = () => false,
): void {
  const models = listModels().filter((model) => model.projectNm === name);
  const renamed = models.filter((model) => !isLeft(model));
  void renameKeptProject(name, projectNm, renamed.length < models.length);
  for (const { key } of renamed) editOpenModel(key, () => ({ projectNm }));
}

/**
 * Lays `changes` over the settings that travel with the model on show, and answers with all of them. Without a
 * model the user is told to make one.
 */
export function storeModelConfig(changes: Partial<ModelConfig>, message?: string): ModelConfig | undefined {
  const lastModified = new Date().toISOString();
  const isStored = editModel(({ modelConfig }) => ({
    modelConfig: { ...modelConfig, ...changes, lastModified },
  }));
  if (!isStored) return undefined;
  if (message) tellUser(message);
  return activeModel().modelConfig;
}

/** Whether closing the unsaved model would lose all of it, and not only its latest changes. */
export const isOnlyHere = (model: ModelRecord): boolean => !!model.isOnlyHere && !model.mdlrmdlId;

/** Open models with work that stands in no file yet. */
export const modelsToSave = (): ModelRecord[] => listModels().filter(isUnsaved);

/** Closes the models of these keys. With the last one the next start has nothing to restore. */
export function closeModels(keys: string[]): void {
  leaveKept(listModels().filter(({ key }) => keys.includes(key)));
  store.dispatch(commonActions.closeModels(keys));
  forgetQuestionsOf(keys);
  void forgetHistories(keys);
  if (listModels().length === 0) void modelAutosave.closeAll();
}

/** Closes every open model except those of `staying`. */
export function closeAllBut(staying: string[]): void {
  const keys = listModels().map((model) => model.key);
  closeModels(keys.filter((key) => !staying.includes(key)));
}

/** Closes models, but always leaves one to go on with: after the last one a new, empty one. */
export function closeModelsOrStartNew(keys: string[]): void {
  if (listModels().every((model) => keys.includes(model.key))) {
    store.dispatch(commonActions.addMultiModelData(createNewModel({ modelName: '새모델' })));
  }
  closeModels(keys);
}
