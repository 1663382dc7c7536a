import {
  type EntityAnswers,
  type EntityQuestion,
  readByIndex,
  recordsIn,
  textsIn,
  writeSubject,
} from '@/analysis/structure/frame/askAboutEntities';
import { type Attribute, attributeNameOf, type Entity, nameOf } from '@/analysis/structure/readEntities';
import { isRecord } from '@/core/support/nested';
import { textOf } from '@/model/records/names';

/** Attributes that could identify the entity. */
export interface CandidateKey {
  /** "natural", "composite", or whatever else the language model calls it. */
  type: string;
  attributes: string[];
  confidence: string;
  pros: string[];
  cons: string[];
  recommendation: string;
}

/** A candidate that is worth a UNIQUE constraint. */
export interface AlternateKey {
  attributes: string[];
  /** Ids of these attributes, whose names may change later. */
  ids: string[];
  reason: string;
}

export interface EntityKeyAnalysis {
  currentPKAnalysis: { isAppropriate: boolean; reason: string };
  candidateKeys: CandidateKey[];
  alternateKeys: AlternateKey[];
  alternateKeySummary: string;
  summary: string;
  isLocalAnalysis?: boolean;
}

export interface KeyAnalysisEntry {
  entityId: string;
  entityName: string;
  analysis: EntityKeyAnalysis;
}

export interface CandidateKeyAnalysisResult extends Omit<EntityAnswers<EntityKeyAnalysis>, 'answers'> {
  results: KeyAnalysisEntry[];
}

/** `all` are the entities of the model: what identifies one of them is no key of another. */
export const candidateKeyQuestion = (all: Entity[]): EntityQuestion<EntityKeyAnalysis> => ({
  system:
    '당신은 데이터 모델링 전문가입니다. 엔터티의 속성을 분석하여 후보키를 도출해주세요. 반드시 JSON 배열 형식으로만 응답하세요.',
  prompt: writePrompt,
  read: (reply, batch) =>
    readByIndex(reply, batch).map((element, i) => element && readAnalysis(element, batch[i])),
  locally: localAnalysis(all),
  msPerEntity: 10_000,
  leastMs: 60_000,
  pauseMs: 500,
});

/** "1. 고객번호 (CUST_NO) [VARCHAR] [PK] [NOT NULL]" */
export const describeAttribute = (attribute: Attribute, index: number): string =>
  [
    `${index + 1}. ${attribute.name}`.trim(),
    attribute.physicalName && `(${attribute.physicalName})`,
    attribute.dataType && `[${attribute.dataType}]`,
    attribute.isIdentifier && '[PK]',
    attribute.isNotNull && '[NOT NULL]',
    attribute.isUnique && '[UNIQUE]',
  ]
    .filter(Boolean)
    .join(' ');

const writeAnswerForm = (batch: Entity[]): string => `[
  {
    ${writeSubject(batch)},
    "currentPKAnalysis": { "isAppropriate": true|false, "reason": "현재 PK에 대한 평가" },
    "candidateKeys": [
      {
        "type": "natural|composite",
        "attributes": ["속성명"],
        "confidence": "high|medium|low",
        "pros": ["장점"],
        "cons": ["단점"],
        "recommendation": "권고"
      }
    ],
    "alternateKeyRecommendation": {
      "hasAlternateKey": true|false,
      "alternateKeys": [{ "attributes": ["속성명"], "reason": "근거" }],
      "summary": "대체키 요약"
    },
    "summary": "분석 요약"
  }
]`;

function writePrompt(batch: Entity[]): string {
  const entities = batch.map((entity, index) => {
    const physical = entity.physicalName && ` (${entity.physicalName})`;
    const attributes = entity.attributes.map(describeAttribute).join('\n') || '없음';
    return `### ${index + 1}. ${nameOf(entity)}${physical}\n속성:\n${attributes}`;
  });
  return [
    `다음 ${batch.length}개 엔터티의 후보키를 도출해주세요.`,
    '## 속성 표기법 설명\n- [PK]: 현재 기본키\n- [NOT NULL]: 필수 속성\n- [UNIQUE]: 값이 유일한 속성',
    '**중요**: [PK]로 표시된 속성은 이미 기본키입니다. 이를 currentPKAnalysis에 반영하세요.',
    `## 분석 대상 엔터티 목록\n${entities.join('\n\n')}`,
    [
      '## 후보키 도출 기준',
      '1. 유일성: 모든 행을 구별할 수 있다',
      '2. 최소성: 어느 속성도 뺄 수 없다',
      '3. 안정성: 값이 거의 바뀌지 않는다',
      '4. 단순성: 속성이 적고 짧다',
      '5. NOT NULL: 빈 값이 없다',
    ].join('\n'),
    [
      '## 용어 정의',
      '- 후보키: 행을 유일하게 식별할 수 있는 최소한의 속성 집합',
      '- 기본키(PK): 후보키 중에서 선택된 대표 키',
      '- 대체키(Alternate Key): PK로 선택되지 않은 후보키. UNIQUE 제약조건으로 활용할 수 있다',
    ].join('\n'),
    `## 응답 형식\n반드시 아래 JSON 배열 형식으로만 응답해주세요:\n${writeAnswerForm(batch)}`,
  ].join('\n\n');
}

/** Reads what a reply says of one entity; nothing where no word can be read, so that an earlier answer stands. */
function readAnalysis(element: Record<string, unknown>, entity: Entity): EntityKeyAnalysis | undefined {
  const current = isRecord(element.currentPKAnalysis) ? element.currentPKAnalysis : {};
  const alternate = isRecord(element.alternateKeyRecommendation) ? element.alternateKeyRecommendation : {};
  const given = recordsIn(element.candidateKeys).map((key) => ({
    type: textOf(key.type),
    attributes: textsIn(key.attributes),
    confidence: textOf(key.confidence),
    pros: textsIn(key.pros),
    cons: textsIn(key.cons),
    recommendation: textOf(key.recommendation),
  }));
  const recommended = recordsIn(alternate.hasAlternateKey === false ? [] : alternate.alternateKeys)
    .map((key) => {
      const names = textsIn(key.attributes);
      return { attributes: names, ids: idsOfNames(names, entity), reason: textOf(key.reason) };
    })
    // Language models make names up, and such a key could never be applied.
    .filter(({ ids }) => ids.length > 0);
  const candidateKeys = excludePrimaryKey(given, entity);
  const summary = textOf(element.summary);
  const reason = textOf(current.reason);
  const hasKeys = [...given, ...recommended].some((key) => key.attributes.length > 0);
  if (!hasKeys && !reason && !summary) return;
  return {
    currentPKAnalysis: {
      isAppropriate: current.isAppropriate !== false,
      reason: reason || '분석 불가',
    },
    candidateKeys,
    alternateKeys: excludePrimaryKey(recommended, entity),
    alternateKeySummary: textOf(alternate.summary),
    // What the text counts has to agree with the list below it.
    summary: given.length > 0 ? summary.replace(/\d+(?=개 후보키)/, String(candidateKeys.length)) : summary,
  };
}

/** The primary key itself is no candidate, in whatever order and by whatever names the language model tells it. */
function excludePrimaryKey<Key extends AlternateKey | CandidateKey>(keys: Key[], entity: Entity): Key[] {
  const primary = new Set(entity.attributes.filter((item) => item.isIdentifier).map(({ id }) => id));
  return keys.filter(({ attributes }) => {
    const ids = idsOfNames(attributes, entity);
    return ids.length === 0 || ids.length !== primary.size || !ids.every((id) => primary.has(id));
  });
}

const KEY_WORDS = /id|코드|번호/;
const PHYSICAL_KEY_WORDS = /id|cd|no/;

/** How the number or the code of an entity is called, behind its name or alone. */
const OWN_KEY = /^[ _]?(번호|코드|ID|NO|NUM|CD|CODE)$/i;
const MAIL_ADDRESS = /^[ _]?(이메일|메일|전자우편|(E[-_]?)?MAIL)[ _]?(주소|ADDR|ADDRESS)?$/i;

/** What follows the entity's name in the name of an attribute; the whole name when it begins otherwise. */
const ownPart = ({ name, physicalName }: Attribute, entity: Entity): string => {
  const [own, whole] = name ? [entity.name, name] : [entity.physicalName, physicalName];
  return own && whole.startsWith(own) ? whole.slice(own.length) : whole;
};

function localAnalysis(all: Entity[]) {
  const identifiers = new Set(
    all.flatMap(({ attributes }) =>
      attributes.filter(({ isIdentifier }) => isIdentifier).map(attributeNameOf),
    ),
  );
  /** Whether the name alone says that no two rows share the value. */
  const isUniqueByName = (attribute: Attribute, entity: Entity): boolean => {
    if (attribute.isForeignKey || attribute.isUnique) return false;
    const part = ownPart(attribute, entity);
    const isOfOthers = part === attributeNameOf(attribute) && identifiers.has(part);
    return !isOfOthers && (OWN_KEY.test(part) || MAIL_ADDRESS.test(part));
  };
  return (entity: Entity) => analyseLocally(entity, (attribute) => isUniqueByName(attribute, entity));
}

function analyseLocally(
  { attributes }: Entity,
  isRecommended: (attribute: Attribute) => boolean,
): EntityKeyAnalysis {
  const primaryCount = attributes.filter(({ isIdentifier }) => isIdentifier).length;
  const others = attributes.filter(({ isIdentifier }) => !isIdentifier);
  const isConstrained = (attribute: Attribute) => attribute.isUnique || attribute.isNotNull;
  const isNamedLikeKey = ({ name, physicalName }: Attribute) =>
    KEY_WORDS.test(name.toLowerCase()) || PHYSICAL_KEY_WORDS.test(physicalName.toLowerCase());
  const candidate = (attribute: Attribute) => ({
    type: 'natural',
    attributes: [attributeNameOf(attribute)],
    confidence: 'medium',
  });
  const candidateKeys: CandidateKey[] = [
    ...others.filter(isConstrained).map((attribute) => ({
      ...candidate(attribute),
      pros: ['유일성 보장 가능', '업무적 의미 있음'],
      cons: ['값 변경 가능성'],
      recommendation: '검토 필요',
    })),
    ...others
      .filter((attribute) => !isConstrained(attribute) && isNamedLikeKey(attribute))
      .map((attribute) => ({
        ...candidate(attribute),
        pros: ['식별자 역할 가능'],
        cons: ['유일성 검증 필요'],
        recommendation: '유일성 확인 후 사용',
      })),
  ];
  const alternateKeys = others.filter(isRecommended).map((attribute) => ({
    attributes: [attributeNameOf(attribute)],
    ids: [attribute.id],
    reason: 'UNIQUE 제약조건으로 활용 가능',
  }));
  const count = alternateKeys.length;
  return {
    currentPKAnalysis: {
      isAppropriate: primaryCount > 0,
      reason:
        primaryCount === 0 ? 'PK가 정의되지 않음' : primaryCount > 2 ? '복합 PK가 복잡함' : 'PK가 적절함',
    },
    candidateKeys,
    alternateKeys,
    alternateKeySummary:
      count > 0
        ? `${count}개의 대체키 후보가 있습니다. UNIQUE 제약조건으로 활용 가능합니다.`
        : 'PK 외에 추가적인 대체키 후보가 없습니다.',
    summary: `${candidateKeys.length}개 후보키 도출됨. ${count > 0 ? `${count}개 대체키 후보 있음.` : ''}`,
    isLocalAnalysis: true,
  };
}

/**
 * The attributes of a key by their ids. None at all when a name is borne by no attribute: the rest of the key would
 * forbid more than was meant.
 */
function idsOfNames(names: string[], { attributes }: Entity): string[] {
  const idOf = (name: string) => {
    const wanted = name.trim().toLowerCase();
    const bears = (own: string) => own.toLowerCase() === wanted;
    // Some language models repeat the line of the question, or a part of it: "1. 고객번호 (CUST_NO) [VARCHAR]".
    const bare = wanted.replace(/^\d+\. | \[.*\]$|\s/g, '');
    const isCalled = ({ name: own, physicalName }: Attribute) =>
      [own, physicalName, `${own}(${physicalName})`].some(
        (text) => text.toLowerCase().replace(/\s/g, '') === bare,
      );
    return (
      attributes.find((item) => bears(item.name)) ??
      attributes.find((item) => bears(item.physicalName)) ??
      attributes.find(isCalled)
    )?.id;
  };
  const ids = [...new Set(names.map(idOf))];
  return ids.includes(undefined) ? [] : (ids as string[]);
}

/** The alternate keys whose attributes the model still has, by entity, and the names of the others. */
export function sortOutKeys(entries: KeyAnalysisEntry[], entities: Entity[]) {
  const attributeIds = new Map(
    entities.map(({ id, attributes }) => [id, new Set(attributes.map((item) => item.id))]),
  );
  const keys = new Map<string, string[][]>();
  const gone: string[] = [];
  for (const { entityId, entityName, analysis } of entries) {
    const isThere = ({ ids }: AlternateKey) => ids.every((id) => attributeIds.get(entityId)?.has(id));
    const present = analysis.alternateKeys.filter(isThere);
    keys.set(
      entityId,
      present.map(({ ids }) => ids),
    );
    for (const key of analysis.alternateKeys) {
      if (!present.includes(key)) gone.push(`${entityName}(${key.attributes.join(', ')})`);
    }
  }
  return { keys, gone };
}
