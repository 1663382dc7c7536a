import { useState } from 'react';
import type { ModelRecord } from '@/model/records/model';
import { Button, Dialog } from '@/ui/kit';

interface Props {
  isOpen: boolean;
  /** The models with unsaved work, asked about one after the other. */
  models: ModelRecord[];
  /** Saves and closes a model; false keeps the question on show. */
  onSave: (model: ModelRecord) => Promise<boolean>;
  onDiscard: (model: ModelRecord) => void;
  onCancel: () => void;
  /** Every model has its answer; `skipped` are the ones that stay open. */
  onDone: (skipped: ModelRecord[]) => void;
}

/** Give each round of questions its own `key`. */
export function SaveBeforeCloseDialog({ isOpen, models, onSave, onDiscard, onCancel, onDone }: Props) {
  const [position, setPosition] = useState(0);
  const [skipped, setSkipped] = useState<ModelRecord[]>([]);
  const [isSaving, setIsSaving] = useState(false);
  const model = models[position];
  if (!model) return null;

  const next = (stillOpen = skipped) => {
    setSkipped(stillOpen);
    if (position + 1 < models.length) setPosition(position + 1);
    else onDone(stillOpen);
  };

  const save = async () => {
    setIsSaving(true);
    const isSaved = await onSave(model);
    setIsSaving(false);
    if (isSaved) next();
  };

  return (
    <Dialog isOpen={isOpen} onClose={onCancel} onRequestClose={onCancel}>
      <p className="pe-8 text-gray-900 dark:text-gray-100">
        {model.modelName} 모델이 수정되었습니다. 저장하고 닫으시겠습니까?
      </p>
      <div className="mt-6 flex justify-end gap-2">
        <Button variant="solid" loading={isSaving} onClick={save}>
          저장
        </Button>
        <Button
          disabled={isSaving}
          onClick={() => {
            onDiscard(model);
            next();
          }}
        >
          저장 안하고 닫기
        </Button>
        <Button disabled={isSaving} onClick={() => next([...skipped, model])}>
          무시
        </Button>
        <Button disabled={isSaving} onClick={onCancel}>
          취소
        </Button>
      </div>
    </Dialog>
  );
}
