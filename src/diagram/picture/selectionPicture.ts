import { tellUser } from '@/core/bus/tellUser';
import { activeModel } from '@/core/state/store';
import { logError, logInfo } from '@/core/support/logging';
import { wait } from '@/core/support/wait';
import { canvasState } from '@/diagram/view/canvasState';
import type { PictureFrame } from '@/exchange/picture/domToSvg';
import { svgToPng } from '@/exchange/picture/drawSvg';
import { boundsOf } from '@/model/layout/area';
import type { Point } from '@/model/records/nodes';
import type { Frame } from '@/model/relationships/groupGeometry';
import { captureDiagram } from './captureDiagram';

const MARGIN = 30;

/** The corners of all boxes and lines on the page, in units of the diagram. */
function cornersOn(layer: Element): Point[] {
  const cornersOf = ({ x, y, width, height }: Frame) => [
    { x, y },
    { x: x + width, y: y + height },
  ];
  const boxes = Array.from(layer.querySelectorAll<HTMLElement>('.react-flow__node'), (node) => {
    const { e: x, f: y } = new DOMMatrix(getComputedStyle(node).transform);
    return { x, y, width: node.offsetWidth, height: node.offsetHeight };
  });
  const lines = Array.from(
    layer.querySelectorAll<SVGPathElement>('.react-flow__edge path[id]'),
    (line): Frame => line.getBBox(),
  ).filter(({ width, height }) => width || height);
  return [...boxes, ...lines].flatMap(cornersOf);
}

/** Close around what is selected. */
function frameAround(layer: Element): PictureFrame | undefined {
  const { left, top, right, bottom } = boundsOf(cornersOn(layer));
  if (left > right) return undefined;
  return {
    width: Math.ceil(right - left) + 2 * MARGIN,
    height: Math.ceil(bottom - top) + 2 * MARGIN,
    transform: `translate(${MARGIN - left}px, ${MARGIN - top}px)`,
  };
}

async function writePicture(picture: Blob): Promise<void> {
  if (!document.hasFocus()) {
    window.focus();
    await wait(100);
  }
  await navigator.clipboard.write([new ClipboardItem({ 'image/png': picture })]);
}

/** Puts a picture of the selected boxes and the lines between them on the system's clipboard. */
export async function copySelectionToClipboard(): Promise<void> {
  const { selectedNodes } = canvasState.get();
  if (selectedNodes.size === 0) return;
  const { key } = activeModel();
  let picture: Blob;
  try {
    // Another model may have boxes with the same ids.
    const capture = await captureDiagram(selectedNodes, (layer) =>
      activeModel().key === key ? frameAround(layer) : undefined,
    );
    if (!capture) return;
    picture = await svgToPng(await capture.toSvg(), capture.frame);
  } catch (error) {
    logError('이미지 캡처 중 오류:', error);
    return;
  }
  try {
    await writePicture(picture);
    logInfo('✅ 선택 영역이 클립보드에 이미지로 복사되었습니다.');
    tellUser('선택 영역이 클립보드에 이미지로 복사되었습니다.');
  } catch (error) {
    logError('클립보드 복사 실패:', error);
    tellUser(
      '클립보드 복사 실패 — 브라우저 포커스/권한을 확인해 주세요. 파일로 저장하려면 별도 내보내기 기능을 사용하세요.',
      'warning',
    );
  }
}
