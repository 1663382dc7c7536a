import { useRef, useState } from 'react';
import type { ModelRecord } from '@/model/records/model';
import { Button, Dialog } from '@/ui/kit';
import type { WindowProps } from '@/workspace/commands/openWindow';

interface Props extends WindowProps {
  /** The models with unsaved work, asked about one after the other. */
  models: ModelRecord[];
  /** False keeps the question on show. */
  onSave: (model: ModelRecord) => Promise<boolean>;
  onCloseModel: (model: ModelRecord) => void;
  /** Every model has its answer; `skipped` are the ones that stay open. */
  onDone: (skipped: ModelRecord[]) => void;
}

/** One round of questions. */
export default function SaveBeforeCloseDialog({
  isOpen,
  models,
  onSave,
  onCloseModel,
  onDone,
  onClose,
}: Props) {
  const [position, setPosition] = useState(0);
  const [skipped, setSkipped] = useState<ModelRecord[]>([]);
  const [isSaving, setIsSaving] = useState(false);
  const model = models[position];
  const asked = useRef<ModelRecord>(undefined);
  asked.current = isOpen ? model : undefined;
  if (!model) return null;

  const next = (stillOpen = skipped) => {
    setSkipped(stillOpen);
    setIsSaving(false);
    if (position + 1 < models.length) {
      setPosition(position + 1);
      return;
    }
    onClose();
    onDone(stillOpen);
  };

  const closeModel = () => {
    onCloseModel(model);
    next();
  };

  const save = async () => {
    setIsSaving(true);
    const isSaved = await onSave(model);
    // The user need not wait for it: with another answer given meanwhile, the model stays as that one left it.
    if (asked.current !== model) return;
    setIsSaving(false);
    if (isSaved) closeModel();
  };

  return (
    <Dialog isOpen={isOpen} onClose={onClose} onRequestClose={onClose}>
      <p className="pe-8 text-gray-900 dark:text-gray-100">
        {model.modelName} 모델이 수정되었습니다. 저장하고 닫으시겠습니까?
      </p>
      <div className="dialog-buttons">
        <Button variant="solid" isDefault loading={isSaving} onClick={save}>
          저장
        </Button>
        <Button onClick={closeModel}>저장 안하고 닫기</Button>
        <Button onClick={() => next([...skipped, model])}>무시</Button>
        <Button onClick={onClose}>취소</Button>
      </div>
    </Dialog>
  );
}
