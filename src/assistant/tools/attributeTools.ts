import { addAttributes, changeItems, deleteAttribute, renameAttribute } from '@/editing/attributes';
import { createRequestedItem, updateAttribute } from '@/model/attributes/attributeCommands';
import { attributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { textOf } from '@/model/records/names';
import { readType } from '@/model/sql/dataTypes';
import type { ToolExecutionResult, ToolInput } from './records';
import { ENTITY, failure, missingEntity, type ToolTable, targetOf, tell, tellUpdate } from './tool';

/** The attribute that a call names, with the entity it stands in, or what to answer when there is none. */
function findTarget(input: ToolInput, model: ModelRecord, failed: string) {
  const entity = targetOf(input, model);
  if (!entity) return { missing: missingEntity(input) };
  const name = textOf(input.attributeName).trim();
  const item = attributesOf(model, entity.id).find(({ text }) => text.trim() === name);
  return item ? { entityId: entity.id, item } : { missing: failure(`${failed}: 속성을 찾을 수 없습니다.`) };
}

/** Only texts need a length when none is given; "VARCHAR(50)" has its own. */
function lengthFor(dataType: string): string {
  const { generic, size } = readType({ dataType });
  return generic === 'VARCHAR' && !size ? '255' : '';
}

/** Adds the attributes that are not there yet, in one step. */
function addTo(
  given: ToolInput[],
  target: ToolInput,
  model: ModelRecord,
  failed: string,
  describe: (entityName: string, names: string[]) => string,
): ToolExecutionResult {
  const entity = targetOf(target, model);
  const entityName = textOf(target.entityName);
  if (!entity) return failure(`${failed}: 엔터티 "${entityName}"을(를) 찾을 수 없습니다.`);
  const items = given.map((input) =>
    createRequestedItem(input, textOf(input?.attributeName).trim(), entity.data.entityName),
  );
  const answer = addAttributes(entity.id, items);
  const names = answer.isDone ? answer.items.map((item) => item.text) : [];
  return tell(answer, describe(entityName, names), failed);
}

export const attributeTools: ToolTable = {
  add_attribute: {
    changes: [ENTITY],
    run(input, model, call) {
      const entityName = textOf(input.entityName) || textOf(call.entityName);
      const target = { ...input, entityName };
      if (call.isAttributeBatch) {
        if (!Array.isArray(call.input) || call.input.length === 0) {
          return failure('속성 일괄 처리 오류: 유효하지 않은 입력 형식');
        }
        const failed = `엔터티 "${entityName}"에 속성 일괄 추가 실패`;
        return addTo(
          call.input,
          target,
          model,
          failed,
          (name, names) =>
            `엔터티 "${name}"에 ${names.length}개의 속성(${names.join(', ')})이 추가되었습니다.`,
        );
      }
      const attributeName = textOf(input.attributeName) || textOf(input.name);
      if (!entityName || !attributeName) {
        return failure(
          `속성 추가 실패: entityName(${entityName || '없음'})과 attributeName(${attributeName || '없음'})이 필요합니다. list_entities 도구로 엔터티 목록을 먼저 확인하세요.`,
        );
      }
      const dataType = textOf(input.dataType) || 'VARCHAR';
      const dataLength = input.dataLength || lengthFor(dataType);
      const attribute = { ...input, attributeName, dataType, dataLength };
      return addTo(
        [attribute],
        target,
        model,
        `속성 "${attributeName}" 추가 실패`,
        (name) => `속성 "${attributeName}"이(가) 엔터티 "${name}"에 추가되었습니다.`,
      );
    },
  },

  update_attribute: {
    changes: [ENTITY],
    needs: ['entityName', 'attributeName'],
    run(input, model) {
      const [entityName, attributeName] = [textOf(input.entityName), textOf(input.attributeName)];
      const failed = `속성 "${attributeName}" 수정 실패`;
      const { missing, entityId, item } = findTarget(input, model, failed);
      if (missing) return missing;
      const message = `엔터티 "${entityName}"의 속성 "${attributeName}"이(가) 수정되었습니다.`;
      const newName = textOf(input.newAttributeName).trim();
      const isTaken =
        !!newName &&
        newName !== item.text &&
        attributesOf(model, entityId).some(({ text }) => text === newName);
      // The user is asked whether the two become one.
      if (isTaken) return tell(renameAttribute(entityId, item.id, newName), message, failed);
      const dataType = textOf(input.dataType);
      const hasOtherType = dataType && readType({ dataType }).generic !== readType(item).generic;
      const dataLength = input.dataLength ?? (hasOtherType ? lengthFor(dataType) : undefined);
      const { items } = updateAttribute(model, { ...input, dataLength, newAttributeName: newName, entityId });
      const answer = changeItems(entityId, (present) => items ?? present);
      return tellUpdate(answer, model, message, failed);
    },
  },

  delete_attribute: {
    changes: [ENTITY],
    needs: ['entityName', 'attributeName'],
    run(input, model) {
      const [entityName, attributeName] = [textOf(input.entityName), textOf(input.attributeName)];
      const failed = `속성 "${attributeName}" 삭제 실패`;
      const { missing, entityId, item } = findTarget(input, model, failed);
      if (missing) return missing;
      const message = `엔터티 "${entityName}"에서 속성 "${attributeName}"이(가) 삭제되었습니다.`;
      return tell(deleteAttribute(entityId, item.id), message, failed);
    },
  },
};
