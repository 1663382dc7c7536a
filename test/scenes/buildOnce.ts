import { build } from 'vite';

/** Scenes run against the built application, so that what ships is what is tested. */
export default async function buildOnce() {
  const mode = process.env.NODE_ENV;
  process.env.NODE_ENV = 'production';
  await build({ logLevel: 'error' });
  await build({ configFile: 'desktop/vite.config.ts', logLevel: 'error' });
  process.env.NODE_ENV = mode;
}
