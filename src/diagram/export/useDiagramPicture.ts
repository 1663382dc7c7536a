import { useCallback, useEffect, useRef, useState } from 'react';
import { activeModel, store, useAppSelector } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { UserError } from '@/core/support/UserError';
import { type PictureRange, planPicture, sketchPicture } from '@/diagram/picture/planPicture';
import { type TakeOptions, takePicture } from '@/diagram/picture/takePicture';
import type { Picture } from '@/exchange/picture/drawBeside';
import type { ModelRecord } from '@/model/records/model';
import type { Size } from '@/model/records/nodes';

/** A picture of more boxes than these takes seconds, too long for a preview. */
export const MOST_BOXES_AT_ONCE = 100;
/** Lets the dialog come on show first. */
const DELAY_MS = 100;

async function takeOnShow(range: PictureRange, modelKey: string, options: TakeOptions): Promise<Picture> {
  const picture = activeModel().key === modelKey ? await takePicture(range, options) : undefined;
  if (!picture) throw new UserError('내보낼 모델이 화면에 없습니다. 그 모델을 연 다음 다시 시도하세요.');
  return picture;
}

/** Lets the user know how much of the diagram has been taken. */
export const tellTaking =
  (tell: (progress: string) => void): TakeOptions['onProgress'] =>
  (done, count) =>
    tell(`다이어그램을 읽는 중... ${Math.floor((100 * done) / count)}%`);

export type PicturedModel = Pick<ModelRecord, 'key' | 'modelName' | 'projectNm'>;
export type PictureScope = 'model' | 'view';

export interface DiagramPicture {
  /** The model that was on show when the dialog opened. Another may have come since. */
  model: PicturedModel;
  size?: Size;
  /** Address of the preview. */
  preview?: string;
  isMaking: boolean;
  /** The preview is a sketch, since the picture itself takes a while. */
  isLarge: boolean;
  /** The picture of the preview, or a new one where that is a sketch. */
  take(options?: TakeOptions): Promise<Picture>;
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
  const taken = useRef<{ picture?: Picture }>({});

  const take = useCallback(
    async (options: TakeOptions = {}): Promise<Picture> => {
      const { current: kept } = taken;
      kept.picture ??= await takeOnShow(scope, key, options);
      return kept.picture;
    },
    [scope, key],
  );

  useEffect(() => {
    if (!isOpen) return;
    const stopped = new AbortController();
    const { signal } = stopped;
    setState((current) => ({ ...current, isMaking: true }));
    const make = async () => {
      const plan = activeModel().key === key ? planPicture(store.getState(), scope) : undefined;
      if (!plan || plan.shown.length === 0) return setState({ isMaking: false, isLarge: false });
      const { width, height } = plan.place;
      const isLarge = plan.shown.length > MOST_BOXES_AT_ONCE;
      if (isLarge)
        return setState({
          size: { width, height },
          isLarge,
          isMaking: false,
          preview: sketchPicture(plan),
        });
      try {
        const { address, ...size } = await take({ signal });
        if (!signal.aborted) setState({ size, isLarge, isMaking: false, preview: address.join('') });
      } catch (error) {
        if (signal.aborted) return;
        logError('Thumbnail generation failed', error);
        setState((current) => ({ ...current, isMaking: false }));
      }
    };
    const timer = setTimeout(make, DELAY_MS);
    return () => {
      stopped.abort();
      taken.current = {};
      clearTimeout(timer);
    };
  }, [scope, isOpen, key, take]);

  return { ...state, model, take };
}
