import type { Node, NodeProps } from '@xyflow/react';
import { Grip, Trash2 } from 'lucide-react';
import { type CSSProperties, useState } from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { confirmNodeDelete } from '@/diagram/selection/deletion';
import { updateImage } from '@/editing/entities';
import { sizeOfImage } from '@/model/layout/boxSize';
import type { ImageNodeData } from '@/model/records/nodes';
import { classNames, DangerQuestion } from '@/ui/kit';
import { focusBox } from './focusBox';
import { useResize } from './useResize';
import './picture.css';

const LEAST = { width: 50, height: 50 };

type ImageNodeProps = Pick<NodeProps<Node<ImageNodeData>>, 'id' | 'data' | 'selected'>;

/** A picture on the diagram. */
export function ImageNode({ id, data, selected }: ImageNodeProps) {
  const [isAsking, setAsking] = useState(false);
  // A copy of the model has a picture with the same id, to which the question must not pass.
  useEvent('FLOW-SAVE', (request) => request?.isLeaving && setAsking(false));
  // Any other address stays in the model, but asking for it would tell its author who opens it.
  const picture = /^data:image\//i.test(data.url) && data.url;
  const objectFit = (data.objectFit || 'contain') as CSSProperties['objectFit'];
  const resize = useResize(id, sizeOfImage(data), LEAST, (size) => updateImage(id, { ...size }));
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a press only tells the side panel
    <div
      className={classNames('picture', selected && 'is-selected')}
      onMouseDown={() => focusBox('image', id)}
    >
      <div className="picture-area">
        {picture ? <img src={picture} alt="Pasted" draggable={false} style={{ objectFit }} /> : 'No Image'}
      </div>
      <div className="picture-tools">
        <button type="button" title="삭제" className="is-red nodrag" onClick={() => setAsking(true)}>
          <Trash2 size={14} />
        </button>
        <span title="이동">
          <Grip size={14} />
        </span>
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a corner to pull with the mouse */}
      <span className="picture-corner nodrag" onMouseDown={resize} />
      <DangerQuestion
        isOpen={isAsking}
        title="이미지 삭제 확인"
        message="해당 이미지를 삭제하시겠습니까?"
        onClose={() => setAsking(false)}
        onConfirm={() => confirmNodeDelete(id)}
      />
    </div>
  );
}
