/*
 * Asks for a confirmation that names the model, then publishes it. The dialog stays up and busy
 * during the request and closes on success and failure alike, so another try begins by opening it
 * again.
 */
import { useRequest } from '@/collab/useRequest';
import { tellUser } from '@/core/bus/tellUser';
import { messageFor } from '@/core/support/UserError';
import type { ModelRecord } from '@/model/records/model';
import { ConfirmDialog } from '@/ui/kit';
import { publishOpenModel } from './publishOpenModel';

interface Props {
  isOpen: boolean;
  onClose: () => void;
  model: ModelRecord;
}

/** Asks before everybody can see a model. */
export default function PublishDialog({ isOpen, onClose, model }: Props) {
  const [isBusy, run] = useRequest();
  // Cancelling does nothing while the request runs, so the dialog stays until the result is known.
  const close = () => !isBusy && onClose();
  const publish = () =>
    run(
      async () => {
        // There is no catch on purpose of the flow: the dialog closes, and the error still goes on
        // to the handler that words it.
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
    <ConfirmDialog
      isOpen={isOpen}
      width={420}
      title="모델 공개 확인"
      message="선택한 모델을 공개하시겠습니까?"
      cancelText="취소"
      confirmText="확인"
      focusConfirm
      isRunning={isBusy}
      onCancel={close}
      onClose={close}
      onRequestClose={close}
      onConfirm={publish}
    >
      <p className="mt-2 truncate font-semibold" title={model.modelName}>
        {model.modelName}
      </p>
    </ConfirmDialog>
  );
}
