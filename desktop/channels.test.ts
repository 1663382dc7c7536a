/*
 * Calls the handlers of registerChannels without a window or a page. startChannels gathers them in
 * a map under their channel names, and its `ask` passes an argument to one as the page would.
 * `choose` stands in for the user at the save dialog, and the folder is a temporary one, so
 * samples and logs can be written and read back there.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../test/temporaryFolder';
import { ApiKeyVault } from './ApiKeyVault';
import { registerChannels } from './channels';
import type { ChannelHandler, DesktopShell } from './DesktopShell';
import { Logger } from './Logger';
import { WorkFiles } from './WorkFiles';

/** A host without a window, whose user answers the save dialog with `choose`. */
function startChannels({
  folder = temporaryFolder(),
  choose = async (_name: string): Promise<string | undefined> => undefined,
}) {
  const handlers = new Map<string, ChannelHandler>();
  // Registration needs `handle` and saving needs `saveFile`. The cast hides that every other
  // method is missing, so a handler that calls one fails at run time.
  const shell = {
    handle: (channel: string, handler: ChannelHandler) => handlers.set(channel, handler),
    saveFile: ({ name }: { name: string }) => choose(name),
  } as Partial<DesktopShell> as DesktopShell;
  const logger = new Logger(join(folder, 'logs'));
  const askKeyring = () => Promise.reject(new Error('no keyring'));
  const apiKeys = new ApiKeyVault({ folder, logger, askKeyring });
  registerChannels({
    shell,
    logger,
    sampleFolder: join(folder, 'samples'),
    apiKeys,
    workFiles: new WorkFiles(folder, folder, logger),
  });
  // An unknown channel is answered with undefined and doesn't throw, so a misspelt name shows up
  // as a failed expectation.
  return { ask: (channel: string, argument?: unknown) => handlers.get(channel)?.(argument), logger };
}

const content = { address: 'blob:x' };

test.each([
  { channel: 'export-json', defaultPath: '', name: 'export.json' },
  { channel: 'export-excel', defaultPath: '', name: 'export.xlsx' },
  { channel: 'export-json', defaultPath: '고객.json', name: '고객.json' },
  { channel: 'export-file', defaultPath: '고객.sql', name: '고객.sql' },
])('$channel with the name "$defaultPath" suggests $name', async ({ channel, defaultPath, name }) => {
  const { ask } = startChannels({ choose: async (suggested) => `/home/kim/${suggested}` });
  expect(await ask(channel, { defaultPath, ...content })).toEqual({
    success: true,
    filePath: `/home/kim/${name}`,
  });
});

test('a closed save dialog is no error, a file that cannot be written is', async () => {
  expect(await startChannels({}).ask('export-json', content)).toEqual({ success: false, canceled: true });

  const choose = () => Promise.reject(new Error('disk full'));
  expect(await startChannels({ choose }).ask('export-json', content)).toEqual({
    success: false,
    error: 'disk full',
  });
});

test('only readable sample models are answered, and none at all is fine too', async () => {
  const folder = temporaryFolder();
  const { ask } = startChannels({ folder });
  expect(await ask('get-sample-models')).toEqual({ success: true, models: [] });

  mkdirSync(join(folder, 'samples'));
  // Two of these count: "one.json" has a string as `models`, so it is a single model, and
  // "many.json" has a list. "bad.json" can't be parsed, and "note.txt" is left out for its name
  // although its content is valid.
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
  // The empty message leaves only the space after "[Renderer]", while the error gets a text of its
  // own. The pattern ends right behind that text, so a stack trace of the host would fail it.
  expect(readFileSync(logger.getLogFile(), 'utf8')).toMatch(
    /^\[\S+Z\] \[ERROR\] \[Renderer\] \n {2}Error: Renderer error\n$/,
  );
});
