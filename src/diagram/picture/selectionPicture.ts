import { EventBus } from '@/core/bus/EventBus';
import { logError, logInfo } from '@/core/support/logging';
import { canvasState } from '@/diagram/view/canvasState';
import { svgToPng } from '@/exchange/picture/domToSvg';
import { captureDiagram } from './capturedDiagram';

async function writePicture(picture: Blob): Promise<void> {
  if (!document.hasFocus()) {
    window.focus();
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  await navigator.clipboard.write([new ClipboardItem({ 'image/png': picture })]);
}

/** Puts a picture of the selected boxes and the lines between them on the system's clipboard. */
export async function copySelectionToClipboard(): Promise<void> {
  const { selectedNodes } = canvasState.get();
  if (selectedNodes.size === 0) return;
  let picture: Blob;
  try {
    const capture = await captureDiagram(selectedNodes);
    if (!capture) return;
    picture = await svgToPng(await capture.toSvg(), capture.frame);
  } catch (error) {
    logError('이미지 캡처 중 오류:', error);
    return;
  }
  try {
    await writePicture(picture);
    logInfo('✅ 선택 영역이 클립보드에 이미지로 복사되었습니다.');
    EventBus.emit('SHOW-MSG', '선택 영역이 클립보드에 이미지로 복사되었습니다.');
  } catch (error) {
    logError('클립보드 복사 실패:', error);
    EventBus.emit(
      'SHOW-MSG',
      '클립보드 복사 실패 — 브라우저 포커스/권한을 확인해 주세요. 파일로 저장하려면 별도 내보내기 기능을 사용하세요.',
    );
  }
}
