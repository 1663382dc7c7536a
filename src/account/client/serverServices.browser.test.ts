import { beforeEach, expect, test, vi } from 'vitest';
import { signInWithId } from '@/account/session/signIn';
import { loadApiList } from '@/core/state/loadApiList';
import { store } from '@/core/state/store';
import { setUser } from '@/core/state/userSlice';
import { standInBackend } from '../../../test/backend/answerFetch';
import type { StandInBackend } from '../../../test/backend/StandInBackend.mjs';
import { buildModel } from '../../../test/buildModel';
import { callApi, fetchApiList } from './apiRegistry';
import { askServer } from './askServer';
import {
  deleteCloudModel,
  fetchModelPreview,
  getCloudModels,
  openCloudModel,
  resetCloudModelStatus,
  saveModelToCloudApi,
} from './cloudModels';
import { registerStandardWord, saveInfotype } from './dictionary';
import { type Publication, publishModel } from './publicModels';
import {
  deleteShareGroup,
  findShareGroupsByJoinCode,
  generateJoinCode,
  getAllShareGroupUsers,
  getAssignmentModels,
  getPublicShareGroups,
  getShareGroupAssignments,
  getShareGroups,
  getShareGroupUsers,
  saveAssignmentModel,
  saveLiveModelUser,
  saveShareGroup,
  saveShareGroupAssignments,
  saveShareGroupMember,
  searchModelerUsers,
} from './shareGroups';

/**
 * `&`, `#` and `<b>` mean something in a URL or in markup, so a step that fails to encode the name
 * would show in the comparisons below.
 */
const model = buildModel({ 고객: ['#번호'] }, [], { modelName: '영업 & #1 <b>', projectNm: '차세대' });
const picture = 'data:image/png;base64,iVBORw0KGgo+/=';
let backend: StandInBackend;

async function signIn(user: string) {
  await signInWithId(user, user);
  await store.dispatch(loadApiList(fetchApiList));
}

beforeEach(async () => {
  backend = standInBackend();
  // The store outlives a test, unlike the backend, so the user of the test before is cleared ahead
  // of the new sign-in.
  store.dispatch(setUser({}));
  await signIn('user1');
});

test('a model comes back from the server as it was saved, for its owner alone', async () => {
  const { mdlrmdlId = '', dgrmVerNo } = await saveModelToCloudApi(model, 'user1', picture);
  expect(dgrmVerNo).toBe('100');
  expect(await getCloudModels('user1')).toMatchObject([
    { mdlrmdlId, modelNm: model.modelName, projectNm: '차세대', nodesCnt: 1, mdlrmdlScd: '001' },
  ]);
  expect((await fetchModelPreview('user1', mdlrmdlId)).imageUrl).toBe(picture);
  const { dgrmCn, projectNm } = await openCloudModel(mdlrmdlId, 'user1');
  // The text is wrapped twice: `dgrmCn` is JSON whose own `dgrmCn` is JSON text again, hence two
  // parses.
  const content = JSON.parse(JSON.parse(String(dgrmCn)).dgrmCn);
  // Only `attrs` is really compared, as the rest of the expected value is `content` itself. The
  // round trip through JSON gives `attrs` the form it can have after a save, without undefined
  // fields.
  expect(content).toEqual(JSON.parse(JSON.stringify({ ...content, attrs: model.attrs })));
  expect(projectNm).toBe('차세대');

  const own = { ...model, mdlrmdlId, dgrmVerNo, openMethod: '클라우드저장' };
  // `openMethod` decides what a save does to a model that has an id. Stored from the cloud, it
  // keeps its id and goes from version 100 to 101; opened from a group, the same record gets a new
  // id.
  expect(await saveModelToCloudApi(own, 'user1')).toEqual({ mdlrmdlId, dgrmVerNo: '101' });
  const shared = await saveModelToCloudApi({ ...own, openMethod: '공유그룹열기' }, 'user1');
  expect(shared.mdlrmdlId).not.toBe(mdlrmdlId);

  // A deletion only marks the model: it stays in the list with status 999, and the reset brings
  // back 001.
  await deleteCloudModel(mdlrmdlId, 'user1');
  expect((await getCloudModels('user1'))[0].mdlrmdlScd).toBe('999');
  await resetCloudModelStatus(mdlrmdlId, 'user1');
  expect((await getCloudModels('user1'))[0].mdlrmdlScd).toBe('001');

  await signIn('user2');
  expect(await getCloudModels('user2')).toEqual([]);
  await expect(openCloudModel(mdlrmdlId, 'user2')).rejects.toThrow('403');
  await expect(fetchModelPreview('user2', mdlrmdlId)).rejects.toThrow('이미지를 가져오는데 실패했습니다.');
});

// Each `ask` is a function because the table is built before any sign-in; the request must start
// only once the session has ended.
test.each([
  { what: 'a save', ask: () => saveModelToCloudApi(model, 'user1') },
  { what: 'a list, which turns into a sign-in page', ask: () => getCloudModels('user1') },
  { what: 'a list of groups', ask: () => getShareGroups('user1') },
  { what: 'a withdrawal', ask: () => deleteCloudModel('MDL00000001', 'user1') },
  { what: 'a publication', ask: () => publishModel({ image: new Blob() } as Publication) },
])('an expired session is told from a failure by $what', async ({ ask }) => {
  backend.endSessions('user1');
  await expect(ask()).rejects.toMatchObject({
    code: 'SESSION_EXPIRED',
    message: '세션이 만료되었습니다. 다시 로그인해주세요.',
  });
});

// Both halves answer the same 403. While the session lives, the reply merely lacks a `ruvenId` and
// counts as not published; once it has ended, the call fails instead.
test('a refusal with 403 is an expired session only where the server no longer knows the user', async () => {
  const publish = () => publishModel({ image: new Blob() } as Publication);
  backend.disturb('/mdlrmdl/ruven/publish', { status: 403 });
  expect(await publish()).toBe(false);
  backend.disturb('/mdlrmdl/ruven/publish', { status: 403 });
  backend.endSessions('user1');
  await expect(publish()).rejects.toMatchObject({ code: 'SESSION_EXPIRED' });
});

// The list reads its answers differently from a publication: here 403 means an expired session
// even though user1 is still signed in. HTML with status 200 is taken for the sign-in page, while
// an empty 200 is a parsing failure. `fails` need only be part of the message.
test.each([
  { status: 403, text: '{}', fails: '세션이 만료되었습니다' },
  { status: 502, text: '<html>점검 중', fails: '서버 응답 오류 (502): "<html>점검 중"' },
  { status: 200, text: '<html>로그인', fails: '세션이 만료되었습니다' },
  { status: 200, text: '', fails: '서버 응답을 파싱할 수 없습니다' },
])('a list request answered $status "$text" says so', async ({ fails, ...trouble }) => {
  backend.disturb('/mdlrmdl/mdlrmdlLst', trouble);
  await expect(getCloudModels('user1')).rejects.toThrow(fails);
});

test('an operation that the server refuses is announced once, and fails with the word by which callers know it', async () => {
  const listener = vi.fn();
  window.addEventListener('auth-error', listener);
  backend.endSessions('user1');
  await expect(callApi('selectUserMnu', { usrid: 'user1' })).rejects.toThrow('인증 실패: ');
  expect(listener).toHaveBeenCalledOnce();
  // The session is still ended here, yet an unknown name fails with its own message rather than as
  // a refusal.
  await expect(callApi('없는것')).rejects.toThrow('API 정보를 찾을 수 없습니다: 없는것');
});

test('what one user has asked for never reaches the next', async () => {
  backend.disturb('/mdlrmdl/mdlrmdlLst', { delayMs: 5000 });
  // The handler is attached at once, since the request fails during the sign-in below, before
  // anything awaits it. A list that arrived after all would fail the comparison with the error's
  // name.
  const late = getCloudModels('user1').catch((error: Error) => error.name);
  await signIn('user2');
  expect(await late).toBe('AbortError');
  // Requests made after the change of user must work: the abort may not carry over to them.
  expect((await askServer('/pellam/api/keep-session')).ok).toBe(true);
});

test('a group is made, shares a model, and is deleted with all that hangs on it', async () => {
  const { mdlrmdlId = '' } = await saveModelToCloudApi(model, 'user1', picture);
  // The empty id makes this a new group: a number is fetched first, then returned along with the
  // server's reply.
  const { mdlrmdlShrgrpId: id } = await saveShareGroup({
    mdlrmdlShrgrpId: '',
    shrgrpNm: '인사 & 급여',
    shrgrpScd: '001',
    shrgrpTcd: '001',
    mgtUsrid: 'user1',
  });
  const members = [{ usrid: 'user2', joinScd: '001', mngUsrid: 'user1' }];
  await saveShareGroupMember({ mdlrmdlShrgrpId: id, ...members[0], 저장구분: '추가' });
  await saveShareGroupAssignments(id, { created: [{ shrgrpAsmtNm: '설계', shrgrpAsmtScd: '001' }] });
  const where = { mdlrmdlShrgrpId: id, shrgrpAsmtNm: '설계', mdlrmdlId };
  const row = { ...where, prvwFlpth: `${mdlrmdlId}_preview.png`, shareTcd: '모두읽기', cmtsCn: '' };
  expect(await saveAssignmentModel({ ...row, saveType: '신규' })).toEqual({ isSuccess: 'Y' });

  await signIn('user2');
  // With group and assignment left empty, the search goes by the model alone.
  expect(await getAssignmentModels('', '', mdlrmdlId)).toMatchObject([{ modelNm: model.modelName }]);
  // Sharing is what opens the model to user2; without it the same call is refused with 403, as the
  // first test shows.
  expect(await openCloudModel(mdlrmdlId, 'user2')).toMatchObject({ mdlrmdlId });
  // Without members or assignments the call goes straight to the group itself, so the refusal
  // bears the label of that last step.
  await expect(deleteShareGroup(id)).rejects.toThrow('공유그룹 삭제: 권한이 없습니다.');

  await signIn('user1');
  await deleteShareGroup(id, members, await getShareGroupAssignments(id));
  expect((await getShareGroups('user1')).map(({ shrgrpNm }) => shrgrpNm)).not.toContain('인사 & 급여');
});

test('a user finds a group by its number and joins it', async () => {
  await signIn('user3');
  const [course] = await findShareGroupsByJoinCode('123456');
  expect((await getPublicShareGroups()).map(({ shrgrpNm }) => shrgrpNm)).toContain(course.shrgrpNm);
  expect(await findShareGroupsByJoinCode(generateJoinCode())).toEqual([]);

  const id = course.mdlrmdlShrgrpId;
  await saveShareGroupMember({ mdlrmdlShrgrpId: id, usrid: 'user3', mngUsrid: 'user3', 저장구분: '추가' });
  const [{ userKnme = '' }] = await getShareGroupUsers(id);
  expect(await searchModelerUsers(userKnme)).toMatchObject([{ usrid: 'user3' }]);
  // One member in all groups together, which holds only because the backend is new for each test.
  expect(await getAllShareGroupUsers()).toHaveLength(1);
  expect(await saveLiveModelUser({ mdlrmdlId: 'a', usrid: 'user3', 저장구분: '신규' })).toMatchObject({
    isSuccess: 'Y',
  });
});

test('a word and an information type are registered once', async () => {
  const word = { name: '고객', physicalName: 'CUST', meaning: '', english: 'customer' };
  expect(await registerStandardWord(word, 'user1', '표준')).toEqual({ status: 'success' });
  // A duplicate doesn't reject: the call resolves, and its status tells.
  expect((await registerStandardWord(word, 'user1', '표준')).status).toBe('fail');
  expect(await saveInfotype({ inftpNm: '명V100', usrid: 'user1', 표준명: '표준' })).toEqual({
    status: 'success',
  });
});
