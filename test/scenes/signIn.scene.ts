import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { choose } from './menus';
import { signIn, startCloudPage } from './startCloudPage';

test('when another user signs in in one window, the others leave and nobody works in a foreign session', async () => {
  const { page: first, address } = await startCloudPage();
  await signIn(first, 'user1');
  // A page of the same context shares the first one's session, so this window is in as user1
  // without a call of signIn.
  const second = await first.context().newPage();
  await second.goto(address);
  await second.getByRole('button', { name: '확인' }).click();
  await second.getByRole('button', { name: 'Skip' }).click();
  await second.getByText('김하나').click();
  await second.getByRole('menuitem', { name: 'Sign Out' }).click();
  await signIn(second, 'user2');

  await first.getByText('다른 창에서 다른 사용자가 로그인했습니다.').waitFor();
  // The reload drops all that the window has in memory: the name shown afterwards has to come from
  // the session that really lives.
  await second.reload();
  await second.getByText('이두리').waitFor();
});

test.each(['ends', 'is left'])(
  'when a session %s, the next user finds nothing of it in any window, and his own work is saved',
  async (how) => {
    const { page: first, address, backend } = await startCloudPage();
    const greeting = (page: Page) => page.getByRole('button', { name: 'Skip' });
    const question = (page: Page) => page.getByText('우리 회사의 비밀');
    const chat = async (page: Page) => {
      await greeting(page).click();
      await page.getByRole('button', { name: 'AI 채팅' }).click();
      await page.getByLabel('메시지', { exact: true }).click();
    };
    await signIn(first, 'user1');
    await chat(first);
    // insertText sends just the input event, without key presses, so the Hangul doesn't depend on
    // a keyboard layout.
    await first.keyboard.insertText('우리 회사의 비밀');
    await first.keyboard.press('Enter');
    // A locator that matches several elements makes waitFor fail, and the question may stand in
    // more than one place.
    await question(first).first().waitFor();
    backend.endSessions('user1');
    await first.evaluate(() => window.dispatchEvent(new Event('online')));
    await first.getByText('세션이 만료되었습니다').waitFor();

    const second = await first.context().newPage();
    await second.goto(address);
    // In the case 'ends' user1 never returns, and user2 signs in straight after the expiry. In the
    // case 'is left' user1 first comes back in the second window, which sends the first one to
    // session-ended, and then signs out properly.
    if (how === 'is left') {
      await signIn(second, 'user1');
      await first.waitForURL(/session-ended/);
      await second.getByText('김하나').click();
      await second.getByRole('menuitem', { name: 'Sign Out' }).click();
      // The first one starts anew: any later, it would be in with the next user's session.
      await first.waitForURL(/sign-in$/);
      await first.getByRole('tab', { name: 'ID 로그인' }).waitFor();
    }
    await signIn(second, 'user2');
    // No other window keeps the models: nobody has to be told so.
    await greeting(second).click();
    await choose(second, '다이어그램', '엔터티 추가');
    await second.locator('.react-flow__node').waitFor();
    // The entity must survive a reload, which shows that user2's work was saved and not just
    // drawn.
    await second.reload();
    await second.locator('.react-flow__node').waitFor();
    // With this window gone, the entity that the first one shows below can't have come from
    // another open window.
    await second.close();

    await signIn(first, 'user2');
    await first.locator('.react-flow__node').waitFor();
    await first.getByRole('button', { name: 'AI 채팅' }).click();
    // count() doesn't wait. Without a click into the open chat first, it could answer 0 merely
    // because the chat isn't there yet.
    await first.getByLabel('메시지', { exact: true }).click();
    expect(await question(first).count()).toBe(0);
  },
);

test('a session that ends costs no edit: it is there again after the next sign-in', async () => {
  const { page, backend } = await startCloudPage();
  await signIn(page, 'user1');
  await page.getByRole('button', { name: 'Skip' }).click();
  await choose(page, '모델', '신규');
  await page.getByPlaceholder('모델명을 입력해주세요').fill('영업');
  await page.keyboard.press('Enter');
  await choose(page, '다이어그램', '엔터티 추가');
  const entity = page.locator('.react-flow__node');
  await entity.waitFor();
  backend.endSessions('user1');
  // The window comes back to the network and looks after its session.
  await page.evaluate(() => window.dispatchEvent(new Event('online')));
  await page.getByText('작업하던 모델은 그대로 있습니다.').waitFor();
  await signIn(page, 'user1');
  await entity.waitFor();
  // The undo history has to survive the new sign-in too: one step back must remove the entity that
  // was added before the session ended.
  await page.getByRole('button', { name: '되돌리기' }).click();
  await entity.waitFor({ state: 'detached' });
});

// The first two columns fill the title. The model is kept for user1, which makes him the owner and
// user2 the member; the last column is the way to keep the work that the closing question must
// name, 복제 or 저장.
test.each([
  ['member', 'loads the page anew', 'user2', '복제'],
  ['owner', 'closes the window', 'user1', '저장'],
])(
  'the %s who %s, or whose session ends, is told that he no longer works live, and how to keep his work',
  async (_who, how, user, way) => {
    const { page: first, address, backend } = await startCloudPage();
    // The helpers below read this variable at each call, so they follow when the owner's case puts
    // a new window in its place.
    let page = first;
    const modelNm = '영업';
    // The diagram starts without nodes, so the node awaited at the end can only be the entity
    // added after the session ended.
    const mdlrmdlId = backend.keepModel('user1', { modelNm, dgrmCn: JSON.stringify({ nodes: [] }) });
    const place = { mdlrmdlShrgrpId: 'GRP00000001', shrgrpAsmtNm: '1차 모델링' };
    backend.shares.push({ ...place, mdlrmdlId, shareTcd: '쓰기', usrid: 'user1' });
    const takePart = async () => {
      await choose(page, '커뮤니티', '공유모델 검색');
      // The position in the list picks the combobox: '차세대 영업' is chosen in the first one (0), '1차
      // 모델링' in the second (1). The latter is the shrgrpAsmtNm of the share above.
      for (const [index, name] of ['차세대 영업', '1차 모델링'].entries()) {
        await page.getByRole('dialog').getByRole('combobox').nth(index).click();
        await page.getByRole('option', { name }).click();
      }
      await page.getByRole('dialog').getByRole('checkbox').last().check();
      await page.getByRole('button', { name: '라이브열기' }).click();
    };
    const hearOfEnd = () =>
      page.getByText('라이브 참여가 끝났습니다. 공유모델 검색에서 다시 여세요.').waitFor();
    await signIn(page, user);
    await page.getByRole('button', { name: 'Skip' }).click();
    await takePart();
    await page.getByText('영업 (0)').waitFor();
    if (how === 'closes the window') {
      page = await first.context().newPage();
      // The new window goes to the address only after the old one has closed, so it finds no other
      // window that still takes part.
      await first.close();
      await page.goto(address);
    } else await page.reload();
    await hearOfEnd();
    await takePart();
    // The entry appears some time after the click. Waiting for it makes sure that the page has
    // noted who is live before his session ends.
    await expect.poll(() => page.evaluate(() => localStorage.getItem('liveModel'))).toBe(user);

    backend.endSessions(user);
    // No 'online' event is sent this time: the edit itself has to bring the expiry to light.
    await choose(page, '다이어그램', '엔터티 추가');
    await page.getByText('세션이 만료되었습니다.').waitFor();
    await signIn(page, user);
    await hearOfEnd();
    // The model now holds an entity that live work would replace, so opening it live again must
    // ask first. Cancelling has to leave that entity on the canvas.
    await takePart();
    await page
      .getByText(`라이브로 열면 되돌릴 수 없습니다. 남기려면 취소하고 먼저 모델을 ${way}하세요.`)
      .waitFor();
    await page.getByRole('button', { name: '취소' }).click();
    await page.locator('.react-flow__node').waitFor();
  },
);

test('a window that keeps nothing holds its work for its user, also when he can only get in the second time', async () => {
  const { page: first, address, backend } = await startCloudPage();
  await signIn(first, 'user1');
  const page = await first.context().newPage();
  // Once there is a listener, it must answer each dialog itself, or the page stays blocked.
  page.on('dialog', (dialog) => void dialog.accept());
  await page.goto(address);
  await page.getByRole('button', { name: '확인' }).click();
  await page.getByRole('button', { name: 'Skip' }).click();
  await choose(page, '다이어그램', '엔터티 추가');
  await page.locator('.react-flow__node').waitFor();
  backend.endSessions('user1');
  await page.evaluate(() => window.dispatchEvent(new Event('online')));
  await page.getByText('작업하던 모델은 그대로 있습니다.').waitFor();

  // The refused request spoils the first sign-in after signIn has seen the working screen. The
  // user confirms the message and is back at the form, and the work must still be held for him at
  // the second try.
  backend.disturb('/pellam/api/keep-session', { status: 401 });
  await signIn(page, 'user1');
  await page.getByRole('button', { name: '확인' }).click();
  await signIn(page, 'user1');
  await page.locator('.react-flow__node').waitFor();
});

test('whoever may sign in next reads of work that only another window holds', async () => {
  const { page, address } = await startCloudPage();
  await signIn(page, 'user1');
  const second = await page.context().newPage();
  await second.goto(address);
  await second.getByRole('button', { name: '확인' }).click();
  await second.getByRole('button', { name: 'Skip' }).click();
  await choose(second, '다이어그램', '엔터티 추가');
  await second.locator('.react-flow__node').waitFor();
  // This window has no edits of its own; the unsaved entity is in the second one, which stays
  // open. The notice after the sign-out must therefore speak of another window.
  await page.getByRole('button', { name: 'Skip' }).click();
  await page.getByText('김하나').click();
  await page.getByRole('menuitem', { name: 'Sign Out' }).click();
  await page.getByText('작업이 있습니다: 다른 창에서 저장하지 않은 작업.').waitFor();
});

test('Google and Naver let their users in; a way back that this page has not begun is refused', async () => {
  const { page, address, backend } = await startCloudPage();
  // The wait starts before the click and is awaited only after it, or the popup could open
  // unnoticed.
  const popup = page.context().waitForEvent('page');
  await page.getByRole('button', { name: 'Google로 로그인' }).click();
  await (await popup).getByText('최새롬').click();
  await expect.poll(() => page.url()).toContain('/sign-');

  await page.goto(`${address}/sign-in`);
  await page.getByRole('button', { name: '네이버로 로그인' }).click();
  await page.getByText('이두리').waitFor();
  // The link is read before the click, because the click leaves the page that holds it.
  const back = await page.getByText('이두리').getAttribute('href');
  await page.getByText('이두리').click();
  await page.getByRole('button', { name: '모델', exact: true }).waitFor();

  // A new context shares neither cookies nor storage with the first, so it knows nothing of the
  // sign-in that this link belongs to.
  const stranger = await (await page.context().browser()!.newContext()).newPage();
  // Requests from before this point include the proper Naver sign-in, so only later ones may be
  // examined. The page itself has to refuse, without asking the backend.
  const before = backend.requests.length;
  await stranger.goto(back ?? '');
  await stranger.getByText('Invalid state parameter').first().waitFor();
  expect(backend.requests.slice(before).map(({ path }) => path)).not.toContain(
    '/zentic/home/pellam/api/naver-login',
  );
});

test('a new user makes himself an account, and a lost password leads to a new one', async () => {
  const { page, address, backend } = await startCloudPage();
  await page.getByRole('link', { name: '회원가입' }).click();
  await page.getByRole('tab', { name: 'ID 가입' }).click();
  await page.getByRole('button', { name: '가입하기' }).click();
  await page.getByText('닉네임 또는 이름을 입력해주세요').waitFor();
  await page.getByLabel('로그인 ID').fill('lee');
  await page.getByLabel('닉네임/이름').fill('이새봄');
  await page.getByLabel('이메일').fill('lee@example.com');
  await page.getByLabel('비밀번호', { exact: true }).fill('first');
  await page.getByLabel('비밀번호 확인').fill('other');
  await page.getByRole('button', { name: '가입하기' }).click();
  await page.getByText('비밀번호가 일치하지 않습니다').waitFor();
  await page.getByLabel('비밀번호 확인').fill('first');
  await page.getByRole('button', { name: '가입하기' }).click();
  await page.getByRole('dialog').getByRole('button', { name: '취소' }).click();
  await page.getByText('다시 오신 것을 환영합니다!').waitFor();

  const mails: string[] = [];
  // This must be in place before the mail is asked for, as the test learns the link from the line
  // that the backend tells.
  backend.tell = (line) => mails.push(line);
  await page.goto(`${address}/forgot-password`);
  await page.getByLabel('Email').fill('lee@example.com');
  await page.getByRole('button', { name: 'Send Email' }).click();
  await page.getByText('Check your email').waitFor();
  // The second word of the line is taken as a path: 'a /b c' would give '/b', which goes behind
  // the address.
  await page.goto(address + mails[0].split(' ')[1]);
  await page.getByLabel('Password', { exact: true }).fill('second');
  await page.getByLabel('Confirm Password').fill('secon');
  await page.getByRole('button', { name: 'Submit' }).click();
  await page.getByText('Your passwords do not match').waitFor();
  await page.getByLabel('Confirm Password').fill('second');
  await page.getByRole('button', { name: 'Submit' }).click();
  await page.getByRole('button', { name: 'Continue' }).click();

  // signIn can't be used here, since it fills in the id as the password too, and this user's
  // password is now 'second'.
  await page.getByRole('tab', { name: 'ID 로그인' }).click();
  await page.getByLabel('로그인 ID', { exact: true }).fill('lee');
  await page.getByLabel('비밀번호', { exact: true }).fill('second');
  await page.getByRole('button', { name: '로그인', exact: true }).click();
  await page.getByText('이새봄').waitFor();
});

test('somebody whom only Google knows completes his account and is in', async () => {
  const { page } = await startCloudPage();
  const popup = page.context().waitForEvent('page');
  await page.getByRole('button', { name: 'Google로 로그인' }).click();
  await (await popup).getByText('최새롬').click();
  await page.getByText('Google 계정 가입').waitFor();
  // The page fills in this field by itself, possibly after the form has appeared, so the value is
  // polled.
  await expect.poll(() => page.getByLabel('로그인 ID').inputValue()).toBe('new');
  await page.getByRole('button', { name: 'Google 가입 완료' }).click();
  await page.getByText('최새롬').waitFor();
});
