import { tellUser } from '@/core/bus/tellUser';
import { logError, logInfo } from '@/core/support/logging';
import { wait } from '@/core/support/wait';
import { canvasState } from '@/diagram/view/canvasState';
import { openDrawing } from '@/exchange/picture/drawBeside';
import { drawableScale } from '@/exchange/picture/drawSvg';
import { takePicture } from './takePicture';

async function pictureOf(boxes: ReadonlySet<string>): Promise<Blob | undefined> {
  const picture = await takePicture(boxes);
  if (!picture) return undefined;
  const { width, height } = picture;
  const drawing = await openDrawing(picture);
  try {
    const part = { x: 0, y: 0, width, height };
    return new Blob(await drawing.draw({ part, scale: drawableScale(picture, 1) }), { type: 'image/png' });
  } finally {
    drawing.close();
  }
}

/** The browser wants the focus only when the writing begins: the user may go elsewhere while the picture is drawn. */
async function writePicture(picture: Promise<Blob | undefined>): Promise<void> {
  if (!document.hasFocus()) {
    window.focus();
    await wait(100);
  }
  const content = picture.then((blob) => blob ?? Promise.reject(new Error('There is no picture')));
  // A clipboard that refuses at once never waits for the picture, whose failure nobody would handle.
  content.catch(() => {});
  await navigator.clipboard.write([new ClipboardItem({ 'image/png': content })]);
}

/** Puts a picture of the selected boxes and the lines between them on the system's clipboard. */
export async function copySelectionToClipboard(): Promise<void> {
  const { selectedNodes } = canvasState.get();
  if (selectedNodes.size === 0) return;
  const picture = pictureOf(selectedNodes).catch((error: unknown) => {
    logError('이미지 캡처 중 오류:', error);
    return undefined;
  });
  try {
    await writePicture(picture);
    logInfo('✅ 선택 영역이 클립보드에 이미지로 복사되었습니다.');
    tellUser('선택 영역이 클립보드에 이미지로 복사되었습니다.');
  } catch (error) {
    // Without a picture the clipboard is not to blame.
    if (!(await picture)) return;
    logError('클립보드 복사 실패:', error);
    tellUser(
      '클립보드 복사 실패 — 브라우저 포커스/권한을 확인해 주세요. 파일로 저장하려면 별도 내보내기 기능을 사용하세요.',
      'warning',
    );
  }
}
