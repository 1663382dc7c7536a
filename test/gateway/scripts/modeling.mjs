import { asks } from '../ScriptedGateway.mjs';

/** Building a small shop step by step. @param {import('../ScriptedGateway.mjs').ScriptedGateway} gateway */
export function addTo(gateway) {
  gateway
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
