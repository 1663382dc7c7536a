import { namedAttributesOf } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { entitiesOf } from './queries';

interface NormalizationSuggestion {
  entity: string;
  level: '1NF' | '2NF' | '3NF' | 'Design';
  issue: string;
  suggestion: string;
}

export interface NormalizationResult {
  entityCount: number;
  suggestions: NormalizationSuggestion[];
  summary: string;
}

const REPEATING_GROUP_WORDS = ['이름', 'Name', '주소', 'Address', '전화', 'Phone'];

/** Hints where an entity may hold more than one thing. */
export function analyzeNormalization(model: Pick<ModelRecord, 'nodes' | 'attrs'>): NormalizationResult {
  const nodes = entitiesOf(model);
  const suggestions = nodes.flatMap((node) => {
    const items = namedAttributesOf(model, node.id);
    const identifiers = items.filter((item) => item.isIdentifier).length;
    const repeated = items.filter(({ text }) => REPEATING_GROUP_WORDS.some((word) => text.includes(word)));
    const hints: NormalizationSuggestion[] = [];
    const hint = (level: NormalizationSuggestion['level'], issue: string, suggestion: string) =>
      hints.push({ entity: node.data.entityName || 'Unknown', level, issue, suggestion });
    if (identifiers === 0) {
      hint('1NF', '식별자(Primary Key)가 없습니다.', '엔터티의 고유성을 보장할 식별자를 지정하세요.');
    }
    if (identifiers > 1 && items.length > identifiers + 2) {
      hint(
        '2NF',
        '복합 식별자가 있으며, 부분 함수 종속 가능성이 있습니다.',
        '비식별자 속성이 복합 식별자의 일부에만 종속되는지 검토하세요.',
      );
    }
    if (repeated.length > 2) {
      hint(
        '3NF',
        `중복 데이터가 의심되는 속성이 있습니다: ${repeated.map((item) => item.text).join(', ')}`,
        '이 속성들을 별도 엔터티로 분리하고 관계로 연결하는 것을 고려하세요.',
      );
    }
    if (items.length > 15) {
      hint(
        'Design',
        `속성이 ${items.length}개로 많습니다.`,
        '관련 속성들을 그룹화하여 하위 엔터티로 분리하는 것을 고려하세요.',
      );
    }
    return hints;
  });
  const summary =
    suggestions.length === 0
      ? '현재 모델에서 명백한 정규화 문제가 발견되지 않았습니다.'
      : `${suggestions.length}개의 정규화 관련 제안이 있습니다.`;
  return { entityCount: nodes.length, suggestions, summary };
}
