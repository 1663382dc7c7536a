import { build } from 'vite';

/** Scenes run against the built application, so that what ships is what is tested. */
export default async function buildOnce() {
  await build({ logLevel: 'error' });
}
