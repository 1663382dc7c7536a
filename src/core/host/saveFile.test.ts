/*
 * Runs `saveFile` against a fake desktop host whose `exportFile` records the offered name and
 * gives a prepared answer, so no dialog opens and nothing is written. The cases follow one request
 * from the cleaned name through the host's answer to the result and the message to the user. The
 * fake sits in `globalThis.desktopBridge`, shared by the whole file, and is taken away after each
 * test.
 */
import { afterEach, expect, test } from 'vitest';
import { hearMessages } from '../../../test/hearMessages';
import type { DesktopBridge, SaveAnswer } from './bridge';
import { saveFile } from './saveFile';

afterEach(() => {
  globalThis.desktopBridge = undefined;
});

/** Saves a script in a host that gives `answer`, and tells under which name. */
async function save(name: string, answer: SaveAnswer) {
  let suggested = '';
  const exportFile: DesktopBridge['exportFile'] = async ({ defaultPath }) => {
    suggested = defaultPath;
    return answer;
  };
  // With `isDesktop` true the request goes to the host, not to a browser download; the cast lets
  // one method stand for the whole bridge.
  globalThis.desktopBridge = { isDesktop: true, exportFile } as DesktopBridge;
  const result = await saveFile(new Blob(['SELECT 1']), name, '.sql');
  return { suggested, result };
}

test('a file that is written, cancelled and refused are three answers', async () => {
  const filePath = '/home/kim/판매_구매.sql';
  expect(await save('판매/구매', { success: true, filePath })).toEqual({
    suggested: '판매_구매.sql',
    result: { saved: true, filePath },
  });
  expect((await save('a.sql', { success: false, canceled: true })).result.saved).toBe(false);
  await expect(save('a', { success: false, error: 'disk full' })).rejects.toThrow('disk full');
});

test('the user reads the name of a file that got another one than was offered', async () => {
  const said = hearMessages();
  // Some systems spell Korean names letter by letter.
  await save('주문', { success: true, filePath: '/home/kim/주문.sql'.normalize('NFD') });
  // Names are normalized before they are compared, so the decomposed spelling above counts as the
  // offered name and stays silent; only this numbered one is told.
  await save('주문', { success: true, filePath: 'C:\\kim\\주문 (1).sql' });
  expect(said).toEqual(['"주문 (1).sql" 파일로 저장되었습니다.']);
});

test('a save button that is pressed twice asks for one file', async () => {
  const filePath = '/home/kim/a.sql';
  // Both calls start before either is awaited: the first has already entered "a.sql" as being
  // asked, so the second ends as cancelled. The last call succeeds because the name is released
  // once the host has answered.
  const results = [save('a', { success: true, filePath }), save('a', { success: true, filePath })];
  expect((await Promise.all(results)).map(({ result }) => result.saved)).toEqual([true, false]);
  expect((await save('a', { success: true, filePath })).result.saved).toBe(true);
});
