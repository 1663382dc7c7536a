/** Checks that every folder of `src/` imports only from folders below it. Run by `npm run check`. */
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

const faults = readdirSync('src', { recursive: true })
  .map((file) => file.replaceAll('\\', '/'))
  .filter((file) => /\/.*\.tsx?$/.test(file) && !/\.test\.tsx?$/.test(file))
  .flatMap((file) => {
    const rung = rungOf(file);
    if (rung < 0)
      return [`src/${file} lies in a folder without a place: add it to ORDER in test/folderOrder.mjs.`];
    return [...readFileSync(`src/${file}`, 'utf8').matchAll(IMPORT)]
      .filter(([, target]) => rungOf(target) < rung)
      .map(([, target]) => `src/${file} imports @/${target}, which is not below ${ORDER[rung]}/.`);
  });

if (faults.length > 0) {
  console.error(faults.join('\n'));
  console.error(
    'A folder imports only from folders below it. Move the shared rule down, take it as an argument, or send an event.',
  );
  process.exitCode = 1;
}
