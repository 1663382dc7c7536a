/*
 * Draws one project as a header row with a checkbox, followed by a row for each of its models
 * while unfolded. It keeps no state: folding and ticking are reported through the two callbacks,
 * and the caller passes the new values back in. Header and model rows use the same onChoose, the
 * one with all entries, the other with a list of one.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import { labelModels } from '@/model/records/labelModels';
import { countEntities } from '@/model/records/lookups';
import { Checkbox } from '@/ui/kit';
import { ModelLabel } from './ModelLabel';
import type { ModelEntry, ProjectGroup } from './modelSelection';

interface Props {
  group: ProjectGroup;
  isExpanded: boolean;
  /**
   * Keys of all ticked models, including those of other projects.
   */
  selected: string[];
  onToggle: () => void;
  onChoose: (entries: ModelEntry[], isChosen: boolean) => void;
}

/** The models of one project, below a row that folds them and ticks them all. */
export function ProjectGroupRows({ group, isExpanded, selected, onToggle, onChoose }: Props) {
  const { name, entries } = group;
  // Counts only entries of this project. With 2 of 3 ticked the header isn't checked but
  // indeterminate; the count also stays right while the rows are folded away.
  const chosenCount = entries.filter((entry) => selected.includes(entry.key)).length;
  // Labels are worked out among the models of this project alone, as the project's name already
  // stands above them.
  const labels = labelModels(entries);
  // The capital letter matters: JSX would take a lowercase name for an HTML element.
  const Arrow = isExpanded ? ChevronDown : ChevronRight;
  // The folding button is laid over the whole header, so a click on the arrow or the empty space
  // folds. The checkbox is positioned too and comes later, which puts it above the button and lets
  // it take its own clicks.
  return (
    <div className="border-b border-gray-200 last:border-b-0 dark:border-gray-600">
      <div className="relative flex h-9 items-center gap-2 bg-gray-50 px-3 hover:bg-gray-100 dark:bg-gray-700 dark:hover:bg-gray-600">
        <button
          type="button"
          className="-outline-offset-2 absolute inset-0"
          aria-expanded={isExpanded}
          aria-label={`${name} ${isExpanded ? '접기' : '펼치기'}`}
          onClick={onToggle}
        />
        <Arrow size={16} className="shrink-0 text-gray-400" aria-hidden />
        <Checkbox
          className="relative min-w-0 font-medium"
          checked={chosenCount === entries.length}
          indeterminate={chosenCount > 0}
          onChange={(isChosen) => onChoose(entries, isChosen)}
        >
          <span className="flex gap-1">
            <span className="truncate" title={name}>
              {name}
            </span>
            <span className="shrink-0">({entries.length}개 모델)</span>
          </span>
        </Checkbox>
      </div>
      {isExpanded &&
        entries.map((entry) => (
          <Checkbox
            key={entry.key}
            className="flex h-9 w-full items-center ps-9 pe-3 hover:bg-gray-50 dark:hover:bg-gray-700/50"
            checked={selected.includes(entry.key)}
            onChange={(isChosen) => onChoose([entry], isChosen)}
          >
            <span className="flex min-w-0 items-center gap-2">
              <ModelLabel modelName={entry.modelName} label={labels.get(entry.key) ?? entry.modelName} />
              {entry.modelDescription && (
                <span className="max-w-max grow basis-0 truncate text-xs text-quiet">
                  | {entry.modelDescription}
                </span>
              )}
              <span className="shrink-0 text-xs text-quiet">
                | 엔터티: {countEntities(entry.nodes)}개, 관계: {entry.edges.length}개
              </span>
            </span>
          </Checkbox>
        ))}
    </div>
  );
}
