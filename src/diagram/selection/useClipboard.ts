import { type ReactFlowInstance, useStoreApi } from '@xyflow/react';
import { useEffect } from 'react';
import { tellUser } from '@/core/bus/tellUser';
import { activeModel } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { readAsDataUrl } from '@/core/support/readAsDataUrl';
import { messageFor, UserError } from '@/core/support/UserError';
import { isTypedElsewhere } from '@/diagram/view/isTypedElsewhere';
import { addImage } from '@/editing/entities';
import type { Point } from '@/model/records/nodes';
import { isInTextField } from '@/ui/kit';
import { comeBeforePicture, copyByKey, forgetCopied, isOnlyNote, pasteNode, viewCentre } from './clipboard';

const MAX_SIDE = 800;
const MIDDLE_BUTTON = 1;

/** A picture's size on the diagram: its own, unless it is too big to work beside. */
export function shownSize(width: number, height: number) {
  const scale = Math.min(1, MAX_SIDE / Math.max(width, height));
  return { width: Math.round(width * scale), height: Math.round(height * scale) };
}

async function addPicture(file: File, getCentre: () => Point): Promise<void> {
  const { key } = activeModel();
  const url = await readAsDataUrl(file);
  const image = new Image();
  image.src = url;
  await image.decode();
  if (activeModel().key !== key) {
    throw new UserError('이미지를 읽는 동안 다른 모델이 열려 붙여넣지 않았습니다.');
  }
  const size = shownSize(image.naturalWidth, image.naturalHeight);
  const centre = getCentre();
  const position = { x: centre.x - size.width / 2, y: centre.y - size.height / 2 };
  addImage({ url, position, ...size });
  tellUser('이미지가 붙여넣기되었습니다.');
}

/** On Linux the middle button pastes when it is let go. That is meant for texts. */
function stopMiddlePaste(event: MouseEvent): void {
  if (event.button === MIDDLE_BUTTON && !isInTextField(event)) event.preventDefault();
}

/** Copies boxes, and pastes what was copied last: boxes, or a picture from anywhere. */
export function useClipboard(canvas: ReactFlowInstance): void {
  const api = useStoreApi();
  useEffect(() => forgetCopied, []);
  useEffect(() => {
    const copy = (event: ClipboardEvent) => {
      // With text marked on the page, Ctrl+C copies that and no boxes.
      if (!isTypedElsewhere(event) && getSelection()?.isCollapsed !== false) copyByKey(event);
    };
    // A disabled control sends no mouseup that could be stopped; its paste follows in the same task.
    let isMiddleClick = false;
    const noteButton = ({ button }: PointerEvent) => {
      if (button !== MIDDLE_BUTTON) return;
      isMiddleClick = true;
      setTimeout(() => {
        isMiddleClick = false;
      });
    };
    const paste = (event: ClipboardEvent) => {
      if (isTypedElsewhere(event)) {
        if (!isOnlyNote(event)) return;
        event.preventDefault();
        event.stopPropagation();
        return;
      }
      if (isMiddleClick) return;
      const items = Array.from(event.clipboardData?.items ?? []);
      const file = items.flatMap((item) => (item.type.startsWith('image/') && item.getAsFile()) || [])[0];
      if (!file || comeBeforePicture()) {
        pasteNode(canvas, api.getState());
        return;
      }
      if (!activeModel().key) return;
      event.preventDefault();
      addPicture(file, () => viewCentre(canvas, api.getState())).catch((error: unknown) => {
        logError('[ImagePaste]', error);
        tellUser(messageFor(error, '이미지를 읽을 수 없어 붙여넣지 못했습니다.'), 'warning');
      });
    };
    document.addEventListener('copy', copy);
    // Before the text fields, which would take the note for a name.
    document.addEventListener('paste', paste, true);
    window.addEventListener('mouseup', stopMiddlePaste, true);
    window.addEventListener('pointerup', noteButton, true);
    return () => {
      document.removeEventListener('copy', copy);
      document.removeEventListener('paste', paste, true);
      window.removeEventListener('mouseup', stopMiddlePaste, true);
      window.removeEventListener('pointerup', noteButton, true);
    };
  }, [canvas, api]);
}
