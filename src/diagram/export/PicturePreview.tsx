/*
 * Shows the picture of a diagram within given limits, with a spinner while it is being made, and
 * offers the choice of what it covers. Neither component keeps state: picture and scope come from
 * the dialog, and a new choice goes back through `onChange`.
 */
import type { CSSProperties, MouseEvent, ReactNode } from 'react';
import { classNames, Radio, Spinner } from '@/ui/kit';
import type { DiagramPicture, PictureScope } from './useDiagramPicture';

interface Props {
  picture: DiagramPicture;
  maxWidth: number;
  maxHeight: number;
  className?: string;
  onMouseDown?: (event: MouseEvent) => void;
  /** Lies over the picture. */
  children?: ReactNode;
}

/** The picture on white paper, as large as there is room for. */
export function PicturePreview({ picture, maxWidth, maxHeight, className, children, ...rest }: Props) {
  // As long as there is no size, the frame fills the limits, so the spinner has its place.
  const { size = { width: maxWidth, height: maxHeight }, preview, isMaking, isLarge } = picture;
  // Only the width is set, and the aspect ratio yields the height. Within 400 by 440, a picture of
  // 1000 by 2000 becomes min(400, 220) = 220 wide and so 440 high.
  const width = Math.min(maxWidth, (maxHeight * size.width) / size.height);
  const style: CSSProperties = { width, aspectRatio: `${size.width} / ${size.height}` };
  return (
    <>
      <div className={classNames('picture-preview', className)} style={style} {...rest}>
        {preview && !isMaking && <img src={preview} alt="" draggable={false} />}
        {children}
        {isMaking && (
          <p role="status" className="picture-preview-note">
            <Spinner />
            미리보기 생성 중...
          </p>
        )}
      </div>
      {isLarge && (
        <p className="mt-2 text-xs text-quiet">큰 다이어그램이므로 미리보기는 간략하게 표시됩니다.</p>
      )}
    </>
  );
}

interface ScopeProps {
  scope: PictureScope;
  onChange: (scope: PictureScope) => void;
}

export const ScopeChoice = ({ scope, onChange }: ScopeProps) => (
  <fieldset>
    <legend className="mb-1.5 font-bold">내보내기 범위</legend>
    <Radio.Group vertical value={scope} onChange={onChange}>
      <Radio value="model">모델 범위 (전체 노드)</Radio>
      <Radio value="view">화면 범위 (현재 보기)</Radio>
    </Radio.Group>
  </fieldset>
);
