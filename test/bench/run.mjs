import { chromium } from 'playwright';
import { preview } from 'vite';
import { findBrowser } from '../../desktop/findBrowser.mjs';
import { createBigModel } from './bigModel.mjs';

/**
 * Works on big models in the built application and prints how long the user waits.
 * `npm run bench -- 1000 3000` measures models with so many entities. A busy machine gives slower figures:
 * compare runs, not the clock.
 */

/** @typedef {import('playwright').Page} Page */
/** @typedef {{ name: string, unit: string, bar?: number, value: number, longest?: number }} Figure */
/** @typedef {{ x: number, y: number }} Point */

const ENTITY = '.react-flow__node-entityNode';
const LINES_PER_ENTITY = 1.5;
const UNDO_STEPS = 30;

/** The desktop host's door, with the big model as the only sample. @param {Page} page @param {number} entities */
const giveModel = (page, entities) =>
  page.addInitScript(
    (json) => {
      const data = JSON.parse(json);
      const models = [{ fileName: 'big.json', filePath: 'big.json', isMultiModel: false, data }];
      const getSampleModels = async () => ({ success: true, models });
      Object.assign(globalThis, { desktopBridge: { isDesktop: true, getSampleModels } });
    },
    JSON.stringify(createBigModel(entities, entities * LINES_PER_ENTITY)),
  );

/** Notes when the diagram last got a new part. @param {Page} page */
const watchDiagram = (page) =>
  page.addInitScript(() => {
    const diagram = { grownAt: 0 };
    Object.assign(globalThis, { diagram });
    new MutationObserver((changes) => {
      const isOnDiagram = changes.some(
        ({ target }) => target instanceof Element && target.closest('.react-flow__viewport'),
      );
      if (isOnDiagram) requestAnimationFrame(() => setTimeout(() => (diagram.grownAt = performance.now())));
    }).observe(document, { childList: true, subtree: true });
  });

/** @param {number[]} values @param {number} share */
const percentile = (values, share) =>
  [...values].sort((a, b) => a - b)[Math.ceil(values.length * share) - 1] ?? Number.NaN;

/** How long each frame takes while something is done. @param {Page} page @param {() => Promise<unknown>} action */
async function framesDuring(page, action) {
  await page.evaluate(() => {
    const watch = { frames: /** @type {number[]} */ ([]), isOn: true };
    let last = performance.now();
    const frame = () => {
      const now = performance.now();
      watch.frames.push(now - last);
      last = now;
      if (watch.isOn) requestAnimationFrame(frame);
    };
    requestAnimationFrame(frame);
    Object.assign(globalThis, { watch });
  });
  await action();
  const frames = await page.evaluate(() => {
    const { watch } = /** @type {any} */ (globalThis);
    watch.isOn = false;
    return /** @type {number[]} */ (watch.frames.slice(1));
  });
  return { value: percentile(frames, 0.95), longest: Math.max(...frames) };
}

/** From a key to the frame that shows what it did. @param {Page} page @param {string} key */
async function answerTo(page, key) {
  await page.evaluate(() => {
    const shown = new Promise((done) => {
      const start = (/** @type {KeyboardEvent} */ event) => {
        if (event.key === 'Control') return;
        window.removeEventListener('keydown', start, true);
        requestAnimationFrame(() => setTimeout(() => done(performance.now() - event.timeStamp)));
      };
      window.addEventListener('keydown', start, true);
    });
    Object.assign(globalThis, { shown });
  });
  await page.keyboard.press(key);
  return /** @type {Promise<number>} */ (page.evaluate(() => /** @type {any} */ (globalThis).shown));
}

/** @param {Page} page @param {Point} from @param {Point} by */
async function drag(page, from, by, steps = 60) {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x + by.x, from.y + by.y, { steps });
  await page.mouse.up();
}

/** Where the pointer meets what `selector` names, in the middle of the canvas first. @param {Page} page @param {string} selector */
const placeOn = (page, selector) =>
  page.evaluate((wanted) => {
    const canvas = document.querySelector('.diagram-canvas')?.getBoundingClientRect();
    if (!canvas) throw new Error('There is no diagram');
    const middle = { x: canvas.x + canvas.width / 2, y: canvas.y + canvas.height / 2 };
    const points = [];
    for (let x = canvas.left + 20; x < canvas.right - 20; x += 8) {
      for (let y = canvas.top + 20; y < canvas.bottom - 20; y += 8) points.push({ x, y });
    }
    const distance = (/** @type {Point} */ { x, y }) => Math.hypot(x - middle.x, y - middle.y);
    points.sort((a, b) => distance(a) - distance(b));
    const found = points.find(({ x, y }) => document.elementFromPoint(x, y)?.matches(wanted));
    if (!found) throw new Error(`Nothing to see of ${wanted}`);
    return found;
  }, selector);

/** The corner from which the view can be dragged furthest. @param {Page} page */
const cornerOf = (page) =>
  page.evaluate(() => {
    const canvas = document.querySelector('.diagram-canvas')?.getBoundingClientRect();
    return { x: (canvas?.right ?? 0) - 230, y: (canvas?.bottom ?? 0) - 20 };
  });

/** Bytes that are still in use, in MB. @param {Page} page */
async function memory(page) {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  await session.detach();
  return usedSize / 2 ** 20;
}

const EMPTY = '.react-flow__pane';
const NAME = `${ENTITY} [data-attr-name] *`;
const HEADER = `${ENTITY} .entity-header`;

/** @param {Page} page @param {string} url @returns {Promise<Figure[]>} */
async function measure(page, url) {
  /** @type {Figure[]} */
  const figures = [];
  /** @param {string} name @param {() => Promise<unknown>} action */
  const frames = async (name, action) => {
    figures.push({ name, unit: 'ms a frame', bar: 33, ...(await framesDuring(page, action)) });
    await page.waitForTimeout(300);
  };

  await page.goto(url);
  await page.locator(ENTITY).first().waitFor();
  await page.waitForTimeout(1500);
  const shownAt = await page.evaluate(() => /** @type {any} */ (globalThis).diagram.grownAt);
  figures.push({ name: 'first complete picture', unit: 'ms', bar: 1500, value: shownAt });

  const ground = await placeOn(page, EMPTY);
  await frames('pan', () => drag(page, ground, { x: -500, y: -400 }));
  const { x: right, y: bottom } = await cornerOf(page);
  await frames('pan by whole screens', async () => {
    for (let turn = 0; turn < 3; turn++) await drag(page, { x: right, y: bottom }, { x: -900, y: -500 }, 15);
  });
  await frames('zoom in and out', async () => {
    for (let turn = 0; turn < 24; turn++) {
      await page.mouse.wheel(0, turn % 12 < 6 ? 100 : -100);
      await page.waitForTimeout(50);
    }
  });
  const header = await placeOn(page, HEADER);
  await frames('drag an entity', () => drag(page, header, { x: 90, y: 60 }));

  const name = await placeOn(page, NAME);
  await page.mouse.click(name.x, name.y);
  await page.locator(`${ENTITY} input`).waitFor();
  const keys = [];
  for (const key of 'abcdefghijklmnopqrst') keys.push(await answerTo(page, key));
  figures.push({
    name: 'a key in a name',
    unit: 'ms',
    bar: 33,
    value: percentile(keys, 0.95),
    longest: Math.max(...keys),
  });
  figures.push({ name: 'taking the name', unit: 'ms', value: await answerTo(page, 'Enter') });
  const { x, y } = await placeOn(page, EMPTY);
  await page.mouse.click(x, y);
  figures.push({ name: 'undo', unit: 'ms', value: await answerTo(page, 'Control+z') });
  const saving = await framesDuring(page, () => page.waitForTimeout(4000));
  figures.push({ name: 'saving by itself', unit: 'ms a frame', bar: 33, ...saving });

  const memoryBefore = await memory(page);

  await page.getByRole('button', { name: '전체 보기' }).click();
  await page.waitForTimeout(1500);
  const farGround = await placeOn(page, EMPTY);
  await frames('pan, zoomed out', () => drag(page, farGround, { x: -300, y: -200 }));
  const farBox = await placeOn(page, `${ENTITY} *`);
  await frames('drag an entity, zoomed out', () => drag(page, farBox, { x: 90, y: 60 }));
  for (let step = 0; step < UNDO_STEPS; step++) {
    await page.keyboard.press('Control+ArrowRight');
    await page.waitForTimeout(250);
  }
  await page.waitForTimeout(3000);
  const growth = (await memory(page)) - memoryBefore;
  figures.push({ name: `memory taken by ${UNDO_STEPS} edits`, unit: 'MB', bar: 60, value: growth });
  return figures;
}

/** @param {Figure} figure */
const textOf = ({ value, longest }) =>
  value.toFixed(0) + (longest === undefined ? '' : ` (longest ${longest.toFixed(0)})`);

const given = process.argv.slice(2).map(Number).filter(Boolean);
const sizes = given.length > 0 ? given : [1000, 3000];

const server = await preview({ preview: { port: 0, host: '127.0.0.1' }, logLevel: 'error' });
const browser = await chromium.launch({ executablePath: findBrowser() });
const columns = [];
for (const entities of sizes) {
  const page = await browser.newPage({ viewport: { width: 1400, height: 900 } });
  page.on('pageerror', (error) => console.error(error));
  await giveModel(page, entities);
  await watchDiagram(page);
  const address = server.httpServer.address();
  const port = typeof address === 'object' ? address?.port : '';
  columns.push(await measure(page, `http://127.0.0.1:${port}/`));
  await page.close();
}
await browser.close();
await server.close();

const heads = ['', ...sizes.map((entities) => `${entities.toLocaleString('en')} entities`), 'at most'];
const rows = columns[0].map(({ name, unit, bar }, row) => [
  name,
  ...columns.map((figures) => textOf(figures[row])),
  bar ? `${bar} ${unit}` : unit,
]);
const widths = heads.map((_, column) => Math.max(...[heads, ...rows].map((cells) => cells[column].length)));
for (const cells of [heads, ...rows]) {
  console.log(
    cells
      .map((cell, column) => cell.padEnd(widths[column]))
      .join('  ')
      .trimEnd(),
  );
}
