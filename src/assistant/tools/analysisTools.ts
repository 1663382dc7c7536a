import { textOf } from '@/model/records/names';
import { analyzeNormalization } from './analyzeNormalization';
import { inferRelationships } from './inferRelationships';
import type { ToolInput } from './records';
import { asTable } from './resultCsv';
import { sketchDDL } from './sketchDDL';
import { joinLines, type Tool, type ToolTable } from './tool';

const CONFIDENCE_MARKS = { high: '🟢', medium: '🟡', low: '🟠' };

/** How many suggestions are wanted: five unless the input says otherwise. */
export const wantedCount = ({ maxResults }: ToolInput): number => {
  const count = Math.floor(Number(maxResults));
  return count > 0 ? count : 5;
};

const suggest_normalization: Tool = {
  changes: false,
  run(_input, model) {
    const result = analyzeNormalization(model);
    const message = joinLines(
      '🔍 **정규화 분석 결과**',
      `- 분석 대상: ${result.entityCount}개 엔터티`,
      `- ${result.summary}`,
      '',
      result.suggestions.length > 0 && '**제안 사항:**',
      ...result.suggestions.flatMap(({ entity, level, issue, suggestion }, i) => [
        '',
        `${i + 1}. **[${level}] ${entity}**`,
        `   - 문제: ${issue}`,
        `   - 제안: ${suggestion}`,
      ]),
    );
    return { success: true, message, data: { ...result, ...asTable('normalization', model, result) } };
  },
};

/** Tools that judge the model and leave it as it is. */
export const analysisTools: ToolTable = {
  generate_ddl: {
    changes: false,
    run({ dbType }, model) {
      const ddl = sketchDDL(model, textOf(dbType) || 'MySQL');
      const message = `📝 **DDL 생성 완료**\n\n\`\`\`sql\n${ddl}\`\`\``;
      return { success: true, message, data: { ddl } };
    },
  },

  infer_relationships: {
    changes: false,
    run(input, model) {
      const result = inferRelationships(model, wantedCount(input));
      const { suggestions } = result;
      const hint =
        '\n💡 *위 관계를 적용하려면 "미확정 관계로 추가해줘" 또는 직접 "관계 추가" 도구를 사용하세요.*';
      const message = joinLines(
        '🔗 **참조관계 추정 결과**',
        `- ${result.summary}`,
        '',
        suggestions.length > 0 && '**추정된 관계:**',
        ...suggestions.flatMap((found, i) => [
          '',
          `${i + 1}. ${CONFIDENCE_MARKS[found.confidence]} **${found.sourceEntityName}** → **${found.targetEntityName}**`,
          `   - 신뢰도: ${found.confidence} (점수: ${found.score})`,
          `   - 추천 유형: ${found.suggestedRelationType === 'IR' ? '식별관계' : '비식별관계'}`,
          `   - 근거: ${found.reasons.join(', ')}`,
        ]),
      );
      return {
        success: true,
        message: suggestions.length > 0 ? message + hint : message,
        data: { ...result, ...asTable('infer_relationships', model, result) },
      };
    },
  },

  suggest_normalization,
  analyze_normalization: suggest_normalization,
};
