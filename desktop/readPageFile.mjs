import { readFile } from 'node:fs/promises';
import { extname, join, resolve, sep } from 'node:path';

/** @type {Record<string, string>} */
const TYPES = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

/**
 * The file of `folder` that an address path names, or undefined. Nothing outside `folder` is readable.
 * @param {string} folder
 * @param {string} addressPath
 * @returns {Promise<{ content: Buffer, type: string } | undefined>}
 */
export async function readPageFile(folder, addressPath) {
  try {
    const name = decodeURIComponent(addressPath);
    const path = resolve(join(folder, name.endsWith('/') ? `${name}index.html` : name));
    if (!path.startsWith(resolve(folder) + sep)) return undefined;
    const type = TYPES[extname(path).toLowerCase()] ?? 'application/octet-stream';
    return { content: await readFile(path), type };
  } catch {
    return undefined;
  }
}
