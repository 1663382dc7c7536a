/*
 * Shows the server's record of one model as a dialog of names and values. It holds no state: the
 * caller opens it by passing a model, and `onClose` asks the caller to take that model away again.
 */
import type { CloudModelSummary } from '@/account/client/cloudModels';
import { formatCompactDateTime } from '@/core/support/formatCompactDateTime';
import { Button, Dialog } from '@/ui/kit';
import { StatusPill } from './StatusPill';

interface Props {
  model: CloudModelSummary | undefined;
  onClose: () => void;
}

/** All that the server tells of a model. */
export function CloudModelDetails({ model, onClose }: Props) {
  if (!model) return null;
  const { mdlrmdlId, modelNm, mdlrmdlScd, dgrmVerNo, modelDc, frstRegDtChar, lastChgDtChar } = model;
  // The names serve as React keys below, so no two may be equal. `||` gives a dash for an empty
  // text as well as for a missing one; `openCount` has no such fallback, so 0 reads "0회".
  const rows = [
    ['모델 ID', mdlrmdlId],
    ['모델명', modelNm],
    [
      '상태',
      <span key="status" className="flex items-center gap-1.5">
        <StatusPill code={mdlrmdlScd} /> ({mdlrmdlScd})
      </span>,
    ],
    ['다이어그램 버전', dgrmVerNo || '-'],
    ['설명', modelDc || '-'],
    ['최초등록', formatCompactDateTime(frstRegDtChar) || '-'],
    ['최종변경', formatCompactDateTime(lastChgDtChar) || '-'],
    ['공개 횟수', `${model.openCount}회`],
  ] as const;
  // `isOpen` can be fixed, since without a model the component has already returned null.
  return (
    <Dialog isOpen width={480} onClose={onClose} onRequestClose={onClose}>
      <h4 className="truncate pe-8">{modelNm}</h4>
      <p className="mt-0.5 text-xs text-quiet">모델 상세 정보</p>
      <dl className="mt-4 grid grid-cols-[8rem_1fr] gap-y-2.5">
        {rows.map(([name, value]) => (
          <div key={name} className="contents">
            <dt className="text-quiet">{name}</dt>
            <dd className="min-w-0 break-words text-gray-900 dark:text-gray-100">{value}</dd>
          </div>
        ))}
      </dl>
      <div className="dialog-buttons">
        <Button autoFocus onClick={onClose}>
          닫기
        </Button>
      </div>
    </Dialog>
  );
}
