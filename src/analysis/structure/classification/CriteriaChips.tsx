/*
 * Shows the criteria as rows of chips: areas, kinds, and the naming pattern with its examples. It
 * takes them as given and changes nothing.
 */
import { Chip } from '@/analysis/structure/frame/Chip';
import type { ClassificationCriteria } from './classifyEntities';

/** Into which classes entities fall, and which names follow. */
export function CriteriaChips({ criteria }: { criteria: ClassificationCriteria }) {
  const { pattern, examples } = criteria.namingSuggestion;
  const lists = {
    '영역 분류': criteria.domainClassification.categories,
    '유형 분류': criteria.typeClassification.categories,
  };
  return (
    <div className="flex flex-col gap-2">
      {Object.entries(lists).map(([label, categories]) => (
        <div key={label} className="chip-row">
          <strong>{label}</strong>
          {categories.map(({ key, name, description }) => (
            <Chip key={key} title={description}>
              {name}
            </Chip>
          ))}
        </div>
      ))}
      <div className="chip-row">
        <strong>명명 규칙</strong>
        <span>패턴: {pattern}</span>
        {examples.map(({ domain, business, type, result }) => {
          // Leaves the basic kind out of the left side: 고객 with an empty business word and 기본
          // gives 고객, while 이력 as the kind would give 고객이력.
          const parts = domain + business + (type === '기본' ? '' : type);
          return <Chip key={`${parts} ${result}`}>{`${parts} → ${result}`}</Chip>;
        })}
      </div>
    </div>
  );
}
