/*
 * Answers questions about the model without changing it. The lookup tools read their input, let a
 * function from the queries collect the facts and return them twice: as Korean Markdown in
 * `message` and as an object in `data`. Some add the result of `asTable` to that object. A search
 * without a hit is still a success, whereas asking for one entity or attribute that does not exist
 * is a failure.
 */
import { textOf } from '@/model/records/names';
import {
  type AttributeSummary,
  getAttributeInfo,
  getEntityInfo,
  getEntityList,
  getEntityPositions,
  getModelInfo,
  type SearchOptions,
  searchEntities,
  searchEntitiesByAttribute,
} from './queries';
import type { ToolInput } from './records';
import { asTable } from './resultCsv';
import { failure, joinLines, type ToolTable } from './tool';

/**
 * VARCHAR with length 20 gives VARCHAR(20), and DATE without a length stays DATE. Without a type
 * the result is empty, even if there is a length.
 */
const typeOf = ({ dataType, dataLength }: Pick<AttributeSummary, 'dataType' | 'dataLength'>): string =>
  dataType && dataLength ? `${dataType}(${dataLength})` : dataType;

const keyMark = ({ isIdentifier }: AttributeSummary): string => (isIdentifier ? '🔑 ' : '');

const describeAttribute = (item: AttributeSummary): string =>
  `${keyMark(item)}${item.attributeName} (${item.physicalName}) - ${typeOf(item)}`;

/**
 * Only a real `true` switches an option on; the text 'true' does not. By default a search finds
 * parts of names and ignores case.
 */
const searchOptions = ({ exactMatch, caseSensitive }: ToolInput): SearchOptions => ({
  exactMatch: exactMatch === true,
  caseSensitive: caseSensitive === true,
});

/** Tools that look things up in the model. */
export const queryTools: ToolTable = {
  list_entities: {
    changes: false,
    run({ includeAttributes }, model) {
      // Attributes are listed only on request; otherwise the entries have none and the message
      // shows just the counts.
      const list = getEntityList(model, includeAttributes === true);
      const { modelName, entityCount, entities } = list;
      const data = { ...list };
      if (entityCount === 0) {
        return { success: true, message: `모델 "${modelName}"에 엔터티가 없습니다.`, data };
      }
      // An empty physical name leaves no empty brackets behind.
      const inBrackets = (text: string) => text && ` (${text})`;
      const message = joinLines(
        `📋 **모델 "${modelName}" 엔터티 목록 (${entityCount}개)**`,
        '',
        ...entities.flatMap((entity, i) => [
          `**${i + 1}. ${entity.entityName}**${inBrackets(entity.physicalName)}`,
          !!entity.entityDescription && `   설명: ${entity.entityDescription}`,
          `   속성: ${entity.attributeCount}개, 관계: ${entity.relationshipCount}개`,
          ...(entity.attributes ?? []).map((item, k) => {
            const type = typeOf(item);
            const name = item.attributeName + inBrackets(item.physicalName);
            // Three blanks stand in for the key mark, so that plain attributes are indented too.
            // Without a type the dash is left out as well.
            return `${keyMark(item) || '   '}${k + 1}) ${name}${type && ` - ${type}`}`;
          }),
          '',
        ]),
      );
      return { success: true, message, data };
    },
  },

  get_model_info: {
    changes: false,
    run(_input, model) {
      const info = getModelInfo(model);
      const message = joinLines(
        '📊 **모델 정보**',
        `- 모델명: ${info.modelName}`,
        `- 설명: ${info.modelDescription || '(없음)'}`,
        `- 엔터티 수: ${info.entityCount}개`,
        `- 관계 수: ${info.relationshipCount}개`,
        '',
        info.entityCount > 0 && '**엔터티 목록:**',
        ...info.entities.map(
          (entity, i) =>
            `${i + 1}. ${entity.entityName} (${entity.physicalName}) - 속성 ${entity.attributeCount}개`,
        ),
      );
      // The fields from `asTable` are spread last, so they would win over fields of the same name
      // in `info`.
      return { success: true, message, data: { ...info, ...asTable('model_info', model, info) } };
    },
  },

  get_entity_info: {
    changes: false,
    needs: ['entityName'],
    run(input, model) {
      const searchTerm = textOf(input.entityName);
      const info = getEntityInfo(model, searchTerm);
      if (!info) return failure(`엔터티 "${searchTerm}"을(를) 찾을 수 없습니다.`);
      const { attributes, relationships } = info;
      // The headings for attributes and relationships appear only if there is something to list
      // below them.
      const message = joinLines(
        `📋 **엔터티: ${info.entityName}**`,
        `- 물리명: ${info.physicalName}`,
        `- 설명: ${info.entityDescription || '(없음)'}`,
        '',
        attributes.length > 0 && `**속성 목록 (${attributes.length}개):**`,
        ...attributes.map((item, i) => `${i + 1}. ${describeAttribute(item)}`),
        ...(relationships.length > 0 ? ['', `**관계 (${relationships.length}개):**`] : []),
        ...relationships.map(
          ({ direction, relatedEntity, relationType, status }, i) =>
            `${i + 1}. ${direction === 'outgoing' ? '→' : '←'} ${relatedEntity} (${relationType}${status ? `, ${status}` : ''})`,
        ),
      );
      // `searchTerm` keeps the name as it was asked for, which may differ from `info.entityName`
      // in blanks and case.
      return {
        success: true,
        message,
        data: { ...info, searchTerm, ...asTable('entity_info', model, info) },
      };
    },
  },

  get_attribute_info: {
    changes: false,
    needs: ['entityName', 'attributeName'],
    run(input, model) {
      const [entityName, attributeName] = [textOf(input.entityName), textOf(input.attributeName)];
      const info = getAttributeInfo(model, entityName, attributeName);
      // The query returns undefined both for an unknown entity and for an unknown attribute, so
      // the message names the two together.
      if (!info) {
        return failure(`엔터티 "${entityName}"에서 속성 "${attributeName}"을(를) 찾을 수 없습니다.`);
      }
      const message = [
        `📌 **속성: ${info.attributeName}**`,
        `- 물리명: ${info.physicalName}`,
        `- 데이터 타입: ${typeOf(info)}`,
        `- 구분: ${info.isIdentifier ? '🔑 식별자' : '일반 속성'}`,
        `- 설명: ${info.attributeDescription || '(없음)'}`,
      ].join('\n');
      return { success: true, message, data: { ...info } };
    },
  },

  get_entity_positions: {
    changes: false,
    needs: ['entityNames'],
    run({ entityNames }, model) {
      // Entries that give no text are dropped. A name of blanks only stays in the list and is
      // reported as not found.
      const names = Array.isArray(entityNames) ? entityNames.map(textOf).filter(Boolean) : [];
      const result = getEntityPositions(model, names);
      const data = { ...result };
      // One unknown name turns the whole answer into a failure, but `data` still carries the
      // places of the others. If no names are left, this is no failure, and the message lists no
      // places.
      if (!result.success) {
        return { ...failure(`다음 엔터티를 찾을 수 없습니다: ${result.notFound.join(', ')}`), data };
      }
      // The places come from an object keyed by name, so a name asked for twice is shown once.
      const places = Object.entries(result.positions).map(([name, { x, y }]) => `- ${name}: (${x}, ${y})`);
      return { success: true, message: joinLines('📍 **엔터티 위치 정보**', ...places), data };
    },
  },

  search_entities_by_attribute: {
    changes: false,
    needs: ['attributeName'],
    run(input, model) {
      const searchTerm = textOf(input.attributeName);
      // Only the attributes that match are returned, not all those of the entity, and the message
      // lists the same ones.
      const results = searchEntitiesByAttribute(model, searchTerm, searchOptions(input));
      const message =
        results.length === 0
          ? `🔍 속성명 "${searchTerm}"을(를) 포함한 엔터티가 없습니다.`
          : joinLines(
              `🔍 **속성 검색 결과: "${searchTerm}"**`,
              `- 발견된 엔터티: ${results.length}개`,
              '',
              ...results.flatMap(({ entityName, physicalName, matchedAttributes }, i) => [
                `**${i + 1}. ${entityName}** (${physicalName})`,
                ...matchedAttributes.map((item) => `   - ${describeAttribute(item)}`),
              ]),
            );
      return {
        success: true,
        message,
        data: { results, searchTerm, ...asTable('attribute', model, results) },
      };
    },
  },

  search_entities: {
    changes: false,
    needs: ['entityName'],
    run(input, model) {
      const searchTerm = textOf(input.entityName);
      // The term is compared with the logical and the physical name of an entity; one match is
      // enough. The counts in the message cover all its named attributes.
      const results = searchEntities(model, searchTerm, searchOptions(input));
      const message =
        results.length === 0
          ? `🔍 엔터티명 "${searchTerm}"을(를) 포함한 엔터티가 없습니다.`
          : joinLines(
              `🔍 **엔터티 검색 결과: "${searchTerm}"**`,
              `- 발견된 엔터티: ${results.length}개`,
              '',
              ...results.map(
                ({ entityName, physicalName, attributeCount, identifierCount }, i) =>
                  `${i + 1}. **${entityName}** (${physicalName}) - 속성 ${attributeCount}개, 식별자 ${identifierCount}개`,
              ),
            );
      return { success: true, message, data: { results, searchTerm, ...asTable('entity', model, results) } };
    },
  },

  /** Some gateways propose their answer as a call. */
  echo: {
    changes: false,
    needs: ['message'],
    // Returns the given text unchanged as the tool's message and does not look at the model.
    run: ({ message }) => ({ success: true, message: textOf(message) }),
  },
};
