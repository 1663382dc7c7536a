/*
 * Checks the way from a model to a summary and on to a new entity, without asking a language
 * model. The first tests take small built models through the local rules, the reading of answers
 * and the preview of the prompt. The later ones check type codes and build entities from one
 * shared summary, under default settings and under the model's own criteria.
 */
import { expect, test } from 'vitest';
import { readEntities } from '@/analysis/structure/readEntities';
import { buildModel } from '../../../../test/buildModel';
import { buildSummaryEntity, summaryTypeCode } from './buildSummaryEntity';
import { readSummarySettings } from './readSummarySettings';
import { summaryQuestion, writeSummaryPreview } from './summarizeEntities';

const { locally, read } = summaryQuestion();

test('by rules, keys and mandatory attributes stay, common ones go and the others are grouped', () => {
  // '고객' doesn't list '회사번호' itself; it gets it through the line from '회사', which is why the
  // reason expected below is the foreign key.
  const model = buildModel(
    {
      회사: ['#회사번호'],
      고객: ['#고객번호', '*고객명', '주소', '전화번호', '등록일시', ':REG_DT', '#수정자'],
    },
    [['회사', '고객', 'NR']],
  );
  const [, customer] = readEntities(model);
  const summary = locally(customer);
  expect(summary.coreAttributes.map(({ logicalName, reason }) => [logicalName, reason])).toEqual([
    ['고객번호', 'PK'],
    ['고객명', 'NOT NULL'],
    ['회사번호', '참조키(FK)'],
  ]);
  expect(summary.groupedAttributes).toMatchObject([
    { groupName: '일반정보', originalAttributes: ['주소', '전화번호'] },
  ]);
  // '등록일시', 'REG_DT' and '수정자' go, the last although it is marked as an identifier. With three
  // core and two grouped attributes that accounts for all eight.
  expect(summary.excludedCount).toBe(3);
});

test('a summary belongs to the entity it names; places count only when none names one', () => {
  // The answers stand in another order than the batch, and one names an entity that isn't in it.
  // '나' comes first in the answers but second in the batch, so reading by place would give wrong
  // pairs.
  const batch = readEntities(buildModel({ 가: [], 나: [], 다: [], 라: [] }));
  const summaries = [
    { entityId: '나', businessSummary: 'b', coreAttributes: '없음', excludedCount: 'x' },
    { entityId: '바', businessSummary: 'x' },
    null,
    { entityId: '라', summaryDescription: null, coreAttributes: [{ logicalName: [] }] },
    { entityId: '다', businessSummary: 'c', coreAttributes: [{}, { physicalName: 'NO', isPrimaryKey: 1 }] },
  ];
  // The words before the JSON check that an answer wrapped in text is still read.
  const found = read(`요약: ${JSON.stringify({ summaries })}`, batch);
  expect(found.map((summary) => summary?.businessSummary)).toEqual([undefined, 'b', 'c', undefined]);
  expect(found[1]).toMatchObject({ coreAttributes: [], excludedCount: 0 });
  // The attribute without any name is dropped, the other takes its physical name as its logical
  // one, and a 1 doesn't pass for `true`.
  expect(found[2]?.coreAttributes).toMatchObject([{ logicalName: 'NO', isPrimaryKey: false }]);

  // No summary has an `entityId` here, so 'b', in second place, goes to the second entity, and the
  // null before it still takes up its place.
  const unnamed = JSON.stringify({ summaries: [null, { businessSummary: 'b' }] });
  expect(read(unnamed, batch).map((summary) => summary?.businessSummary)).toEqual([
    undefined,
    'b',
    undefined,
    undefined,
  ]);
});

test('the preview holds the first request, with the keys found before', () => {
  // 25 entities make batches of 10, 10 and 5. The preview writes out the first, so '항목10', the
  // eleventh entity, must not appear.
  const entities = readEntities(
    buildModel(Object.fromEntries(Array.from({ length: 25 }, (_, i) => [`항목${i}`, []]))),
  );
  const results = [{ entityId: '항목0', analysis: { candidateKeys: [{ attributes: ['메일'] }] } }];
  const text = writeSummaryPreview(entities, { results } as never);
  expect(text).toContain('총 25개 엔터티, 3개 배치로 처리됩니다.');
  expect(text).toContain('### 1. 항목0 [ID: 항목0]\n없음\n\n**[기존 분석 결과]**\n- **후보키 속성**: 메일 ⚠️');
  expect(text).toMatch(/\(이하 2개 배치 프롬프트 생략\.\.\.\)$/);
  expect(text).not.toContain('항목10');
});

test.each([
  ['VARCHAR2(100)', 'VC100'],
  ['number(10, 2)', 'N10_2'],
  ['TIMESTAMP', 'TS'],
  ['NVARCHAR(50)', 'NV50'],
  ['TIMESTAMP WITH TIME ZONE(6)', 'TSZ6'],
  ['VARCHAR(100 CHAR)', 'VARCHAR(100 CHAR)'],
])('%s is written %s', (dataType, code) => {
  expect(summaryTypeCode(dataType)).toBe(code);
});

/**
 * The second group bears the name of the core attribute on purpose, to show that it is dropped.
 */
const summary = {
  entityId: '1',
  entityName: '고객',
  summaryDescription: '설명',
  businessSummary: '목적',
  coreAttributes: [
    {
      ...{ logicalName: '고객번호', physicalName: 'CUST_NO', dataType: 'NUMBER(10)', reason: 'PK' },
      ...{ isPrimaryKey: true, isForeignKey: false, importance: '' },
    },
  ],
  groupedAttributes: ['연락처정보', '고객번호'].map((groupName) => ({
    groupName,
    originalAttributes: ['메일'],
    description: '',
  })),
  excludedCount: 0,
};

test('a summary becomes an entity whose attributes all have names of their own', () => {
  // Without criteria the settings come from the model's defaults, which here add the prefix '[SM]'
  // and type codes such as '[N10]'.
  const { entity, coreCount, groupCount } = buildSummaryEntity(summary, 'CUSTOMER', readSummarySettings({}));
  expect(entity).toMatchObject({
    entityName: '[요약] 고객',
    physicalName: '[SM]CUSTOMER',
    entityDescription: '설명\n비즈니스 목적: 목적',
    attributes: [
      {
        text: '고객번호',
        physicalName: 'CUST_NO[N10]',
        dataType: 'NUMBER',
        dataLength: '10',
        isIdentifier: true,
      },
      { text: '연락처정보', physicalName: '연락처정보', dataType: 'VARCHAR', description: '원본 속성: 메일' },
    ],
  });
  // The summary has two groups, but the count is of those that were kept.
  expect([coreCount, groupCount]).toEqual([1, 1]);
});

test("the model's criteria decide how it looks", () => {
  // Only some of the criteria are given; reading them must cope with the absence of the others,
  // such as `summaryType`.
  const settings = readSummarySettings({
    summaryCriteria: {
      summaryEntity: { entityPrefix: 'S_' },
      result: { appendDataType: false, groupedUseLogicalName: false },
    },
  });
  // With no physical name given, it is derived from '고객', which has nothing to replace or to put
  // in upper case, and only the prefix is added.
  const { entity } = buildSummaryEntity(summary, undefined, settings);
  expect(entity.physicalName).toBe('S_고객');
  expect(entity.attributes?.map(({ physicalName }) => physicalName)).toEqual(['CUST_NO', '연락처정보']);
});
