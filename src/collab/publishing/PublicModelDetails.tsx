/*
 * Shows what is stored of one public model, first its facts and then its times, in a small dialog.
 * The model doubles as the open flag: the parent hands one in to open the dialog and undefined to
 * close it. Both lists run through the same two-column renderer as pairs of name and value.
 */
import type { PublicModel } from '@/account/client/publicModels';
import { formatCompactDateTime } from '@/core/support/formatCompactDateTime';
import { Button, Dialog } from '@/ui/kit';

interface Props {
  model: PublicModel | undefined;
  onClose: () => void;
}

/** All that the server tells of a public model. */
export function PublicModelDetails({ model, onClose }: Props) {
  if (!model) return null;
  const facts = [
    ['공개데이터모델ID', model.ruvenId],
    ['모델명', model.modelName],
    ['다이어그램버전', model.openDgrmVerNo],
    ['모델 설명', model.modelDc],
  ];
  // The times are formatted here, so that both lists reach the renderer as pairs of plain strings.
  const times = [
    ['공개시작일시', model.openBgngDt],
    ['최초등록일시', model.frstRegDtChar],
    ['최종변경일시', model.lastChgDtChar],
  ].map(([name, time]) => [name, formatCompactDateTime(time)]);
  return (
    <Dialog isOpen width={500} onClose={onClose} onRequestClose={onClose}>
      <h4 className="truncate pe-8">{model.modelName}</h4>
      <p className="mt-0.5 text-xs text-quiet">모델 상세 정보</p>
      <Facts rows={facts} />
      <h6 className="mt-5">일시 정보</h6>
      <Facts rows={times} />
      <div className="dialog-buttons">
        <Button autoFocus onClick={onClose}>
          닫기
        </Button>
      </div>
    </Dialog>
  );
}

/**
 * The name is also the React key, so names must differ within one list. A missing or empty value
 * shows as '-'.
 */
const Facts = ({ rows }: { rows: string[][] }) => (
  <dl className="mt-3 grid grid-cols-[8rem_1fr] gap-y-2.5">
    {rows.map(([name, value]) => (
      <div key={name} className="contents">
        <dt className="text-quiet">{name}</dt>
        <dd className="min-w-0 break-words text-gray-900 dark:text-gray-100">{value || '-'}</dd>
      </div>
    ))}
  </dl>
);
