import type { ShareGroup } from '@/core/state/userSlice';
import { logError } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';
import { askInSession, postToServer } from './askInSession';
import { ANSWER_LIMIT_MS } from './askServer';

/** A user as a member of a group. */
export interface ShareGroupMember {
  mdlrmdlShrgrpId: string;
  usrid: string;
  loginId?: string;
  email?: string;
  userKnme?: string;
  userTcd?: string;
  joinScd?: string;
  userModelCnt?: number;
  /** Who has added him. */
  mngUsrid?: string;
}

/** A task of a group, into which its members share models. Its name is unique in the group. */
export interface ShareGroupAssignment {
  shrgrpAsmtNm: string;
  shrgrpAsmtScd: string;
  asmtModelCnt?: number;
}

/** A model that was shared into an assignment. */
export interface AssignmentModel {
  mdlrmdlShrgrpId: string;
  shrgrpAsmtNm: string;
  mdlrmdlId: string;
  modelNm: string;
  shareTcd: string;
  cmtsCn?: string;
  prvwFlpth?: string;
  /** The nickname of who has shared it; his id stands in `usrid` or `userId`. */
  userKnme?: string;
  usrid?: string;
  userId?: string;
  lastChgDtChar?: string;
  lastChgDt?: string;
  shrgrpScd?: string;
  shrgrpAsmtScd?: string;
}

/** A user of the server, whether he belongs to a group or not. */
export interface ModelerUser {
  usrid: string;
  loginId?: string;
  email?: string;
  userKnme?: string;
  userTcd?: string;
}

export interface GroupSaveReply {
  isSuccess?: string;
  resultMessage?: string;
  message?: string;
}

interface Changes<Row> {
  created?: Row[];
  updated?: Row[];
  deleted?: Row[];
}

type Row = Record<string, string | undefined>;

const FAILED = '서버 응답이 실패했습니다';

/** The envelope of every save: what is new, changed and gone, in the server's column names. */
const rowChangeSet = ({ created = [], updated = [], deleted = [] }: Changes<Row>) => ({
  createdRows: created,
  updatedRows: updated,
  deletedRows: deleted,
});

/** A row of texts and counts; whatever else stands in a field counts as nothing. */
const readRow = (row: Record<string, unknown>): Record<string, string | number> =>
  Object.fromEntries(
    Object.entries(row).flatMap(([name, value]) => {
      if (typeof value !== 'string' && typeof value !== 'number') return [];
      return [[name, name.endsWith('Cnt') ? Number(value) || 0 : String(value)]];
    }),
  );

/**
 * The list that the server answers with under the first of `fields` that it has. Rows without their `id` are none.
 * A reply without a list is an empty one, unless the list `isNeeded`.
 */
async function fetchList<Entry>(
  path: string,
  query: Record<string, string>,
  id: keyof Entry & string,
  fields: string[],
  { failure = FAILED, isNeeded = false } = {},
): Promise<Entry[]> {
  const text = new URLSearchParams(query).toString();
  const response = await askInSession(text ? `${path}?${text}` : path);
  if (!response.ok) throw new UserError(failure);
  const reply: unknown = await response.json();
  const lists = isRecord(reply) ? fields.map((field) => reply[field]) : [];
  const rows: unknown[] | undefined = lists.find(Array.isArray);
  if (!rows && isNeeded) throw new UserError(failure);
  return (rows ?? [])
    .filter(isRecord)
    .map(readRow)
    .filter((row) => row[id]) as Entry[];
}

/** `fetchList`, whose failure is logged under `label` too. */
async function fetchLogged<Entry>(
  label: string,
  ...request: Parameters<typeof fetchList<Entry>>
): Promise<Entry[]> {
  try {
    return await fetchList(...request);
  } catch (error) {
    logError(label, error);
    throw error;
  }
}

/** The groups in which the user shares models. An answer that doesn't say is no proof that there are none. */
export const getShareGroups = (userId: string): Promise<ShareGroup[]> =>
  fetchLogged(
    'Error fetching share groups:',
    '/mdlrmdl/shrgrpLst',
    { 사용자ID: userId },
    'mdlrmdlShrgrpId',
    ['shrgrpLst'],
    { isNeeded: true },
  );

export const getShareGroupUsers = (groupId: string): Promise<ShareGroupMember[]> =>
  fetchLogged(
    'Error fetching share group users:',
    '/mdlrmdl/shrgrpUserLst',
    { 모델러모델공유그룹ID: groupId },
    'usrid',
    ['shrgrpUserLst'],
  );

/** The members of every group. */
export const getAllShareGroupUsers = (): Promise<ShareGroupMember[]> =>
  fetchLogged('Error fetching all share group users:', '/mdlrmdl/shrgrpUserLst', {}, 'usrid', [
    'shrgrpUserLst',
  ]);

export const getShareGroupAssignments = (groupId: string): Promise<ShareGroupAssignment[]> =>
  fetchLogged(
    'Error fetching share group assignments:',
    '/mdlrmdl/shrgrpAsmtLst',
    { 모델러모델공유그룹ID: groupId },
    'shrgrpAsmtNm',
    ['shrgrpAsmtLst'],
  );

/** The models of an assignment, of a whole group, or where one model is shared: leave empty what is not asked. */
export const getAssignmentModels = (
  groupId: string,
  assignmentName: string,
  mdlrmdlId: string,
): Promise<AssignmentModel[]> =>
  fetchLogged(
    '공유그룹과제 조회 중 오류 발생:',
    '/mdlrmdl/shrgrpAsmtModelLst',
    { 모델러모델공유그룹ID: groupId, 공유그룹과제명: assignmentName, 모델러모델ID: mdlrmdlId },
    'mdlrmdlId',
    ['shrgrpAsmtModelLst'],
  );

export const searchModelerUsers = (keyword = ''): Promise<ModelerUser[]> =>
  fetchLogged('Error fetching users:', '/mdlrmdl/modelerUserLst', { 검색어: keyword }, 'usrid', [
    'modelerUserLst',
  ]);

export const findShareGroupsByJoinCode = (code: string): Promise<ShareGroup[]> =>
  fetchList('/mdlrmdl/shrgrpByJoinCd', { 참여번호: code }, 'mdlrmdlShrgrpId', ['data'], {
    failure: '참여번호 조회 실패',
  });

/** The groups that everybody may ask to join. */
export const getPublicShareGroups = (): Promise<ShareGroup[]> =>
  fetchList('/mdlrmdl/publicShrgrpLst', {}, 'mdlrmdlShrgrpId', ['publicShrgrpLst', 'data'], {
    failure: '공개 그룹 목록 조회 실패',
  });

/** The reply to a save that has worked; else it fails with what the server says, under `label`. */
async function checkSaveResult(response: Response, label: string): Promise<GroupSaveReply> {
  if (!response.ok) throw new UserError(`${label}: HTTP ${response.status}`);
  const reply: GroupSaveReply = (await response.json()) ?? {};
  if (reply.isSuccess !== 'Y') throw new UserError(`${label}: ${reply.resultMessage || '저장 실패'}`);
  return reply;
}

const saveRows = async (path: string, label: string, changes: Changes<Row>): Promise<GroupSaveReply> =>
  checkSaveResult(await postToServer(path, rowChangeSet(changes)), label);

async function fetchNextId(dmnNm: string): Promise<string> {
  const response = await postToServer('/pellam/nextid', {
    pellamSysId: __SERVICES__.NUMBERING_SYSTEM,
    dmnNm,
  });
  if (!response.ok) throw new UserError('ID 채번 실패');
  return (await response.json()).nextId;
}

/** Six digits that let users into a group. */
export const generateJoinCode = (): string =>
  String(100_000 + (crypto.getRandomValues(new Uint32Array(1))[0] % 900_000));

export type SavedGroup = Omit<ShareGroup, 'frstRegDtChar' | 'shrgrpDscr' | 'joinCd'> & { joinCd?: string };

/** Saves a group, as a new one when it has no id yet. `isSuccess` tells whether the server took it. */
export async function saveShareGroup(
  group: SavedGroup,
): Promise<GroupSaveReply & { mdlrmdlShrgrpId: string }> {
  const isNew = !group.mdlrmdlShrgrpId;
  const mdlrmdlShrgrpId = group.mdlrmdlShrgrpId || (await fetchNextId('모델러모델공유그룹ID'));
  const row = {
    MDLRMDL_SHRGRP_ID: mdlrmdlShrgrpId,
    SHRGRP_NM: group.shrgrpNm,
    SHRGRP_SCD: group.shrgrpScd,
    SHRGRP_TCD: group.shrgrpTcd,
    MGT_USRID: group.mgtUsrid,
    JOIN_CD: group.joinCd || '',
  };
  const changes = rowChangeSet(isNew ? { created: [row] } : { updated: [row] });
  const response = await postToServer('/mdlrmdl/saveShrgrp', changes);
  if (!response.ok) throw new UserError('Failed to save share group');
  return { ...(await response.json()), mdlrmdlShrgrpId };
}

type SavedMember = Pick<ShareGroupMember, 'usrid' | 'joinScd' | 'mngUsrid'>;

export function saveShareGroupUsers(
  groupId: string,
  { created = [], updated = [], deleted = [] }: Changes<SavedMember>,
): Promise<GroupSaveReply> {
  const keyOf = ({ usrid }: SavedMember) => ({ MDLRMDL_SHRGRP_ID: groupId, USRID: usrid });
  const rowOf = (member: SavedMember) => ({ ...keyOf(member), JOIN_SCD: member.joinScd || '001' });
  return saveRows('/mdlrmdl/saveShrgrpUser', '공유그룹 사용자 저장', {
    created: created.map((member) => ({ ...rowOf(member), MNG_USRID: member.mngUsrid })),
    updated: updated.map(rowOf),
    deleted: deleted.map(keyOf),
  });
}

/** Adds one member to a group ("추가"), or takes him out ("삭제"). */
export const saveShareGroupMember = ({
  mdlrmdlShrgrpId,
  저장구분,
  ...member
}: SavedMember & { mdlrmdlShrgrpId: string; 저장구분: '추가' | '삭제' }): Promise<GroupSaveReply> =>
  saveShareGroupUsers(mdlrmdlShrgrpId, { [저장구분 === '추가' ? 'created' : 'deleted']: [member] });

type SavedAssignment = Pick<ShareGroupAssignment, 'shrgrpAsmtNm' | 'shrgrpAsmtScd'>;

export function saveShareGroupAssignments(
  groupId: string,
  { created = [], updated = [], deleted = [] }: Changes<SavedAssignment>,
): Promise<GroupSaveReply> {
  const rowOf = ({ shrgrpAsmtNm, shrgrpAsmtScd }: SavedAssignment) => ({
    MDLRMDL_SHRGRP_ID: groupId,
    SHRGRP_ASMT_NM: shrgrpAsmtNm,
    SHRGRP_ASMT_SCD: shrgrpAsmtScd,
  });
  return saveRows('/mdlrmdl/saveShrgrpAsmt', '공유그룹 과제 저장', {
    created: created.map(rowOf),
    updated: updated.map(rowOf),
    deleted: deleted.map(rowOf),
  });
}

/** Deletes a group after its members and its assignments. What is gone when a step fails stays gone. */
export async function deleteShareGroup(
  groupId: string,
  members: SavedMember[] = [],
  assignments: SavedAssignment[] = [],
): Promise<GroupSaveReply> {
  if (members.length > 0) await saveShareGroupUsers(groupId, { deleted: members });
  if (assignments.length > 0) await saveShareGroupAssignments(groupId, { deleted: assignments });
  return saveRows('/mdlrmdl/saveShrgrp', '공유그룹 삭제', { deleted: [{ MDLRMDL_SHRGRP_ID: groupId }] });
}

export interface SharedModel {
  mdlrmdlShrgrpId: string;
  shrgrpAsmtNm: string;
  mdlrmdlId: string;
  prvwFlpth: string;
  shareTcd: string;
  cmtsCn: string;
  saveType: '신규' | '수정' | '삭제';
}

async function postRecord(path: string, record: unknown, options?: RequestInit): Promise<GroupSaveReply> {
  const response = await postToServer(path, record, options);
  if (!response.ok) throw new UserError(FAILED);
  return (await response.json()) ?? {};
}

/** Shares a model into an assignment, changes how it is shared, or withdraws it. */
export function saveAssignmentModel(model: SharedModel): Promise<GroupSaveReply> {
  const key = {
    MDLRMDL_SHRGRP_ID: model.mdlrmdlShrgrpId,
    SHRGRP_ASMT_NM: model.shrgrpAsmtNm,
    MDLRMDL_ID: model.mdlrmdlId,
    PRVW_FLPTH: model.prvwFlpth,
  };
  const row = { ...key, SHARE_TCD: model.shareTcd, CMTS_CN: model.cmtsCn };
  const changes = { 신규: { created: [row] }, 수정: { updated: [row] }, 삭제: { deleted: [key] } };
  return postRecord('/mdlrmdl/saveShrgrpAsmtModel', rowChangeSet(changes[model.saveType]), {
    signal: AbortSignal.timeout(ANSWER_LIMIT_MS),
  });
}

/** Tells the server that a user takes part in a model live ("신규"), or no longer does ("삭제"), if he leaves the page too. */
export async function saveLiveModelUser(user: {
  mdlrmdlId: string;
  usrid: string;
  저장구분: '신규' | '삭제';
}): Promise<GroupSaveReply> {
  try {
    return await postRecord('/mdlrmdl/saveMdlrmdlLiveUser', user, { keepalive: true });
  } catch (error) {
    logError('라이브 모델 사용자 저장 중 오류 발생:', error);
    throw error;
  }
}
