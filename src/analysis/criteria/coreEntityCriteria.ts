/** A rule that is on, weighed within its group. */
const rule = <Parameters extends object>(weight: number, description: string, parameters: Parameters) => ({
  enabled: true,
  weight,
  description,
  ...parameters,
});

/** What makes an entity one that everything hangs on. */
export const defaultCoreEntityCriteria = {
  structural: {
    enabled: true,
    weight: 0.4,
    rules: {
      identifyingChildCount: rule(0.35, '식별 자식 엔터티 수', { scoring: { perChild: 3, max: 15 } }),
      nonIdentifyingChildCount: rule(0.25, '비식별 자식 엔터티 수', { scoring: { perChild: 2, max: 10 } }),
      parentCount: rule(0.2, '부모 엔터티 수 (역방향 - 적을수록 핵심)', {
        scoring: { perParent: -1, base: 5, min: 0 },
      }),
      totalRelationships: rule(0.2, '총 관계선 수', { scoring: { perRelation: 1, max: 10 } }),
    },
  },
  semantic: {
    enabled: true,
    weight: 0.3,
    rules: {
      coreNamePatterns: rule(0.5, '핵심 명칭 패턴 포함 여부', {
        patterns: '고객 회원 사용자 계정 상품 제품 주문 거래 계약 조직 부서'.split(' '),
      }),
      suffixPatterns: rule(0.3, '접미어 패턴 분석', {
        corePatterns: ['마스터', '기본', '정보', '내역'],
        excludePatterns: ['이력', '로그', '임시', '백업'],
      }),
      nameLength: rule(0.2, '이름 길이 (짧을수록 핵심일 가능성)', {
        scoring: { shortBonus: 2, longPenalty: -1, threshold: 5 },
      }),
    },
  },
  attribute: {
    enabled: true,
    weight: 0.3,
    rules: {
      columnCount: rule(0.4, '컬럼 수 (많을수록 핵심일 가능성)', { scoring: { perColumn: 0.5, max: 10 } }),
      auditColumns: rule(0.3, '감사(Audit) 컬럼 보유 여부', {
        patterns: [
          ...'등록일 등록자 수정일 수정자 생성일 생성자 변경일 변경자'.split(' '),
          ...'REG_DT REG_ID UPD_DT UPD_ID CRT_DT CRT_ID MOD_DT MOD_ID'.split(' '),
        ],
        scoring: { perMatch: 2, max: 8 },
      }),
      pkColumnCount: rule(0.3, 'PK 컬럼 수 (단일 PK가 핵심일 가능성 높음)', {
        scoring: { singlePkBonus: 3, multiplePkPenalty: -1 },
      }),
    },
  },
  result: { topN: 10, minScore: 5, showAllEntities: false },
};
