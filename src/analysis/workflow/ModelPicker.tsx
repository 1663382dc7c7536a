/*
 * Shows a checkbox for each model and one above them for all, and holds no state: each press
 * reports the complete new list of ticked identities through onChange. Ticks go by identityOf,
 * labels and React keys by model.key.
 */
import { labelModels } from '@/model/records/labelModels';
import { identityOf, type ModelRecord } from '@/model/records/model';
import { Checkbox } from '@/ui/kit';
import './workflow.css';

interface Props {
  models: ModelRecord[];
  /** Identities of the ticked models. */
  ticked: string[];
  onChange: (ticked: string[]) => void;
  /** What stands in brackets behind the name of a model. */
  describe: (model: ModelRecord) => string;
}

/** Ticks some of the models of a project. */
export function ModelPicker({ models, ticked, onChange, describe }: Props) {
  const labels = labelModels(models);
  const all = models.map(identityOf);
  // Counts within the models shown, since ticked may hold other identities. With no models 0 of 0
  // counts as full; ScopeBar shows the picker only for a non-empty list.
  const count = all.filter((id) => ticked.includes(id)).length;
  const isFull = count === all.length;
  return (
    <div className="workflow-models">
      <Checkbox
        className="col-span-3"
        checked={isFull}
        indeterminate={count > 0}
        onChange={() => onChange(isFull ? [] : all)}
      >
        전체 선택 ({count}/{all.length})
      </Checkbox>
      {models.map((model) => {
        const id = identityOf(model);
        return (
          <Checkbox
            key={model.key}
            checked={ticked.includes(id)}
            onChange={(isTicked) =>
              onChange(isTicked ? [...ticked, id] : ticked.filter((other) => other !== id))
            }
          >
            {labels.get(model.key)}
            <span className="workflow-scope-count">({describe(model)})</span>
          </Checkbox>
        );
      })}
    </div>
  );
}
