import { useRef, useState } from 'react';
import { isOnlyHere } from '@/editing/models';
import type { ModelRecord } from '@/model/records/model';
import { Button, Dialog } from '@/ui/kit';
import type { WindowProps } from '@/workspace/commands/openWindow';

interface Props extends WindowProps {
  /** With unsaved work. */
  model: ModelRecord;
  /** What the model is called beside others of its name. */
  name: string;
  /** What of its analyses goes with it unless it is saved. */
  lostResults?: string;
  /** False keeps the question on show. */
  onSave: () => Promise<boolean>;
  /** What the user wants of the model, or that it is saved. With "cancel" no model closes. */
  onAnswer: (answer: 'saved' | 'close' | 'stay' | 'cancel') => void;
}

/** Asks what is to become of a model before all are closed. */
export default function SaveBeforeCloseDialog({
  isOpen,
  model,
  name,
  lostResults,
  onSave,
  onAnswer,
  onClose,
}: Props) {
  const [saving, setSaving] = useState<ModelRecord>();
  const asked = useRef<ModelRecord>(undefined);
  asked.current = isOpen ? model : undefined;

  const answer = (given: Parameters<typeof onAnswer>[0]) => {
    onClose();
    onAnswer(given);
  };
  const save = async () => {
    setSaving(model);
    const isSaved = await onSave();
    // The user need not wait for the save: another answer that he gives meanwhile is the one that counts.
    if (asked.current !== model) return;
    setSaving(undefined);
    if (isSaved) answer('saved');
  };

  const cancel = () => answer('cancel');

  return (
    <Dialog isOpen={isOpen} onClose={cancel} onRequestClose={cancel}>
      <p className="pe-8 text-gray-900 dark:text-gray-100">
        {name} 모델이 수정되었습니다. 저장하고 닫으시겠습니까?
        {isOnlyHere(model) && ' 저장한 적이 없어, 저장하지 않으면 모델 전체가 사라집니다.'}
        {lostResults && ` ${isOnlyHere(model) ? '' : '저장하지 않으면 '}${lostResults}`}
      </p>
      <div className="dialog-buttons">
        <Button variant="solid" isDefault loading={saving === model} onClick={save}>
          저장
        </Button>
        <Button onClick={() => answer('close')}>저장 안하고 닫기</Button>
        <Button onClick={() => answer('stay')}>무시</Button>
        <Button onClick={cancel}>취소</Button>
      </div>
    </Dialog>
  );
}
