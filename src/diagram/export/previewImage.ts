import { activeModel, store } from '@/core/state/store';
import { planPicture, sketchPicture } from '@/diagram/picture/planPicture';
import { takePicture } from '@/diagram/picture/takePicture';
import { loadPicture, toBlob } from '@/exchange/picture/drawSvg';
import type { Size } from '@/model/records/nodes';
import { MOST_BOXES_AT_ONCE } from './useDiagramPicture';

const FRAME: Size = { width: 1024, height: 768 };
const SHARPNESS = 2;

async function pictureOfView(): Promise<HTMLImageElement> {
  const plan = planPicture(store.getState(), 'view');
  if (!plan) throw new Error('다이어그램이 표시되어 있지 않습니다.');
  const picture =
    plan.shown.length > MOST_BOXES_AT_ONCE ? undefined : await takePicture('view', { hasFonts: false });
  return loadPicture(picture?.address.join('') ?? sketchPicture(plan));
}

/** The browser packs the picture beside the page: who types on notices nothing. */
async function draw(image: HTMLImageElement, scale: number): Promise<Blob> {
  const canvas = document.createElement('canvas');
  canvas.width = FRAME.width * scale;
  canvas.height = FRAME.height * scale;
  const context = canvas.getContext('2d');
  if (!context) throw new Error('canvas.getContext 실패');
  context.fillStyle = '#FFFFFF';
  context.fillRect(0, 0, canvas.width, canvas.height);
  const fit = Math.min(canvas.width / image.width, canvas.height / image.height);
  const [width, height] = [image.width * fit, image.height * fit];
  context.drawImage(image, (canvas.width - width) / 2, (canvas.height - height) / 2, width, height);
  return toBlob(canvas);
}

/**
 * What the canvas shows of the model, as a small PNG picture. Gets as small as it must to fit into `mostBytes`; a photo
 * in the diagram makes it big. Fails when that is impossible, and unless the model is on show.
 */
export async function generateImage(modelKey: string, mostBytes = Number.POSITIVE_INFINITY): Promise<Blob> {
  try {
    if (activeModel().key !== modelKey) throw new Error('모델이 화면에 표시되어 있지 않습니다.');
    const image = await pictureOfView();
    for (let scale = SHARPNESS; scale > 0.1; scale *= 0.7) {
      const picture = await draw(image, scale);
      if (picture.size <= mostBytes) return picture;
    }
    throw new Error('이미지가 너무 큽니다.');
  } catch (error) {
    throw new Error(`이미지 생성에 실패했습니다: ${(error as Error).message}`);
  }
}
