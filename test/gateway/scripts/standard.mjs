/** What a language model would make of the usual abbreviations. @type {Record<string, [string, string]>} */
const WORDS = {
  ADDR: ['주소', 'Address'],
  AMT: ['금액', 'Amount'],
  CD: ['코드', 'Code'],
  CNT: ['수', 'Count'],
  CUST: ['고객', 'Customer'],
  DT: ['일자', 'Date'],
  ID: ['아이디', 'ID'],
  NM: ['명', 'Name'],
  NO: ['번호', 'Number'],
  ORD: ['주문', 'Order'],
  PROD: ['상품', 'Product'],
  PRC: ['가격', 'Price'],
  QTY: ['수량', 'Quantity'],
  STAT: ['상태', 'Status'],
  TYP: ['유형', 'Type'],
  YN: ['여부', 'YesNo'],
};

/** The words of a standard, and how names are written. @param {import('../ScriptedGateway.mjs').ScriptedGateway} gateway */
export function addTo(gateway) {
  // Each rule pairs a phrase of the prompt with a function that builds the answer from the whole
  // message, and both answers are JSON in text form.
  gateway
    .when('## 물리명 단어 목록', ({ message }) => {
      // Takes the second field of numbered lines such as "3. CUST", which must end there or go on
      // with two spaces and "[출처". A line with anything else after the word is skipped.
      const words = [...message.matchAll(/^\d+\. (\S+)(?: {2}\[출처|$)/gm)].map(([, word]) => word);
      const wordMappings = words.map((physicalName) => {
        const plain = physicalName.slice(0, 1).toUpperCase() + physicalName.slice(1).toLowerCase();
        // Looked up in capitals, so "cust" also finds CUST. A word outside the table is made up
        // from its own letters: "FOO" becomes "Foo어" and "Foo".
        const [logicalNameKr, logicalNameEn] = WORDS[physicalName.toUpperCase()] ?? [`${plain}어`, plain];
        // The physical name goes back spelled as it came, so an answer can be matched to its
        // question.
        return { physicalName, logicalNameKr, logicalNameEn };
      });
      return JSON.stringify({ wordMappings });
    })
    .when('명명규칙 패턴을 분석해주세요', () =>
      JSON.stringify({
        namingRuleCase: 'physical',
        physical: { separators: ['snake_case'] },
        logical: { enabled: false, separators: ['none'] },
        postfix: { physical: { hasPostfix: true, patterns: ['_CD', '_NM', '_NO'], description: '' } },
        confidence: { physicalSeparators: 'high' },
        reasoning: '물리명의 단어가 언더스코어로 이어집니다.',
      }),
    );
}
