import { useCallback, useEffect, useRef, useState } from 'react';
import { activeModel, useAppSelector } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { UserError } from '@/core/support/UserError';
import { captureDiagram } from '@/diagram/picture/captureDiagram';
import { leaveAttribute } from '@/diagram/selection/selection';
import { loadSvg } from '@/exchange/picture/drawSvg';
import type { Picture } from '@/exchange/picture/writePdf';
import type { ModelRecord } from '@/model/records/model';
import type { Size } from '@/model/records/nodes';
import { type PictureScope, planPicture } from './planPicture';

/** With more boxes than these a picture takes seconds, in which the page stands still. */
export const MOST_BOXES_AT_ONCE = 100;
/** Lets the dialog come on show first. */
const DELAY_MS = 100;

async function takePicture(scope: PictureScope, modelKey: string): Promise<Picture> {
  // What is being typed is written, and the tools beside the row go.
  leaveAttribute();
  // Only now are all boxes measured.
  const capture = await captureDiagram(scope, () =>
    activeModel().key === modelKey ? planPicture(scope)?.frame : undefined,
  );
  if (!capture) throw new UserError('내보낼 모델이 화면에 없습니다. 그 모델을 연 다음 다시 시도하세요.');
  const { width, height } = capture.frame;
  return { width, height, image: await loadSvg(await capture.toSvg()) };
}

export type PicturedModel = Pick<ModelRecord, 'key' | 'modelName' | 'projectNm'>;

export interface DiagramPicture {
  /** The one that was on show when the dialog opened. Another may have come since. */
  model: PicturedModel;
  size?: Size;
  /** Address of the preview. */
  preview?: string;
  isMaking: boolean;
  /** The preview is a sketch, since the picture itself takes a while. */
  isLarge: boolean;
  /** The picture of the preview, or a new one where that is a sketch. */
  take(): Promise<Picture>;
}

function useModelAtOpening(isOpen: boolean): PicturedModel {
  const [key, setKey] = useState('');
  const wanted = isOpen ? key || activeModel().key : '';
  if (wanted !== key) setKey(wanted);
  const modelName = useAppSelector(({ base }) => base.common.multiModelData[wanted]?.modelName ?? '');
  const projectNm = useAppSelector(({ base }) => base.common.multiModelData[wanted]?.projectNm);
  return { key: wanted, modelName, projectNm };
}

/** The active model as a picture while a dialog is open, taken once for preview and file. */
export function useDiagramPicture(scope: PictureScope, isOpen: boolean): DiagramPicture {
  const model = useModelAtOpening(isOpen);
  const { key } = model;
  const [state, setState] = useState<Omit<DiagramPicture, 'take' | 'model'>>({
    isMaking: true,
    isLarge: false,
  });
  const taken = useRef<Promise<Picture>>(undefined);

  const take = useCallback((): Promise<Picture> => {
    if (!taken.current) {
      const picture = takePicture(scope, key);
      taken.current = picture;
      picture.catch(() => {
        // The next one may succeed.
        if (taken.current === picture) taken.current = undefined;
      });
    }
    return taken.current;
  }, [scope, key]);

  useEffect(() => {
    if (!isOpen) return;
    let isWanted = true;
    setState((current) => ({ ...current, isMaking: true }));
    const make = async () => {
      const plan = activeModel().key === key ? planPicture(scope) : undefined;
      if (!plan || plan.boxCount === 0) return setState({ isMaking: false, isLarge: false });
      const size = { width: plan.frame.width, height: plan.frame.height };
      const isLarge = plan.boxCount > MOST_BOXES_AT_ONCE;
      if (isLarge) return setState({ size, isLarge, isMaking: false, preview: plan.sketch() });
      try {
        const { image, width, height } = await take();
        if (isWanted) setState({ size: { width, height }, isLarge, isMaking: false, preview: image.src });
      } catch (error) {
        logError('Thumbnail generation failed', error);
        if (isWanted) setState((current) => ({ ...current, isMaking: false }));
      }
    };
    const timer = setTimeout(make, DELAY_MS);
    return () => {
      isWanted = false;
      taken.current = undefined;
      clearTimeout(timer);
    };
  }, [scope, isOpen, key, take]);

  return { ...state, model, take };
}
