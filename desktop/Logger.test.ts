/*
 * Moves a clock of its own over midnight UTC by one millisecond and reads both files back, so the
 * file's name and the entry's stamp must come from the same moment, whatever the local time zone.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../test/temporaryFolder';
import { Logger } from './Logger';

test('each entry goes to the file of its own UTC day', () => {
  const folder = temporaryFolder();
  let now = '2026-03-01T23:59:59.999Z';
  const logger = new Logger(folder, () => new Date(now));
  logger.info('늦은 일');
  now = '2026-03-02T00:00:00.000Z';
  logger.warn('이른 일');

  const read = (day: string) => readFileSync(join(folder, `app-${day}.log`), 'utf8');
  expect(read('2026-03-01')).toBe('[2026-03-01T23:59:59.999Z] [INFO] 늦은 일\n');
  expect(read('2026-03-02')).toBe('[2026-03-02T00:00:00.000Z] [WARN] 이른 일\n');
});
