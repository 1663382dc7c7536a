/*
 * Supplies the table columns and small elements with which names are shown. The columns adapt to
 * the kind of name and to the scope: attributes also get their entity, and a project its models.
 * The chip tells how a proposal came about, with the reason as its tooltip.
 */
import { Chip, type Tone } from '@/analysis/structure/frame/Chip';
import type { ResultColumn } from '@/ui/table/columns';
import type { NameKind } from './nameKinds';
import type { NameRow, ProposedName } from './records';

/**
 * The origin holds model, entity, attribute and both names as JSON, so equal names in different
 * tables keep different keys, and a renamed item gets a new one.
 */
export const rowKey = ({ origin }: NameRow): string => origin;

/** Where a name comes from, and what it is: with its model where there are several. */
export const originColumns = <Row extends NameRow>(
  { noun }: NameKind,
  isProjectScope = false,
  header = `원본 ${noun}명`,
): ResultColumn<Row>[] => [
  ...(isProjectScope
    ? [{ key: 'modelName', header: '모델명', text: ({ modelName }: Row) => modelName }]
    : []),
  ...(noun === '속성'
    ? [{ key: 'entityName', header: '엔터티', text: ({ entityName }: Row) => entityName }]
    : []),
  { key: 'name', header, text: ({ name }) => name, cell: ({ name }) => name || '(없음)' },
  { key: 'physicalName', header: '물리명', text: ({ physicalName }) => physicalName },
];

export const arrowColumn = { key: 'arrow', header: '→', cell: () => '→', width: '0 0 2.5rem' };

/** A name as it would be, set off where it is a new one. */
export const NewName = ({ name, before }: { name: string; before: string }) => (
  <span className={name && name !== before ? 'name-strong' : undefined}>{name || '-'}</span>
);

export type Method = ProposedName['method'] | 'own';

export const METHODS: Record<Method, { label: string; tone?: Tone }> = {
  own: { label: '수동', tone: 'amber' },
  llm: { label: 'LLM', tone: 'purple' },
  rule: { label: '규칙', tone: 'blue' },
  none: { label: '변경없음' },
};

/**
 * A caller can pass a method to override that of the row, which is how a name given by hand shows
 * as such, for a proposal has no method for it.
 */
export function MethodChip({ row, method = row.method }: { row: ProposedName; method?: Method }) {
  const { label, tone } = METHODS[method];
  const reasons = { own: '', none: '', llm: row.suggestion?.reason, rule: row.rule?.reasons.join(', ') };
  return (
    <Chip tone={tone} title={reasons[method]}>
      {label}
    </Chip>
  );
}

export const METHOD_WIDTH = '0 0 6.5rem';
