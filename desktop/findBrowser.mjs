/*
 * Picks the browser to start. A path in KESTROVA_BROWSER is returned as it stands, without a
 * check; otherwise the PATH folders and then the usual install places are tried until one can be
 * executed.
 */
import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = [
  'google-chrome',
  'google-chrome-stable',
  'chromium',
  'chromium-browser',
  'microsoft-edge',
  'brave-browser',
];

const USUAL_PLACES = [
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  ...[process.env.PROGRAMFILES, process.env['PROGRAMFILES(X86)'], process.env.LOCALAPPDATA].flatMap(
    (folder) =>
      folder
        ? [
            join(folder, 'Google/Chrome/Application/chrome.exe'),
            join(folder, 'Microsoft/Edge/Application/msedge.exe'),
          ]
        : [],
  ),
];

const isExecutable = (path) => {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    // A missing file and one without execute permission count alike, so the search just moves on.
    return false;
  }
};

/**
 * The path of the installed Chromium-family browser, or undefined. KESTROVA_BROWSER names another one.
 * @returns {string | undefined}
 */
export function findBrowser() {
  if (process.env.KESTROVA_BROWSER) return process.env.KESTROVA_BROWSER;
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  // Names outrank folders: google-chrome in the last PATH folder is found before chromium in the
  // first.
  const onPath = NAMES.flatMap((name) => folders.map((folder) => join(folder, name)));
  return [...onPath, ...USUAL_PLACES].find(isExecutable);
}
