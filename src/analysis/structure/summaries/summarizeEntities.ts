/*
 * Builds the question that has entities summarised, reads the replies, and makes a plainer summary
 * from the attributes alone. summaryQuestion bundles these parts: its prompt gives the id of each
 * entity, and readSummaries uses that id to match a summary with its place in the batch.
 * summariseLocally drops attributes by the same exclusion list that the prompt quotes from.
 * addSummaries merges new results into older ones, and writeSummaryPreview shows the prompt of the
 * first batch. Nothing here sends a question or stores a result.
 */
import { placeElements } from '@/analysis/asking/placeElements';
import { readReplyJson } from '@/analysis/asking/readReplyJson';
import type { CandidateKeyAnalysisResult } from '@/analysis/structure/candidateKeys/findCandidateKeys';
import {
  BATCH_SIZE,
  type EntityAnswers,
  type EntityQuestion,
  recordsIn,
  textsIn,
} from '@/analysis/structure/frame/askAboutEntities';
import { type Attribute, attributeNameOf, type Entity, nameOf } from '@/analysis/structure/readEntities';
import { isRecord } from '@/core/support/nested';
import { textOf } from '@/model/records/names';

export interface CoreAttribute {
  logicalName: string;
  physicalName: string;
  dataType: string;
  isPrimaryKey: boolean;
  isForeignKey: boolean;
  importance: string;
  reason: string;
}

/** Ordinary attributes under one heading. */
export interface AttributeSet {
  groupName: string;
  originalAttributes: string[];
  description: string;
}

export interface EntitySummary {
  summaryDescription: string;
  businessSummary: string;
  coreAttributes: CoreAttribute[];
  groupedAttributes: AttributeSet[];
  excludedCount: number;
  /**
   * Set only by summariseLocally; readSummary leaves it out, even where a reply has such a field.
   */
  isLocalAnalysis?: boolean;
}

export interface EntitySummaryItem extends EntitySummary {
  entityId: string;
  entityName: string;
}

/** The summaries of all runs; the rest tells of the last one. */
export interface EntitySummaryResult extends Omit<EntityAnswers<EntitySummary>, 'answers'> {
  results: EntitySummaryItem[];
  modelType: string;
}

/** New summaries take the place of older ones of the same entity; the others stay. */
export function addSummaries(
  earlier: EntitySummaryItem[] = [],
  fresh: EntitySummaryItem[],
): EntitySummaryItem[] {
  // A later entry replaces the value but keeps the place of the first one with its id: earlier
  // [A1, B1] and fresh [B2, C2] give [A1, B2, C2]. Fresh must therefore come last in the spread.
  const byEntity = new Map([...earlier, ...fresh].map((summary) => [summary.entityId, summary]));
  return [...byEntity.values()];
}

/** Attributes that every table has, and that say nothing about this one. */
const COMMON = [
  ...['등록일시', '등록자', '수정일시', '수정자', '삭제여부', '사용여부', '정렬순서', '등록일'],
  ...['등록자ID', '수정일', '수정자ID', '생성일', '생성자', '변경일', '변경자'],
];
const AUDIT = [
  ...[
    'REG_DT',
    'REG_ID',
    'UPD_DT',
    'UPD_ID',
    'CRT_DT',
    'CRT_ID',
    'MOD_DT',
    'MOD_ID',
    'CREATED_AT',
    'CREATED_BY',
  ],
  ...['UPDATED_AT', 'UPDATED_BY', 'MODIFIED_AT', 'MODIFIED_BY', 'INSERT_DT', 'INSERT_ID', 'UPDATE_DT'],
  ...['UPDATE_ID', 'DEL_YN', 'USE_YN'],
];
const SYSTEM = ['ROWID', 'VERSION', 'TENANT_ID', 'PARTITION_KEY', '버전', '테넌트ID'];
const EXCLUDED = [...COMMON, ...AUDIT, ...SYSTEM];
/**
 * COMMON has 8 + 7 = 15 entries and comes first in EXCLUDED, so the prompt lists exactly these.
 * Reordering the lists or adding to COMMON changes what the model is shown.
 */
const LISTED_PATTERNS = 15;

const isExcluded = ({ name, physicalName }: Attribute): boolean => {
  // The line break keeps a pattern from matching across the end of one name and the start of the
  // other. Patterns are sought anywhere in the upper-cased text, so first_reg_dt is left out
  // through REG_DT, and a new Latin pattern must be in capitals.
  const names = `${name}\n${physicalName}`.toUpperCase();
  return EXCLUDED.some((pattern) => names.includes(pattern));
};

/** Why an attribute can't be left out; nothing for an ordinary one. */
function whyRequired(attribute: Attribute): string | undefined {
  // The first match gives the reason: an identifier that is also a foreign key reads PK here,
  // while summariseLocally still sets its isForeignKey flag.
  if (attribute.isIdentifier) return 'PK';
  if (attribute.isForeignKey) return '참조키(FK)';
  if (attribute.isUnique) return '후보키';
  return attribute.isNotNull ? 'NOT NULL' : undefined;
}

const GROUPED_LOCALLY = 5;

/**
 * Needs no language model: excluded attributes are dropped first, then whyRequired splits the rest
 * into core and ordinary ones. Six attributes with one key, one REG_DT and four ordinary ones give
 * one core attribute, a group of four and an excludedCount of 1.
 */
function summariseLocally(entity: Entity): EntitySummary {
  const kept = entity.attributes.filter((attribute) => !isExcluded(attribute));
  const coreAttributes = kept.flatMap((attribute) => {
    const reason = whyRequired(attribute);
    if (!reason) return [];
    const { physicalName, dataType, isIdentifier, isForeignKey } = attribute;
    const flags = { isPrimaryKey: isIdentifier, isForeignKey, importance: 'high', reason };
    return [{ logicalName: attributeNameOf(attribute), physicalName, dataType, ...flags }];
  });
  const ordinary = kept.filter((attribute) => !whyRequired(attribute)).map(attributeNameOf);
  const group = {
    groupName: '일반정보',
    originalAttributes: ordinary.slice(0, GROUPED_LOCALLY),
    description: '기타 속성 그룹',
  };
  // A group needs at least two ordinary attributes and names at most five. Those beyond that
  // aren't added to excludedCount, which counts only what isExcluded dropped.
  return {
    summaryDescription: `${nameOf(entity)} 엔터티는 ${coreAttributes.length}개의 핵심 속성을 포함합니다.`,
    businessSummary: `${nameOf(entity)}의 데이터를 관리합니다.`,
    coreAttributes,
    groupedAttributes: ordinary.length > 1 ? [group] : [],
    excludedCount: entity.attributes.length - kept.length,
    isLocalAnalysis: true,
  };
}

/**
 * Gives a line such as - 고객번호 (CUST_NO) [INT] [PK]; empty parts are filtered out before joining.
 * An identifier gets no [NN] beside its [PK].
 */
const describeAttribute = (attribute: Attribute): string =>
  [
    `- ${attribute.name}`.trim(),
    attribute.physicalName && `(${attribute.physicalName})`,
    attribute.dataType && `[${attribute.dataType}]`,
    attribute.isIdentifier && '[PK]',
    attribute.isForeignKey && '[FK]',
    attribute.isNotNull && !attribute.isIdentifier && '[NN]',
  ]
    .filter(Boolean)
    .join(' ');

const RULES = `## 요약 규칙

### 필수 포함 속성 (Required Attributes)
1. 기본키(PK)는 반드시 포함
2. 후보키는 반드시 포함
3. 참조키(FK)는 반드시 포함
4. NOT NULL 속성은 반드시 포함
5. 기존 분석에서 후보키나 관계 속성으로 확인된 속성은 반드시 포함

### 항상 제외 속성 (Always Exclude)
- 공통 속성: 등록일시, 수정자, 사용여부 등
- Audit 속성: REG_DT, UPD_ID 등
- 시스템 속성: VERSION, TENANT_ID 등
제외 패턴: ${EXCLUDED.slice(0, LISTED_PATTERNS).join(', ')} ...

### 그룹화 규칙
- 일반 속성은 의미가 비슷한 것끼리 "~정보" 형태의 이름으로 묶으세요. (예: 주소정보, 연락처정보)

### 기존 분석 결과 활용
- 핵심 엔터티는 summaryDescription에 핵심임을 밝히세요.
- 분류 결과는 businessSummary에 반영하세요.
- 후보키와 관계 속성은 coreAttributes에서 절대 빼지 마세요.`;

/**
 * The field names are what readSummaries and readSummary look for; a name changed here must change
 * there too, or its values are read as missing.
 */
const ANSWER_FORM = `## 응답 형식
반드시 JSON으로만 응답하고, 엔터티마다 요약을 하나씩 작성하세요:
{
  "summaries": [
    {
      "entityId": "[ID: ...]에 표시된 값",
      "entityName": "엔터티명",
      "summaryDescription": "한두 문장의 설명",
      "coreAttributes": [
        {
          "logicalName": "논리명",
          "physicalName": "물리명",
          "dataType": "데이터 타입",
          "isPrimaryKey": true,
          "isForeignKey": false,
          "importance": "high|medium|low",
          "reason": "포함한 이유"
        }
      ],
      "groupedAttributes": [
        { "groupName": "주소정보", "originalAttributes": ["속성명"], "description": "그룹 설명" }
      ],
      "excludedCount": 0,
      "businessSummary": "비즈니스 목적"
    }
  ]
}`;

type KnownKeys = Pick<CandidateKeyAnalysisResult, 'results'>;

/** `knownKeys`: what the search for keys found before. These attributes belong into a summary. */
export function summaryQuestion(knownKeys?: KnownKeys): EntityQuestion<EntitySummary> {
  // Without knownKeys the map is empty and no entity gets a hint. An attribute in several
  // candidate keys is named once: keys [A, B] and [B, C] give A, B, C.
  const keysOf = new Map(
    knownKeys?.results.map(({ entityId, analysis }) => [
      entityId,
      [...new Set(analysis.candidateKeys.flatMap(({ attributes }) => attributes))],
    ]),
  );
  // The number restarts at 1 in each batch, so it can't tell entities apart across batches; the ID
  // at the end of the heading is what readSummaries matches.
  const describe = (entity: Entity, index: number): string => {
    const physical = entity.physicalName && ` (${entity.physicalName})`;
    const attributes = entity.attributes.map(describeAttribute).join('\n') || '없음';
    const keys = keysOf.get(entity.id)?.join(', ');
    const hint =
      keys && `\n\n**[기존 분석 결과]**\n- **후보키 속성**: ${keys} \u26A0\uFE0F 요약 시 반드시 포함`;
    return `### ${index + 1}. ${nameOf(entity)}${physical} [ID: ${entity.id}]\n${attributes}${hint ?? ''}`;
  };
  return {
    system:
      '당신은 데이터 모델링 전문가입니다. 각 엔터티를 개별적으로 분석하여 요약을 생성해주세요. 반드시 JSON 형식으로만 응답하세요.',
    prompt: (batch) =>
      [
        `다음 ${batch.length}개 엔터티를 **각각 개별적으로** 분석하여 요약 정보를 생성해주세요.\n(엔터티를 합치지 말고 하나씩 따로 요약하세요.)`,
        `## 대상 엔터티 목록\n\n${batch.map(describe).join('\n\n')}`,
        RULES,
        ANSWER_FORM,
      ].join('\n\n'),
    read: readSummaries,
    locally: summariseLocally,
    msPerEntity: 15_000,
    leastMs: 60_000,
  };
}

/** Each summary belongs to the entity it names. */
function readSummaries(reply: string, batch: Entity[]): (EntitySummary | undefined)[] {
  const { summaries } = readReplyJson(reply, 'record');
  // An element that isn't a record becomes undefined rather than being removed, so the others keep
  // their positions in the list.
  const elements = Array.isArray(summaries) ? summaries.map((one) => (isRecord(one) ? one : undefined)) : [];
  return placeElements(elements, batch.length, (summary) => {
    // A summary without an id gives undefined and one with an id from outside the batch gives -1,
    // so placeElements can tell a missing id from a wrong one.
    const wanted = textOf(summary?.entityId).trim();
    return wanted ? batch.findIndex(({ id }) => id === wanted) : undefined;
  }).map((found) => found && readSummary(found));
}

/** Reads a summary in a reply; nothing where no word of it can be read, so that an earlier summary stands. */
function readSummary(summary: Record<string, unknown>): EntitySummary | undefined {
  const { excludedCount } = summary;
  // Fields are read one by one, so damaged ones don't cost the whole summary. Only a real true
  // sets a key flag, attributes and groups without a name are dropped, and an excludedCount of 2.6
  // becomes 3, while -1 or a text becomes 0.
  const read = {
    summaryDescription: textOf(summary.summaryDescription),
    businessSummary: textOf(summary.businessSummary),
    coreAttributes: recordsIn(summary.coreAttributes)
      .map((attribute) => ({
        logicalName: textOf(attribute.logicalName) || textOf(attribute.physicalName),
        physicalName: textOf(attribute.physicalName),
        dataType: textOf(attribute.dataType),
        isPrimaryKey: attribute.isPrimaryKey === true,
        isForeignKey: attribute.isForeignKey === true,
        importance: textOf(attribute.importance),
        reason: textOf(attribute.reason),
      }))
      .filter((attribute) => attribute.logicalName),
    groupedAttributes: recordsIn(summary.groupedAttributes)
      .map((group) => ({
        groupName: textOf(group.groupName),
        originalAttributes: textsIn(group.originalAttributes),
        description: textOf(group.description),
      }))
      .filter((group) => group.groupName),
    excludedCount: typeof excludedCount === 'number' && excludedCount > 0 ? Math.round(excludedCount) : 0,
  };
  const { summaryDescription, businessSummary, coreAttributes, groupedAttributes } = read;
  // excludedCount doesn't count as something said: a reply with nothing but that number gives
  // undefined.
  const says = summaryDescription || businessSummary || coreAttributes.length + groupedAttributes.length;
  return says ? read : undefined;
}

const RULE = '='.repeat(50);

/** What the language model is asked first, and how often it will be asked. */
export function writeSummaryPreview(entities: Entity[], knownKeys?: KnownKeys): string {
  if (entities.length === 0) return '선택된 엔터티가 없습니다.';
  // Rounded up, since the last batch may be partly filled; the check above keeps an empty list
  // from reading as batch 1 of 0.
  const batchCount = Math.ceil(entities.length / BATCH_SIZE);
  return [
    '=== 엔터티 개별 요약 프롬프트 미리보기 ===',
    '',
    `총 ${entities.length}개 엔터티, ${batchCount}개 배치로 처리됩니다.`,
    `(각 배치당 최대 ${BATCH_SIZE}개 엔터티)`,
    '',
    RULE,
    '',
    `[배치 1/${batchCount}]`,
    '',
    summaryQuestion(knownKeys).prompt(entities.slice(0, BATCH_SIZE)),
    ...(batchCount > 1 ? ['', RULE, '', `(이하 ${batchCount - 1}개 배치 프롬프트 생략...)`] : []),
  ].join('\n');
}
