/*
 * Holds the two fields of the form and creates a model from them on Enter in the name field or on
 * the button. Both ways go through submit, which refuses a blank name and otherwise creates the
 * model, empties the fields and closes.
 */
import { useId, useState } from 'react';
import { tellUser } from '@/core/bus/tellUser';
import { createModel } from '@/editing/models';
import { Button, Dialog, FormItem, Input } from '@/ui/kit';
import type { WindowProps } from '@/workspace/commands/openWindow';

/** Asks for the name of a new model. What was typed stays when the dialog is merely closed. */
export default function NewModelDialog({ isOpen, onClose }: WindowProps) {
  // Serves as the prefix of both input ids, which tie each label to its field.
  const id = useId();
  const [modelName, setModelName] = useState('');
  const [modelDescription, setModelDescription] = useState('');
  // A name of spaces alone counts as blank. Trimming serves this test only: createModel receives
  // the name as typed.
  const isBlank = !modelName.trim();

  // For cancelling and after creation. Closing the dialog in other ways calls onClose directly and
  // so skips the clearing.
  const leave = () => {
    setModelName('');
    setModelDescription('');
    onClose();
  };

  const submit = () => {
    // The button is disabled for a blank name, but Enter still gets here, and then the user is
    // told why nothing happens.
    if (isBlank) {
      tellUser('모델명을 입력해주세요.', 'warning');
      return;
    }
    createModel({ modelName, modelDescription });
    leave();
  };

  return (
    <Dialog isOpen={isOpen} width={480} onClose={onClose} onRequestClose={onClose}>
      <h4>새 모델 작성</h4>
      <p className="mt-0.5 text-xs text-quiet">새로운 데이터 모델을 생성합니다</p>
      <FormItem label="모델명" asterisk htmlFor={`${id}-name`} className="mt-5 mb-4">
        <Input
          id={`${id}-name`}
          autoFocus
          value={modelName}
          placeholder="모델명을 입력해주세요"
          onChange={(event) => setModelName(event.target.value)}
          onEnter={submit}
        />
      </FormItem>
      <FormItem label="모델 설명" htmlFor={`${id}-description`} className="mb-3">
        <Input
          id={`${id}-description`}
          textArea
          rows={4}
          value={modelDescription}
          placeholder="모델 설명 내용을 입력해주세요 (선택)"
          onChange={(event) => setModelDescription(event.target.value)}
        />
      </FormItem>
      <p className="text-center text-xs text-quiet">모델명은 나중에 변경할 수 있습니다</p>
      <div className="dialog-buttons">
        <Button onClick={leave}>취소</Button>
        <Button variant="solid" disabled={isBlank} onClick={submit}>
          생성
        </Button>
      </div>
    </Dialog>
  );
}
