/** Everything of a chat that is no plain change. @param {import('../ScriptedGateway.mjs').ScriptedGateway} gateway */
export function addTo(gateway) {
  gateway
    .when(/제안/, {
      reply: '이런 속성과 엔터티가 있으면 좋겠습니다. 원하시는 것만 실행하세요.',
      toolUse: [
        { name: 'add_attribute', input: { entityName: '고객', attributeName: '이메일' } },
        {
          name: 'add_attribute',
          input: { entityName: '고객', attributeName: '회원번호', isIdentifier: true },
        },
        { name: 'add_entity', input: { entityName: '배송지', physicalName: 'ADDRESS' } },
      ],
    })
    .when(/거짓말/, '고객 엔터티를 추가했습니다.')
    .when(isClassification, ({ message }) => {
      const request = /사용자 요청: "(.*)"/s.exec(message)?.[1] ?? '';
      const isUndo = /(취소|되돌|롤백)\S*$/.test(request);
      return JSON.stringify({ workflow: isUndo ? 'undo' : 'none', confidence: 0.9 });
    });
}

/** Before some messages the page asks what kind of wish they are. @param {import('../ScriptedGateway.mjs').Question} question */
const isClassification = ({ promptSettings }) => !!promptSettings.common?.includes('요청을 분류');
