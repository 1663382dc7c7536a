import { groupBy } from './groupBy';
import type { ModelRecord } from './model';

type Named = Pick<ModelRecord, 'key' | 'modelName'> &
  Partial<Pick<ModelRecord, 'sourceFileName' | 'projectNm'>>;

/** What models of one name may differ in, for people. */
const MARKS = [({ sourceFileName }: Named) => sourceFileName, ({ projectNm }: Named) => projectNm];

const fileOf = ({ sourceFileName }: Named): string => String(sourceFileName ?? '');
const projectOf = ({ projectNm }: Named): string => projectNm || '';

/**
 * Numbers models of one name within their file and project, so that every list gives a model the same number. The only
 * one from a file needs none.
 */
function numberModels(alike: Named[]): string[] {
  const files = groupBy(alike, fileOf);
  const isInProjects = new Set(alike.map(projectOf)).size > 1;
  return alike.map((model) => {
    const [file, project] = [fileOf(model), projectOf(model)];
    const twins = files.get(file) ?? [];
    if (file && twins.length === 1) return file;
    const number = twins.filter((other) => projectOf(other) === project).indexOf(model) + 1;
    return [isInProjects && project, file, `#${number}`].filter(Boolean).join(' ');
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
