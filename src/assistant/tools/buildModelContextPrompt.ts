import type { ModelRecord } from '@/model/records/model';
import { getEntityList, modelNameOf } from './queries';

/** Up to so many entities are described with their attributes. */
const DETAILED_ENTITIES = 10;
const MAX_LENGTH = 2000;

/** What every question to the assistant tells about the model on show. */
export function buildModelContextPrompt(model: ModelRecord): string {
  const title = '\n\n[현재 모델 상태]\n';
  const { entities, entityCount } = getEntityList(model);
  if (entityCount === 0) return `${title}모델에 엔터티가 없습니다.`;
  const counts = `${title}모델명: ${modelNameOf(model)}, 엔터티: ${entityCount}개`;
  const described = entityCount > DETAILED_ENTITIES ? entities : getEntityList(model, true).entities;
  const rows = described.map(
    ({ entityName, physicalName, attributeCount, relationshipCount, attributes }) => {
      const names = attributes?.map((item) => item.attributeName + (item.isIdentifier ? '(PK)' : ''));
      const physical = physicalName && ` (${physicalName})`;
      const list = names ? `: ${names.join(', ')}` : '';
      return `- ${entityName}${physical} [속성${attributeCount}, 관계${relationshipCount}]${list}\n`;
    },
  );
  const text = `${counts}, 관계: ${model.edges.length}개\n${rows.join('')}`;
  if (text.length <= MAX_LENGTH) return text;
  return `${counts}\n엔터티: ${entities.map((entity) => entity.entityName).join(', ')}\n`;
}
