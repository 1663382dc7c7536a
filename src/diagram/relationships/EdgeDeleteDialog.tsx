/*
 * Asks before a line is deleted, and lets the user choose between keeping and deleting the
 * attributes tied to it in the child. Whether those attributes were found there or brought by the
 * line decides the wording and the default button. The dialog only reports the choice through its
 * callbacks.
 */
import type { EdgeDeleteInfo } from '@/model/relationships/removeRelationship';
import { Button, Dialog } from '@/ui/kit';

/**
 * Caps the rows, not the effect: the rest is given as a number.
 */
const MAX_LISTED = 10;

/**
 * With both names it gives "주문 (orders)", with one just that one, and with neither a dash, so the
 * arrow always has something on both sides.
 */
const formatEntityLabel = (name: string, physicalName: string): string =>
  name && physicalName ? `${name} (${physicalName})` : name || physicalName || '-';

interface EdgeDeleteDialogProps {
  isOpen: boolean;
  edgeInfo: EdgeDeleteInfo;
  onClose: () => void;
  onDeleteWithAttrs: () => void;
  onDeleteKeepAttrs: () => void;
}

/** Asks what becomes of the attributes that a line brought into its child. */
export function EdgeDeleteDialog({
  isOpen,
  edgeInfo,
  onClose,
  onDeleteWithAttrs,
  onDeleteKeepAttrs,
}: EdgeDeleteDialogProps) {
  // Attributes that were there before the line are kept by default, and those that came with it
  // are deleted by default. Without any affected attributes the list and its question vanish, but
  // both delete buttons remain.
  const { affectedAttributes, areFound } = edgeInfo;
  const kind = areFound ? '기존' : '전파';
  // For 12 attributes this is 2, shown as a last row. At 10 or fewer it is zero or negative, and
  // the row is left out.
  const unlisted = affectedAttributes.length - MAX_LISTED;
  return (
    <Dialog
      isOpen={isOpen}
      width={500}
      shouldCloseOnOverlayClick={false}
      onClose={onClose}
      onRequestClose={onClose}
    >
      <h5>관계선 삭제</h5>
      <p className="mt-4">
        <strong>{formatEntityLabel(edgeInfo.sourceEntityName, edgeInfo.sourcePhysicalName)}</strong>
        {' → '}
        <strong>{formatEntityLabel(edgeInfo.targetEntityName, edgeInfo.targetPhysicalName)}</strong>
        {' 관계선을 삭제하시겠습니까?'}
      </p>
      {affectedAttributes.length > 0 && (
        <>
          <p className="mt-4 text-orange-700 dark:text-orange-400">
            ⚠️{' '}
            {areFound
              ? '이 관계선에 기존 속성이 연결되어 있습니다:'
              : '이 관계선으로 전파된 속성이 있습니다:'}
          </p>
          <ul className="my-2 max-h-[150px] overflow-auto rounded-md bg-gray-100 px-4 py-2 dark:bg-gray-700">
            {affectedAttributes.slice(0, MAX_LISTED).map(({ id, text, isIdentifier, entityName }) => (
              <li key={id}>
                {entityName && `${entityName}: `}
                {text} {isIdentifier && <span className="text-blue-600 dark:text-blue-400">(식별자)</span>}
              </li>
            ))}
            {unlisted > 0 && <li className="text-gray-500">... 외 {unlisted}개</li>}
          </ul>
          <p>타겟 엔터티의 {kind} 속성을 어떻게 처리하시겠습니까?</p>
        </>
      )}
      <div className="dialog-buttons">
        <Button
          isDefault={areFound}
          variant="solid"
          title={`관계선만 삭제하고, 타겟 엔터티의 속성은 ${areFound ? '그대로' : '일반 속성으로'} 유지합니다`}
          onClick={onDeleteKeepAttrs}
        >
          속성 유지
        </Button>
        <Button
          isDefault={!areFound}
          variant="solid"
          color="red-600"
          title={`관계선과 함께 타겟 엔터티의 ${kind} 속성도 삭제합니다`}
          onClick={onDeleteWithAttrs}
        >
          속성도 삭제
        </Button>
        <Button onClick={onClose}>취소</Button>
      </div>
    </Dialog>
  );
}
