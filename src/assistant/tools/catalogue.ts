import type { ToolParameter, ToolSchema } from './records';

const parameter =
  (type: ToolParameter['type']) =>
  (description: string, given?: ToolParameter['default']): ToolParameter => ({
    type,
    description,
    ...(given === undefined ? {} : { default: given }),
  });
const text = parameter('string');
const flag = parameter('boolean');
const number = parameter('number');
const texts = (description: string): ToolParameter => ({
  type: 'array',
  description,
  items: { type: 'string' },
});

const tool = (
  name: string,
  description: string,
  properties: ToolSchema['parameters']['properties'],
  required?: string[],
): ToolSchema => ({
  name,
  description,
  parameters: { type: 'object', properties, ...(required && { required }) },
});

const TOOL_SCHEMAS: ToolSchema[] = [
  tool(
    'create_model',
    '새로운 데이터 모델을 생성합니다.',
    {
      modelName: text('모델 이름'),
      modelDescription: text('모델 설명', ''),
    },
    ['modelName'],
  ),
  tool(
    'add_entity',
    '현재 활성화된 모델에 새로운 엔터티를 추가합니다.',
    {
      entityName: text('엔터티 이름'),
      physicalName: text('엔터티 물리명', ''),
      entityDescription: text('엔터티 설명', ''),
    },
    ['entityName'],
  ),
  tool(
    'add_attribute',
    '새로운 속성을 추가합니다.',
    {
      entityName: text('엔터티 이름'),
      attributeName: text('속성 이름'),
      isIdentifier: flag('식별속성 여부'),
      physicalName: text('속성 물리명', ''),
      attributeDescription: text('속성 설명', ''),
      dataType: text('데이터 타입 (선택)'),
      dataLength: text('데이터 길이 (선택)'),
    },
    ['entityName', 'attributeName'],
  ),
  tool(
    'add_relationship',
    '사용자가 지정한 두 엔터티 간에 관계선(식별관계/비식별관계)을 직접 추가합니다. source=부모(1측), target=자식(M측). 예: "고객과 주문" → source=고객, target=주문',
    {
      sourceEntityName: text('부모(1측) 엔터티 이름. "A와 B 간에 관계" 에서 A가 부모'),
      targetEntityName: text('자식(M측) 엔터티 이름. "A와 B 간에 관계" 에서 B가 자식'),
      relationType: text('관계 유형 (IR: 식별관계, NR: 비식별관계)', 'IR'),
    },
    ['sourceEntityName', 'targetEntityName'],
  ),
  tool(
    'delete_entity',
    '지정된 엔터티를 삭제합니다. "OO엔터티를 삭제해줘" 요청에 사용합니다.',
    {
      entityName: text('엔터티 이름'),
    },
    ['entityName'],
  ),
  tool(
    'delete_relationship',
    '두 엔터티 간의 관계를 삭제합니다.',
    {
      sourceEntityName: text('관계의 출발점이 되는 엔터티 이름'),
      targetEntityName: text('관계의 도착점이 되는 엔터티 이름'),
    },
    ['sourceEntityName', 'targetEntityName'],
  ),
  tool(
    'update_entity',
    '엔터티의 이름, 물리명, 설명을 수정합니다.',
    {
      entityName: text('수정할 엔터티의 현재 이름'),
      newEntityName: text('새로운 엔터티 이름'),
      newPhysicalName: text('새로운 물리명'),
      entityDescription: text('새로운 설명'),
    },
    ['entityName'],
  ),
  tool(
    'update_attribute',
    '속성의 이름, 물리명, 데이터타입, 식별자여부 등을 수정합니다.',
    {
      entityName: text('속성이 속한 엔터티 이름'),
      attributeName: text('수정할 속성의 현재 이름'),
      newAttributeName: text('새로운 속성 이름'),
      newPhysicalName: text('새로운 물리명'),
      dataType: text('새로운 데이터 타입'),
      dataLength: text('새로운 데이터 길이'),
      isIdentifier: flag('식별자 여부'),
      attributeDescription: text('새로운 속성 설명'),
    },
    ['entityName', 'attributeName'],
  ),
  tool(
    'delete_attribute',
    '엔터티에서 속성을 삭제합니다.',
    {
      entityName: text('속성이 속한 엔터티 이름'),
      attributeName: text('삭제할 속성 이름'),
    },
    ['entityName', 'attributeName'],
  ),
  tool(
    'update_relationship',
    '두 엔터티 간의 관계 유형을 수정합니다 (식별관계 ↔ 비식별관계).',
    {
      sourceEntityName: text('관계의 출발점 엔터티 이름'),
      targetEntityName: text('관계의 도착점 엔터티 이름'),
      newRelationType: text('새로운 관계 유형 (IR: 식별관계, NR: 비식별관계)'),
    },
    ['sourceEntityName', 'targetEntityName', 'newRelationType'],
  ),
  tool(
    'list_entities',
    '현재 모델의 엔터티 목록을 조회합니다. 각 엔터티의 이름, 물리명, 설명, 속성 수, 관계 수를 포함합니다. includeAttributes=true이면 속성 상세도 함께 표시합니다.',
    {
      includeAttributes: flag('각 엔터티의 속성 목록도 포함할지 여부', false),
    },
    [],
  ),
  tool('get_model_info', '현재 모델의 전체 정보(엔터티 목록, 관계 수 등)를 조회합니다.', {}),
  tool(
    'get_entity_info',
    '특정 엔터티의 상세 정보(속성 목록, 관계 등)를 조회합니다.',
    {
      entityName: text('조회할 엔터티 이름'),
    },
    ['entityName'],
  ),
  tool(
    'get_attribute_info',
    '특정 속성의 상세 정보를 조회합니다.',
    {
      entityName: text('속성이 속한 엔터티 이름'),
      attributeName: text('조회할 속성 이름'),
    },
    ['entityName', 'attributeName'],
  ),
  tool(
    'generate_ddl',
    '현재 모델의 DDL(CREATE TABLE 문)을 생성합니다.',
    {
      dbType: text('데이터베이스 종류 (mysql, oracle, postgresql 등)', 'mysql'),
      includeComments: flag('주석 포함 여부', true),
      includeFK: flag('외래키 제약조건 포함 여부', true),
    },
    [],
  ),
  tool('suggest_normalization', '현재 모델의 정규화 상태를 분석하고 개선 제안을 합니다.', {}),
  tool(
    'infer_relationships',
    '속성 이름 패턴을 자동 분석하여 가능한 관계를 추정합니다. "관계를 자동으로 찾아줘", "관계 추정해줘" 요청에만 사용합니다. 사용자가 직접 두 엔터티를 지정한 경우 이 도구가 아닌 add_relationship을 사용하세요.',
    {
      maxResults: number('최대 추정 결과 수 (기본값: 5)', 5),
    },
    [],
  ),
  tool(
    'add_unconfirmed_relationship',
    '두 엔터티 간의 미확정 관계를 추가합니다. 점선으로 표시됩니다.',
    {
      sourceEntityName: text('관계의 출발점이 되는 엔터티 이름'),
      targetEntityName: text('관계의 도착점이 되는 엔터티 이름'),
      relationType: text('관계 유형 (IR: 식별관계, NR: 비식별관계)', 'NR'),
    },
    ['sourceEntityName', 'targetEntityName'],
  ),
  tool(
    'add_inferred_relationships',
    '추정된 참조관계를 미확정 관계로 일괄 추가합니다.',
    {
      maxResults: number('추가할 최대 관계 수 (기본값: 5)', 5),
    },
    [],
  ),
  tool(
    'move_entity',
    '엔터티의 위치를 이동합니다.',
    {
      entityName: text('이동할 엔터티 이름'),
      x: number('새로운 X 좌표'),
      y: number('새로운 Y 좌표'),
    },
    ['entityName', 'x', 'y'],
  ),
  tool(
    'get_entity_positions',
    '지정된 엔터티들의 현재 위치 좌표를 조회합니다.',
    {
      entityNames: texts('조회할 엔터티 이름 배열'),
    },
    ['entityNames'],
  ),
  tool(
    'search_entities_by_attribute',
    '특정 속성명을 포함하는 엔터티 목록을 검색합니다.',
    {
      attributeName: text('검색할 속성명 (부분 일치 가능)'),
      exactMatch: flag('정확히 일치하는 속성만 검색할지 여부', false),
      caseSensitive: flag('대소문자 구분 여부', false),
    },
    ['attributeName'],
  ),
  tool(
    'search_entities',
    '엔터티명으로 엔터티를 검색합니다.',
    {
      entityName: text('검색할 엔터티명 (부분 일치 가능)'),
      exactMatch: flag('정확히 일치하는 엔터티만 검색할지 여부', false),
      caseSensitive: flag('대소문자 구분 여부', false),
    },
    ['entityName'],
  ),
  tool(
    'find_duplicate_attributes',
    '엔터티 내에서 중복된 속성명(논리명 또는 물리명)을 찾습니다. 하나의 테이블에 동일한 속성명이 있는 경우를 검출합니다.',
    {
      checkPhysicalName: flag('물리명 중복도 검사할지 여부', true),
      checkLogicalName: flag('논리명 중복도 검사할지 여부', true),
      entityName: text('특정 엔터티만 검사 (비워두면 전체 검사)'),
    },
    [],
  ),
  tool(
    'delete_duplicate_attributes',
    '이전 find_duplicate_attributes 검색 결과를 기반으로 중복 속성을 삭제합니다. 삭제 전 자동으로 백업이 생성됩니다.',
    {
      confirm: flag('삭제 확인 (true로 설정해야 실제 삭제됨)', false),
    },
    ['confirm'],
  ),
  tool(
    'restore_before_delete',
    '삭제 전 백업된 상태로 모델을 복원합니다. delete_duplicate_attributes 실행 전 상태로 되돌립니다.',
    {
      confirm: flag('복원 확인 (true로 설정해야 실제 복원됨)', false),
    },
    ['confirm'],
  ),
];

/**
 * What a language model is told it can do here. Its choice of a tool hangs on these words. A default only tells
 * it what happens when it says nothing.
 */
export const getToolSchemas = (): ToolSchema[] => TOOL_SCHEMAS;
