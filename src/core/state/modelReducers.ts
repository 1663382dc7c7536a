import { logInfo, logWarn } from '@/core/support/logging';
import { randomId } from '@/model/records/ids';
import { EMPTY_MODEL, type ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';
import { changeModel } from './changeModel';
import { type CommonState, initialState } from './commonState';
import { logAction } from './logAction';
import { reduce } from './reduce';

const isBlank = (text: unknown): boolean => typeof text !== 'string' || !text.trim();

/** The canvas's own bookkeeping never enters the store. */
function withoutInternals(nodes: DiagramNode[]): DiagramNode[] {
  if (!Array.isArray(nodes) || !nodes.some((node) => node && 'internals' in node)) return nodes;
  return nodes.map((node) => {
    if (!node || !('internals' in node)) return node;
    const { internals: _internals, ...rest } = node;
    return rest as DiagramNode;
  });
}

const withCleanNodes = (model: ModelRecord): ModelRecord => ({
  ...model,
  nodes: withoutInternals(model.nodes),
});

function setModelInfo(state: CommonState, payload: ModelRecord): CommonState {
  let model = withCleanNodes(payload);
  let others = state.multiModelData;
  if (isBlank(model.key)) {
    const hasActive = !isBlank(state.modelInfo.key);
    model = { ...model, key: hasActive ? state.modelInfo.key : randomId(10) };
    if (!hasActive) {
      logInfo(`[setModelInfo] 새 key 자동 생성: ${model.key}`, {
        fields: Object.keys(payload),
        modelName: payload.modelName,
        attrs: payload.attrs?.length ?? 0,
        stack: new Error().stack?.split('\n').slice(1, 7),
      });
    }
    if (!isBlank(model.mdlrmdlId)) {
      const doubles = Object.keys(others).filter(
        (key) => key !== model.key && others[key].mdlrmdlId === model.mdlrmdlId,
      );
      for (const key of doubles) logInfo(`[setModelInfo] 중복 모델 정리: ${key} → ${model.key}`);
      others = Object.fromEntries(Object.entries(others).filter(([key]) => !doubles.includes(key)));
    }
  }
  return {
    ...state,
    modelInfo: model,
    multiModelData: { ...others, [model.key]: model },
  };
}

function addModels(state: CommonState, payload: ModelRecord | ModelRecord[]): CommonState {
  const models = [payload].flat();
  logAction('addMultiModelData', models.length, payload);
  const multiModelData = { ...state.multiModelData };
  let { modelInfo } = state;
  for (const given of models) {
    const key = isBlank(given.key) ? given.mdlrmdlId : given.key;
    if (isBlank(key)) {
      if (!given.nodes?.length && !given.edges?.length) {
        console.debug('Skipping empty initial model (no mdlrmdlId or key)');
      } else {
        logWarn('Both mdlrmdlId and key are missing for model:', given.modelName);
      }
      continue;
    }
    const model = withCleanNodes(given);
    if (modelInfo.key === key) {
      const { nodes = modelInfo.nodes, edges = modelInfo.edges, viewport = modelInfo.viewport } = model;
      modelInfo = { ...modelInfo, nodes, edges, viewport };
      multiModelData[key] = modelInfo;
    } else {
      multiModelData[key] = { ...multiModelData[key], ...model };
    }
  }
  return { ...state, modelInfo, multiModelData };
}

/**
 * Closes models. When the active one is among them the first that stays takes its place, so that no later
 * write of the canvas can bring a closed model back; when none stays, no model is active.
 */
function closeModels(state: CommonState, keys: string[]): CommonState {
  const left = Object.entries(state.multiModelData).filter(([key]) => !keys.includes(key));
  const multiModelData = Object.fromEntries(left);
  if (!keys.includes(state.modelInfo.key)) return { ...state, multiModelData };
  const next = left.at(0)?.[1];
  return {
    ...state,
    ...(!next && { canUndo: false, canRedo: false }),
    multiModelData,
    modelInfo: next ?? EMPTY_MODEL,
    focusInfo: initialState.focusInfo,
  };
}

/** The actions that switch, open and close models and that change the active one. */
export const modelReducers = {
  setModelInfo: reduce(setModelInfo),

  setActiveModelKey: reduce((state: CommonState, key: string) => {
    const entry = state.multiModelData[key];
    return entry ? { ...state, modelInfo: entry } : state;
  }),

  setMultiModelData: reduce((state: CommonState, models: Record<string, ModelRecord>) => {
    logAction('setMultiModelData', Object.keys(models).length, models);
    const cleaned = Object.entries(models).map(([key, model]) => [key, withCleanNodes(model)]);
    return { ...state, multiModelData: Object.fromEntries(cleaned) };
  }),

  addMultiModelData: reduce(addModels),

  /** Adds models, or puts them whole in the place of those with their keys, and shows the first. */
  openModels: reduce((state: CommonState, payload: ModelRecord[]) => {
    const models = payload.map(withCleanNodes);
    const opened = Object.fromEntries(models.map((model) => [model.key, model]));
    return {
      ...state,
      modelInfo: models[0] ?? state.modelInfo,
      multiModelData: { ...state.multiModelData, ...opened },
      focusInfo: initialState.focusInfo,
    };
  }),

  closeModels: reduce(closeModels),

  /** What the server has said of a model it keeps. */
  noteOnServer: reduce(
    (state: CommonState, { modelKey, ...patch }: Partial<ModelRecord> & { modelKey: string }) => {
      const isOther = patch.mdlrmdlId && patch.mdlrmdlId !== state.multiModelData[modelKey]?.mdlrmdlId;
      // With another id it is another model on the server, and the shared states belong to the former one.
      return changeModel(state, modelKey, { ...patch, ...(isOther && { sharedStates: undefined }) });
    },
  ),

  /** The model stands in a file or on a server as it is now. */
  markModelSaved: reduce((state: CommonState, modelKey: string) =>
    changeModel(state, modelKey, { changed: false, isModified: false, isOnlyHere: false }),
  ),

  /** The next export of the model offers this name. */
  setSourceFileName: reduce(
    (state: CommonState, { modelKey, sourceFileName }: { modelKey: string; sourceFileName: string }) =>
      changeModel(state, modelKey, { sourceFileName }),
  ),

  resetState: reduce((_state: CommonState) => initialState),
};
