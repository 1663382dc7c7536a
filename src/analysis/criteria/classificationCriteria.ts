/** A class that entities fall into. */
export interface ClassificationCategory {
  /** Unique in its list. "etc" takes what fits nowhere else. */
  key: string;
  /**
   * What the user sees and may change freely, as nothing is looked up by it in the list. The type
   * words in the naming examples, such as 기본 and 이력, are names like this, not keys.
   */
  name: string;
  /**
   * Tells the user what belongs in the class. That of "etc" speaks of the classes above it, which
   * fits only while it comes last.
   */
  description: string;
  /**
   * Since the first class with a fitting keyword counts, a word that is also in an earlier class
   * has no effect in a later one. The table shows the first three.
   */
  keywords: string[];
  /**
   * Names of entities that belong here. The same name may stand in both lists, as 결제내역 does,
   * because an entity gets an area and a type. The table shows the first two.
   */
  examples: string[];
  /** The name suggested for an entity of this kind may leave the kind out. */
  suffixOptional?: boolean;
}

/**
 * Fills in empty lists, so the default categories have both even when none are given. It takes no
 * `suffixOptional`; the one class that needs it, "basic", spreads the result and adds the field.
 */
const category = (
  key: string,
  name: string,
  description: string,
  keywords: string[] = [],
  examples: string[] = [],
): ClassificationCategory => ({ key, name, description, keywords, examples });

/**
 * The same object ends both lists, so changing it in place would alter both; the editing functions
 * build new objects instead. Its key has to equal `CATCH_ALL` in `categoryList`, which keeps it
 * from being deleted or given another key and puts new categories before it. It has no keywords,
 * so none can lead to it.
 */
const etc = category('etc', '기타', '위 분류에 해당하지 않는 경우');

/** Classes by business area. The first one with a fitting keyword counts. */
const domains = [
  category(
    'product',
    '상품/서비스',
    '상품, 서비스, 상품특성 등',
    ['상품', '제품', '서비스', '품목', 'PRODUCT', 'ITEM', 'SERVICE'],
    ['상품', '상품옵션', '서비스상세'],
  ),
  category(
    'customer',
    '고객',
    '고객, 고객주소, 고객연락처 등',
    ['고객', '회원', '사용자', '고객사', 'CUSTOMER', 'MEMBER', 'USER', 'CLIENT'],
    ['고객', '고객주소', '고객연락처', '회원등급'],
  ),
  category(
    'domainBusiness',
    '도메인업무',
    '접수, 신청, 계약, 계좌 등 핵심 업무',
    [
      ...['접수', '신청', '계약', '계좌', '주문', '거래', '청구', '결제'],
      ...['ORDER', 'CONTRACT', 'ACCOUNT', 'TRANSACTION'],
    ],
    ['주문', '계약', '청구', '결제내역'],
  ),
  category(
    'generalBusiness',
    '일반업무',
    '인사, 재무, 총무 등 일반 업무',
    ['인사', '재무', '총무', '급여', '자산', '예산', 'HR', 'FINANCE', 'ADMIN'],
    ['직원', '부서', '급여', '예산'],
  ),
  category(
    'system',
    '시스템공통',
    '사용자, 권한, 메뉴, 코드 등 시스템 공통',
    [
      ...['시스템', '권한', '메뉴', '코드', '로그인', '설정'],
      ...['SYSTEM', 'AUTH', 'MENU', 'CODE', 'CONFIG'],
    ],
    ['시스템사용자', '권한', '메뉴', '공통코드'],
  ),
  etc,
];

/** Classes by what kind of data an entity holds. */
const types = [
  {
    ...category(
      'basic',
      '기본',
      '주요 엔터티, 주제영역 내 최상위/상위 엔터티',
      ['기본', '마스터', 'MASTER', 'BASE'],
      ['고객', '상품', '고객기본'],
    ),
    suffixOptional: true,
  },
  category(
    'history',
    '이력',
    '갱신 가능한 속성 값에 대한 변경 이력',
    ['이력', 'HISTORY', 'HIST', 'HST'],
    ['고객상태이력', '상품가격이력'],
  ),
  category(
    'code',
    '코드',
    'Open된 목록성코드 또는 Closed 유형/분류코드',
    ['코드', '유형', '분류', '구분', 'CODE', 'TYPE', 'CLASS', 'KIND'],
    ['고객유형코드', '상품분류코드', '공통코드'],
  ),
  category(
    'standard',
    '기준',
    '업무 수행에 참조되는 업무 기준',
    ['기준', '정책', '규칙', 'STANDARD', 'RULE', 'POLICY'],
    ['배송비기준', '할인정책기준'],
  ),
  category(
    'detail',
    '명세/상세/내역',
    '기본, 코드 등의 하위 명세, 상세, 내역 및 관계',
    ['명세', '상세', '내역', '목록', 'DETAIL', 'SPEC', 'LIST', 'DTL'],
    ['주문상세', '계약명세', '결제내역'],
  ),
  category(
    'aggregate',
    '집계',
    '여러 데이터 집합을 조인한 결과 데이터',
    ['집계', '통합', 'AGGREGATE', 'MERGE', 'AGG'],
    ['매출집계', '고객거래집계'],
  ),
  category(
    'summary',
    '요약',
    '데이터 집합을 그룹핑한 결과 데이터',
    ['요약', '합계', '통계', 'SUMMARY', 'TOTAL', 'STAT'],
    ['일별매출요약', '월별실적요약'],
  ),
  category(
    'temp',
    '임시',
    '대량 배치 등을 위해 임시적으로 사용하는 데이터',
    ['임시', 'TMP', 'TEMP', 'TEMPORARY'],
    ['주문임시', '데이터임시'],
  ),
  category(
    'log',
    '로그',
    '트랜잭션 로그, 접속이력, 배치실행 로그 등',
    ['로그', '접속', '추적', 'LOG', 'TRACE', 'AUDIT'],
    ['접속로그', 'API호출로그', '배치실행로그'],
  ),
  category(
    'backup',
    '백업',
    '테이블에 대한 백업 데이터',
    ['백업', 'BAK', 'BACKUP', 'BK'],
    ['고객백업', '주문백업'],
  ),
  etc,
];

/** Into which classes entities fall, and which names follow from that. */
export const defaultEntityClassificationCriteria = {
  useLLM: true,
  maxAttributesForLLM: 10,
  domainClassification: { enabled: true, categories: domains },
  typeClassification: { enabled: true, categories: types },
  namingSuggestion: {
    enabled: true,
    pattern: '{domain}{business}{type}',
    omitBasicSuffix: true,
    examples: [
      { domain: '고객', business: '', type: '기본', result: '고객' },
      { domain: '고객', business: '연락처', type: '기본', result: '고객연락처기본' },
      { domain: '고객', business: '', type: '이력', result: '고객이력' },
      { domain: '상품', business: '가격', type: '이력', result: '상품가격이력' },
    ],
  },
};
