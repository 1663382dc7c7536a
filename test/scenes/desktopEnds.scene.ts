/*
 * Ends the running program in several ways and checks its exit code and what is left of the work.
 * Each scene has a temporary folder and a display of its own. Two scenes open the program again on
 * the same data folder, and they wait for the first process to exit before they do.
 */
import { once } from 'node:events';
import { existsSync, mkdirSync, readdirSync, readlinkSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright';
import { expect, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '../temporaryFolder';
import { choose } from './menus';
import { Desktop, startDisplay } from './startDesktop';

const nodes = (page: Page) => page.locator('.react-flow__node');

/** The id of the browser's process. */
const browserOf = ({ dataFolder }: Desktop) =>
  Number(readlinkSync(join(dataFolder, 'browser/SingletonLock')).split('-').at(-1));

test.skipIf(process.platform !== 'linux')(
  'work of the last moment survives Ctrl+C in the terminal, and the loss of a file after it',
  async () => {
    const desktop = new Desktop(temporaryFolder(), await startDisplay());
    mkdirSync(desktop.dataFolder);

    const { program, page } = await desktop.open();
    await choose(page, '다이어그램', '엔터티 추가');
    await nodes(page).filter({ hasText: '새엔터티명' }).waitFor();
    // The wait begins before the signals, so that the exit cannot be missed.
    const ended = once(program, 'exit');
    // A negative id reaches the whole process group, as Ctrl+C in a terminal does, so child
    // processes in the group get the signal too.
    process.kill(-(program.pid as number), 'SIGINT');
    // npm passes the signal on once more. Two signals of the same moment would count as one.
    await wait(5);
    program.kill('SIGINT');
    // Code 0 without a signal name means that the program ended by itself and was not killed by
    // SIGINT.
    expect(await ended).toEqual([0, null]);
    const databases = join(desktop.dataFolder, 'browser/Default/IndexedDB');
    const index = readdirSync(databases, { recursive: true, encoding: 'utf8' }).find((name) =>
      name.includes('MANIFEST'),
    );
    // LevelDB cannot open a database whose manifest is gone, so the entity has to come back by
    // another way. If no manifest was found, the path is the folder itself, which `rmSync` refuses
    // without `recursive`.
    rmSync(join(databases, index ?? ''));

    const again = await desktop.open();
    await nodes(again.page).filter({ hasText: '새엔터티명' }).waitFor();
  },
);

test.skipIf(process.platform !== 'linux')(
  'a browser that hangs keeps the host only until a Ctrl+C ten seconds after the first',
  async () => {
    const desktop = new Desktop(temporaryFolder(), await startDisplay());
    const { program } = await desktop.open();
    const browser = browserOf(desktop);
    // A process cannot catch or ignore SIGSTOP. The browser stays alive but answers nothing.
    process.kill(browser, 'SIGSTOP');
    // SIGKILL also ends a stopped process, so no browser is left over even when an expectation
    // fails.
    onTestFinished(() => void process.kill(-browser, 'SIGKILL'));
    const began = performance.now();
    const interrupt = () => {
      program.kill('SIGINT');
      return program.exitCode ?? program.signalCode;
    };
    // Each poll sends one more SIGINT, about two a second. Those of the first ten seconds must not
    // end the program.
    await expect.poll(interrupt, { interval: 500 }).not.toBeNull();
    expect(program.exitCode).toBe(1);
    expect(performance.now() - began).toBeGreaterThanOrEqual(10_000);
  },
);

test.skipIf(process.platform !== 'linux')(
  'the end of a session, which ends the browser as well, leaves a safety copy',
  async () => {
    const desktop = new Desktop(temporaryFolder(), await startDisplay());
    const { program } = await desktop.open();
    // The browser gets its signal first, so the program cannot count on it for long.
    for (const pid of [browserOf(desktop), program.pid as number]) process.kill(pid, 'SIGTERM');
    expect(await once(program, 'exit')).toEqual([0, null]);
    expect(existsSync(join(desktop.dataFolder, 'work-at-end.sha256'))).toBe(true);
  },
);

test.skipIf(process.platform !== 'linux')(
  'what was found about a sample is there at the next start, though nobody has changed the sample',
  async () => {
    const desktop = new Desktop(temporaryFolder(), await startDisplay());
    mkdirSync(desktop.dataFolder);
    const openSurvey = async (page: Page) => {
      await page.getByRole('button', { name: '확장', exact: true }).click();
      await page.getByRole('menuitem', { name: '표준조사', exact: true }).hover();
      await page.getByRole('menuitem', { name: '단어 후보 조사', exact: true }).click();
      await page.getByRole('button', { name: '실행', exact: true }).waitFor();
    };
    const isDone = (page: Page) => page.getByRole('tab', { name: /1\. 대상 확인/ }).getByLabel('완료');

    const { program, page } = await desktop.open();
    await openSurvey(page);
    await page.getByRole('button', { name: '실행', exact: true }).click();
    await isDone(page).waitFor();
    program.kill('SIGTERM');
    await once(program, 'exit');

    const again = await desktop.open();
    await openSurvey(again.page);
    // Nobody presses the run button in this second start, so the mark can only come from what the
    // first one stored.
    await isDone(again.page).waitFor();
  },
);
