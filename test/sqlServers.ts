import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { PGlite } from '@electric-sql/pglite';
import { vi } from 'vitest';

/** A real database server that has nothing in it. */
export interface SqlServer {
  /** Runs a script and answers the rows of its queries, their columns joined by "|". Fails with the first error. */
  run(script: string): Promise<string[]>;
  /** Takes away everything that scripts have made. */
  empty(): Promise<void>;
  stop(): Promise<void>;
}

export async function startPostgres(): Promise<SqlServer> {
  const database = await PGlite.create();
  return {
    run: async (script) => {
      const answers = await database.exec(script, { rowMode: 'array' });
      return answers.flatMap(({ rows }) => rows.map((row) => Object.values(row).join('|')));
    },
    empty: async () => {
      await database.exec('DROP SCHEMA public CASCADE; CREATE SCHEMA public;');
    },
    stop: () => database.close(),
  };
}

const SERVER_FOLDERS = [...(process.env.PATH ?? '').split(delimiter), '/usr/sbin', '/usr/local/sbin'];
const mariadbd = SERVER_FOLDERS.map((folder) => join(folder, 'mariadbd')).find(existsSync);

/** The checks of the project install the server. Elsewhere the tests that need it may do without. */
export const isMariaDBMissing = !mariadbd && !process.env.CI;

export async function startMariaDB(): Promise<SqlServer> {
  if (!mariadbd)
    throw new Error('There is no mariadbd. Install mariadb-server-core and mariadb-client-core.');
  const folder = mkdtempSync(join(tmpdir(), 'kestrova-sql-'));
  const socket = join(folder, 'socket');
  const server = spawn(
    mariadbd,
    [
      '--no-defaults',
      `--datadir=${folder}`,
      `--socket=${socket}`,
      '--skip-networking',
      '--skip-grant-tables',
      '--character-set-server=utf8mb4',
      ...(process.getuid?.() === 0 ? ['--user=root'] : []),
    ],
    { stdio: 'ignore' },
  );
  const run = (script: string, database = 'test') =>
    new Promise<string[]>((resolve, reject) => {
      const options = [`--socket=${socket}`, '--default-character-set=utf8mb4', '--skip-column-names'];
      const client = execFile(
        'mariadb',
        ['--no-defaults', ...options, database],
        (error, output, problems) => {
          if (error) reject(new Error(problems || error.message));
          else
            resolve(
              output
                .split('\n')
                .filter(Boolean)
                .map((row) => row.replaceAll('\t', '|')),
            );
        },
      );
      // A client that gives up reads no further, and says why by itself.
      client.stdin?.on('error', () => {}).end(script);
    });
  const empty = async () => {
    await run('DROP DATABASE IF EXISTS test; CREATE DATABASE test;', '');
  };
  const stop = async () => {
    if (server.kill()) await once(server, 'exit');
    rmSync(folder, { recursive: true, force: true });
  };
  try {
    await vi.waitFor(empty, 20_000);
  } catch (error) {
    await stop();
    throw error;
  }
  return { run, empty, stop };
}
