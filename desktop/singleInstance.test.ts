/*
 * Runs the contest for the first instance with real sockets, all starts sharing this one process,
 * over a socket file that a killed process left behind.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../test/temporaryFolder';
import { becomeFirstInstance } from './singleInstance';

test.skipIf(process.platform === 'win32')(
  'of many starts at once exactly one is first, even after a killed one left its socket',
  async () => {
    const folder = temporaryFolder();
    const listen = `require('net').createServer().listen(process.argv[1], () => console.log('ready'))`;
    const killed = spawn(process.execPath, ['-e', listen, join(folder, 'instance.sock')]);
    // The output shows that the socket exists; a kill before that might leave none.
    await once(killed.stdout, 'data');
    // SIGKILL gives the process no chance to remove its socket file.
    killed.kill('SIGKILL');
    await once(killed, 'close');

    let greetings = 0;
    const start = () =>
      becomeFirstInstance(folder, () => {
        greetings += 1;
      });
    const answers = await Promise.all(Array.from({ length: 12 }, start));

    expect(answers.filter((isFirst) => isFirst)).toHaveLength(1);
    // The 11 losers and this later start make the 12 greetings expected below.
    expect(await start()).toBe(false);
    // The first one hears of every other start.
    await expect.poll(() => greetings).toBe(12);
  },
);
