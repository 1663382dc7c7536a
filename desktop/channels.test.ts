import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../test/temporaryFolder';
import { registerChannels } from './channels';
import type { ChannelHandler, DesktopShell } from './DesktopShell';
import { Logger } from './Logger';

/** A host without a window, whose user answers the save dialog with `choose`. */
function startChannels({
  folder = temporaryFolder(),
  choose = (_name: string): string | undefined => undefined,
}) {
  const handlers = new Map<string, ChannelHandler>();
  const shell = {
    handle: (channel: string, handler: ChannelHandler) => handlers.set(channel, handler),
    chooseSavePath: async ({ name }: { name: string }) => choose(name),
  } as Partial<DesktopShell> as DesktopShell;
  const logger = new Logger(join(folder, 'logs'));
  registerChannels(shell, logger, join(folder, 'samples'));
  return { ask: (channel: string, argument?: unknown) => handlers.get(channel)?.(argument), logger };
}

test.each([
  {
    channel: 'export-json',
    sent: { content: '{"이름":"고객"}' },
    name: 'export.json',
    written: '{"이름":"고객"}',
  },
  { channel: 'export-excel', sent: { buffer: Buffer.from('PK') }, name: 'export.xlsx', written: 'PK' },
])('$channel suggests a name and writes what the page sent where the user says', async (row) => {
  const folder = temporaryFolder();
  const { ask } = startChannels({ folder, choose: (name) => join(folder, name) });

  const answer = await ask(row.channel, { defaultPath: '', ...row.sent });

  const filePath = join(folder, row.name);
  expect(answer).toEqual({ success: true, filePath });
  expect(readFileSync(filePath, 'utf8')).toBe(row.written);
  expect(readdirSync(folder)).toEqual([row.name]);
});

test('a file may have the longest name that its folder takes', async () => {
  const folder = temporaryFolder();
  const name = `${'가'.repeat(83)}.json`;
  const { ask } = startChannels({ choose: () => join(folder, name) });
  expect(await ask('export-json', { content: '{}' })).toMatchObject({ success: true });
  expect(readdirSync(folder)).toEqual([name]);
});

test('a closed save dialog is no error, a folder that cannot be written is', async () => {
  const folder = temporaryFolder();
  const file = { defaultPath: 'a.json', content: '{}' };
  expect(await startChannels({}).ask('export-json', file)).toEqual({ success: false, canceled: true });

  const { ask } = startChannels({ choose: () => join(folder, 'missing', 'a.json') });
  expect(await ask('export-json', file)).toEqual({
    success: false,
    error: expect.stringContaining('ENOENT'),
  });
});

test('only readable sample models are answered, and none at all is fine too', async () => {
  const folder = temporaryFolder();
  const { ask } = startChannels({ folder });
  expect(await ask('get-sample-models')).toEqual({ success: true, models: [] });

  mkdirSync(join(folder, 'samples'));
  const files = {
    'one.json': '{"models":"x"}',
    'many.json': '{"models":[]}',
    'bad.json': '{',
    'note.txt': '{}',
  };
  for (const [name, text] of Object.entries(files)) writeFileSync(join(folder, 'samples', name), text);

  const { models } = (await ask('get-sample-models')) as { models: unknown[] };
  expect(models).toHaveLength(2);
  expect(models).toContainEqual(
    expect.objectContaining({ fileName: 'one.json', data: { models: 'x' }, isMultiModel: false }),
  );
  expect(models).toContainEqual(expect.objectContaining({ fileName: 'many.json', isMultiModel: true }));
});

test('an error without any text still leaves an entry in the log', async () => {
  const { ask, logger } = startChannels({});
  await ask('log-error', { message: '' });
  expect(readFileSync(logger.getLogFile(), 'utf8')).toMatch(
    /^\[\S+Z\] \[ERROR\] \[Renderer\] \n {2}Error: Renderer error\n$/,
  );
});
