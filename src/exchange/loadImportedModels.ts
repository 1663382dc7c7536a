import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { randomId } from '@/model/records/ids';
import type { ModelRecord } from '@/model/records/model';

const LOADING_SHOWN_MS = 100;

const NO_FOCUS = { focusArea: '' as const, focusName: '', focusDescription: '', entityId: '', attrId: '' };

export interface Origin {
  /** How the models came here: "파일열기", "엑셀가져오기" or "DDL가져오기". */
  openMethod: string;
  /** The file's name without its extension: the next export offers it. */
  sourceFileName?: string;
}

/** An imported model belongs to no server and is a new one here, also when the same file is opened twice. */
function asNewModel(model: ModelRecord, { openMethod, sourceFileName }: Origin): ModelRecord {
  const { dgrmVerNo: _version, isModified: _modified, isSample: _sample, ...content } = model;
  return {
    ...content,
    key: randomId(10),
    mdlrmdlId: '',
    modelName: model.modelName || sourceFileName || '새모델',
    openMethod,
    changed: false,
    ...(sourceFileName && { sourceFileName }),
  };
}

/** Opens one model and shows it. */
export function loadImportedModel(model: ModelRecord, origin: Origin): void {
  addModels([model], origin, '모델 데이터를 불러왔습니다.');
}

/** Opens several models and shows the first of them. */
export function addImportedModels(models: ModelRecord[], origin: Origin): void {
  addModels(models, origin, `${models.length}개의 모델이 불러와졌습니다.`);
}

function addModels(imported: ModelRecord[], origin: Origin, success: string): void {
  const { dispatch } = store;
  try {
    const models = imported.map((model) => asNewModel(model, origin));
    // The model that leaves the screen keeps its view.
    EventBus.emit('FLOW-SAVE', { isLeaving: true });
    dispatch(commonActions.setModelLoading(true));
    dispatch(commonActions.setFocusInfo(NO_FOCUS));
    dispatch(commonActions.addMultiModelData(models));
    if (models.length > 0) dispatch(commonActions.setModelInfo(models[0]));
    EventBus.emit('SHOW-MSG', success);
  } catch (error) {
    logError('[ModelImport]', error);
    EventBus.emit('SHOW-MSG', '모델 데이터 설정 중 오류가 발생했습니다.');
  } finally {
    setTimeout(() => dispatch(commonActions.setModelLoading(false)), LOADING_SHOWN_MS);
  }
}
