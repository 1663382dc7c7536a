/*
 * Shows the models of a project as checkboxes, with a link that ticks or clears all of them. It
 * holds no state: each click works out a complete new list of keys from the given one and passes
 * it to onSelect, and the parent must hand that list back for the change to show.
 */
import { labelModels } from '@/model/records/labelModels';
import { countEntities } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { Checkbox, classNames } from '@/ui/kit';
import { ModelLabel } from '@/workspace/models/ModelLabel';

interface Props {
  models: ModelRecord[];
  currentKey: string;
  /** Keys, in the order in which they were ticked. */
  selected: string[];
  onSelect: (keys: string[]) => void;
}

/**
 * React calls a ref with null when the row goes away, hence the "?.". Being defined outside the
 * component, the function stays the same between renders; a new one each time would scroll back to
 * the current model at every tick.
 */
const bringIntoView = (row: HTMLElement | null) => row?.scrollIntoView({ block: 'nearest' });

/** Which models of a project are saved. */
export function ProjectModelPicker({ models, currentKey, selected, onSelect }: Props) {
  const labels = labelModels(models);
  // Comparing lengths is enough only while selected holds keys of these models, each once. With 2
  // of 3 ticked the link selects all, with 3 of 3 it clears them.
  const hasAll = selected.length === models.length;
  return (
    <div className="mt-3">
      <p className="mb-1.5 flex justify-between">
        저장할 모델 선택 ({selected.length}/{models.length})
        <button
          type="button"
          className="action-link"
          onClick={() => onSelect(hasAll ? [] : models.map(({ key }) => key))}
        >
          {hasAll ? '전체 해제' : '전체 선택'}
        </button>
      </p>
      <div className="grid max-h-24 grid-cols-2 gap-1.5 overflow-y-auto p-0.5">
        {models.map((model) => (
          <Checkbox
            key={model.key}
            labelRef={model.key === currentKey ? bringIntoView : undefined}
            className={classNames(
              'flex scroll-m-0.5 items-center rounded-md px-2 py-1',
              selected.includes(model.key) && 'bg-blue-50 dark:bg-blue-500/15',
              model.key === currentKey && 'ring-1 ring-blue-400',
            )}
            checked={selected.includes(model.key)}
            onChange={(isChosen) =>
              onSelect(isChosen ? [...selected, model.key] : selected.filter((other) => other !== model.key))
            }
          >
            <span className="flex min-w-0 gap-1.5">
              <ModelLabel modelName={model.modelName} label={labels.get(model.key) ?? model.modelName} />
              {model.key === currentKey && <span className="shrink-0">(현재)</span>}
              <span className="shrink-0 text-quiet">{countEntities(model.nodes)}개</span>
            </span>
          </Checkbox>
        ))}
      </div>
    </div>
  );
}
