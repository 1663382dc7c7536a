import type { EdgeChange, NodeChange } from '@xyflow/react';
import { applyEdgeChanges, applyNodeChanges } from '@xyflow/react';
import { logError, logInfo, logVerbose, logWarn } from '@/core/support/logging';
import { applyQuality, type InspectedColumn } from '@/model/attributes/quality';
import { type AttrGroup, type AttrItem, toEdgeIdList } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import { randomId } from '@/model/records/ids';
import { EMPTY_MODEL, type ModelConfig, type ModelRecord } from '@/model/records/model';
import type { DiagramNode } from '@/model/records/nodes';
import { changeActive, changeModel } from './changeModel';
import { type CommonState, initialState } from './commonState';
import { reduce } from './reduce';

const asList = <Item>(given: Item | Item[]): Item[] => (Array.isArray(given) ? given : [given]);

const isBlank = (text: unknown): boolean => typeof text !== 'string' || !text.trim();

/** Logs what an action does without keeping whole models alive in the console, except in the detailed mode. */
function logAction(name: string, count: number, payload: unknown): void {
  logInfo(`${name} action.payload`, count);
  logVerbose(`${name} action.payload`, payload);
}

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

/** The groups with new items for some entities; the same list when none of them is there. */
function withItems(
  attrs: AttrGroup[],
  entityId: string,
  change: (items: AttrItem[]) => AttrItem[],
): AttrGroup[] {
  const index = attrs.findIndex((group) => group.entityId === entityId);
  if (index < 0) return attrs;
  const items = change(attrs[index].items);
  return items === attrs[index].items ? attrs : attrs.with(index, { ...attrs[index], items });
}

const changeItems = (
  state: CommonState,
  entityId: string,
  change: (items: AttrItem[]) => AttrItem[],
): CommonState => {
  const attrs = withItems(state.modelInfo.attrs, entityId, change);
  return attrs === state.modelInfo.attrs ? state : changeActive(state, { attrs });
};

function requireEntry({ multiModelData }: CommonState, key: string): void {
  if (!key) throw new Error('Model key is missing');
  if (!multiModelData[key]) throw new Error(`Model with key ${key} not found`);
}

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
    activeModelKey: model.key,
    multiModelData: { ...others, [model.key]: model },
  };
}

function addModels(state: CommonState, payload: ModelRecord | ModelRecord[]): CommonState {
  const models = asList(payload);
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

function deleteModel(state: CommonState, key: string): CommonState {
  requireEntry(state, key);
  const { [key]: _closed, ...multiModelData } = state.multiModelData;
  return { ...state, multiModelData };
}

/**
 * Closes models. When the active one is among them the first that stays takes its place, so that no later
 * write of the canvas can bring a closed model back; when none stays, no model is active.
 */
function closeModels(state: CommonState, keys: string[]): CommonState {
  const left = Object.entries(state.multiModelData).filter(([key]) => !keys.includes(key));
  const multiModelData = Object.fromEntries(left);
  if (!keys.includes(state.modelInfo.key)) return { ...state, multiModelData };
  const [activeModelKey, next] = left[0] ?? [null, EMPTY_MODEL];
  return {
    ...state,
    ...(!activeModelKey && { isUndo: true, isRedo: true }),
    multiModelData,
    activeModelKey,
    modelInfo: next,
    focusInfo: initialState.focusInfo,
  };
}

export interface ProjectRename {
  oldProjectNm: string;
  newProjectNm: string;
}

function renameProject(state: CommonState, payload: ProjectRename): CommonState {
  logAction('renameProjectInMultiModelData', 1, payload);
  const rename = (model: ModelRecord): ModelRecord =>
    model.projectNm === payload.oldProjectNm
      ? { ...model, projectNm: payload.newProjectNm, changed: true }
      : model;
  const renamed = Object.entries(state.multiModelData).map(([key, model]) => [key, rename(model)]);
  const multiModelData: CommonState['multiModelData'] = Object.fromEntries(renamed);
  return { ...state, modelInfo: multiModelData[state.modelInfo.key] ?? state.modelInfo, multiModelData };
}

export interface ModelConfigChange {
  modelKey: string;
  mdlrmdlId?: string;
  modelConfig: ModelConfig;
}

function setModelConfig(
  state: CommonState,
  { modelKey, mdlrmdlId, modelConfig }: ModelConfigChange,
): CommonState {
  logAction('setModelConfig', 1, modelConfig);
  const { multiModelData } = state;
  const key =
    (mdlrmdlId && Object.keys(multiModelData).find((k) => multiModelData[k].mdlrmdlId === mdlrmdlId)) ||
    modelKey;
  if (!multiModelData[key]) {
    logError(`모델을 찾을 수 없습니다. modelKey: ${modelKey}, mdlrmdlId: ${mdlrmdlId}`);
    return state;
  }
  return changeModel(state, key, { modelConfig: { ...modelConfig, lastModified: new Date().toISOString() } });
}

const addOrReplace = (attrs: AttrGroup[], payload: AttrGroup | AttrGroup[]): AttrGroup[] => {
  const given = asList(payload);
  const ids = new Set(given.map((group) => group.entityId));
  return [...attrs.filter((group) => !ids.has(group.entityId)), ...given];
};

export interface EntityItems {
  entityId: string;
  items: AttrItem[];
}

function appendNewItems(items: AttrItem[], given: AttrItem[]): AttrItem[] {
  const known = new Set(items.map((item) => item.id));
  const fresh = given.filter((item) => item.id && !known.has(item.id));
  return fresh.length > 0 ? [...items, ...fresh] : items;
}

function replaceMultiple(state: CommonState, { updates }: { updates: EntityItems[] }): CommonState {
  if (!Array.isArray(updates)) {
    logError('Invalid updates payload:', updates);
    return state;
  }
  logAction('replaceMultipleAttrItems', updates.length, updates);
  const next = new Map(updates.map((update) => [update.entityId, update.items]));
  const attrs = state.modelInfo.attrs.map((group) => {
    const items = next.get(group.entityId);
    return items ? { ...group, items } : group;
  });
  return changeActive(state, { attrs });
}

export interface QualityOfModel {
  modelKey: string;
  entityId?: string;
  /** Inspection results by physical attribute name. */
  qualityByAttr: Record<string, InspectedColumn>;
}

function applyQualityResults(state: CommonState, payload: QualityOfModel): CommonState {
  const { modelKey, entityId, qualityByAttr } = payload;
  const model = state.modelInfo.key === modelKey ? state.modelInfo : state.multiModelData[modelKey];
  if (!model?.attrs) return state;
  return changeModel(state, modelKey, {
    attrs: applyQuality(model.attrs, qualityByAttr, entityId),
    changed: true,
  });
}

export interface PhysicalName {
  entityId: string;
  newPhysicalName: string;
}

function renamePhysical(state: CommonState, payload: PhysicalName[]): CommonState {
  const names = new Map<string, string>();
  for (const { entityId, newPhysicalName } of payload) {
    if (!names.has(entityId)) names.set(entityId, newPhysicalName);
  }
  const { nodes } = state.modelInfo;
  if (!nodes.some((node) => names.has(node.id))) return state;
  return changeActive(state, {
    nodes: nodes.map((node) => {
      const physicalName = names.get(node.id);
      if (physicalName === undefined) return node;
      return { ...node, entityType: '', data: { ...node.data, physicalName } } as DiagramNode;
    }),
  });
}

type EdgePatch = Partial<DiagramEdge> & { id: string };

function patchEdge(state: CommonState, patch: EdgePatch): CommonState {
  const { edges } = state.modelInfo;
  const index = edges.findIndex((edge) => edge.id === patch.id);
  return index < 0 ? state : changeActive(state, { edges: edges.with(index, { ...edges[index], ...patch }) });
}

/** The actions that switch, open and close models and that change the active one. */
export const modelReducers = {
  setModelInfo: reduce(setModelInfo),

  setActiveModelKey: reduce((state: CommonState, key: string | null) => {
    const entry = key ? state.multiModelData[key] : undefined;
    return { ...state, activeModelKey: key, modelInfo: entry ?? state.modelInfo };
  }),

  setMultiModelData: reduce((state: CommonState, models: Record<string, ModelRecord>) => {
    logAction('setMultiModelData', Object.keys(models).length, models);
    const cleaned = Object.entries(models).map(([key, model]) => [key, withCleanNodes(model)]);
    return { ...state, multiModelData: Object.fromEntries(cleaned) };
  }),

  addMultiModelData: reduce(addModels),

  renameMultiModelData: reduce(
    (state: CommonState, { modelKey, newModelName }: { modelKey: string; newModelName: string }) => {
      logAction('renameMultiModelData', 1, { modelKey, newModelName });
      requireEntry(state, modelKey);
      return changeModel(state, modelKey, { modelName: newModelName });
    },
  ),

  renameProjectInMultiModelData: reduce(renameProject),
  deleteMultiModelData: reduce(deleteModel),
  closeModels: reduce(closeModels),

  /** The model stands in a file or on a server as it is now. */
  markModelSaved: reduce((state: CommonState, modelKey: string) =>
    changeModel(state, modelKey, { changed: false, isModified: false }),
  ),

  /** The next export of the model offers this name. */
  setSourceFileName: reduce(
    (state: CommonState, { modelKey, sourceFileName }: { modelKey: string; sourceFileName: string }) =>
      changeModel(state, modelKey, { sourceFileName }),
  ),

  setModelChanged: reduce((state: CommonState, payload: { modelKey: string; changed: boolean }) =>
    changeModel(state, payload.modelKey, { changed: payload.changed }),
  ),

  markCurrentModelChanged: reduce((state: CommonState) =>
    state.modelInfo.key ? changeActive(state, { changed: true }) : state,
  ),

  resetState: reduce((_state: CommonState) => initialState),

  setModelInfoEdges: reduce(patchEdge),

  commitEdgeChanges: reduce((state: CommonState, changes: EdgeChange[]) =>
    changeActive(state, {
      edges: applyEdgeChanges(changes, (state.modelInfo.edges ?? []) as never[]) as DiagramEdge[],
    }),
  ),

  commitNodeChanges: reduce((state: CommonState, changes: NodeChange[]) =>
    changeActive(state, {
      nodes: applyNodeChanges(changes, (state.modelInfo.nodes ?? []) as never[]) as DiagramNode[],
    }),
  ),

  updateEntityPhysicalNames: reduce(renamePhysical),
  setModelConfig: reduce(setModelConfig),

  addAttrs: reduce((state: CommonState, given: AttrGroup | AttrGroup[]) =>
    changeActive(state, { attrs: [...(state.modelInfo.attrs ?? []), ...asList(given)] }),
  ),

  replaceAttrs: reduce((state: CommonState, attrs: AttrGroup[]) => changeActive(state, { attrs })),

  addOrReplaceAttrs: reduce((state: CommonState, given: AttrGroup | AttrGroup[]) =>
    changeActive(state, { attrs: addOrReplace(state.modelInfo.attrs, given) }),
  ),

  replaceAttrItems: reduce((state: CommonState, { entityId, items }: EntityItems) =>
    changeItems(state, entityId, () => items),
  ),

  mergeItems: reduce((state: CommonState, { entityId, items }: EntityItems) => {
    logAction('mergeItems', items.length, items);
    return changeItems(state, entityId, (old) => appendNewItems(old, items));
  }),

  /** Takes out the attributes that are there for this line alone. */
  removeEdgeItem: reduce((state: CommonState, { entityId, edgeId }: { entityId: string; edgeId: string }) =>
    changeItems(state, entityId, (items) => {
      const left = items.filter((item) => toEdgeIdList(item.edgeId).join() !== edgeId);
      return left.length < items.length ? left : items;
    }),
  ),

  replaceMultipleAttrItems: reduce(replaceMultiple),

  updateModelAttrsById: reduce(
    (state: CommonState, { modelKey, attrs }: { modelKey: string; attrs: AttrGroup[] }) =>
      changeModel(state, modelKey, { attrs, changed: true }),
  ),

  applyQualityResults: reduce(applyQualityResults),
};
