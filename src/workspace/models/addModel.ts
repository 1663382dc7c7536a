import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { focusModel } from '@/core/state/focusModel';
import { activeModel, store } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { randomId } from '@/model/records/ids';
import {
  createNewModel,
  generateUniqueModelName,
  getModelNames,
  type ModelRecord,
} from '@/model/records/model';

export interface ModelNames {
  modelName: string;
  modelDescription?: string;
}

/** Every new model is made here: it gets a name of its own and takes the place of the active one. */
export function handleAddModel({ modelName, modelDescription = '' }: ModelNames): ModelRecord | null {
  try {
    const wanted = modelName.trim();
    if (!wanted) {
      EventBus.emit('SHOW-MSG', '모델명을 입력해주세요.');
      return null;
    }
    if (activeModel().key) EventBus.emit('FLOW-SAVE', { isLeaving: true });
    const taken = getModelNames(store.getState().base.common.multiModelData);
    const model = createNewModel({ modelName: generateUniqueModelName(wanted, taken), modelDescription });
    store.dispatch(commonActions.setModelInfo(model));
    focusModel();
    EventBus.emit('SHOW-MSG', `${model.modelName} 모델이 추가되었습니다.`);
    return model;
  } catch (error) {
    logError('모델 생성 오류:', error);
    EventBus.emit('SHOW-MSG', '모델 생성 중 오류가 발생했습니다.');
    return null;
  }
}

/** Adds a copy of the active model that belongs to no server and no file yet, and shows it. */
export function copyActiveModel(): void {
  EventBus.emit('FLOW-SAVE', { isLeaving: true });
  const { dgrmVerNo: _version, sourceFileName: _file, ...source } = activeModel();
  store.dispatch(
    commonActions.setModelInfo({
      ...source,
      key: randomId(10),
      mdlrmdlId: '',
      modelName: `${source.modelName}_복제`,
      openMethod: '신규',
      isModified: true,
    }),
  );
  EventBus.emit('SHOW-MSG', `'${source.modelName}' 모델이 복제되었습니다.`);
}
