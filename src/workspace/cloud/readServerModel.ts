import type { OpenedModel } from '@/account/client/cloudModels';
import { withStates } from '@/core/storage/packedModels';
import { isRecord } from '@/core/support/nested';
import { randomId } from '@/model/records/ids';
import type { ModelRecord } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';
import { statsOf } from './modelStats';

/** How a model of the server comes into the workspace. */
export interface OpenOptions {
  isClone?: boolean;
  fromSharedGroup?: boolean;
  sharedGroupId?: string;
  sharedAsmtNm?: string;
  /** Asked once the models have come, which may take a while. */
  isWanted?: () => boolean;
}

const parse = (value: unknown): unknown => (typeof value === 'string' ? JSON.parse(value) : value);

/** The diagram of a server model. The server may have wrapped it once more. */
function unwrap(content: unknown): Record<string, unknown> {
  const outer = parse(content);
  const inner = isRecord(outer) && outer.dgrmCn ? parse(outer.dgrmCn) : outer;
  if (!isRecord(inner) || !Array.isArray(inner.nodes ?? [])) throw new Error('Unknown dgrmCn type');
  return inner;
}

/** A copy from a share group takes the place of an earlier one. Where that has become the user's own, it gets a new key. */
function sharedKey(id: string, open: Record<string, ModelRecord>): string {
  const isCopy = ({ openMethod, sourceMdlrmdlId }: ModelRecord) =>
    openMethod === '공유그룹열기' && sourceMdlrmdlId === id;
  const key = `shared:${id}`;
  return Object.values(open).find(isCopy)?.key ?? (open[key] ? `${key}:${Date.now()}` : key);
}

/** A model that is open already keeps its key, and with it its undo steps. */
function ownKey(id: string, open: Record<string, ModelRecord>): string {
  const known = Object.values(open).find((model) => id && model.mdlrmdlId === id);
  return known?.key ?? (id && !open[id] ? id : randomId(10));
}

/** The record with which a server's model opens beside the `open` ones. Fails when its content can't be read. */
export function readServerModel(
  { dgrmCn, mdlrmdlId, dgrmVerNo, modelNm = '', modelDc, projectNm }: OpenedModel,
  options: OpenOptions,
  open: Record<string, ModelRecord>,
  liveId: string,
): ModelRecord {
  const id = String(mdlrmdlId ?? '');
  const { isClone, fromSharedGroup, sharedGroupId, sharedAsmtNm } = options;
  const isDetached = !!isClone || !!fromSharedGroup;
  const content = unwrap(dgrmCn);
  const { nodes = [], edges, attrs, viewport, exclusiveGroups, subtypeGroups, modelConfig } = content;
  const model = readModel({
    nodes,
    edges,
    attrs,
    viewport,
    exclusiveGroups,
    subtypeGroups,
    modelConfig,
    modelName: isClone ? `${modelNm}_복제` : modelNm,
    modelDescription: modelDc,
    projectNm,
    key: fromSharedGroup ? sharedKey(id, open) : isClone ? randomId(10) : ownKey(id, open),
    isModified: !!isClone,
    isOnlyHere: !!isClone,
  });
  if (!model) throw new Error('Unknown dgrmCn type');
  if (fromSharedGroup) {
    return { ...model, openMethod: '공유그룹열기', sourceMdlrmdlId: id, sharedGroupId, sharedAsmtNm };
  }
  if (isDetached) return { ...model, openMethod: '복제열기' };
  return {
    ...withStates(model, content.sharedStates),
    mdlrmdlId: id,
    dgrmVerNo: String(dgrmVerNo ?? ''),
    openMethod: id && id === liveId ? '라이브모델열기' : '클라우드열기',
    initialStats: statsOf(model),
  };
}
