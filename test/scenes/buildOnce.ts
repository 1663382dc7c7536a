import { build } from 'vite';
import { buildPage, CLOUD_FOLDER } from '../backend/buildPage.mjs';

/** Scenes run against the built application, so that what ships is what is tested. */
export default async function buildOnce() {
  const mode = process.env.NODE_ENV;
  process.env.NODE_ENV = 'production';
  await build({ logLevel: 'error' });
  await build({ configFile: 'desktop/vite.config.ts', logLevel: 'error' });
  await buildPage(CLOUD_FOLDER);
  process.env.NODE_ENV = mode;
}
