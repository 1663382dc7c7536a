import { groupBy } from './groupBy';
import type { ModelRecord } from './model';

type Named = Pick<ModelRecord, 'key' | 'modelName'> &
  Partial<Pick<ModelRecord, 'sourceFileName' | 'projectNm'>>;

/** What models of one name may differ in, for people. */
const MARKS = [({ sourceFileName }: Named) => sourceFileName, ({ projectNm }: Named) => projectNm];

/** Numbers models of one name within each project, so that every list gives a model the same number. */
function numberModels(alike: Named[]): string[] {
  const projects = groupBy(alike, (model) => model.projectNm || '');
  return alike.map((model) => {
    const project = model.projectNm || '';
    const number = `#${(projects.get(project)?.indexOf(model) ?? 0) + 1}`;
    return projects.size > 1 && project ? `${project} ${number}` : number;
  });
}

/** What each of these models is called in a list, by key: where several bear one name, with what tells them apart. */
export function labelModels(models: Named[]): Map<string, string> {
  const labels = new Map<string, string>();
  for (const [modelName, alike] of groupBy(models, (model) => model.modelName)) {
    const mark = MARKS.find((markOf) => new Set(alike.map(markOf)).size === alike.length);
    const marks = mark ? alike.map(mark) : numberModels(alike);
    for (const [i, model] of alike.entries()) {
      const own = marks[i];
      const name = modelName || model.key;
      labels.set(model.key, alike.length > 1 && own ? `${name} (${own})` : name);
    }
  }
  return labels;
}
