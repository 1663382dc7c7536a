/** What a language model would know of the names in a model. */
const WORDS = [
  ['고객', 'CUST', 'customer'],
  ['번호', 'NO', 'number'],
  ['명칭', 'NM', 'name'],
];

/**
 * The entries differ in how they leave a size out: the varchar has an empty text as precision, the
 * date has null as length and no precision at all. Only the number carries both as numbers.
 */
const DOMAINS = [
  { classifierWord: '번호', abbreviation: 'NO', dataType: 'varchar', length: 10, precision: '' },
  { classifierWord: '금액', abbreviation: 'AMT', dataType: 'number', length: 15, precision: 2 },
  { classifierWord: '일시', abbreviation: 'DT', dataType: 'date', length: null },
];

/**
 * Grouped by logical and physical names of entities and attributes. Each example matches the regex
 * beside it: "고객번호" fits the rule for 번호, which a bare "번호" would not, since at least one syllable
 * must stand before the ending.
 */
const RULES = {
  entityLogicalName: [
    { pattern: '한글 명사 조합', regex: '^[가-힣]+$', example: '고객', confidence: '높음' },
  ],
  entityPhysicalName: [
    {
      pattern: 'TB_ 접두어 + UPPER_SNAKE_CASE',
      regex: '^TB_[A-Z][A-Z0-9_]*$',
      example: 'TB_CUST',
      confidence: '높음',
    },
  ],
  attributeLogicalName: [
    { pattern: '접미어 ~번호', regex: '^[가-힣]+번호$', example: '고객번호', confidence: '중간' },
    { pattern: '접미어 ~일시', regex: '^(?=[가-힣])[가-힣]+일시$', example: '주문일시', confidence: '낮음' },
  ],
  attributePhysicalName: [
    { pattern: 'UPPER_SNAKE_CASE', regex: '^[A-Z]+(_[A-Z0-9]+)*$', example: 'CUST_NO', confidence: '높음' },
  ],
};

/** Surveys of words, terms, domains and naming rules. @param {import('../ScriptedGateway.mjs').ScriptedGateway} gateway */
export function addTo(gateway) {
  gateway
    .when('단어 사전**을 생성', ({ message }) => {
      const items = [...message.matchAll(/속성명: "(.*?)", 컬럼명/g)].map(([, name]) => name);
      // All words of the table come back, even those that no attribute contains; their list is
      // then empty. "고객번호" is listed under both 고객 and 번호.
      const words = WORDS.map(([korean, abbreviation, english]) => ({
        korean,
        abbreviation,
        english,
        attributes: items.filter((name) => name.includes(korean)).join(', '),
      }));
      return JSON.stringify({ words, summary: `총 ${words.length}개 단어 변환 완료` });
    })
    .when('용어 후보를 분석하여 표준화된', ({ message }) => {
      // The id and the two names may stand on different lines: the lazy middle part runs on to the
      // nearest logical name, while each name ends with its own line.
      const rows = [...message.matchAll(/id: "(.*?)"[\s\S]*?현재용어논리명: (.*)\s+현재용어물리명: (.*)/g)];
      // "고객 번호1" becomes "고객번호", and a name without Hangul becomes "이름". "cust-no" becomes
      // "CUSTNO", but underscores stay. The confidence goes round by position, so the fourth
      // suggestion has 0.95 again.
      const suggestions = rows.map(([, id, logical, physical], i) => ({
        id,
        suggestedLogicalName: logical.replace(/[^가-힣]/g, '') || '이름',
        suggestedPhysicalName: physical.replace(/\W/g, '').toUpperCase(),
        confidence: [0.95, 0.6, 0.3][i % 3],
        reasoning: '특수문자를 제거하고 한글 이름으로 정리했습니다.',
      }));
      // A sentence stands before the JSON, so whoever reads this answer has to find the array
      // within the text.
      return `제안입니다.\n${JSON.stringify(suggestions)}`;
    })
    .when('논리명을 정제해주세요', ({ message }) => {
      const rows = [...message.matchAll(/"id": (\d+),\s+"physicalName": "(.*?)"/g)];
      const translate = (/** @type {string} */ part) =>
        WORDS.find(([, abbreviation]) => abbreviation === part)?.[0] ?? '';
      // "CUST_NO" becomes "고객번호". Parts outside the table are dropped, and if nothing is left, the
      // id makes the name, as in "이름7". The comparison respects case, so "cust" is not found.
      const names = rows.map(([, id, physical]) => ({
        id: Number(id),
        refinedName: physical.split('_').map(translate).join('') || `이름${id}`,
        reason: '물리명의 단어를 한글로 옮겼습니다.',
      }));
      return JSON.stringify(names);
    })
    .when('**명명규칙**을 추정', () =>
      JSON.stringify({
        namingRules: RULES,
        summary: '논리명은 한글 명사로, 물리명은 대문자와 밑줄로 짓습니다.',
      }),
    )
    .when('도메인 사전**을 생성', () => {
      const domains = DOMAINS.map((domain) => ({ ...domain, usedTerms: ['고객번호', '주문번호'] }));
      return JSON.stringify({ domains, summary: `총 ${domains.length}개 도메인 분석 완료` });
    });
}
