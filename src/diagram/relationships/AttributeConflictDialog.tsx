/*
 * Shows the conflicts between the keys a relationship would bring and the attributes its child
 * already has, and asks for one answer to all of them. The conflicts come in ready made; the
 * wording, the list and the default button are derived from them at each render, and nothing is
 * kept in state. How an existing attribute is named is decided in one place, which both the list
 * and the replace text use, so the two agree. The answer goes back to the caller through a
 * callback, and this code changes no model.
 */
import { isRepeatedName } from '@/model/records/names';
import { isCarried } from '@/model/relationships/carriedKeys';
import type { ConflictResolution } from '@/model/relationships/carryIdentifiers';
import type { AttributeConflict } from '@/model/relationships/keyChange';
import { haveOtherColumns } from '@/model/relationships/oneColumn';
import { findShared } from '@/model/relationships/resolveAttributeConflicts';
import { Button, Dialog } from '@/ui/kit';
import { AddButton, AddText } from './AddAnswer';
import { WarningMark } from './WarningMark';

interface AttributeConflictDialogProps {
  isOpen: boolean;
  conflicts: AttributeConflict[];
  /**
   * Receives 'duplicate' from the add button and 'replace' from the other; it holds for the whole
   * list, not for a single conflict.
   */
  onConfirm: (resolution: ConflictResolution) => void;
  onCancel: () => void;
}

/**
 * Appears only for a match by physical name. If the logical names match too, the physical name is
 * a quiet addition; otherwise it is the sole reason for the conflict and is marked as such.
 */
function PhysicalName({ conflict }: { conflict: AttributeConflict }) {
  const { isPhysicalMatch, isTextMatch, conflictPhysicalName } = conflict;
  if (!isPhysicalMatch || !conflictPhysicalName) return null;
  if (isTextMatch) return <span className="ms-1 text-xs text-quiet">({conflictPhysicalName})</span>;
  return (
    <span className="ms-1 text-xs text-orange-700 dark:text-orange-300">
      (물리명 충돌: {conflictPhysicalName})
    </span>
  );
}

/** What the child calls the attribute that is to be the key, where that is not as in the parent. */
function otherNameOf({ attributeName, sourceItem, existingItem }: AttributeConflict): string {
  const { text, physicalName } = existingItem;
  // An empty string means there is nothing special to tell. Equal names alone are not enough: with
  // other columns the attribute is still shown by its own name.
  if (text === attributeName && !haveOtherColumns(sourceItem, existingItem)) return '';
  // The physical name is added only where it says something new: 작성자 with member_no becomes "작성자
  // (member_no)", while a missing or repeated one leaves just the text.
  return !physicalName || isRepeatedName(text, physicalName) ? text : `${text} (${physicalName})`;
}

function ConflictBox({ conflict }: { conflict: AttributeConflict }) {
  const { existingItem } = conflict;
  const otherName = otherNameOf(conflict);
  return (
    <li className="rounded-md bg-gray-100 p-3 text-sm wrap-anywhere dark:bg-gray-700">
      <dl className="grid grid-cols-[auto_1fr] gap-x-3 gap-y-1">
        <dt className="text-quiet">원천 엔터티:</dt>
        <dd>{conflict.sourceEntityName}</dd>
        <dt className="text-quiet">타겟 엔터티:</dt>
        <dd>{conflict.targetEntityName}</dd>
        <dt className="text-quiet">충돌 속성:</dt>
        <dd>
          <strong className="text-red-700 dark:text-red-300">{conflict.attributeName}</strong>
          <PhysicalName conflict={conflict} />
        </dd>
      </dl>
      <div className="mt-2 rounded-sm border border-gray-200 bg-white px-2 py-1 text-xs dark:border-gray-600 dark:bg-gray-800">
        기존 속성: {otherName && <strong>{otherName} </strong>}
        {existingItem.isIdentifier ? '식별자' : '일반속성'}
        {isCarried(existingItem) && (
          <div className="text-amber-700 dark:text-amber-400">⚠️ 이미 관계로 생성된 속성입니다</div>
        )}
      </div>
    </li>
  );
}

/** What "대체" does. An attribute that is called otherwise is the child's own, and keeps its name as the key. */
function ReplaceText({ conflicts }: { conflicts: AttributeConflict[] }) {
  // Conflicts without another name give an empty string and drop out, so the length counts the
  // attributes that keep their name.
  const names = conflicts.map(otherNameOf).filter(Boolean);
  // With three conflicts and one other name, the text speaks of deleting and lists that one as an
  // exception; with three of three it says that all stay, and needs no list.
  const isStaying = names.length === conflicts.length;
  return (
    <p className="mt-1 wrap-anywhere">
      <strong>대체:</strong>{' '}
      {isStaying
        ? '기존 속성이 이름 그대로 남아 관계속성이 됩니다'
        : '기존 속성을 삭제하고 관계속성으로 대체합니다'}
      {!isStaying && names.length > 0 && ` (${names.join(', ')}: 이름 그대로 남음)`}
    </p>
  );
}

/** A new relationship would bring names that its child already has: which of them stays? */
export function AttributeConflictDialog({
  isOpen,
  conflicts,
  onConfirm,
  onCancel,
}: AttributeConflictDialogProps) {
  // Besides sparing an empty question, this keeps ReplaceText from an empty list, where 0 === 0
  // would claim that everything stays.
  if (conflicts.length === 0) return null;
  // What was replaced is lost, what was added can still be merged.
  const isDifferent = conflicts.some((conflict) => conflict.isDifferent);
  // One match by either name is enough for the first wording. The second is for when every
  // conflict concerns an attribute that goes by another name.
  const isNamesake = conflicts.some((conflict) => conflict.isTextMatch || conflict.isPhysicalMatch);
  // There is no close icon, so a request to close counts as cancelling and never as an answer.
  return (
    <Dialog isOpen={isOpen} closable={false} className="key-question" onRequestClose={onCancel}>
      <div className="flex items-start gap-4">
        <WarningMark />
        <div>
          <h5>속성명 충돌</h5>
          <p className="mt-1">
            {isNamesake
              ? '관계를 연결하려는 엔터티에 이미 동일한 속성명이 존재합니다.'
              : '관계를 연결하려는 엔터티에 이 속성이 다른 이름으로 있습니다.'}
          </p>
        </div>
      </div>
      <ul className="my-4 grid max-h-[clamp(10.5rem,100vh-30rem,18rem)] gap-2 overflow-auto">
        {conflicts.map((conflict) => (
          <ConflictBox key={conflict.sourceItem.id} conflict={conflict} />
        ))}
      </ul>
      <div className="rounded-md bg-blue-50 p-3 text-sm dark:bg-blue-500/20">
        <p className="font-semibold">어떻게 처리하시겠습니까?</p>
        <ReplaceText conflicts={conflicts} />
        <AddText shared={findShared(conflicts).map(({ attributeName }) => attributeName)} />
      </div>
      <div className="dialog-buttons key-answers">
        <Button onClick={onCancel}>취소</Button>
        <AddButton isDefault={isDifferent} onClick={() => onConfirm('duplicate')} />
        <Button isDefault={!isDifferent} variant="solid" color="red-600" onClick={() => onConfirm('replace')}>
          대체
        </Button>
      </div>
    </Dialog>
  );
}
