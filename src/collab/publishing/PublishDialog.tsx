import { useRequest } from '@/collab/useRequest';
import { tellUser } from '@/core/bus/tellUser';
import { messageFor } from '@/core/support/UserError';
import type { ModelRecord } from '@/model/records/model';
import { Button, Dialog } from '@/ui/kit';
import { publishOpenModel } from './publishOpenModel';

interface Props {
  isOpen: boolean;
  onClose: () => void;
  model: ModelRecord;
}

/** Asks before everybody can see a model. */
export default function PublishDialog({ isOpen, onClose, model }: Props) {
  const [isBusy, run] = useRequest();
  const close = () => !isBusy && onClose();
  const publish = () =>
    run(
      async () => {
        try {
          await publishOpenModel(model);
          tellUser(`'${model.modelName}' 모델이 성공적으로 공개되었습니다.`);
        } finally {
          onClose();
        }
      },
      (error) => messageFor(error, '모델 공개 중 오류가 발생하였습니다.'),
    );
  return (
    <Dialog isOpen={isOpen} width={420} onClose={close} onRequestClose={close}>
      <h5 className="mb-2">모델 공개 확인</h5>
      <p>선택한 모델을 공개하시겠습니까?</p>
      <p className="mt-2 truncate font-semibold" title={model.modelName}>
        {model.modelName}
      </p>
      <div className="dialog-buttons">
        <Button disabled={isBusy} onClick={close}>
          취소
        </Button>
        <Button variant="solid" isDefault loading={isBusy} onClick={publish}>
          확인
        </Button>
      </div>
    </Dialog>
  );
}
