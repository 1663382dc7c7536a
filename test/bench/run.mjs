import { readFile } from 'node:fs/promises';
import { extname, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright';
import { findBrowser } from '../../desktop/findBrowser.mjs';
import { createBigModel } from './bigModel.mjs';

const PAGE = fileURLToPath(new URL('../../build/page', import.meta.url));
/** A name that never resolves: every request is answered from the build. */
const ORIGIN = 'https://bench.invalid';
const TYPES = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.woff2': 'font/woff2',
};

const browser = await chromium.launch({ executablePath: findBrowser() });
const page = await browser.newPage({ viewport: { width: 1400, height: 900 } });
page.on('pageerror', (error) => console.error(error));

await page.route(`${ORIGIN}/**`, async (route) => {
  const { pathname } = new URL(route.request().url());
  const file = resolve(PAGE, `.${pathname.includes('.') ? pathname : '/index.html'}`);
  if (!file.startsWith(PAGE + sep)) return route.abort();
  try {
    const contentType = TYPES[/** @type {keyof typeof TYPES} */ (extname(file))];
    await route.fulfill({ body: await readFile(file), contentType });
  } catch {
    await route.fulfill({ status: 404 });
  }
});

/** The desktop host's door, with the big model as the only sample. */
await page.addInitScript((json) => {
  const models = [
    { fileName: 'big.json', filePath: 'big.json', isMultiModel: false, data: JSON.parse(json) },
  ];
  Object.assign(globalThis, {
    desktopBridge: { isDesktop: true, getSampleModels: async () => ({ success: true, models }) },
  });
}, JSON.stringify(createBigModel()));

/** Starts to note how long each frame took and how long the page was blocked. */
const startWatch = () =>
  page.evaluate(() => {
    const watch = { frames: /** @type {number[]} */ ([]), blocked: 0, isOn: true };
    const observer = new PerformanceObserver((list) => {
      for (const entry of list.getEntries()) watch.blocked = Math.max(watch.blocked, entry.duration);
    });
    observer.observe({ entryTypes: ['longtask'] });
    let last = performance.now();
    const frame = (/** @type {number} */ now) => {
      watch.frames.push(now - last);
      last = now;
      if (watch.isOn) requestAnimationFrame(frame);
      else observer.disconnect();
    };
    requestAnimationFrame(frame);
    Object.assign(globalThis, { watch });
  });

/** @returns {Promise<{ median: number, worst: number, blocked: number }>} */
const endWatch = () =>
  page.evaluate(() => {
    const { watch } = /** @type {any} */ (globalThis);
    watch.isOn = false;
    const sorted = watch.frames.slice(1).sort((/** @type {number} */ a, /** @type {number} */ b) => a - b);
    return {
      median: sorted[Math.floor(sorted.length / 2)],
      worst: sorted.at(-1),
      blocked: watch.blocked,
    };
  });

/** @param {string} name @param {() => Promise<unknown>} action */
async function measureFrames(name, action) {
  await startWatch();
  await action();
  const { median, worst } = await endWatch();
  report(name, `${median.toFixed(0)} ms a frame, the longest ${worst.toFixed(0)} ms`);
}

/** From the key to the frame that shows what it did. @param {string} name @param {string} key */
async function measureKey(name, key) {
  await page.evaluate(() => {
    const shown = new Promise((done) => {
      const start = (/** @type {KeyboardEvent} */ event) => {
        if (event.ctrlKey && event.key === 'Control') return;
        window.removeEventListener('keydown', start, true);
        requestAnimationFrame(() => setTimeout(() => done(performance.now() - event.timeStamp)));
      };
      window.addEventListener('keydown', start, true);
    });
    Object.assign(globalThis, { shown });
  });
  await page.keyboard.press(key);
  const took = await page.evaluate(() => /** @type {any} */ (globalThis).shown);
  report(name, `${took.toFixed(0)} ms`);
}

/** @param {string} name @param {string} result */
const report = (name, result) => console.log(`${name.padEnd(16)}${result}`);

/** @param {{ x: number, y: number }} from @param {{ x: number, y: number }} by */
async function drag(from, by) {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x + by.x, from.y + by.y, { steps: 60 });
  await page.mouse.up();
}

/** @param {string} selector */
async function placeOf(selector) {
  const box = await page.locator(selector).first().boundingBox();
  if (!box) throw new Error(`Nothing to see of ${selector}`);
  return { x: box.x + box.width / 2, y: box.y + 12 };
}

/** A place of the canvas with nothing on it, to grab the whole diagram by. */
const emptyPlace = () =>
  page.evaluate(() => {
    for (let y = innerHeight - 60; y > 100; y -= 20) {
      for (let x = innerWidth - 60; x > 100; x -= 20) {
        if (document.elementFromPoint(x, y)?.classList.contains('react-flow__pane')) return { x, y };
      }
    }
    throw new Error('There is no empty place in view');
  });

const ENTITY = '.react-flow__node-entityNode';
const start = performance.now();
await page.goto(`${ORIGIN}/`);
await page.locator(ENTITY).first().waitFor();
report('load', `${(performance.now() - start).toFixed(0)} ms until the first entity shows`);
await page.waitForTimeout(1000);

await measureFrames('drag an entity', async () => drag(await placeOf(ENTITY), { x: 60, y: 60 }));

await page.locator(`${ENTITY} [data-attr-name]`).nth(3).click();
await measureKey('a keystroke', 'a');
await measureKey('Enter', 'Enter');
const { x, y } = await emptyPlace();
await page.mouse.click(x, y);
await measureKey('undo', 'Control+z');

await startWatch();
await page.waitForTimeout(5000);
report('autosave', `blocks for ${(await endWatch()).blocked.toFixed(0)} ms`);

await measureFrames('pan', async () => drag(await emptyPlace(), { x: -500, y: -400 }));
await page.waitForTimeout(500);
await measureFrames('zoom out', async () => {
  await page.mouse.move(700, 450);
  for (let step = 0; step < 40; step++) await page.mouse.wheel(0, 100);
  await page.waitForTimeout(300);
});
await browser.close();
