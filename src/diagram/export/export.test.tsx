import { afterEach, expect, test, vi } from 'vitest';
import { cdp, page } from 'vitest/browser';
import type { DesktopBridge, SaveAnswer } from '@/core/host/bridge';
import { commonActions } from '@/core/state/commonSlice';
import { store } from '@/core/state/store';
import { setMode } from '@/core/state/themeSlice';
import { captureDiagram } from '@/diagram/picture/captureDiagram';
import { canvasState } from '@/diagram/view/canvasState';
import { drawPart, loadSvg } from '@/exchange/picture/drawSvg';
import { writePdf } from '@/exchange/picture/writePdf';
import { buildModel } from '../../../test/buildModel';
import { renderInStore } from '../../../test/renderInStore';
import { findBox, showDiagram } from '../../../test/showDiagram';
import ImageExportDialog from './ImageExportDialog';
import { planPicture } from './planPicture';
import { generateImage } from './previewImage';

const model = buildModel(
  Object.fromEntries(Array.from({ length: 24 }, (_, i) => [`표${i}`, [`#번호\u000b${i}`]])),
  [['표0', '표1', 'NR']],
);

afterEach(() => {
  store.dispatch(setMode('light'));
  globalThis.desktopBridge = undefined;
});

test('a picture holds every box in light colours, whatever is selected or in view', async () => {
  store.dispatch(setMode('dark'));
  await showDiagram(model);
  canvasState.set({ selectedNodes: new Set(['표0']), selectedEdges: new Set([model.edges[0].id]) });
  expect(findBox('표23')).toBeNull();

  const capture = await captureDiagram('model', () => planPicture('model')?.frame);
  const svg = await capture!.toSvg();
  const content = new DOMParser().parseFromString(svg, 'image/svg+xml');
  expect(content.querySelectorAll('.entity-box')).toHaveLength(24);
  expect(content.querySelector('.is-selected, .dark')).toBeNull();
  const line = content.querySelector('.relationship-line')!;
  expect(line.getAttribute('stroke')).toBe('#B1B1B7');
  const marker = line.getAttribute('marker-end')!.slice('url(#'.length, -1);
  expect(content.querySelector(`marker[id="${marker}"]`)).not.toBeNull();

  const { width, height } = capture!.frame;
  const canvas = drawPart(await loadSvg(svg), { x: 0, y: 0, width, height }, 1);
  const colorAt = (x: number, y: number) =>
    Array.from(canvas.getContext('2d')!.getImageData(x, y, 1, 1).data);
  expect(colorAt(5, 5)).toEqual([255, 255, 255, 255]);
  // The header of the first box, 50 px from the left and 80 px from the top.
  expect(colorAt(70, 86)).toEqual([255, 204, 128, 255]);
  // Nothing of it stays on the canvas.
  await expect.poll(() => findBox('표23')).toBeNull();
  expect(canvasState.get().selectedNodes.size).toBe(1);
});

test('nothing of a picture stays in memory once it is taken', async () => {
  await showDiagram(model);
  const take = async () => new WeakRef((await captureDiagram('model', () => planPicture('model')?.frame))!);
  const capture = await take();
  await expect
    .poll(async () => {
      await (cdp() as unknown as { send(method: string): Promise<void> }).send('HeapProfiler.collectGarbage');
      return capture.deref();
    })
    .toBeUndefined();
});

test('the preview of a model never shows another one that came on show meanwhile', async () => {
  await showDiagram(model);
  expect(await generateImage(model.key)).toMatch(/^data:image\/png/);
  const taken = generateImage(model.key);
  const other = buildModel({ 비밀: [] }, [], { key: 'other' });
  for (const shown of [other, model]) store.dispatch(commonActions.setModelInfo(shown));
  await expect(taken).rejects.toThrow('모델이 화면에 표시되어 있지 않습니다.');
});

test('a picture whose save is cancelled is no success, and the dialog stays', async () => {
  await showDiagram(model);
  let answer: SaveAnswer = { success: false, canceled: true };
  const exportFile = vi.fn(async () => answer);
  globalThis.desktopBridge = { isDesktop: true, exportFile } as unknown as DesktopBridge;
  const onClose = vi.fn();
  await renderInStore(<ImageExportDialog isOpen onClose={onClose} />);
  const save = page.getByRole('button', { name: '내보내기', exact: true });
  await save.click();
  await expect.poll(() => exportFile).toHaveBeenCalledOnce();
  await expect.element(save).not.toHaveAttribute('aria-disabled');
  expect(onClose).not.toHaveBeenCalled();
  answer = { success: true, filePath: '/home/kim/a.png' };
  await save.click();
  await expect.element(page.getByText('이미지 파일이 성공적으로 생성되었습니다.')).toBeVisible();
  expect(onClose).toHaveBeenCalledOnce();
});

test('another model that comes on show gets into no picture of the first', async () => {
  await showDiagram(model);
  const exportFile = vi.fn();
  globalThis.desktopBridge = { isDesktop: true, exportFile } as unknown as DesktopBridge;
  await renderInStore(<ImageExportDialog isOpen onClose={() => {}} />);
  store.dispatch(commonActions.setModelInfo({ ...model, key: 'other' }));
  await page.getByRole('button', { name: '내보내기', exact: true }).click();
  await expect.element(page.getByText('내보낼 모델이 화면에 없습니다.')).toBeVisible();
  expect(exportFile).not.toHaveBeenCalled();
});

test('a document has a page for each tile, one for the title and one for the end', async () => {
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="2000" height="1000"/>';
  const picture = { image: await loadSvg(svg), width: 2000, height: 1000 };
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
  const pagesOf = async (document: Blob | undefined) =>
    (await document?.text())?.match(/\/Type \/Page\b/g)?.length;
  expect(await pagesOf(await writePdf(picture, '판매', options))).toBe(6);
  expect(
    await pagesOf(await writePdf(picture, '판매', { ...options, isSplit: false, hasTitlePage: false })),
  ).toBe(2);
  expect(await writePdf(picture, '판매', options, (number) => number < 3)).toBeUndefined();
});
