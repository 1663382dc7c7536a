/*
 * Drives the group dialogs and the settings in a browser the way a user would, and checks the
 * messages, the store and the records of a test backend. Each test starts with a backend, a list
 * of messages and user1 signed in. Some tests disturb one path, so that it fails or answers late
 * at a chosen moment. Results are mostly polled for, because the answers come after the click.
 */
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { signInWithId } from '@/account/session/signIn';
import { store } from '@/core/state/store';
import { setUser } from '@/core/state/userSlice';
import { standInBackend } from '../../../test/backend/answerFetch';
import type { StandInBackend } from '../../../test/backend/StandInBackend.mjs';
import { hearMessages } from '../../../test/hearMessages';
import { renderInStore } from '../../../test/renderInStore';
import ShareGroupManageDialog from './manage/ShareGroupManageDialog';
import { loadOwnGroups } from './ownGroups';
import ShareGroupJoinDialog from './ShareGroupJoinDialog';
import ShareGroupSettings from './ShareGroupSettings';

let backend: StandInBackend;
/**
 * Keeps the messages in order. Comparing the whole list also catches a message too many.
 */
let told: string[];

// The backend has to stand before the sign-in. The store is shared by the tests of this file, so
// the user is set anew first.
beforeEach(async () => {
  backend = standInBackend();
  told = hearMessages();
  store.dispatch(setUser({}));
  await signInWithId('user1', 'user1');
});

/**
 * Names match by substring unless `exact` is set, and '저장' is also part of '전체 저장'.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();

async function chooseGroup(name: string) {
  await page.getByRole('combobox', { name: '그룹명' }).click();
  await page.getByRole('option', { name }).click();
}

test('whoever knows the number of a new course gets in, and finds it among his groups', async () => {
  // Markup as a name: the searches below find it only if it is shown as plain text.
  const name = '<img src=x onerror=alert(1)>';
  const manager = await renderInStore(<ShareGroupManageDialog isOpen onClose={() => {}} />);
  await press('신규');
  // Nothing is filled in yet, which brings the first of the messages expected below.
  await press('저장');
  await page.getByRole('radio', { name: '교육' }).click();
  // The blanks around the name must be gone after saving, as the later message is compared
  // exactly.
  await userEvent.type(page.getByRole('textbox', { name: '그룹명' }), ` ${name} `);
  // This number already belongs to another group of the backend.
  await userEvent.fill(page.getByRole('textbox', { name: '참여번호' }), '123456');
  await press('저장');
  await press('확인');
  await expect.poll(() => told.at(-1)).toBe('다른 그룹이 사용하는 참여번호입니다.');
  // Saved without a number, the group has to come back with six digits.
  await userEvent.clear(page.getByRole('textbox', { name: '참여번호' }));
  await press('저장');
  await press('확인');
  await expect
    .element(page.getByRole('textbox', { name: '참여번호' }))
    .toHaveValue(expect.stringMatching(/^\d{6}$/));
  // Made up during the save, so it can only be read from the field, and before the dialog goes.
  const code = (page.getByRole('textbox', { name: '참여번호' }).element() as HTMLInputElement).value;
  expect(told).toEqual([
    '그룹명을 입력해주세요.',
    '다른 그룹이 사용하는 참여번호입니다.',
    '공유그룹이 저장되었습니다.',
  ]);
  // Takes the first dialog off the page, so that the searches for user2 do not meet it.
  await manager.unmount();

  await signInWithId('user2', 'user2');
  await renderInStore(<ShareGroupJoinDialog isOpen onClose={() => {}} />);
  const field = page.getByRole('textbox', { name: `${name} 참여번호` });
  // By the rule of `joinCodeOf` the letter drops out and the rest is cut to 123456. That is the
  // number of another group, so the warning speaks of a mismatch and not of an invalid number.
  await userEvent.type(field, '12a3456789{Enter}');
  await expect.poll(() => told.at(-1)).toBe('참여번호가 이 그룹과 일치하지 않습니다.');
  await userEvent.fill(field, code);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => told.at(-1)).toBe(`[${name}] 그룹에 참여했습니다.`);
  // The store has to follow as well, not only the lists of the dialog.
  await expect
    .poll(() => store.getState().auth.user.shareGroups.map(({ shrgrpNm }) => shrgrpNm))
    .toContain(name);
  await page.getByRole('tab', { name: '내 참여 현황' }).click();
  await expect.element(page.getByText(name)).toBeVisible();
});

test('what is saved of a group is saved once, and stands there even when it cannot be loaded again', async () => {
  await renderInStore(<ShareGroupManageDialog isOpen onClose={() => {}} />);
  await chooseGroup('차세대 영업');
  await page.getByRole('tab', { name: '그룹 과제' }).click();
  const field = page.getByRole('textbox', { name: '새 과제명' });
  // The group already has this assignment, and blanks around the name do not make it a new one.
  await userEvent.type(field, ' 1차 모델링 {Enter}');
  await userEvent.fill(field, '2차 모델링');
  await userEvent.keyboard('{Enter}');
  // Disturbed only now, so that the first load succeeds and the one after the save fails.
  backend.disturb('/mdlrmdl/shrgrpAsmtLst', { status: 500 });
  await press('전체 저장');
  await expect.element(page.getByText('공유 그룹 과제를 불러오는데 실패했습니다.')).toBeVisible();
  expect(told).toEqual(['이미 있는 과제명입니다.', '과제 저장 완료']);
  await expect.element(page.getByText('2차 모델링')).toBeVisible();
  // What has been saved no longer waits, even though the reload failed.
  await expect.element(page.getByRole('button', { name: '전체 저장' })).toBeDisabled();
});

test('a stopped group comes back into use, and only its manager can do that', async () => {
  const manager = await renderInStore(<ShareGroupManageDialog isOpen onClose={() => {}} />);
  await page.getByRole('radio', { name: '교육' }).click();
  await page.getByRole('radio', { name: '사용중지' }).click();
  await chooseGroup('지난 학기 교육');
  await expect.element(page.getByText('사용중지 상태의 그룹입니다.')).toBeVisible();
  // Without `exact` this would match '사용중지' too.
  await page.getByRole('radio', { name: '사용중', exact: true }).click();
  await press('저장');
  await expect.element(page.getByText('그룹 정보를 변경하시겠습니까?')).toBeVisible();
  await press('확인');
  await expect.poll(() => told).toEqual(['공유그룹이 저장되었습니다.']);
  // The record must hold its number and manager, not just the new status.
  expect(backend.groups.at(-1)).toMatchObject({ shrgrpScd: '001', joinCd: '654321', mgtUsrid: 'user1' });
  await expect.element(page.getByText('사용중지 상태의 그룹입니다.')).not.toBeInTheDocument();
  await manager.unmount();

  await signInWithId('user2', 'user2');
  await renderInStore(<ShareGroupManageDialog isOpen onClose={() => {}} />);
  await chooseGroup('차세대 영업');
  await expect.element(page.getByText('관리자만 변경할 수 있습니다.')).toBeVisible();
  await expect.element(page.getByRole('button', { name: '저장', exact: true })).toBeDisabled();
});

test('a late answer about one group never stands under another', async () => {
  backend.members.push({ mdlrmdlShrgrpId: 'GRP00000001', usrid: 'demo', joinScd: '001' });
  // A copy of the first group under another id. No members are added for it, so its list is empty.
  backend.groups.push({ ...backend.groups[0], mdlrmdlShrgrpId: 'GRP9', shrgrpNm: '빈 그룹' });
  await renderInStore(<ShareGroupManageDialog isOpen onClose={() => {}} />);
  await expect.element(page.getByText('등록된 사용자가 없습니다')).toBeVisible();
  backend.disturb('/mdlrmdl/shrgrpUserLst', { delayMs: 400 });
  await chooseGroup('차세대 영업');
  await chooseGroup('빈 그룹');
  // 600 ms outlast the delay of 400, so a late answer has had its chance to appear under the wrong
  // group.
  await new Promise((resolve) => setTimeout(resolve, 600));
  await expect.element(page.getByText('등록된 사용자가 없습니다')).toBeVisible();
});

test('what waits to be saved in one group stays when the save of another ends', async () => {
  backend.groups.push({ ...backend.groups[0], mdlrmdlShrgrpId: 'GRP9', shrgrpNm: '새 그룹' });
  await renderInStore(<ShareGroupManageDialog isOpen onClose={() => {}} />);
  await page.getByRole('tab', { name: '그룹 과제' }).click();
  const add = async (name: string) => {
    await page.getByRole('textbox', { name: '새 과제명' }).fill(name);
    await userEvent.keyboard('{Enter}');
  };
  await chooseGroup('차세대 영업');
  await add('2차 모델링');
  // Slow enough to switch groups and add '준비' while the first save still runs.
  backend.disturb('/mdlrmdl/saveShrgrpAsmt', { delayMs: 1500 });
  await page.getByRole('tabpanel').getByRole('button', { name: '저장' }).click();
  await chooseGroup('새 그룹');
  await add('준비');
  await expect.poll(() => told).toEqual(['과제 저장 완료']);
  // Leaves time for whatever follows the message, which must not clear '준비' from the other group.
  await new Promise((resolve) => setTimeout(resolve, 100));
  await expect.element(page.getByRole('tabpanel').getByText('준비')).toBeVisible();
  await expect.element(page.getByRole('tabpanel').getByRole('button', { name: '저장' })).toBeEnabled();
});

test('the group and the assignment to work for are chosen together, and given up together', async () => {
  await loadOwnGroups();
  // An earlier window could not load the groups again.
  backend.disturb('/mdlrmdl/shrgrpLst', { status: 500 });
  // The failure is swallowed because only what it leaves in the store matters. The card below
  // appears only if the settings load the groups again on opening.
  await loadOwnGroups().catch(() => undefined);
  await renderInStore(<ShareGroupSettings />);
  const card = page.getByRole('region', { name: '차세대 영업' });
  // A function, so that each check reads the state as it is by then.
  const config = () => store.getState().auth.user.userConfigCn;
  await card.getByRole('button', { name: '과제 보기' }).click();
  // Assignments can be seen before the group is the default, but not chosen.
  await expect.element(card.getByRole('button', { name: '1차 모델링' })).toBeDisabled();
  await card.getByRole('button', { name: '기본으로 설정' }).click();
  await card.getByRole('button', { name: '1차 모델링' }).click();
  await press('저장');
  expect(config()).toMatchObject({ defaultShareGroupId: 'GRP00000001', defaultAssignmentId: '1차 모델링' });
  // Draft and stored values are now equal, so this press only brings the notice.
  await press('저장');
  await expect.element(page.getByText('변경된 내용이 없습니다.')).toBeVisible();
  // Giving up the group must empty the assignment too, without a click on it.
  await card.getByRole('button', { name: '기본 해제' }).click();
  await press('저장');
  expect(config()).toMatchObject({ defaultShareGroupId: '', defaultAssignmentId: '' });
});

test('groups that cannot be had are not called missing', async () => {
  // One failed request of the four is enough to fail the whole load, and the table must then say
  // so instead of claiming that there are no groups.
  backend.disturb('/mdlrmdl/publicShrgrpLst', { status: 500 });
  await renderInStore(<ShareGroupJoinDialog isOpen onClose={() => {}} />);
  await expect.element(page.getByText('목록을 불러오지 못했습니다.')).toBeVisible();
});
