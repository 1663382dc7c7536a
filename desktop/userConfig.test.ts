/*
 * Loads settings from a temporary folder with a real logger, then compares the returned settings,
 * the file on disk and the log. A damaged or odd file must still give usable settings and keep its
 * text.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../test/temporaryFolder';
import { Logger } from './Logger';
import { loadUserConfig } from './userConfig';

test.each([
  { when: 'one key is given', text: '{"memory":{"maxOldSpaceSize":8192},"x":1}', heap: 8192, log: '' },
  { when: 'it is not JSON', text: '{kaputt', heap: 4096, log: '[WARN] 사용자 설정 로드 실패, 기본값 사용: ' },
  { when: 'a section is no record', text: '{"memory":[1],"logging":null}', heap: 4096, log: '' },
  { when: 'the heap is a text', text: '{"memory":{"maxOldSpaceSize":"1 --x"}}', heap: 4096, log: '[WARN] ' },
  { when: 'the heap is too small', text: '{"memory":{"maxOldSpaceSize":10}}', heap: 4096, log: '[WARN] ' },
])('the program starts and keeps the file when $when', ({ text, heap, log }) => {
  const folder = temporaryFolder();
  const path = join(folder, 'user-config.json');
  writeFileSync(path, text);
  const logger = new Logger(folder);

  // Exact equality also shows that the unknown key "x" is dropped and that a missing section is
  // filled from the defaults.
  expect(loadUserConfig(path, logger)).toEqual({
    memory: { maxOldSpaceSize: heap },
    logging: { level: 'info' },
  });
  expect(readFileSync(path, 'utf8')).toBe(text);
  const logged = existsSync(logger.getLogFile()) ? readFileSync(logger.getLogFile(), 'utf8') : '';
  expect(logged).toContain(log);
  // Every text contains the empty string, so the line above proves nothing for the silent cases;
  // this one does.
  expect(logged === '').toBe(log === '');
});

test('the first start leaves a file with the defaults to edit', () => {
  const folder = temporaryFolder();
  // The folder "new" doesn't exist yet, so loading has to create it too.
  const path = join(folder, 'new', 'user-config.json');
  const config = loadUserConfig(path, new Logger(folder));
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual(config);
});
