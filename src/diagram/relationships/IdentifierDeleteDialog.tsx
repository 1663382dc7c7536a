/*
 * Asks what shall happen to the copies of an identifying attribute in the affected entities before
 * the attribute is deleted. The dialog changes nothing itself: the choice lives in local state and
 * leaves through `onConfirm`, while a cancel or a request to close goes to `onCancel`. One
 * predicate, `losesLast`, drives both the red tag in a row and the general warning below the list,
 * so the two can't disagree.
 */
import { useState } from 'react';
import { type DemotionAction, defaultAction } from '@/model/relationships/demoteIdentifier';
import type { AffectedEntity } from '@/model/relationships/identifierRecords';
import { Button, Checkbox, Dialog, Radio, Tag } from '@/ui/kit';
import { WarningMark } from './WarningMark';

interface IdentifierDeleteDialogProps {
  isOpen: boolean;
  title?: string;
  sourceEntityName: string;
  sourceAttrName: string;
  affectedEntities: AffectedEntity[];
  /**
   * Gets both values as they stand at the click. Remembering `applyToAll` for later deletions is
   * up to the caller, as nothing here keeps it.
   */
  onConfirm: (action: DemotionAction, applyToAll: boolean) => void;
  onCancel: () => void;
}

/**
 * True only where the copy is itself an identifier and none would remain. A copy that is a plain
 * attribute takes no identifier away, so it gives no warning even when the count is 0.
 */
const losesLast = ({ isIdentifier, remainingIdentifiers }: AffectedEntity): boolean =>
  isIdentifier && remainingIdentifiers === 0;

function AffectedRow({ entity }: { entity: AffectedEntity }) {
  // With 2 of 3 identifiers left the row shows "2/3". With 0 left the red tag stands there
  // instead, and when `left` equals `count` nothing is lost, so neither appears.
  const { isIdentifier, remainingIdentifiers: left, currentIdentifierCount: count } = entity;
  // The relation type is the displayed Korean text itself, not a code. A different wording in the
  // data would still be shown, but without the blue colour.
  const isIdentifying = entity.relationType === '식별관계';
  return (
    <li className="flex flex-wrap items-center gap-2">
      <span>
        <strong>{entity.entityName}</strong>: {entity.attrName}
      </span>
      <Tag
        className={isIdentifying ? 'bg-blue-100 text-blue-700 dark:bg-blue-500/20 dark:text-blue-100' : ''}
      >
        {entity.relationType}
      </Tag>
      {losesLast(entity) && (
        <Tag className="bg-red-100 text-red-700 dark:bg-red-500/20 dark:text-red-100">
          ⚠️ 모든 식별자 삭제됨
        </Tag>
      )}
      {isIdentifier && left > 0 && left < count && (
        <span className="text-xs text-orange-700 dark:text-orange-300">
          (식별자 {left}/{count}개 남음)
        </span>
      )}
    </li>
  );
}

/** What becomes of the copies of an attribute that is no longer an identifier? */
export function IdentifierDeleteDialog({
  isOpen,
  title = '식별속성 삭제 확인',
  sourceEntityName,
  sourceAttrName,
  affectedEntities,
  onConfirm,
  onCancel,
}: IdentifierDeleteDialogProps) {
  // Both answers last as long as the component stays mounted: a change of `isOpen` or of the
  // entities alone doesn't reset them.
  const [action, setAction] = useState(defaultAction);
  // The checkbox for this is shown only with two or more affected entities. With one, `onConfirm`
  // gets the value as it stands, which is false from the start.
  const [applyToAll, setApplyToAll] = useState(false);
  // This comes after the hooks because React needs the same hooks in each render. With no affected
  // entities nothing is drawn even if `isOpen` is true, so no callback can fire and the caller has
  // to go on without an answer.
  if (affectedEntities.length === 0) return null;
  const isDelete = action === 'delete';
  return (
    <Dialog isOpen={isOpen} closable={false} className="key-question" onRequestClose={onCancel}>
      <div className="flex items-start gap-4">
        <WarningMark />
        <div className="min-w-0">
          <h5>{title}</h5>
          <p className="mt-1">
            <strong>{sourceEntityName}</strong> 엔터티의 식별속성 <strong>'{sourceAttrName}'</strong>을(를)
            삭제하려고 합니다.
          </p>
        </div>
      </div>
      <p className="mt-4 text-amber-700 dark:text-amber-400">
        다음 <strong>{affectedEntities.length}개</strong> 엔터티의 속성이 영향을 받습니다:
      </p>
      <ul className="my-2 grid max-h-40 gap-1 overflow-auto rounded-md wrap-anywhere bg-gray-100 px-4 py-2 text-sm dark:bg-gray-700">
        {affectedEntities.map((entity) => (
          <AffectedRow key={`${entity.edgeId}/${entity.attrName}`} entity={entity} />
        ))}
      </ul>
      {affectedEntities.some(losesLast) && (
        <p className="rounded-md bg-red-50 p-3 text-sm text-red-700 dark:bg-red-500/20 dark:text-red-100">
          ⚠️ <strong>경고:</strong> 일부 엔터티의 모든 식별자가 삭제됩니다. 삭제 후 새로운 식별자를 반드시
          추가해야 합니다.
        </p>
      )}
      <div className="mt-4 border-t border-gray-200 pt-4 dark:border-gray-600">
        <p className="mb-2">하위 엔터티의 속성을 어떻게 처리하시겠습니까?</p>
        <Radio.Group vertical value={action} onChange={setAction}>
          <Radio value="delete">
            <strong className="text-red-600 dark:text-red-400">삭제</strong> - 하위 엔터티의 속성도 모두
            삭제합니다
          </Radio>
          <Radio value="keep">
            <strong className="text-blue-600 dark:text-blue-400">유지</strong> - 하위 엔터티의 속성을
            유지합니다 (관계 참조는 제거됨)
          </Radio>
        </Radio.Group>
        {affectedEntities.length > 1 && (
          <Checkbox className="mt-3" checked={applyToAll} onChange={setApplyToAll}>
            이후 동일한 작업에도 이 선택을 적용
          </Checkbox>
        )}
      </div>
      <div className="dialog-buttons">
        <Button size="sm" onClick={onCancel}>
          취소
        </Button>
        <Button
          isDefault
          size="sm"
          variant="solid"
          color={isDelete ? 'red-600' : 'blue-600'}
          onClick={() => onConfirm(action, applyToAll)}
        >
          {isDelete ? '삭제 진행' : '유지 진행'}
        </Button>
      </div>
    </Dialog>
  );
}
