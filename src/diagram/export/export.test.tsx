/*
 * Puts models on show in a browser, takes pictures of them or exports them through the dialog, and
 * reads back the SVG, the pixels or the finished document. Where a file would be saved, a fake
 * `desktopBridge` stands in for the host, and its `exportFile` tells whether the export got that
 * far. Store and bridge are shared by the tests, so theme and bridge are put back after each. Many
 * checks poll, because boxes, lines and previews arrive later than the call that asks for them.
 */
import { flushSync } from 'react-dom';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page } from 'vitest/browser';
import type { DesktopBridge, SaveAnswer } from '@/core/host/bridge';
import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import { setMode } from '@/core/state/themeSlice';
import { takePicture } from '@/diagram/picture/takePicture';
import { canvasState } from '@/diagram/view/canvasState';
import { openDrawing } from '@/exchange/picture/drawBeside';
import { drawPages } from '@/exchange/picture/drawPages';
import { drawPart, inAddress, loadPicture, SVG_ADDRESS } from '@/exchange/picture/drawSvg';
import type { PdfOptions } from '@/exchange/picture/writePdf';
import { inWorker } from '@/exchange/worker/inWorker';
import { createNewMemoNode } from '@/model/records/nodes';
import { buildModel, type Relation } from '../../../test/buildModel';
import { renderInStore } from '../../../test/renderInStore';
import { showDiagram } from '../../../test/showDiagram';
import ImageExportDialog from './ImageExportDialog';
import { generateImage } from './previewImage';

const model = buildModel({ 고객: ['#고객번호\u000b'], 주문: ['#주문번호'] }, [['고객', '주문', 'NR']]);

// One test turns on dark mode and several set a bridge; either would otherwise carry over into the
// next test.
afterEach(() => {
  store.dispatch(setMode('light'));
  globalThis.desktopBridge = undefined;
});

test('a picture holds every box and line in light colours, whatever is selected or in view', async () => {
  // More boxes than are drawn in one go.
  const names = Array.from({ length: 32 }, (_, i) => `표${i}`);
  // The first 6 boxes are each linked to the other 26, which makes 156 lines.
  const large = buildModel(
    Object.fromEntries(names.map((name) => [name, ['#번호\u000b']])),
    names.slice(0, 6).flatMap((parent) => names.slice(6).map((child): Relation => [parent, child, 'NR'])),
  );
  // Dark mode and the selection below are there to leave traces if they can: the picture is later
  // searched for `.dark` and `.is-selected`.
  store.dispatch(setMode('dark'));
  await showDiagram(large);
  canvasState.set({ selectedNodes: new Set(['표0']), selectedEdges: new Set([large.edges[0].id]) });
  // The selection must have reached the page before the picture is taken, or its absence from the
  // picture would prove nothing.
  await expect.poll(() => document.querySelector('.react-flow__edge.selected')).not.toBeNull();
  const tagsOfCanvas = () => document.querySelector('.diagram-canvas')!.outerHTML.split('<');
  let before: string[] = [];
  // Gives the first piece of markup that differs from the previous call, or undefined if none
  // does. The first call compares with an empty list and so reports a change, which means the poll
  // below needs two equal readings, 200 ms apart.
  const whatChanged = () => {
    const now = tagsOfCanvas();
    const [tag] = now.filter((text, i) => text !== before[i]);
    before = now;
    return tag;
  };
  // Boxes and lines may still be on their way.
  await expect.poll(whatChanged, { interval: 200 }).toBeUndefined();

  const picture = await takePicture('model');
  const address = picture!.address.join('');
  // Behind its fixed beginning, the address holds the SVG in percent encoding.
  const svg = decodeURIComponent(address.slice(SVG_ADDRESS.length));
  const content = new DOMParser().parseFromString(svg, 'image/svg+xml');
  expect(content.querySelectorAll('.entity-box')).toHaveLength(32);
  const lines = [...content.querySelectorAll('.relationship-line')];
  // Different ids are counted, so a line that occurs twice cannot make up for one that is missing.
  expect(new Set(lines.map((line) => line.id)).size).toBe(large.edges.length);
  expect(content.querySelector('.is-selected, .dark')).toBeNull();
  expect(lines[0].getAttribute('stroke')).toBe('#B1B1B7');
  // Cuts `url(#name)` down to `name`. A line can only show its end if the marker it refers to is
  // inside the picture too.
  const marker = lines[0].getAttribute('marker-end')!.slice('url(#'.length, -1);
  expect(content.querySelector(`marker[id="${marker}"]`)).not.toBeNull();

  const { width, height } = picture!;
  const drawn = drawPart(await loadPicture(address), { x: 0, y: 0, width, height }, 1);
  // The header of the first box, 50 px from the left and 80 px from the top.
  const color = drawn.getContext('2d')!.getImageData(70, 86, 1, 1).data;
  // Red, green, blue and opacity: #FFCC80 without transparency.
  expect([...color]).toEqual([255, 204, 128, 255]);
  // The user's own canvas never changed.
  expect(whatChanged()).toBeUndefined();
});

test('a picture taken from far away has its coloured areas, and lines that begin at boxes as wide as their text', async () => {
  const names = Array.from({ length: 60 }, (_, i) => `표${i}`);
  const { nodes, ...rest } = buildModel(
    {
      ...Object.fromEntries(names.map((name) => [name, ['#마지막으로 주문한 고객의 회원 관리 번호 (WWW)']])),
      합계: [],
    },
    names.map((name): Relation => [name, '합계', 'NR']),
  );
  // Each box takes its width from its text. The long row is the same in all 60, so their widths
  // should agree.
  const boxes = nodes.map((node) => ({ ...node, data: { ...node.data, sizeMode: 'fit' } })) as typeof nodes;
  const area = createNewMemoNode({ preset: 'area', backgroundColor: '#dbeafe', position: { x: -100, y: 0 } });
  // The zoom of 0.3 puts the page in its far view, whereas the picture has to be right at full
  // size.
  await showDiagram({ ...rest, nodes: [...boxes, area], viewport: { x: 0, y: 0, zoom: 0.3 } });
  // From far away the page shows no text that would have loaded it.
  await document.fonts.load('12px "Pretendard Variable"');

  const { address, width, height } = (await takePicture('model'))!;
  const svg = decodeURIComponent(address.join('').slice(SVG_ADDRESS.length));
  const content = new DOMParser().parseFromString(svg, 'image/svg+xml');
  const lines = [...content.querySelectorAll('.relationship-line')];
  // The path starts with a letter and then the x of its first point. Less the x of the box, that
  // is how far from the box's left edge the line begins. Line and box share an index because the
  // relations were built in the order of the names.
  const widths = lines.map((line, i) => parseFloat(line.getAttribute('d')!.slice(1)) - boxes[i].position.x);
  expect(widths).toEqual(names.map(() => widths[0]));
  const drawn = drawPart(await loadPicture(address.join('')), { x: 0, y: 0, width, height }, 1);
  const color = drawn.getContext('2d')!.getImageData(70, 130, 1, 1).data;
  // The #dbeafe of the area memo, in decimal.
  expect([...color]).toEqual([219, 234, 254, 255]);
});

test('a picture shows nothing of a row that only waits for a name', async () => {
  await showDiagram(buildModel({ 고객: [] }));
  const { address, width, height } = (await takePicture('model'))!;
  const drawn = drawPart(await loadPicture(address.join('')), { x: 0, y: 0, width, height }, 1);
  // Inside the box, below its header.
  const { data } = drawn.getContext('2d')!.getImageData(60, 112, 160, 150);
  // Colour and opacity bytes are all 255, so the place is plain white without a single pixel of
  // text.
  expect(new Set(data)).toEqual(new Set([255]));
});

test('a memo breaks its lines in a picture as on the page, between words', async () => {
  const memo = createNewMemoNode({ content: '모집사원은 계약 시점의 사원입니다.' });
  await showDiagram({ ...buildModel({}), nodes: [memo] });
  const { address, width, height } = (await takePicture('model'))!;
  const drawn = drawPart(await loadPicture(address.join('')), { x: 0, y: 0, width, height }, 1);
  // Behind the first line, where some syllables of the last word would have room.
  const { data } = drawn.getContext('2d')!.getImageData(190, 92, 40, 16);
  // Reads the four bytes of each pixel as one number. A single distinct value means a single
  // colour, so no syllable reaches into this place, whatever the background of the memo is.
  expect(new Set(new Uint32Array(data.buffer)).size).toBe(1);
});

test('a contrast theme changes the page, but no picture', async () => {
  await showDiagram(model);
  const screen = cdp() as unknown as { send(method: string, options: object): Promise<void> };
  const setTheme = (value: 'active' | 'none') =>
    screen.send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value }] });
  // Registered before the theme is switched on, so a check that fails cannot leave later tests in
  // forced colours.
  onTestFinished(() => setTheme('none'));
  await setTheme('active');
  const { address, width, height } = (await takePicture('model', { hasFonts: false }))!;
  const drawn = drawPart(await loadPicture(address.join('')), { x: 0, y: 0, width, height }, 1);
  // The header of the first box.
  expect([...drawn.getContext('2d')!.getImageData(70, 86, 1, 1).data]).toEqual([255, 204, 128, 255]);
  await setTheme('none');
  // Taken again without the theme, the picture must match piece by piece, not just in the one
  // pixel read above.
  expect((await takePicture('model', { hasFonts: false }))!.address).toEqual(address);
});

test('nothing of a picture stays in memory once it is taken', async () => {
  await showDiagram(model);
  // The picture is held only inside this function. A variable of the test that kept it would stop
  // it from being collected.
  const take = async () => new WeakRef((await takePicture('model'))!);
  const picture = await take();
  await expect
    .poll(async () => {
      // A `WeakRef` becomes empty only after a collection, so each attempt asks for one instead of
      // waiting for the engine to decide.
      await (cdp() as unknown as { send(method: string): Promise<void> }).send('HeapProfiler.collectGarbage');
      return picture.deref();
    })
    .toBeUndefined();
});

test('the preview of a model never shows another one that came on show meanwhile', async () => {
  await showDiagram(model);
  const preview = await generateImage(model.key);
  // Deliberately not awaited. `generateImage` compares the key before it first waits, so this call
  // has passed that check when the other model arrives on the next line.
  const taken = generateImage(model.key);
  store.dispatch(commonActions.setModelInfo(buildModel({ 비밀: [] }, [], { key: 'other' })));
  expect(await (await taken).bytes()).toEqual(await preview.bytes());
  // A request made after the change has to fail rather than show the wrong model.
  await expect(generateImage(model.key)).rejects.toThrow('모델이 화면에 표시되어 있지 않습니다.');
});

test('a picture whose save is cancelled is no success, and the dialog stays', async () => {
  await showDiagram(model);
  // Read anew at each save, so the assignment further down turns the second attempt into a
  // success.
  let answer: SaveAnswer = { success: false, canceled: true };
  const exportFile = vi.fn(async () => answer);
  globalThis.desktopBridge = { isDesktop: true, exportFile } as unknown as DesktopBridge;
  const onClose = vi.fn();
  await renderInStore(<ImageExportDialog isOpen onClose={onClose} />);
  const save = page.getByRole('button', { name: '내보내기', exact: true });
  await save.click();
  await expect.poll(() => exportFile).toHaveBeenCalledOnce();
  // The button is free again only when the cancelled export is over. Looking at `onClose` sooner
  // would pass without proving anything.
  await expect.element(save).not.toHaveAttribute('aria-disabled');
  expect(onClose).not.toHaveBeenCalled();
  answer = { success: true, filePath: '/home/kim/a.png' };
  await save.click();
  await expect.element(page.getByText('이미지 파일이 성공적으로 생성되었습니다.')).toBeVisible();
  expect(onClose).toHaveBeenCalledOnce();
});

test('an export that is stopped leaves nothing behind but its dialog', async () => {
  await showDiagram(model);
  const exportFile = vi.fn();
  globalThis.desktopBridge = { isDesktop: true, exportFile } as unknown as DesktopBridge;
  const onClose = vi.fn();
  await renderInStore(<ImageExportDialog isOpen onClose={onClose} />);
  const press = (name: string) => {
    const button = page.getByRole('button', { name, exact: true });
    // Clicks the element directly and has React render at once, so 취소 is pressed before the export
    // can get on. A click through `page` is asynchronous and would give it time.
    flushSync(() => (button.element() as HTMLElement).click());
    return button;
  };
  const save = press('내보내기');
  press('취소');
  await expect.element(save).not.toHaveAttribute('aria-disabled');
  expect(document.querySelector('iframe')).toBeNull();
  expect(exportFile).not.toHaveBeenCalled();
  expect(onClose).not.toHaveBeenCalled();
  // The preview may still be on its way.
  await expect.poll(() => document.querySelectorAll('.react-flow')).toHaveLength(1);
});

test('a picture too large to be read says what to do instead', async () => {
  // The second box lies 60,000 px to the right of the first, which stretches the picture far
  // beyond what can be read.
  const nodes = model.nodes.map((node, i) => ({ ...node, position: { x: i * 60_000, y: 0 } }));
  await showDiagram({ ...model, nodes });
  // This host would accept any file, so the message can only come from making the picture.
  const exportFile = async (): Promise<SaveAnswer> => ({ success: true, filePath: '/home/kim/a.png' });
  globalThis.desktopBridge = { isDesktop: true, exportFile } as unknown as DesktopBridge;
  await renderInStore(<ImageExportDialog isOpen onClose={() => {}} />);
  await page.getByRole('button', { name: '내보내기', exact: true }).click();
  await expect.element(page.getByText(/PDF 내보내기의 A4 분할/)).toBeVisible();
});

test('another model that comes on show gets into no picture of the first', async () => {
  await showDiagram(model);
  const exportFile = vi.fn();
  globalThis.desktopBridge = { isDesktop: true, exportFile } as unknown as DesktopBridge;
  await renderInStore(<ImageExportDialog isOpen onClose={() => {}} />);
  // Same content under another key: only the key can tell the two models apart.
  store.dispatch(commonActions.setModelInfo({ ...model, key: 'other' }));
  // The preview may have taken its picture of the first model before.
  await page.getByRole('radio', { name: '화면 범위' }).click();
  await page.getByRole('button', { name: '내보내기', exact: true }).click();
  await expect.element(page.getByText('내보낼 모델이 화면에 없습니다.')).toBeVisible();
  expect(exportFile).not.toHaveBeenCalled();
});

test('a document has a page for each tile, one for the title and one for the end', async () => {
  // An empty drawing will do, since only its size decides the number of tiles.
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="2000" height="1000"/>';
  const address = [SVG_ADDRESS, inAddress(svg)];
  const picture = await openDrawing({ address, width: 2000, height: 1000 });
  onTestFinished(picture.close);
  const options = {
    isSplit: true,
    orientation: 'landscape',
    magnification: 1,
    header: '판매',
    footer: '',
    hasPageNumbers: true,
    hasTitlePage: true,
    hasEndPage: true,
  } as const;
  const size = { width: 2000, height: 1000 };
  const pagesOf = async (changes: Partial<PdfOptions>) => {
    const changed = { ...options, ...changes };
    const images = await drawPages(picture, changed);
    const pdf = await inWorker('writePdf', [{ title: '판매', options: changed, size, images }]);
    // In latin1 each byte becomes one character, so the binary file can be searched as text. The
    // `\b` keeps `/Type /Pages`, the page tree, out of the count.
    return new TextDecoder('latin1').decode(pdf).match(/\/Type \/Page\b/g)?.length;
  };
  // Four tiles, the title page and the end page.
  expect(await pagesOf({})).toBe(6);
  // One page with the whole diagram, and the end page.
  expect(await pagesOf({ isSplit: false, hasTitlePage: false })).toBe(2);
});
