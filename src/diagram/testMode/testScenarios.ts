/*
 * Describes the test scenarios as plain data: lists of steps that change nothing until the panel
 * carries them out. The tables hold what is the same in every run, while `buildTestScenarios`
 * makes the entity ids and weaves them into the steps. Steps of one build therefore agree on which
 * entity they mean, and those of two builds don't mix. Rows get their ids later, when `testItems`
 * turns the attributes of a step into items.
 */
import { type AttrItem, createEmptyAttr } from '@/model/records/attributes';
import type { RelType } from '@/model/records/edges';
import { randomId } from '@/model/records/ids';
import type { EntityTemplate } from '@/model/records/nodes';

/**
 * The tables below and the ids of a build are records over these keys, so a new key doesn't
 * compile until each has an entry for it. The list in `allEntities` is not checked that way.
 */
type EntityKey = 'entity1' | 'entity2' | 'entity4';

/**
 * With one common `y` of 200 and `x` 300 apart, the entities stand in a row from left to right.
 * The lines of the scenarios run from a right handle to a left one accordingly.
 */
const ENTITIES: Record<EntityKey, { name: string; physicalName: string; x: number }> = {
  entity1: { name: '고객', physicalName: 'CUSTOMER', x: 100 },
  entity2: { name: '고객연락처', physicalName: 'CUSTOMER_CONTACT', x: 400 },
  entity4: { name: '고객연락처변경이력', physicalName: 'CUSTOMER_CONTACT_HIST', x: 700 },
};

type TestAttribute = Pick<AttrItem, 'text' | 'physicalName' | 'symbol' | 'isIdentifier' | 'isNotNull'>;

const key = (text: string, physicalName = ''): TestAttribute => ({
  text,
  physicalName,
  symbol: '#',
  isIdentifier: true,
  isNotNull: true,
});
const plain = (text: string, symbol: '*' | 'o', physicalName = ''): TestAttribute => ({
  text,
  physicalName,
  symbol,
  isIdentifier: false,
  isNotNull: false,
});

const ATTRIBUTES: Record<EntityKey, TestAttribute[]> = {
  entity1: [key('고객ID', 'CUSTOMER_ID'), plain('고객명', '*', 'CUSTOMER_NM')],
  entity2: [key('연락처구분코드'), plain('연락처내용', '*')],
  entity4: [key('변경일시'), plain('변경전내용', 'o'), plain('변경후내용', '*')],
};

/** One thing that happens on the diagram, ready to be carried out. */
export type TestStep = { description: string } & (
  | { kind: 'addEntity'; entity: EntityTemplate & { id: string; entityName: string } }
  | { kind: 'addAttribute'; entityId: string; entityKey: EntityKey; attributes: TestAttribute[] }
  | {
      /**
       * `parent` and `child` are entity ids of the same build, not keys of the tables. The panel
       * connects them as source and target.
       */
      kind: 'addRelationship';
      parent: string;
      child: string;
      relType: RelType;
      sourceHandle: string;
      targetHandle: string;
    }
  | { kind: 'removeRelationship'; parent: string; child: string; sourceHandle: string; targetHandle: string }
);

export interface TestScenario {
  name: string;
  steps: TestStep[];
}

/**
 * The fields of the test win over those of the empty attribute, as they are spread last; the new
 * id stays, since a test attribute has none. Each call makes new objects, so the shared table
 * isn't written into when the model gets them.
 */
export const testItems = (attributes: TestAttribute[]): AttrItem[] =>
  attributes.map((attribute) => ({ ...createEmptyAttr(`item_${randomId()}`), ...attribute }));

/** The built-in scenarios; each call gives their entities ids of their own. */
export function buildTestScenarios(): Record<string, TestScenario> {
  // Made once per call and shared by all four scenarios. That is enough because only one of them
  // plays at a time, on a model emptied before.
  const ids: Record<EntityKey, string> = {
    entity1: `entity_${randomId()}`,
    entity2: `entity_${randomId()}`,
    entity4: `entity_${randomId()}`,
  };
  // The entity carries its id from the start, so that steps for its attributes and lines can name
  // it before it is on the diagram.
  const entity = (which: EntityKey): TestStep => {
    const { name, physicalName, x } = ENTITIES[which];
    return {
      kind: 'addEntity',
      description: `${name} 엔터티 추가`,
      entity: {
        id: ids[which],
        entityName: name,
        physicalName,
        entityDescription: `${name} 정보를 관리하는 엔터티`,
        position: { x, y: 200 },
      },
    };
  };
  const attributes = (which: EntityKey): TestStep => ({
    kind: 'addAttribute',
    description: `${ENTITIES[which].name} 엔터티 속성 추가`,
    entityId: ids[which],
    entityKey: which,
    attributes: ATTRIBUTES[which],
  });
  const pair = (parent: EntityKey, child: EntityKey) => `${ENTITIES[parent].name}-${ENTITIES[child].name}`;
  const line = (
    parent: EntityKey,
    child: EntityKey,
    relType: RelType,
    sourceHandle: string,
    targetHandle: string,
  ): TestStep => ({
    kind: 'addRelationship',
    description: `${pair(parent, child)} 관계 설정`,
    parent: ids[parent],
    child: ids[child],
    relType,
    sourceHandle,
    targetHandle,
  });
  // Six steps: each entity is followed at once by its own attributes, so all rows are there before
  // the first line is drawn. The third and fourth scenarios share these step objects, which must
  // therefore not be changed while playing.
  const allEntities = (['entity1', 'entity2', 'entity4'] as const).flatMap((which) => [
    entity(which),
    attributes(which),
  ]);

  // The order of the steps is what the first two scenarios differ in: one draws the line before
  // the child has its attributes, the other after them but before those of the parent. In the
  // fourth, the removal has to repeat the ends and handles of the line drawn just before it, or
  // that line isn't found.
  return {
    scenario1: {
      name: '시나리오 1: 순차적 엔터티 및 관계 추가 (수정)',
      steps: [
        entity('entity1'),
        attributes('entity1'),
        entity('entity2'),
        line('entity1', 'entity2', 'IR', 'source_right5', 'target_left5'),
        attributes('entity2'),
      ],
    },
    scenario2: {
      name: '시나리오 2: 엔터티 및 관계 순서 변경',
      steps: [
        entity('entity1'),
        entity('entity2'),
        attributes('entity2'),
        line('entity1', 'entity2', 'IR', 'source_right5', 'target_left5'),
        attributes('entity1'),
      ],
    },
    scenario3: {
      name: '시나리오 3: 다중 엔터티 및 식별 관계 추가',
      steps: [
        ...allEntities,
        line('entity2', 'entity4', 'IR', 'source_right4', 'target_left5'),
        line('entity1', 'entity2', 'IR', 'source_right5', 'target_left4'),
      ],
    },
    scenario4: {
      name: '시나리오 4: 일반 관계 추가 및 삭제',
      steps: [
        ...allEntities,
        line('entity2', 'entity4', 'NR', 'source_right4', 'target_left5'),
        line('entity1', 'entity2', 'IR', 'source_right5', 'target_left4'),
        {
          kind: 'removeRelationship',
          description: `${pair('entity1', 'entity2')} 관계 삭제`,
          parent: ids.entity1,
          child: ids.entity2,
          sourceHandle: 'source_right5',
          targetHandle: 'target_left4',
        },
      ],
    },
  };
}
