/*
 * Fetches the stored picture of one model and shows it above a few facts from the list entry. The
 * picture is either awaited, absent or there, and each case has its own view. A flag in the effect
 * keeps a late answer from changing a preview that has been closed or has moved on to another
 * model.
 */
import { ImageOff } from 'lucide-react';
import { useEffect, useState } from 'react';
import { type CloudModelSummary, fetchModelPreview } from '@/account/client/cloudModels';
import { store } from '@/core/state/store';
import { formatCompactDateTime } from '@/core/support/formatCompactDateTime';
import { CloseButton, Spinner } from '@/ui/kit';

interface Props {
  model: CloudModelSummary;
  onClose: () => void;
}

/** The picture that was saved with a model, beside the list. */
export function CloudModelPreview({ model, onClose }: Props) {
  // Undefined while the answer is awaited, null when there is no picture or the request has
  // failed, otherwise the source of the image.
  const [picture, setPicture] = useState<string | null>();

  // A change of model does not set the picture back to undefined. The caller therefore gives each
  // model its own key; without it the old picture would stay until the next answer.
  useEffect(() => {
    let isWanted = true;
    // Read once and not subscribed to, so a change of the user does not fetch again.
    const { userId } = store.getState().auth.user;
    // The second handler turns a failure into the view for a missing picture, without a message of
    // its own.
    fetchModelPreview(userId, model.mdlrmdlId, model.prvwFlpth).then(
      ({ imageUrl }) => isWanted && setPicture(imageUrl),
      () => isWanted && setPicture(null),
    );
    // The request itself runs on, and just its answer is ignored.
    return () => {
      isWanted = false;
    };
  }, [model.mdlrmdlId, model.prvwFlpth]);

  return (
    <section
      aria-label="모델 미리보기"
      className="flex w-80 shrink-0 flex-col max-lg:w-56 rounded-lg border border-gray-200 p-3 dark:border-gray-600"
    >
      <header className="mb-2 flex items-center gap-2">
        <h6 className="grow truncate" title={model.modelNm}>
          {model.modelNm}
        </h6>
        <CloseButton onClick={onClose} />
      </header>
      <div className="flex min-h-0 grow flex-col items-center justify-center gap-2 rounded-md bg-gray-50 text-center text-xs text-quiet dark:bg-gray-900">
        {picture === undefined && (
          <>
            <Spinner size={24} />
            미리보기 로딩 중...
          </>
        )}
        {picture === null && (
          <>
            <ImageOff size={28} aria-hidden />
            <p>미리보기 이미지가 없습니다</p>
            <p>
              클라우드 저장 시 '미리보기 저장' 옵션을
              <br />
              활성화하면 미리보기를 볼 수 있습니다
            </p>
          </>
        )}
        {picture && (
          <img
            className="size-full bg-white object-contain"
            src={picture}
            alt={`${model.modelNm} 미리보기`}
          />
        )}
      </div>
      <footer className="mt-2 text-xs text-quiet">
        <p className="flex flex-wrap justify-between *:whitespace-nowrap">
          <span>노드 수: {model.nodesCnt}개</span>
          <span>{formatCompactDateTime(model.lastChgDtChar)}</span>
        </p>
        {model.modelDc && <p className="mt-1 line-clamp-2">{model.modelDc}</p>}
      </footer>
    </section>
  );
}
