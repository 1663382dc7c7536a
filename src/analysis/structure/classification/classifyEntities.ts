import {
  type ClassificationCategory,
  defaultEntityClassificationCriteria,
} from '@/analysis/criteria/classificationCriteria';
import {
  type EntityAnswers,
  type EntityQuestion,
  readByIndex,
  writeSubject,
} from '@/analysis/structure/frame/askAboutEntities';
import { type Attribute, attributeNameOf, type Entity, nameOf } from '@/analysis/structure/readEntities';
import { textOf } from '@/model/records/names';

export type ClassificationCriteria = typeof defaultEntityClassificationCriteria;

/** Into which business area and kind an entity falls. */
export interface Classification {
  domainKey: string;
  domainName: string;
  subjectAreaName: string;
  typeKey: string;
  typeName: string;
  businessName: string;
  confidence: string;
  reason: string;
  /** By keywords, without a language model. */
  isLocalClassification?: boolean;
}

export interface ClassificationEntry {
  entityId: string;
  entityName: string;
  classification: Classification;
  /** Empty when the entity may keep its name. */
  namingSuggestion: string;
}

export interface EntityClassificationResult extends Omit<EntityAnswers<Classification>, 'answers'> {
  results: ClassificationEntry[];
}

export const classificationQuestion = (criteria: ClassificationCriteria): EntityQuestion<Classification> => ({
  system:
    '당신은 데이터 모델링 전문가입니다. 엔터티를 분석하여 영역과 유형을 분류해주세요. 반드시 JSON 배열 형식으로만 응답하세요.',
  prompt: (batch) => writePrompt(batch, criteria),
  read: (reply, batch) => readByIndex(reply, batch).map((element) => element && readClassification(element)),
  locally: (entity) => classifyByKeywords(entity, criteria),
  msPerEntity: 5000,
  leastMs: 30_000,
  pauseMs: 500,
});

const describe = ({ name, physicalName }: Attribute): string =>
  name && physicalName ? `${name}(${physicalName})` : name || physicalName;

const listCategories = (categories: ClassificationCategory[]): string =>
  categories.map(({ key, name, description }) => `- ${key}: ${name} (${description})`).join('\n');

const writeAnswerForm = (batch: Entity[]): string => `[
  {
    ${writeSubject(batch)},
    "domainKey": "영역 카테고리의 key",
    "domainName": "영역 카테고리의 이름",
    "subjectAreaName": "엔터티의 실제 업무/주제영역 (필수, 엔터티명에서 추론)",
    "typeKey": "유형 카테고리의 key",
    "typeName": "유형 카테고리의 이름",
    "businessName": "해당하는 경우 업무 단어 (예: 연락처, 가격, 상세)",
    "confidence": "high|medium|low",
    "reason": "분류 근거"
  }
]`;

function writePrompt(batch: Entity[], criteria: ClassificationCriteria): string {
  const limit = attributeLimit(criteria);
  // Without entities it is the wording by which a run knows that the criteria have changed. Earlier versions left the limit
  // out, which mostly was the usual one.
  const tellsLimit = batch.length === 0 && limit !== defaultEntityClassificationCriteria.maxAttributesForLLM;
  const entities = batch.map((entity, index) => {
    const physical = entity.physicalName && ` (물리명: ${entity.physicalName})`;
    const attributes = entity.attributes.slice(0, limit).map(describe).join(', ');
    return `${index + 1}. 엔터티명: ${nameOf(entity)}${physical}\n   속성: ${attributes || '없음'}`;
  });
  return [
    `다음 ${batch.length}개 엔터티를 분석하여 각각의 영역과 유형을 분류해주세요.`,
    `## 분류 대상 엔터티 목록\n${entities.join('\n')}`,
    `## 영역 분류 카테고리\n${listCategories(criteria.domainClassification.categories)}`,
    `## 유형 분류 카테고리\n${listCategories(criteria.typeClassification.categories)}`,
    `## 응답 형식\n반드시 아래 JSON 배열 형식으로만 응답해주세요. 각 엔터티에 대해 순서대로 결과를 작성하세요:\n${writeAnswerForm(batch)}`,
    [
      '## 중요 사항',
      '- subjectAreaName은 반드시 작성하고, 엔터티명에서 추론하세요.',
      '- 예: "마취기록" → "마취", "주문상세" → "주문", "고객정보" → "고객", "상품가격이력" → "상품"',
    ].join('\n'),
    ...(tellsLimit ? [`속성은 ${limit}개까지`] : []),
  ].join('\n\n');
}

const attributeLimit = ({ maxAttributesForLLM }: ClassificationCriteria): number =>
  Math.max(0, maxAttributesForLLM);

function readClassification(element: Record<string, unknown>): Classification | undefined {
  const [domainKey, typeKey] = [textOf(element.domainKey), textOf(element.typeKey)];
  if (!domainKey || !typeKey) return undefined;
  return {
    domainKey,
    domainName: textOf(element.domainName) || domainKey,
    subjectAreaName: textOf(element.subjectAreaName).trim(),
    typeKey,
    typeName: textOf(element.typeName) || typeKey,
    businessName: textOf(element.businessName).trim(),
    confidence: textOf(element.confidence) || 'medium',
    reason: textOf(element.reason),
  };
}

/** Attributes speak for the area where its own name doesn't, but only that tells of what kind an entity is. */
function classifyByKeywords(entity: Entity, criteria: ClassificationCriteria): Classification {
  const words = entity.attributes.slice(0, attributeLimit(criteria)).map(attributeNameOf);
  const { domainClassification, typeClassification } = criteria;
  const domain =
    findCategory(domainClassification.categories, entity.name, ['etc']) ??
    findCategory(domainClassification.categories, words.join(' '), ['etc']);
  const type = findCategory(typeClassification.categories, entity.name, ['etc', 'basic']);
  return {
    domainKey: domain?.key ?? 'etc',
    domainName: domain?.name ?? '기타',
    subjectAreaName: '',
    typeKey: type?.key ?? 'basic',
    typeName: type?.name ?? '기본',
    businessName: '',
    confidence: 'low',
    reason: '키워드 기반 로컬 분류 (LLM 미사용)',
    isLocalClassification: true,
  };
}

function findCategory(categories: ClassificationCategory[], text: string, ignored: string[]) {
  const upper = text.toUpperCase();
  return categories.find(
    ({ key, keywords }) =>
      !ignored.includes(key) && keywords.some((keyword) => upper.includes(keyword.toUpperCase())),
  );
}

/** Names of areas that say nothing about an entity. */
const VAGUE_AREAS = ['도메인업무', '도메인', '업무', '기타', 'domainBusiness', 'etc'];

/**
 * The name that an entity would bear by its classification; empty when there is none to suggest. Keywords find a class,
 * which says too little for a name.
 */
export function suggestName(
  { subjectAreaName, domainName, businessName, typeKey, typeName, isLocalClassification }: Classification,
  { enabled, omitBasicSuffix }: { enabled: boolean; omitBasicSuffix: boolean },
): string {
  if (!enabled || isLocalClassification) return '';
  const area = subjectAreaName || (VAGUE_AREAS.includes(domainName) ? '' : domainName);
  return area + businessName + (omitBasicSuffix && typeKey === 'basic' ? '' : typeName);
}

/** The names that an entity had when it was classified, and those that were suggested for it, by whichever criteria. */
export const namesIn =
  ({ known = {} }: Partial<EntityClassificationResult> = {}) =>
  (entityId: string): string[] => {
    const given = known[entityId];
    if (!given) return [];
    const { about, names = about ? [about.name] : [], answer } = given;
    const suggested = [true, false].map((omitBasicSuffix) =>
      suggestName(answer, { enabled: true, omitBasicSuffix }),
    );
    return [...new Set([...names, ...suggested.filter(Boolean)])];
  };
