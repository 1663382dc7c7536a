import { logError } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';
import { textOrNumber } from '@/core/support/textOrNumber';
import { UserError } from '@/core/support/UserError';
import { askInSession, postToServer } from './askInSession';
import { pictureOf } from './cloudModels';

/** A model that its owner has published for everybody. */
export interface PublicModel {
  ruvenId: string;
  modelName: string;
  modelDc: string;
  openBgngDt: string;
  openDgrmVerNo: string;
  frstRegDtChar: string;
  lastChgDtChar: string;
}

async function ask(path: string, body: unknown): Promise<unknown> {
  const response = await postToServer(path, body);
  if (!response.ok) throw new Error(`${path}: HTTP ${response.status}`);
  return response.json();
}

export async function fetchPublicModels(userId: string): Promise<PublicModel[]> {
  try {
    const reply = await ask('/mdlrmdl/ruvenLst', { usrid: userId });
    const rows = isRecord(reply) && Array.isArray(reply.mdlrmdlLst) ? reply.mdlrmdlLst : [];
    return rows
      .filter(isRecord)
      .map((row) => ({
        ruvenId: textOrNumber(row.ruvenId),
        modelName: textOrNumber(row.modelName),
        modelDc: textOrNumber(row.modelDc),
        openBgngDt: textOrNumber(row.openBgngDt),
        openDgrmVerNo: textOrNumber(row.openDgrmVerNo),
        frstRegDtChar: textOrNumber(row.frstRegDtChar),
        lastChgDtChar: textOrNumber(row.lastChgDtChar),
      }))
      .filter(({ ruvenId, modelName }) => ruvenId && modelName);
  } catch (error) {
    logError('공개데이터모델 목록을 가져오는 중 오류 발생:', error);
    throw error;
  }
}

/** The address of a public model's picture. */
export async function fetchPublicPreview(userId: string, ruvenId: string): Promise<string> {
  try {
    return pictureOf(await ask('/mdlrmdl/ruvenPreview', { usrid: userId, ruvenId }));
  } catch (error) {
    logError('Preview image loading error:', error);
    throw error;
  }
}

/** Makes server models of the user's own out of public ones. Answers what became of each, as the server puts it. */
export async function copyPublicModels(userId: string, ruvenIds: string[]): Promise<Record<string, unknown>> {
  const response = await postToServer('/mdlrmdl/ruven/copy', { usrid: userId, ruvenIds });
  const reply: unknown = await response.json();
  const results = isRecord(reply) ? reply : {};
  if (!response.ok) throw new UserError(textOrNumber(results.error) || '모델 복제에 실패했습니다.');
  return results;
}

/** A copy of a server model as a record to open; nothing when the server refuses. */
export async function fetchClone(userId: string, mdlrmdlId: string): Promise<unknown> {
  const reply = await ask('/mdlrmdl/ruven/clone', { mdlrmdlId, usrid: userId });
  return isRecord(reply) && reply.success === true ? reply.data : undefined;
}

export interface Publication {
  mdlrmdlId: string;
  dgrmVerNo: string;
  modelNm: string;
  modelDc: string;
  usrNm: string;
  usrid: string;
  /** A PNG picture of the diagram. */
  image: Blob;
}

/** Publishes a server model. Answers whether it is public now. */
export async function publishModel({ image, ...names }: Publication): Promise<boolean> {
  const form = new FormData();
  form.append('saveGubun', '신규');
  for (const [name, value] of Object.entries(names)) form.append(name, value);
  form.append('image', image, 'model_preview.png');
  // The browser itself says where the parts of a form begin.
  const headers = { Accept: 'application/json', 'X-Requested-With': 'XMLHttpRequest' };
  const response = await askInSession('/mdlrmdl/ruven/publish', { method: 'POST', headers, body: form });
  const reply: unknown = await response.json();
  return isRecord(reply) && !!reply.ruvenId;
}
