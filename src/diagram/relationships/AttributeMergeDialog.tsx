/*
 * Asks whether an attribute that was given an existing name should be merged with the one that
 * bears it. Adding it under a name of its own is offered only where the merge info allows it, and
 * then becomes the default in place of merging. The dialog holds no state and leaves the work to
 * its callbacks.
 */
import { toEdgeIdList } from '@/model/records/attributes';
import { isOwnAtStake } from '@/model/relationships/keepBoth';
import type { AttrMergeInfo } from '@/model/relationships/mergeAttributes';
import { Button, Dialog } from '@/ui/kit';
import { AddButton, AddText } from './AddAnswer';

interface AttributeMergeDialogProps {
  isOpen: boolean;
  mergeInfo: AttrMergeInfo;
  onConfirm: () => void;
  onAdd: () => void;
  onCancel: () => void;
}

/** An attribute was given a name that another one bears: do they become one? */
export function AttributeMergeDialog({
  isOpen,
  mergeInfo,
  onConfirm,
  onAdd,
  onCancel,
}: AttributeMergeDialogProps) {
  // The edge id is first turned into a list, and empty entries do not count: one real id is enough
  // to call the attribute carried.
  const isCarried = toEdgeIdList(mergeInfo.targetItem.edgeId).some(Boolean);
  // Governs three things together: the explanation, the add button and which button is the
  // default, so there is exactly one default either way.
  const canAdd = isOwnAtStake(mergeInfo);
  return (
    <Dialog
      isOpen={isOpen}
      width={500}
      closable={false}
      shouldCloseOnOverlayClick={false}
      onRequestClose={onCancel}
    >
      <h5>속성 머지 확인</h5>
      <p className="mt-4">
        "{mergeInfo.newValue}" 속성이 이미 존재합니다.
        {isCarried ? ' 이 속성은 관계를 통해 연결된 속성입니다.' : ' 이 속성은 일반 속성입니다.'}
      </p>
      <p className="mt-2.5">속성을 머지하시겠습니까?</p>
      {canAdd && (
        <div className="mt-4 rounded-md bg-blue-50 p-3 text-sm dark:bg-blue-500/20">
          <AddText />
        </div>
      )}
      <div className="dialog-buttons key-answers">
        {canAdd && <AddButton isDefault onClick={onAdd} />}
        <Button
          isDefault={!canAdd}
          variant={canAdd ? 'default' : 'solid'}
          className="min-w-20"
          onClick={onConfirm}
        >
          확인
        </Button>
        <Button className="min-w-20" onClick={onCancel}>
          취소
        </Button>
      </div>
    </Dialog>
  );
}
