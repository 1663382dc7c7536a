import { chromium } from 'playwright';
import { preview } from 'vite';
import { findBrowser } from '../../desktop/findBrowser.mjs';
import { createBigModel } from './bigModel.mjs';
import { survivedEdits } from './saving.mjs';
import {
  answerTo,
  completedAt,
  drag,
  framesDuring,
  memoryOf,
  percentile,
  placeOn,
  watchDiagram,
} from './watch.mjs';

/**
 * Works on big models in the built application and prints how long the user waits.
 * `npm run bench -- 500 2000` measures models with so many entities. A busy machine gives slower figures:
 * compare runs, not the clock.
 *
 * @typedef {import('playwright').Page} Page
 * @typedef {{ name: string, unit: string, most?: number, value: number, middle?: number, longest?: number }} Figure
 */

const LINES_PER_ENTITY = 1.5;
const UNDO_STEPS = 30;
const REPEATS = 8;
const MODEL_PATH = '/big-model/';

const GROUND = '.react-flow__pane';
const ENTITY = '.react-flow__node-entityNode';

/** The desktop host's door, with the big model as the only sample. @param {Page} page @param {number} entities */
const giveModel = (page, entities) =>
  page.addInitScript((address) => {
    const getSampleModels = async () => {
      const data = await (await fetch(address)).json();
      const models = [{ fileName: 'big.json', filePath: 'big.json', isMultiModel: false, data }];
      return { success: true, models };
    };
    Object.assign(globalThis, { desktopBridge: { isDesktop: true, getSampleModels } });
  }, `${MODEL_PATH}${entities}`);

const given = process.argv.slice(2).map(Number).filter(Boolean);
const sizes = given.length > 0 ? given : [1000, 3000];
const modelTexts = new Map(
  sizes.map((entities) => [entities, JSON.stringify(createBigModel(entities, entities * LINES_PER_ENTITY))]),
);

/** @type {import('vite').Plugin} */
const modelServer = {
  name: 'big-models',
  configurePreviewServer({ middlewares }) {
    middlewares.use(MODEL_PATH, ({ url = '' }, response) => {
      response.end(modelTexts.get(Number(url.replace('/', ''))));
    });
  },
};

/** How long the user waits for what he does several times. @param {string} name @param {number[]} times */
const answers = (name, times, most = 50) => ({
  name,
  unit: 'ms',
  most,
  value: percentile(times, 0.95),
  middle: percentile(times, 0.5),
  longest: Math.max(...times),
});

/** A click in the list leads to the entity, at its full size. @param {Page} page */
async function showEntity(page) {
  await page.locator('.panel-row-name').last().click();
  await page.waitForTimeout(1500);
  await page.mouse.move(500, 450);
}

/** @param {Page} page @returns {Promise<Figure[]>} */
async function measure(page) {
  /** @type {Figure[]} */
  const figures = [];
  /** @param {string} name @param {() => Promise<unknown>} action */
  const frames = async (name, action) => {
    figures.push({ name, unit: 'ms a frame', most: 33, ...(await framesDuring(page, action)) });
    await page.waitForTimeout(300);
  };
  /** @param {string} name @param {string} selector @param {import('./watch.mjs').Point} by */
  const dragging = async (name, selector, by) => {
    // Next to an entity a drag would draw a line.
    const place = await placeOn(page, selector, selector === GROUND ? 30 : 0);
    await frames(name, () => drag(page, place, by));
  };

  figures.push({ name: 'first complete picture', unit: 'ms', most: 1500, value: await completedAt(page) });

  await page.getByRole('button', { name: '전체 보기' }).click();
  await page.waitForTimeout(1500);
  await dragging('pan, zoomed out', GROUND, { x: -300, y: -200 });
  await dragging('drag an entity, zoomed out', `${ENTITY} *`, { x: 90, y: 60 });

  await showEntity(page);
  await dragging('pan with the map', '.diagram-map *', { x: 50, y: 50 });
  await showEntity(page);
  await frames('zoom in and out', async () => {
    for (let turn = 0; turn < 24; turn++) {
      await page.mouse.wheel(0, turn % 12 < 6 ? 100 : -100);
      await page.waitForTimeout(50);
    }
  });
  await showEntity(page);
  await dragging('drag an entity', `${ENTITY} .entity-header`, { x: 90, y: 60 });
  await dragging('pan', GROUND, { x: -500, y: -400 });

  const name = await placeOn(page, `${ENTITY} [data-attr-name] *`);
  await page.mouse.click(name.x, name.y);
  await page.locator(`${ENTITY} input`).waitFor();
  const typing = async (/** @type {string} */ name, most = 50) => {
    const keys = [];
    for (const key of 'abcdefghijklmnopqrst') keys.push(await answerTo(page, key));
    figures.push(answers(name, keys, most));
  };
  await typing('a key in a name', 33);
  figures.push({ name: 'Enter after a name', unit: 'ms', value: await answerTo(page, 'Enter') });
  const ground = await placeOn(page, GROUND);
  await page.mouse.click(ground.x, ground.y);
  const undone = [await answerTo(page, 'Control+z')];
  while (undone.length < REPEATS) {
    await answerTo(page, 'Control+y');
    undone.push(await answerTo(page, 'Control+z'));
  }
  figures.push(answers('undo', undone));
  await page.getByLabel('모델, 엔터티, 속성 검색').click();
  await typing('a key in the search');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: '상세열기' }).click();
  const shown = [];
  for (let row = 1; row <= REPEATS; row++) {
    await page.locator('.panel-row-name').nth(-row).focus();
    shown.push(await answerTo(page, 'Enter'));
    await page.waitForTimeout(1500);
  }
  figures.push(answers('from a click to the details', shown));
  await page.getByLabel('물리명').click();
  await typing('a key in the details');
  // The edit is done when its field closes. Then the undo steps are saved, and a second later the model.
  await page.keyboard.press('Tab');
  const { longest } = await framesDuring(page, () => page.waitForTimeout(4000));
  figures.push({ name: 'longest pause while saving', unit: 'ms', most: 50, value: longest });

  const header = await placeOn(page, `${ENTITY} .entity-header`);
  await page.mouse.click(header.x, header.y);
  const before = await memoryOf(page);
  for (let step = 0; step < UNDO_STEPS; step++) {
    await page.keyboard.press('Control+ArrowRight');
    await page.waitForTimeout(250);
  }
  await page.waitForTimeout(3000);
  const growth = (await memoryOf(page)) - before;
  figures.push({ name: `memory for ${UNDO_STEPS} edits`, unit: 'MB', most: 60, value: growth });

  await page.getByRole('button', { name: '확장', exact: true }).click();
  await page.getByRole('menuitem', { name: '모델분석', exact: true }).hover();
  await page.getByRole('menuitem', { name: '관계 추정', exact: true }).click();
  await page.getByRole('button', { name: '추정 실행' }).click();
  await page.getByRole('checkbox', { name: '추천만 보기' }).click();
  await page.getByRole('button', { name: '모두 선택', exact: true }).click();
  const drawing = await framesDuring(page, async () => {
    await page.getByRole('button', { name: /^관계선 생성/ }).click();
    await page.getByText('미확정 관계선이 추가되었습니다').waitFor();
  });
  figures.push({ name: 'draw all suggested lines', unit: 'ms', most: 500, value: drawing.longest });
  return figures;
}

/** @param {Figure} figure */
const textOf = ({ value, middle, longest }) => {
  const others = Object.entries({ middle, longest }).flatMap(([name, other]) =>
    other === undefined ? [] : `${name} ${other.toFixed(0)}`,
  );
  return value.toFixed(0) + (others.length > 0 ? ` (${others.join(', ')})` : '');
};

/** @param {string[][]} rows */
function printTable(rows) {
  const widths = rows[0].map((_, column) => Math.max(...rows.map((cells) => cells[column].length)));
  for (const cells of rows) {
    const padded = cells.map((cell, column) => cell.padEnd(widths[column]));
    console.log(padded.join('   ').trimEnd());
  }
}

const server = await preview({
  plugins: [modelServer],
  preview: { port: 0, host: '127.0.0.1' },
  logLevel: 'error',
});
const { port } = /** @type {import('node:net').AddressInfo} */ (server.httpServer.address());
/** @param {Page} page @param {number} entities */
async function open(page, entities) {
  page.on('pageerror', (error) => console.error(error));
  await giveModel(page, entities);
  await watchDiagram(page);
  await page.goto(`http://127.0.0.1:${port}/`);
  await page.locator(ENTITY).first().waitFor();
  await page.waitForTimeout(1500);
}

const executablePath = findBrowser();
const browser = await chromium.launch({ executablePath });
try {
  const columns = [];
  for (const entities of sizes) {
    const page = await browser.newPage({ viewport: { width: 1400, height: 900 } });
    await open(page, entities);
    const figures = await measure(page);
    await page.close();
    const value = await survivedEdits((window) => open(window, entities), executablePath);
    columns.push([...figures, { name: 'edits of everything that a window survives', unit: 'of 40', value }]);
  }
  printTable([
    ['', ...sizes.map((entities) => `${entities.toLocaleString('en')} entities`), 'at most'],
    ...columns[0].map(({ name, unit, most }, row) => [
      name,
      ...columns.map((figures) => textOf(figures[row])),
      most ? `${most} ${unit}` : `(${unit})`,
    ]),
  ]);
} finally {
  await browser.close();
  await server.close();
}
