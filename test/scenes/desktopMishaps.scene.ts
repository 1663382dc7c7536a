/*
 * Breaks the start, the stored data, the page or the browser process on purpose and checks what
 * the program reports and what it recovers. The box that tells of a crash is a window outside the
 * page, so `xdotool` reads and answers it on the display of the scene. The scenes about damage and
 * crashes store an entity first and then look for it, or for its files, in a later run. They reach
 * into the browser's profile and depend on how Chromium lays it out.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readlinkSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../temporaryFolder';
import { choose } from './menus';
import { Desktop, startDisplay } from './startDesktop';

const nodes = (page: Page) => page.locator('.react-flow__node');

/** Waits for the box that tells of a crash, and closes it. */
async function confirmCrash(display: string): Promise<void> {
  const xdotool = (...args: string[]) =>
    execFileSync('xdotool', args, {
      env: { ...process.env, DISPLAY: display },
      encoding: 'utf8',
      // `xdotool` complains of windows that have just gone.
      stdio: ['ignore', 'pipe', 'ignore'],
    });
  // While no window is active `xdotool` fails and this throws, which the poll takes as a reason to
  // try again.
  const title = () => xdotool('getactivewindow', 'getwindowname').trim();
  await expect.poll(title).toBe('렌더러 프로세스 종료');
  // One key press may be lost, so Return is sent again at each poll until the main window is the
  // active one.
  const confirm = () => {
    xdotool('key', 'Return');
    return title();
  };
  await expect.poll(confirm, { interval: 500 }).toContain('Kestrova');
}

/** Lets time pass a thousand times as fast for the program. */
const FAST_CLOCK = `
  const now = performance.now.bind(performance);
  Object.defineProperty(performance, 'now', { value: () => now() * 1000 });
`;

test.skipIf(process.platform !== 'linux')(
  'a start that fails ends with one sentence that says why',
  async () => {
    const home = temporaryFolder();
    const desktop = new Desktop(home, '');
    expect(await desktop.fail({ DISPLAY: '', WAYLAND_DISPLAY: '' })).toEqual({
      code: 1,
      text: '창을 열 화면이 없습니다. 데스크톱 환경의 터미널에서 시작하세요.\n',
    });
    // A file where a folder is needed stops even root, whom missing permissions would not stop.
    writeFileSync(join(home, 'file'), '');
    const folder = join(home, 'file/Kestrova');
    expect(await desktop.fail({ XDG_CONFIG_HOME: join(home, 'file') })).toEqual({
      code: 1,
      text: `데이터 폴더에 쓸 수 없습니다: ${folder}\n`,
    });
    const profile = join(desktop.dataFolder, 'browser');
    mkdirSync(desktop.dataFolder, { recursive: true });
    writeFileSync(profile, '');
    // Two things are wrong here, the profile and the display. The profile has to be the one that
    // is named.
    const unwritable = await desktop.fail({ DISPLAY: ':4711' });
    expect(unwritable.code).toBe(1);
    expect(unwritable.text).toMatch(/데이터 폴더에 쓸 수 없습니다: .*\n$/);
    // With the profile out of the way, the same call gets as far as starting the browser. Unlike
    // an empty display, one that is set but does not answer is reported as a failure of the
    // browser.
    rmSync(profile);
    const { code, text } = await desktop.fail({ DISPLAY: ':4711' });
    expect(code).toBe(1);
    expect(text).toMatch(/브라우저를 시작하지 못했습니다: .*\n.*(display|platform)/i);
  },
);

test.skipIf(process.platform !== 'linux')(
  'damaged work is named and set aside, and a page that crashed is loaded again',
  async () => {
    const display = await startDisplay();
    const desktop = new Desktop(temporaryFolder(), display);
    mkdirSync(desktop.dataFolder);
    const { program, page } = await desktop.open();
    await choose(page, '다이어그램', '엔터티 추가');
    await nodes(page).filter({ hasText: '새엔터티명' }).waitFor();
    program.kill('SIGTERM');
    await once(program, 'exit');

    const profile = join(desktop.dataFolder, 'browser');
    const databases = join(profile, 'Default/IndexedDB');
    const folder = readdirSync(databases).find((name) => name.endsWith('.leveldb')) ?? '';
    // The name of this file is kept to recognise the database later in the place where it was set
    // aside.
    const log = readdirSync(join(databases, folder)).find((name) => name.endsWith('.log')) ?? '';
    // In LevelDB, `CURRENT` names the manifest in use. With any other text in it the database does
    // not open.
    writeFileSync(join(databases, folder, 'CURRENT'), 'damaged');
    // After a crash there is no copy of the work to mend the database with.
    rmSync(join(desktop.dataFolder, 'work-at-end'), { recursive: true });
    // The lock that a crash leaves behind, from before the computer got another name.
    symlinkSync('old-name-4711', join(profile, 'SingletonLock'));

    const again = await desktop.open();
    const notice = again.page.getByText('저장된 모델을 읽을 수 없어 제외했습니다');
    // The notice ends with the path of the kept data, which the group takes out. Without a match
    // the place is empty and the next step fails.
    const place = /보관했습니다: (.*)/.exec((await notice.textContent()) ?? '')?.[1] ?? '';
    expect(readdirSync(join(place, folder))).toContain(log);
    await again.page.getByRole('button', { name: '확인' }).click();

    const session = await again.page.context().newCDPSession(again.page);
    // The crash may cut off the answer to this command, so it is not awaited and its rejection is
    // swallowed.
    session.send('Page.crash').catch(() => {});
    await confirmCrash(display);
    await desktop.diagram();
  },
);

test.skipIf(process.platform !== 'linux')(
  'a browser that crashes is started again with all work, but not when it has just been started',
  async () => {
    const display = await startDisplay();
    const desktop = new Desktop(temporaryFolder(), display);
    mkdirSync(desktop.dataFolder);
    const crash = () => {
      // The lock is a link to the host name, a hyphen and the process id. Host names may hold
      // hyphens themselves, so only the last piece counts: `old-name-4711` gives `4711`.
      const [pid] = readlinkSync(join(desktop.dataFolder, 'browser/SingletonLock')).split('-').slice(-1);
      process.kill(Number(pid), 'SIGSEGV');
    };
    const first = await desktop.open();
    await choose(first.page, '다이어그램', '엔터티 추가');
    await nodes(first.page).filter({ hasText: '새엔터티명' }).waitFor();
    // Whatever is new is stored by then.
    await first.page.reload();
    await nodes(first.page).filter({ hasText: '새엔터티명' }).waitFor();
    crash();
    // The browser crashed soon after the start, so the program gives up with code 1 and does not
    // start it again.
    expect(await once(first.program, 'exit')).toEqual([1, null]);
    // By convention 139 is 128 plus 11, the number of SIGSEGV.
    expect(desktop.log()).toContain('Renderer process gone: reason=SIGSEGV, exitCode=139');
    // There is no safety copy after such an end. The next start has only the browser's own
    // database, which is why the entity had to be stored before the crash.
    expect(existsSync(join(desktop.dataFolder, 'work-at-end'))).toBe(false);

    // With this clock half a second counts as 500 seconds, so the next crash no longer falls right
    // after a start.
    const clock = `data:text/javascript,${encodeURIComponent(FAST_CLOCK)}`;
    const { program } = await desktop.open({ NODE_OPTIONS: `--import=${clock}` });
    crash();
    await confirmCrash(display);
    await nodes(await desktop.diagram())
      .filter({ hasText: '새엔터티명' })
      .waitFor();
    program.kill('SIGTERM');
    expect(await once(program, 'exit')).toEqual([0, null]);
  },
);
