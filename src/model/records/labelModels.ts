import { groupBy } from './groupBy';
import type { ModelRecord } from './model';

type Named = Pick<ModelRecord, 'key' | 'modelName'> &
  Partial<Pick<ModelRecord, 'sourceFileName' | 'projectNm'>>;

/** What models of one name may differ in, for people. */
const MARKS = [({ sourceFileName }: Named) => sourceFileName, ({ projectNm }: Named) => projectNm];

/** What each of these models is called in a list, by key: where several bear one name, with what tells them apart. */
export function labelModels(models: Named[]): Map<string, string> {
  const labels = new Map<string, string>();
  for (const [modelName, alike] of groupBy(models, (model) => model.modelName)) {
    const mark = MARKS.find((markOf) => new Set(alike.map(markOf)).size === alike.length);
    for (const [i, model] of alike.entries()) {
      const own = mark ? mark(model) : `#${i + 1}`;
      const name = modelName || model.key;
      labels.set(model.key, alike.length > 1 && own ? `${name} (${own})` : name);
    }
  }
  return labels;
}
