/*
 * Dialog that exports the whole model or the visible part as a PNG file. The chosen scope feeds
 * one picture, which serves both the preview and the export. On export the picture is taken,
 * opened as a drawing and drawn at a suitable scale, and the result goes back to useExport with a
 * name and perhaps a warning.
 */
import { useState } from 'react';
import { openDrawing } from '@/exchange/picture/drawBeside';
import { drawableScale } from '@/exchange/picture/drawSvg';
import { Dialog } from '@/ui/kit';
import { PicturePreview, ScopeChoice } from './PicturePreview';
import { type PictureScope, tellTaking, useDiagramPicture } from './useDiagramPicture';
import { ExportButtons, useExport } from './useExport';
import './export.css';

/**
 * The scale asked for; drawableScale decides which one is used for the picture at hand.
 */
const SCALE = 2;
/** With fewer pixels for each of the diagram's own, nobody reads the names of attributes. */
const LEAST_READABLE_SCALE = 0.6;
const TOO_SMALL =
  '다이어그램이 매우 커서 글자를 읽기 어려울 만큼 축소되었습니다. 글자까지 보려면 PDF 내보내기의 A4 분할을 사용하세요.';

interface Props {
  isOpen: boolean;
  onClose: () => void;
}

/** Saves the diagram as a picture. */
export default function ImageExportDialog({ isOpen, onClose }: Props) {
  const [scope, setScope] = useState<PictureScope>('model');
  const picture = useDiagramPicture(scope, isOpen);
  const run = useExport(
    '이미지',
    async (signal, tell) => {
      const taken = await picture.take({ signal, onProgress: tellTaking(tell) });
      tell('이미지 파일을 만드는 중...');
      const { width, height } = taken;
      // A result of 0.5 lies below 0.6 and adds the note about unreadable text; the full 2 adds
      // none.
      const scale = drawableScale(taken, SCALE);
      const drawing = await openDrawing(taken, signal);
      // The drawing is closed whether drawing succeeds, fails or is cancelled.
      try {
        // The part spans the whole picture, so the image isn't split.
        const part = { x: 0, y: 0, width, height };
        const files = await drawing.draw({ part, scale, background: '#FFFFFF' });
        return {
          content: new Blob(files, { type: 'image/png' }),
          name: picture.model.modelName || 'datamodel',
          ending: '.png',
          note: scale < LEAST_READABLE_SCALE ? TOO_SMALL : undefined,
        };
      } finally {
        drawing.close();
      }
    },
    onClose,
  );
  // While an export is in some stage, requests to close the dialog are ignored.
  const close = () => {
    if (!run.stage) onClose();
  };
  return (
    <Dialog isOpen={isOpen} width={600} closable={!run.stage} onClose={close} onRequestClose={close}>
      <h4>이미지 내보내기</h4>
      <div className="mt-4 flex min-h-64 gap-6">
        <div className="w-1/3 space-y-4">
          <ScopeChoice scope={scope} onChange={setScope} />
          <div className="space-y-1 text-xs text-quiet">
            <p>
              <strong>모델 범위:</strong> 모든 엔터티가 포함된 전체 다이어그램
            </p>
            <p>
              <strong>화면 범위:</strong> 현재 화면에 보이는 영역만
            </p>
          </div>
        </div>
        <div className="min-w-0 flex-1">
          <h6 className="mb-1.5">미리보기</h6>
          <PicturePreview picture={picture} maxWidth={300} maxHeight={200} />
        </div>
      </div>
      <ExportButtons run={run} onClose={onClose} />
    </Dialog>
  );
}
