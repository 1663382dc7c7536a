/*
 * Builds a table column of checkboxes that holds no selection itself: a click passes the next set
 * to `onTick`, and the caller hands it back as `ticked`.
 */
import type { ResultColumn } from '@/analysis/results/ResultTable';
import { turnId } from '@/analysis/results/turnId';
import { Checkbox } from '@/ui/kit';

interface EntityRow {
  entityId: string;
  entityName: string;
}

interface Ticks {
  /** The entities that can be ticked. */
  ids: string[];
  ticked: ReadonlySet<string>;
  onTick: (ticked: ReadonlySet<string>) => void;
}

/** Boxes to choose entities with; the one in the header chooses all or none. */
export function tickColumn({ ids, ticked, onTick }: Ticks): ResultColumn<EntityRow> {
  const known = new Set(ids);
  // Compares sizes only, so `ids` must be free of duplicates and `ticked` must hold nothing else.
  // With 3 ids and 2 ticked, a click on the header ticks all 3.
  const isAllTicked = ids.length > 0 && ticked.size === ids.length;
  return {
    key: 'tick',
    header: ids.length > 0 && (
      <Checkbox
        aria-label="모두 선택"
        checked={isAllTicked}
        indeterminate={ticked.size > 0}
        onChange={() => onTick(isAllTicked ? new Set() : known)}
      />
    ),
    width: '0 0 2.5rem',
    cell: ({ entityId, entityName }) =>
      known.has(entityId) && (
        <Checkbox
          aria-label={`${entityName} 선택`}
          checked={ticked.has(entityId)}
          onChange={() => onTick(turnId(ticked, entityId))}
        />
      ),
  };
}
