/**
 * Checks that every folder of `src/` imports only from folders below it, and that no two files there are one import
 * where capitals in names don't count. Run by `npm run check`.
 */
import { readdirSync, readFileSync } from 'node:fs';

const ORDER = `
  app
  workspace
  collab
  analysis
  diagram
  diagram/export
  diagram/picture
  diagram/canvas
  diagram/diagnostics
  diagram/testMode
  diagram/requests
  diagram/far
  diagram/relationships
  diagram/nodes
  diagram/selection
  diagram/moving
  diagram/view
  assistant
  exchange
  editing
  account
  ui
  core
  model/relationships
  model/layout
  model/notation
  model/attributes
  model/records
  model/dictionary
  model/sql
`
  .trim()
  .split(/\s+/);

const IMPORT = /\b(?:from|import)\s*\(?\s*['"]@\/([^'"]+)['"]/g;

/** The rung of the innermost folder that has one. */
const rungOf = (path) => ORDER.findLastIndex((folder) => path.startsWith(`${folder}/`));

const files = readdirSync('src', { recursive: true })
  .map((file) => file.replaceAll('\\', '/'))
  .filter((file) => /\/.*\.tsx?$/.test(file) && !/\.test\.tsx?$/.test(file));

const importOf = (file) => file.replace(/\.tsx?$/, '').toLowerCase();
const imported = new Map(files.map((file) => [importOf(file), file]));
const twins = files
  .filter((file) => imported.get(importOf(file)) !== file)
  .map((file) => `src/${file} and src/${imported.get(importOf(file))} are one import on Windows and macOS.`);

const faults = files.flatMap((file) => {
  const rung = rungOf(file);
  if (rung < 0)
    return [`src/${file} lies in a folder without a place: add it to ORDER in test/folderOrder.mjs.`];
  return [...readFileSync(`src/${file}`, 'utf8').matchAll(IMPORT)]
    .filter(([, target]) => rungOf(target) < rung)
    .map(([, target]) => `src/${file} imports @/${target}, which is not below ${ORDER[rung]}/.`);
});

if (twins.length > 0) {
  console.error(twins.join('\n'));
  process.exitCode = 1;
}
if (faults.length > 0) {
  console.error(faults.join('\n'));
  console.error(
    'A folder imports only from folders below it. Move the shared rule down, take it as an argument, or send an event.',
  );
  process.exitCode = 1;
}
