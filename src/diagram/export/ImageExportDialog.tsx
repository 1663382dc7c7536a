import { useState } from 'react';
import { saveFile } from '@/core/host/saveFile';
import { drawableScale, drawPart, toBlob } from '@/exchange/picture/drawSvg';
import { Button, Dialog } from '@/ui/kit';
import { PicturePreview, ScopeChoice } from './PicturePreview';
import type { PictureScope } from './planPicture';
import { useDiagramPicture } from './useDiagramPicture';
import { useExport } from './useExport';
import './export.css';

const SCALE = 2;

interface Props {
  isOpen: boolean;
  onClose: () => void;
}

/** Saves the diagram as a picture. */
export default function ImageExportDialog({ isOpen, onClose }: Props) {
  const [scope, setScope] = useState<PictureScope>('model');
  const picture = useDiagramPicture(scope, isOpen);
  const { isExporting, start } = useExport(
    '이미지',
    async () => {
      const { image, width, height } = await picture.take();
      const scale = drawableScale({ width, height }, SCALE);
      const canvas = drawPart(image, { x: 0, y: 0, width, height }, scale, '#FFFFFF');
      return saveFile(await toBlob(canvas), picture.model.modelName || 'datamodel', '.png');
    },
    onClose,
  );
  const close = () => {
    if (!isExporting) onClose();
  };
  return (
    <Dialog isOpen={isOpen} width={600} closable={!isExporting} onClose={close} onRequestClose={close}>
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
      <div className="dialog-buttons">
        <Button disabled={isExporting} onClick={close}>
          취소
        </Button>
        <Button isDefault variant="solid" loading={isExporting} onClick={start}>
          내보내기
        </Button>
      </div>
    </Dialog>
  );
}
