/*
 * Shows the preview of a chosen model, or a line of text in its place while there is none:
 * loading, failed or nothing chosen yet. The request is made by the parent, and only whether the
 * large view is open is kept here.
 */
import { ImageOff } from 'lucide-react';
import { useState } from 'react';
import { Spinner } from '@/ui/kit';
import { ImagePreviewOverlay } from './ImagePreviewOverlay';
import type { useAnswer } from './useAnswer';

interface Props {
  /** The address of the picture, asked for when a model was chosen. */
  picture: Pick<ReturnType<typeof useAnswer<string>>, 'value' | 'isLoading' | 'hasFailed'>;
}

/** What the chosen model of a list looks like. A click shows it large. */
export function PreviewPicture({ picture: { value, isLoading, hasFailed } }: Props) {
  // The overlay needs a picture besides this flag, so it vanishes when the value does.
  const [isLarge, setIsLarge] = useState(false);
  // Loading is checked first, so a failure of the request before is not reported while a new one
  // is running.
  const text = () => {
    if (isLoading) return '미리보기를 불러오는 중...';
    return hasFailed ? '미리보기를 가져오지 못했습니다.' : '모델을 선택하면\n미리보기가 표시됩니다.';
  };
  return (
    <div className="flex min-h-0 grow items-center justify-center overflow-hidden rounded-lg bg-gray-50 text-xs text-quiet dark:bg-gray-900">
      {value && !isLoading ? (
        <button
          type="button"
          className="-outline-offset-2 size-full cursor-zoom-in"
          title="크게 보기"
          onClick={() => setIsLarge(true)}
        >
          <img className="size-full bg-white object-contain" src={value} alt="모델 미리보기" />
        </button>
      ) : (
        <div className="flex flex-col items-center gap-2 text-center whitespace-pre-line" role="status">
          {isLoading && <Spinner size={24} />}
          {hasFailed && <ImageOff size={28} aria-hidden />}
          {text()}
        </div>
      )}
      {isLarge && value && <ImagePreviewOverlay imageUrl={value} onClose={() => setIsLarge(false)} />}
    </div>
  );
}
