/*
 * Adds rules that answer modeling requests in Korean with tool calls, mostly by cutting a name out
 * of the message. Where a rule has several answers, the first asks for a tool and the later ones
 * work on its result, one per round. Of rules that fit the same message the one added last wins,
 * so their order matters: "쇼핑몰 모델을 만들어줘" fits the first rule too, but gets the three shop
 * entities.
 */
import { asks } from '../ScriptedGateway.mjs';

/** @param {string[]} names */
const listed = (names) => names.map((name) => `'${name}'`).join(', ');

/** Names that several entities bear. @param {{ entityName: string, physicalName: string }[]} entities */
function sharedNames(entities) {
  // The inner set keeps an entity whose two names are equal from counting as a duplicate of
  // itself.
  const names = entities.flatMap(({ entityName, physicalName }) => [...new Set([entityName, physicalName])]);
  // Keeps repeats, without empty names: 주문, ORDERS, 주문 gives 주문, found at 2 but first at 0.
  return [...new Set(names.filter((name, i) => name && names.indexOf(name) !== i))];
}

/** @param {import('../ScriptedGateway.mjs').Question} question */
const tellResult = ({ toolResults: [{ result }] }) => result.summary ?? result.message ?? result.error;

/** What the empty chat suggests, and building a small shop step by step. @param {import('../ScriptedGateway.mjs').ScriptedGateway} gateway */
export function addTo(gateway) {
  gateway
    .when(/(\S+)\s*모델을?\s*만들/, ({ message }) =>
      asks(['create_model', { modelName: /(\S+)\s*모델을?\s*만들/.exec(message)?.[1] }]),
    )
    .when(/(\S+)\s*엔터티를?\s*추가/, ({ message }) =>
      asks(['add_entity', { entityName: /(\S+)\s*엔터티를?\s*추가/.exec(message)?.[1] }]),
    )
    .when(
      /(\S+)\s*속성을?\s*추가/,
      asks(['list_entities', {}]),
      ({ message, toolResults: [{ result }] }) => {
        // Second round, with the entity list at hand: "고객이메일 속성 추가" goes to 고객, whose name it
        // starts with, or else to the first entity.
        const attributeName = /(\S+)\s*속성을?\s*추가/.exec(message)?.[1] ?? '';
        const names = result.entities.map(({ entityName }) => entityName);
        const entityName = names.find((name) => attributeName.startsWith(name)) ?? names[0];
        // A text instead of a tool call ends the turn here, so `tellResult` isn't reached.
        if (!entityName) return '속성을 추가할 엔터티가 아직 없습니다. 먼저 엔터티를 만들어 주세요.';
        return asks(['add_attribute', { entityName, attributeName }]);
      },
      tellResult,
    )
    .when(/중복\s*명칭\s*엔터티/, asks(['list_entities', {}]), ({ toolResults: [{ result }] }) => {
      const names = sharedNames(result.entities);
      return names.length > 0
        ? `둘 이상의 엔터티가 쓰는 이름: ${listed(names)}`
        : '이름이 중복된 엔터티가 없습니다.';
    })
    .when(/관계\s*속성\s*후보/, asks(['infer_relationships', {}]), tellResult)
    .when(/쇼핑몰/, {
      ...asks(
        [
          'add_entity',
          { entity_name: '고객', physical_name: 'CUSTOMER', entity_description: '상품을 사는 사람' },
        ],
        ['add_entity', { entity_name: '주문', physical_name: 'ORDERS' }],
        ['add_entity', { entity_name: '상품', physical_name: 'PRODUCT' }],
      ),
      reply: '쇼핑몰에 필요한 엔터티 세 개를 만들겠습니다.',
    })
    .when(
      /고객.*주문.*관계/,
      asks(['add_relationship', { sourceEntityName: '고객', targetEntityName: '주문', relationType: 'NR' }]),
    )
    .when(/(\S+)\s*삭제/, ({ message }) =>
      asks(['delete_entity', { entityName: /(\S+?)(?:을|를)?\s*삭제/.exec(message)?.[1] }]),
    )
    .when(
      /엔터티.*(목록|몇 개)/,
      asks(['list_entities', {}]),
      ({ toolResults: [{ result }] }) => `지금 모델에는 엔터티가 ${result.entityCount}개 있습니다.`,
    );
}
