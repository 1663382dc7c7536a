import { contentText } from '@/core/storage/serverContent';
import { logError, logWarn } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';
import { textOrNumber } from '@/core/support/textOrNumber';
import { UserError } from '@/core/support/UserError';
import { randomId } from '@/model/records/ids';
import type { ModelRecord } from '@/model/records/model';
import { callApi } from './apiRegistry';
import { postToServer, SessionExpiredError } from './askInSession';
import { ANSWER_LIMIT_MS, askServer } from './askServer';
import { isExpiredStatus } from './keepSession';

/** A model as the server lists it. */
export interface CloudModelSummary {
  mdlrmdlId: string;
  modelNm: string;
  modelDc: string;
  dgrmVerNo: string;
  /** "999": withdrawn; "001": in use. */
  mdlrmdlScd: string;
  projectNm: string;
  nodesCnt: number;
  /** The id of the save that the server holds; empty where it has none. */
  saveId: string;
  /** How often it was published. */
  openCount: number;
  /** The file name of its picture, if it has one. */
  prvwFlpth: string;
  frstRegDtChar: string;
  lastChgDtChar: string;
}

/** A model with its diagram, still as the server sends it. */
export interface OpenedModel {
  mdlrmdlId?: string;
  dgrmVerNo?: string;
  modelNm?: string;
  modelDc?: string;
  projectNm?: string;
  dgrmCn?: unknown;
}

/** What the server answers to a save: it is done when both are there. */
export interface SaveReply {
  mdlrmdlId?: string;
  dgrmVerNo?: string;
}

const MODEL_TYPE = '데이터모델';
/** Nobody works on a slower line. */
const BYTES_PER_MS = 50;
/** Only a model that came from the server as the user's own is updated there. */
const OWN_METHODS = ['클라우드저장', '클라우드열기', '공개모델복제'];

export const isCloudModel = ({ openMethod }: Pick<ModelRecord, 'openMethod'>): boolean =>
  OWN_METHODS.includes(openMethod);

/** Under which name the server keeps the picture of a model. */
export const previewNameOf = (mdlrmdlId: string): string => `${mdlrmdlId}_preview.png`;

/** Runs `request`; a failure is logged under `label` and goes on to the caller. */
async function logged<Result>(label: string, request: () => Promise<Result>): Promise<Result> {
  try {
    return await request();
  } catch (error) {
    logError(label, error);
    throw error;
  }
}

/** What else a model carries: a record, or a text that holds one. */
function readAddition(addition: unknown): Pick<CloudModelSummary, 'projectNm' | 'nodesCnt' | 'saveId'> {
  let record = addition;
  if (typeof addition === 'string' && addition) {
    try {
      record = JSON.parse(addition);
    } catch (error) {
      logWarn('mdlrmdlAddCn:', error);
    }
  }
  const { projectNm, nodesCnt, saveId } = isRecord(record) ? record : {};
  return {
    projectNm: textOrNumber(projectNm),
    nodesCnt: Number(nodesCnt) || 0,
    saveId: textOrNumber(saveId),
  };
}

async function readSaveReply(response: Response): Promise<SaveReply> {
  if (isExpiredStatus(response.status)) throw new SessionExpiredError();
  return (await response.json()) ?? {};
}

/**
 * Saves `model` on the server: as a new one, unless it already is one of the user's own there. When the answer is
 * lost, `saveId` tells in the list of models whether the save has arrived.
 */
export function saveModelToCloudApi(
  model: ModelRecord,
  userId: string,
  picture: string | null = null,
  saveId = randomId(10),
): Promise<SaveReply> {
  const isUpdate = !!model.mdlrmdlId && isCloudModel(model);
  const info = {
    mdlrmdlId: isUpdate ? model.mdlrmdlId : '',
    dgrmVerNo: isUpdate ? model.dgrmVerNo : '100',
    modelNm: model.modelName,
    modelDc: model.modelDescription,
    mdlrmdlTypNm: MODEL_TYPE,
    mdlrmdlAddCn: JSON.stringify({
      nodesCnt: model.nodes.filter((node) => node.type !== 'memoNode').length,
      projectNm: model.projectNm || null,
      saveId,
    }),
  };
  const query = new URLSearchParams({
    저장구분: isUpdate ? '갱신' : '신규',
    사용자ID: userId,
    모델정보: JSON.stringify(info),
  });
  if (picture) query.append('이미지데이터', picture.replace(/^data:image\/[^;,]+;base64,/, ''));
  return logged('모델 클라우드 저장 중 오류 발생:', async () => {
    // The browser sends a file beside the page; a text of this size would hold the page up.
    const body = new Blob([await contentText(isUpdate ? model : { ...model, sharedStates: undefined })]);
    const size = body.size + (picture?.length ?? 0);
    const signal = AbortSignal.timeout(ANSWER_LIMIT_MS + size / BYTES_PER_MS);
    return readSaveReply(await askServer(`/mdlrmdl/save?${query}`, { method: 'POST', body, signal }));
  });
}

const isPage = (text: string): boolean => /<!DOCTYPE|<html/i.test(text);

function parseOr<Other>(text: string, other: Other): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return other;
  }
}

/** The reply to a list request. A session that has run out may show as a sign-in page in its place. */
async function readListReply(response: Response): Promise<unknown> {
  if (isExpiredStatus(response.status)) throw new SessionExpiredError();
  const isHtml = response.headers.get('content-type')?.includes('text/html');
  if (isHtml && /login/i.test(response.url)) throw new SessionExpiredError();
  const text = await response.text();
  const reply = parseOr(text, undefined);
  // A proxy's error page is no sign-in page.
  if (isHtml && reply === undefined && isPage(text) && response.status < 500) throw new SessionExpiredError();
  if (!response.ok) {
    throw new UserError(
      `서버 응답 오류 (${response.status}): ${JSON.stringify(reply ?? text.slice(0, 200))}`,
    );
  }
  if (reply === undefined) {
    throw new UserError(`서버 응답을 파싱할 수 없습니다: ${text.slice(0, 200)}`);
  }
  return reply;
}

/** The user's models on the server, withdrawn ones included. */
export const getCloudModels = (userId: string): Promise<CloudModelSummary[]> =>
  logged('모델 목록을 가져오는 중 오류 발생:', async () => {
    const query = new URLSearchParams({ 모델러모델유형명: MODEL_TYPE, 사용자ID: userId });
    const signal = AbortSignal.timeout(ANSWER_LIMIT_MS);
    const reply = await readListReply(await askServer(`/mdlrmdl/mdlrmdlLst?${query}`, { signal }));
    const rows = isRecord(reply) && Array.isArray(reply.mdlrmdlLst) ? reply.mdlrmdlLst : [];
    return rows.filter(isRecord).flatMap((row) => {
      const mdlrmdlId = textOrNumber(row.mdlrmdlId);
      if (!mdlrmdlId) return [];
      return {
        mdlrmdlId,
        modelNm: textOrNumber(row.modelNm),
        modelDc: textOrNumber(row.modelDc),
        dgrmVerNo: textOrNumber(row.dgrmVerNo),
        mdlrmdlScd: textOrNumber(row.mdlrmdlScd),
        prvwFlpth: textOrNumber(row.prvwFlpth),
        openCount: Number(row.open_cnt) || 0,
        frstRegDtChar: textOrNumber(row.frstRegDtChar),
        lastChgDtChar: textOrNumber(row.lastChgDtChar),
        ...readAddition(row.mdlrmdlAddCn),
      };
    });
  });

/** Long enough for a big model on a slow line. */
const OPENING_LIMIT_MS = 5 * ANSWER_LIMIT_MS;

/** One model with its diagram; it fails unless the user may read it. */
export const openCloudModel = (mdlrmdlId: string, userId: string): Promise<OpenedModel> =>
  logged('모델을 불러오는 중 오류 발생:', async () => {
    const reply = await callApi(
      'openMdlrmdl',
      { mdlrmdlId, usrid: userId },
      AbortSignal.timeout(OPENING_LIMIT_MS),
    );
    if (!isRecord(reply)) return {};
    const { projectNm } = reply.projectNm ? reply : readAddition(reply.mdlrmdlAddCn);
    return { ...reply, projectNm: textOrNumber(projectNm) };
  });

async function changeStatus(change: string, mdlrmdlId: string, userId: string): Promise<SaveReply> {
  const modelInfo = { mdlrmdlId, mdlrmdlTypNm: MODEL_TYPE };
  const query = new URLSearchParams({
    저장구분: change,
    사용자ID: userId,
    모델정보: JSON.stringify(modelInfo),
  });
  return readSaveReply(await postToServer(`/mdlrmdl/save?${query}`, { modelInfo, dgrmCn: '' }));
}

/** Withdraws a model: the server keeps it, and lists it as deleted. Done when the reply names the model. */
export const deleteCloudModel = (mdlrmdlId: string, userId: string): Promise<SaveReply> =>
  logged('모델 삭제 중 오류 발생:', () => changeStatus('사용중지', mdlrmdlId, userId));

/** Takes a withdrawn model back into use. Done when the reply names the model. */
export const resetCloudModelStatus = (mdlrmdlId: string, userId: string): Promise<SaveReply> =>
  logged('모델 상태초기화 중 오류 발생:', () => changeStatus('상태초기화', mdlrmdlId, userId));

export interface ModelPreview {
  /** The whole picture as an address. */
  imageUrl: string;
  fileName: string;
}

/** The address of a picture that the server has sent. Anything but a picture is none. */
export function pictureOf(reply: unknown): string {
  const { contentType, imageData } = isRecord(reply) ? reply : {};
  if (!imageData || !textOrNumber(contentType).startsWith('image/'))
    throw new Error('이미지 데이터가 없습니다.');
  return `data:${contentType};base64,${imageData}`;
}

/** The picture that was saved with a model. Without a file name it is the one that every saved model has. */
export async function fetchModelPreview(
  userId: string,
  mdlrmdlId: string,
  fileName?: string,
): Promise<ModelPreview> {
  try {
    const request = { usrid: userId, mdlrmdlId, prvwFlpth: fileName || previewNameOf(mdlrmdlId) };
    const response = await postToServer('/mdlrmdl/getModelPreview', request);
    if (!response.ok) throw new Error('서버 응답이 실패했습니다.');
    const reply = await response.json();
    return { imageUrl: pictureOf(reply), fileName: reply.fileName };
  } catch (error) {
    logError('미리보기 이미지를 가져오는 중 오류 발생:', error);
    throw new UserError('이미지를 가져오는데 실패했습니다.');
  }
}
