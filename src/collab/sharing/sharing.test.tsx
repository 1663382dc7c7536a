import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { saveModelToCloudApi } from '@/account/client/cloudModels';
import type { AssignmentModel } from '@/account/client/shareGroups';
import { signInWithId } from '@/account/session/signIn';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { setUser, setUserConfigCn } from '@/core/state/userSlice';
import { editModel } from '@/editing/editModel';
import { standInBackend } from '../../../test/backend/answerFetch';
import type { StandInBackend } from '../../../test/backend/StandInBackend.mjs';
import { buildModel } from '../../../test/buildModel';
import { hearMessages } from '../../../test/hearMessages';
import { renderInStore } from '../../../test/renderInStore';
import GroupModelShareDialog from './GroupModelShareDialog';
import { listHistory } from './listHistory';
import SharedModelSearchDialog from './SharedModelSearchDialog';

const COURSE = 'GRP00000002';
/**
 * The name is itself markup, so `getByText` finds it only where it is shown as text and not parsed
 * into an element.
 */
const NAME = '<img src=x onerror=alert(1)>';

let backend: StandInBackend;
let told: string[];
let mdlrmdlId: string;

beforeEach(async () => {
  backend = standInBackend();
  told = hearMessages();
  // user2 will share and user3 is a fellow member, so that user3's empty search result is not due
  // to being outside the group.
  for (const usrid of ['user2', 'user3']) {
    backend.members.push({ mdlrmdlShrgrpId: COURSE, usrid, joinScd: '001' });
  }
  // The store outlives a single test, so the previous user is emptied out before the next sign-in.
  store.dispatch(setUser({}));
  await signInWithId('user2', 'user2');
  const model = buildModel({ 고객: [] }, [], { modelName: NAME });
  // The model must be saved first: the id from this answer is what ties the open model to the rows
  // in `backend.shares`.
  mdlrmdlId = (await saveModelToCloudApi(model, 'user2', 'data:image/png;base64,aGk=')).mdlrmdlId ?? '';
  store.dispatch(commonActions.openModels([{ ...model, mdlrmdlId }]));
});

/**
 * Without `exact`, 공유 would also match any button whose name merely contains it.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * Options match by part of their label, so 모델링 교육 is enough to find the one that also tells type
 * and manager.
 */
async function choose(field: string, option: string) {
  await page.getByRole('combobox', { name: field }).click();
  await page.getByRole('option', { name: option }).click();
}
const rowsSent = () =>
  backend.requests.filter(({ path }) => path === '/mdlrmdl/saveShrgrpAsmtModel').map(({ fields }) => fields);

// Four presses lead to two requests: the one without a group and the withdrawal of something never
// shared end in a message alone.
test('what is handed in for the teacher alone is found by her and by nobody else', async () => {
  const sharing = await renderInStore(
    <GroupModelShareDialog isOpen onClose={() => {}} model={activeModel()} shares={[]} />,
  );
  await userEvent.fill(page.getByRole('textbox', { name: '주석 내용' }), '1주차입니다.');
  await press('공유');
  await choose('그룹명', '모델링 교육 (교육) — 관리자: 김하나');
  await choose('과제명', '1주차 과제');
  await page.getByRole('radio', { name: '공유취소' }).click();
  await press('공유');
  await expect
    .poll(() => told)
    .toEqual(['그룹명, 과제명, 모델 정보를 모두 선택해주세요.', '이 과제에 공유된 모델이 아닙니다.']);
  await page.getByRole('radio', { name: '강사읽기' }).click();
  await press('공유');
  await expect
    .poll(() => backend.shares)
    .toMatchObject([{ mdlrmdlId, shareTcd: '강사읽기', cmtsCn: '1주차입니다.' }]);
  // Sharing the same model again has to update the stored row. The first request therefore carries
  // 0 updated rows and the second carries 1.
  await press('공유');
  await expect.poll(rowsSent).toHaveLength(2);
  expect(rowsSent().map(({ updatedRows }) => updatedRows.length)).toEqual([0, 1]);
  await sharing.unmount();

  // A 강사읽기 model is readable by the group's manager and by its sharer. user2 shared it, so user1
  // can find it only as manager, and user3 finds nothing.
  for (const [user, isFound] of [
    ['user1', true],
    ['user3', false],
  ] as const) {
    await signInWithId(user, user);
    // With the defaults set, the search has its group and task without anything being chosen in
    // the dialog.
    store.dispatch(setUserConfigCn({ defaultShareGroupId: COURSE, defaultAssignmentId: '1주차 과제' }));
    const search = await renderInStore(<SharedModelSearchDialog isOpen onClose={() => {}} />);
    if (isFound) {
      await page.getByText(NAME).click();
      await expect.element(page.getByAltText('모델 미리보기')).toBeVisible();
      await expect.element(page.getByText('1주차입니다.')).toBeVisible();
    } else await expect.element(page.getByText('검색 결과가 없습니다.')).toBeVisible();
    await search.unmount();
  }
});

test('a comment begins with the description of the chosen model, and keeps it whatever the group', async () => {
  const model = { ...activeModel(), modelDescription: '영업 업무 모델' };
  // Its own key and id make this a second open model, so that the dialog has another one to
  // choose.
  const other = { ...model, key: 'other', mdlrmdlId: 'M2', modelName: '물류', modelDescription: '물류 모델' };
  store.dispatch(commonActions.openModels([model, other]));
  await renderInStore(<GroupModelShareDialog isOpen onClose={() => {}} model={model} shares={[]} />);
  const comment = page.getByRole('textbox', { name: '주석 내용' });
  await choose('그룹명', '모델링 교육');
  await expect.element(comment).toHaveValue('영업 업무 모델');
  // Choosing a model replaces the comment with that model's description; choosing a group, before
  // or after, must leave it alone.
  await choose('모델명', '물류');
  await choose('그룹명', '모델링 교육');
  await expect.element(comment).toHaveValue('물류 모델');
});

// 쓰기 is not among the choices that `shareTypesFor` gives for a course, so the dialog must carry
// the stored type along. Falling back to the first choice would turn it into 강사읽기.
test('a model that members may write stays so when its comment changes, also after the list of tasks was lost', async () => {
  const where = { mdlrmdlShrgrpId: COURSE, shrgrpAsmtNm: '1주차 과제', mdlrmdlId };
  const share = { ...where, modelNm: NAME, shareTcd: '쓰기', cmtsCn: '함께' };
  backend.shares.push({ ...share, usrid: 'user2' });
  // The task list fails at first, so the first press brings only a message and the second one
  // stores the comment.
  backend.disturb('/mdlrmdl/shrgrpAsmtLst', { status: 500 });
  await renderInStore(
    <GroupModelShareDialog isOpen onClose={() => {}} model={activeModel()} shares={[share]} />,
  );
  await expect.element(page.getByText('그룹 구성원 모두 쓰기까지 가능합니다.')).toBeVisible();
  await userEvent.fill(page.getByRole('textbox', { name: '주석 내용' }), '모두 함께');
  await press('공유');
  await expect
    .poll(() => told)
    .toEqual(['과제 목록을 불러오지 못해 다시 불러옵니다. 과제를 확인하고 다시 눌러주세요.']);
  await press('공유');
  // `toMatchObject` also compares the array's length, so this proves that the existing row was
  // changed and no second one added.
  await expect.poll(() => backend.shares).toMatchObject([{ shareTcd: '쓰기', cmtsCn: '모두 함께' }]);
});

test('who shares a model with unsaved changes hears that the others don’t get them yet', async () => {
  store.dispatch(setUserConfigCn({ defaultShareGroupId: COURSE, defaultAssignmentId: '1주차 과제' }));
  await renderInStore(<GroupModelShareDialog isOpen onClose={() => {}} model={activeModel()} shares={[]} />);
  // The edit comes after the render, so the model handed over as a prop dates from before it.
  editModel(() => ({ nodes: [] }));
  await press('공유');
  await expect
    .poll(() => told)
    .toEqual(['모델을 공유했습니다. 저장하지 않은 변경 사항은 빠져 있으니 클라우드에 저장해주세요.']);
  // The unsaved changes cause a notice, not a refusal: the model is shared all the same.
  expect(backend.shares).toHaveLength(1);
});

// The first column only fills `%s` in the title. 지난 과제 is added below with an ended status, while
// 없는 과제 is never added to the backend.
test.each([
  ['ended', '지난 과제', '종료된 그룹 또는 과제는 저장할 수 없습니다.'],
  ['gone', '없는 과제', '그룹명, 과제명, 모델 정보를 모두 선택해주세요.'],
])('no model goes into a task that is %s, however fast the user is', async (_what, assignment, message) => {
  backend.assignments.push({ mdlrmdlShrgrpId: COURSE, shrgrpAsmtNm: '지난 과제', shrgrpAsmtScd: '002' });
  store.dispatch(setUserConfigCn({ defaultShareGroupId: COURSE, defaultAssignmentId: assignment }));
  // The delay lets the press come before the list of tasks has arrived, when the dialog can't yet
  // know that the default task is unusable.
  backend.disturb('/mdlrmdl/shrgrpAsmtLst', { delayMs: 1500 });
  await renderInStore(<GroupModelShareDialog isOpen onClose={() => {}} model={activeModel()} shares={[]} />);
  await press('공유');
  await expect.poll(() => told).toEqual([message]);
  // This is checked after the message has come; earlier, an empty list would prove nothing.
  expect(rowsSent()).toEqual([]);
});

// The third share has no date, so it compares as empty text and sorts last. Asked for the latest
// only, user a keeps 나 from 2027 and loses 가 from 2026. Limited to 가, that older row returns,
// because the filter by assignment runs before duplicates are dropped.
test('the history lists the latest first, and each user’s model once if asked', () => {
  const share = (shrgrpAsmtNm: string, usrid: string, lastChgDtChar?: string) =>
    ({ shrgrpAsmtNm, usrid, mdlrmdlId: 'M', lastChgDtChar }) as AssignmentModel;
  const shares = [share('가', 'a', '2026'), share('나', 'a', '2027'), share('가', 'b')];
  const list = (assignment: string, isLatestOnly: boolean) =>
    listHistory(shares, { assignment, isLatestOnly }).map((row) => row.shrgrpAsmtNm + row.usrid);
  expect(list('', false)).toEqual(['나a', '가a', '가b']);
  expect(list('', true)).toEqual(['나a', '가b']);
  expect(list('가', true)).toEqual(['가a', '가b']);
});
