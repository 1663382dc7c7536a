/*
 * Shows one relationship: the names of its two ends, its switches and its cardinality. The line is
 * looked up by id in the store, and `lineSwitches` derives from it both the state of each switch
 * and the function that changes it. The cardinality buttons write through `changeLine`, and the
 * new line then comes back through the selector.
 */
import { ArrowRight } from 'lucide-react';
import { useAppSelector } from '@/core/state/store';
import { CARDINALITY_CHOICES, lineSwitches, markerEndOf, shapeOf } from '@/diagram/relationships/LineOptions';
import { useEntityName } from '@/diagram/relationships/useEntityName';
import { changeLine } from '@/editing/relationships';
import { findLine } from '@/model/records/lookups';
import { Field } from './Field';
import { ModelPanel } from './ModelPanel';
import { PanelSwitch } from './PanelSwitch';

/**
 * Keyed by the names that `lineSwitches` gives. The constant types keep each colour within what
 * `PanelSwitch` accepts.
 */
const COLORS = { 식별: 'amber', 널허용: 'red', 확정: 'green' } as const;

/**
 * The note on unconfirmed lines needs an explicit false: a line without the flag gets none.
 */
export function RelationshipPanel({ id }: { id: string }) {
  const line = useAppSelector((state) => findLine(state.base.common.modelInfo.edges, id));
  if (!line) return <ModelPanel />;
  return (
    <div className="inspector">
      <h6 className="flex items-center gap-1.5">
        <EntityName id={line.source} />
        <ArrowRight size={14} className="shrink-0 text-gray-400" aria-hidden />
        <EntityName id={line.target} />
      </h6>
      <div className="flex gap-4">
        {lineSwitches(line).map(({ name, isOn, isDisabled, set }) => (
          <PanelSwitch
            key={name}
            label={name}
            color={COLORS[name]}
            checked={isOn}
            disabled={isDisabled}
            onChange={set}
          />
        ))}
      </div>
      {line.data?.isConfirmed === false && (
        <p className="text-xs text-amber-700 dark:text-amber-400">(미확정: 속성 전파 없음)</p>
      )}
      <Field label="카디널리티">
        <div className="flex gap-1.5">
          {CARDINALITY_CHOICES.map(({ type, name, range }) => (
            <button
              key={type}
              type="button"
              title={name}
              aria-pressed={shapeOf(line.data?.markerEnd) === type}
              className="inspector-choice"
              onClick={() => changeLine(id, { markerEnd: markerEndOf(line.data, type) })}
            >
              {range}
            </button>
          ))}
        </div>
      </Field>
    </div>
  );
}

/**
 * A component of its own because the name comes from a hook: the ends are known only after the
 * early return above, where the panel may not call hooks any more.
 */
function EntityName({ id }: { id: string }) {
  const name = useEntityName(id);
  return (
    <span className="min-w-0 truncate" title={name}>
      {name}
    </span>
  );
}
