/*
 * Adds three rules to a scripted gateway, told apart by a Korean phrase in the prompt: classifying
 * entities, deriving candidate keys and summarizing. Each reads the entities out of the prompt's
 * own numbered text and builds its answer from them, so the answers fit whatever model a test or a
 * user has open.
 */
import { asks } from '../ScriptedGateway.mjs';

/** The entities that a prompt lists. @param {string} message */
const listed = (message) =>
  [...message.matchAll(/^(?:### )?(\d+)\. (?:엔터티명: )?(.+?)(?: \(.*?\))?(?: \[ID: (.*)\])?$/gm)].map(
    ([, number, name, id]) => ({ entityIndex: Number(number), name, id }),
  );

/**
 * The analyses of a whole model. As in real life, answers come with prose and leave some entities out; whoever
 * calls an entity "도구" gets the wish for a tool, which is no answer.
 * @param {import('../ScriptedGateway.mjs').ScriptedGateway} gateway
 */
export function addTo(gateway) {
  gateway
    .when(/영역과 유형을 분류/, ({ message }) => {
      // Entities keep their numbers from the prompt: of three, the answer covers 1 and 3, so it
      // can't be matched by position.
      const answers = listed(message)
        .filter(({ entityIndex }) => entityIndex !== 2)
        .map(({ entityIndex, name }) => ({
          entityIndex,
          domainKey: 'domainBusiness',
          domainName: '도메인업무',
          subjectAreaName: name.slice(0, 2),
          typeKey: 'basic',
          typeName: '기본',
          confidence: 'high',
          reason: `${name}의 이름에서 추론`,
        }));
      return `분류 결과입니다.\n\`\`\`json\n${JSON.stringify(answers)}\n\`\`\``;
    })
    .when(/후보키를 도출해주세요/, ({ message }) => {
      // Whatever precedes the first heading is no entity; after that, position gives the index.
      const blocks = message.split(/^### /m).slice(1);
      const answers = blocks.map((block, i) => {
        // Takes the first numbered row that ends in [NOT NULL] and isn't marked [PK]: "1. 번호 [PK]
        // [NOT NULL]" is passed over, "2. 이메일 [NOT NULL]" gives 이메일.
        const attributes = [/^\d+\. (\S+)(?!.*\[PK\]).*\[NOT NULL\]$/m.exec(block)?.[1] ?? '번호'];
        return {
          entityIndex: i + 1,
          currentPKAnalysis: { isAppropriate: true, reason: '행을 구별하기에 충분함' },
          candidateKeys: [{ type: 'natural', attributes, confidence: 'high', pros: ['유일함'], cons: [] }],
          alternateKeyRecommendation: { alternateKeys: [{ attributes, reason: '업무에서 쓰는 번호' }] },
          summary: '1개 후보키 도출됨',
        };
      });
      return JSON.stringify(answers);
    })
    .when(/요약 정보를 생성해주세요/, ({ message }) => {
      // `listed` also matches numbered lines without an [ID: …]; their id is undefined, and they
      // drop out here.
      const entities = listed(message).filter(({ id }) => id);
      // One such name is enough: the whole batch gets the tool call and no summaries.
      if (entities.some(({ name }) => name === '도구'))
        return asks(['delete_entity', { entityName: '도구' }]);
      const summaries = entities.map(({ id, name }) => ({
        entityId: id,
        summaryDescription: `${name}에 관한 정보를 담는다.`,
        businessSummary: `${name} 업무`,
        coreAttributes: [
          { logicalName: `${name}번호`, dataType: 'NUMBER(10)', isPrimaryKey: true, reason: 'PK' },
        ],
        groupedAttributes: [
          { groupName: '기타정보', originalAttributes: ['비고'], description: '그 밖의 정보' },
        ],
        excludedCount: 2,
      }));
      return JSON.stringify({ summaries });
    });
}
