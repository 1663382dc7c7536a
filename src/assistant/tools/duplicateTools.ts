import { textOf } from '@/model/records/names';
import {
  type DuplicateAttributeResult,
  type DuplicateSearchOptions,
  findDuplicateAttributes,
} from './duplicates';
import { asTable } from './resultCsv';
import { joinLines, type ToolTable } from './tool';

const LISTED = 10;

const countGroups = (results: DuplicateAttributeResult[], kind: 'logicalDuplicates' | 'physicalDuplicates') =>
  results.reduce((sum, result) => sum + result[kind].length, 0);

/** The groups of one entity that share a kind of name. */
const describeGroups = (title: string, groups: DuplicateAttributeResult['logicalDuplicates']): string[] =>
  groups.length === 0
    ? []
    : [
        `   ${title}:`,
        ...groups.flatMap(({ duplicateName, count, attributes }) => [
          `      - "${duplicateName}" (${count}개)`,
          ...attributes.map(
            (item) =>
              `         ${item.isIdentifier ? '🔑' : '  '} ${item.attributeName} → ${item.physicalName}`,
          ),
        ]),
      ];

function describeDuplicates(results: DuplicateAttributeResult[]): string {
  const more = results.length - LISTED;
  const found = joinLines(
    '⚠️ **중복 속성명 검색 결과**',
    `- 중복이 발견된 엔터티: ${results.length}개`,
    `- 논리명 중복: ${countGroups(results, 'logicalDuplicates')}건, 물리명 중복: ${countGroups(results, 'physicalDuplicates')}건`,
    ...(more > 0 ? ['', `📋 *상위 ${LISTED}개만 표시 (전체 ${results.length}개는 CSV 다운로드)*`] : []),
    '',
    ...results
      .slice(0, LISTED)
      .flatMap(({ entityName, physicalName, logicalDuplicates, physicalDuplicates }, i) => [
        `**${i + 1}. ${entityName}** (${physicalName})`,
        ...describeGroups('📝 논리명 중복', logicalDuplicates),
        ...describeGroups('💾 물리명 중복', physicalDuplicates),
      ]),
  );
  const rest = more > 0 ? `\n... 외 ${more}개 엔터티 (CSV 다운로드로 전체 확인)` : '';
  const question = [
    '---',
    '💡 **위 중복 속성을 삭제하시겠습니까?**',
    '"진행", "삭제해줘", "네" 라고 말씀하시면 중복 속성을 삭제합니다.',
    '(첫 번째 속성은 유지하고 나머지 중복 속성만 삭제됩니다)',
  ];
  return `${found}${rest}\n\n${question.join('\n')}`;
}

/** Tools that clean up attributes which are there twice. */
export const duplicateTools: ToolTable = {
  find_duplicate_attributes: {
    run(input, model) {
      const options: DuplicateSearchOptions = {
        checkPhysicalName: input.checkPhysicalName !== false,
        checkLogicalName: input.checkLogicalName !== false,
        entityName: textOf(input.entityName),
      };
      const results = findDuplicateAttributes(model, options);
      const data = { results, ...asTable('duplicate_attributes', model, results) };
      if (results.length > 0) return { success: true, message: describeDuplicates(results), data };
      const range = options.entityName ? `검사 대상: ${options.entityName}` : '전체 모델 검사';
      return { success: true, message: `✅ 중복된 속성명이 없습니다. (${range})`, data };
    },
  },
};
