/**
 * What can be measured of a page, and the hand that works on it.
 *
 * @typedef {import('playwright').Page} Page
 * @typedef {{ x: number, y: number }} Point
 */

/** @param {number[]} values @param {number} share */
export const percentile = (values, share) =>
  [...values].sort((a, b) => a - b)[Math.ceil(values.length * share) - 1] ?? Number.NaN;

/** Notes when the diagram last got a new part. Call it before the page opens. @param {Page} page */
export const watchDiagram = (page) =>
  page.addInitScript(() => {
    const diagram = { grownAt: 0 };
    Object.assign(globalThis, { diagram });
    const note = () => {
      diagram.grownAt = performance.now();
    };
    new MutationObserver((changes) => {
      const isOnDiagram = changes.some(
        ({ target }) => target instanceof Element && target.closest('.react-flow__viewport'),
      );
      if (isOnDiagram) requestAnimationFrame(() => setTimeout(note));
    }).observe(document, { childList: true, subtree: true });
  });

/** When the diagram was complete, counted from the opening of the page. @param {Page} page */
export const completedAt = (page) =>
  page.evaluate(() => /** @type {number} */ (/** @type {any} */ (globalThis).diagram.grownAt));

/**
 * How long frames take while something is done: the slowest but for one in twenty, and the longest.
 * @param {Page} page @param {() => Promise<unknown>} action
 */
export async function framesDuring(page, action) {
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
export async function answerTo(page, key) {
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

/** Memory that is still in use, in MB. @param {Page} page */
export async function memoryOf(page) {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  await session.detach();
  return usedSize / 2 ** 20;
}

/** @param {Page} page @param {Point} from @param {Point} by */
export async function drag(page, from, by) {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x + by.x, from.y + by.y, { steps: 60 });
  await page.mouse.up();
}

/**
 * Where the pointer meets what `selector` names, with `room` pixels of it on every side; as
 * near to the middle of the diagram as possible.
 * @param {Page} page @param {string} selector
 */
export const placeOn = (page, selector, room = 0) =>
  page.evaluate(
    ([wanted, room]) => {
      const canvas = document.querySelector('.diagram-canvas')?.getBoundingClientRect();
      if (!canvas) throw new Error('There is no diagram');
      const points = [];
      for (let x = canvas.left + 20; x < canvas.right - 20; x += 8) {
        for (let y = canvas.top + 20; y < canvas.bottom - 20; y += 8) points.push({ x, y });
      }
      const fromMiddle = (/** @type {Point} */ { x, y }) =>
        Math.hypot(x - canvas.left - canvas.width / 2, y - canvas.top - canvas.height / 2);
      points.sort((a, b) => fromMiddle(a) - fromMiddle(b));
      const found = points.find(({ x, y }) =>
        [0, -room, room].every(
          (by) =>
            document.elementFromPoint(x + by, y)?.matches(wanted) &&
            document.elementFromPoint(x, y + by)?.matches(wanted),
        ),
      );
      if (!found) throw new Error(`Nothing to see of ${wanted}`);
      return found;
    },
    /** @type {const} */ ([selector, room]),
  );
