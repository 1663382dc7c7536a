import { UserError } from '@/core/support/UserError';
import type { ModelRecord } from '@/model/records/model';
import { readModel } from '@/model/records/readModel';

export interface ModelFile {
  /** True for a file made to hold several models, however many are in it. */
  isMultiModel: boolean;
  models: ModelRecord[];
}

/** The models in the text of a model file. Fails with a message for the user when there is none. */
export function parseModelFile(text: string): ModelFile {
  const content = parseJson(text);
  if (content === null) throw new UserError('JSON 파싱 중 오류가 발생했습니다.');
  const list = modelListOf(content);
  if (list) return { isMultiModel: true, models: list.flatMap((entry) => readModel(entry) ?? []) };
  const model = readModel(content);
  if (!model) throw new UserError('모델이 들어 있지 않은 파일입니다.');
  return { isMultiModel: false, models: [model] };
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch (cause) {
    throw new UserError('JSON 파싱 중 오류가 발생했습니다.', { cause });
  }
}

/** A list `models` counts when the file says its version, or when it holds no diagram of its own. */
function modelListOf(content: unknown): unknown[] | undefined {
  if (typeof content !== 'object' || !content || !('models' in content)) return undefined;
  const isMultiModel = ('version' in content && !!content.version) || !('nodes' in content);
  return isMultiModel && Array.isArray(content.models) ? content.models : undefined;
}

/** The file name without its last extension: "판매.v2.json" → "판매.v2". */
export const baseNameOf = (fileName: string): string => fileName.normalize('NFC').replace(/\.[^./]+$/, '');
