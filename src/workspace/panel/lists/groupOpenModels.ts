import type { ModelRecord } from '@/model/records/model';

export interface Project {
  name: string;
  models: ModelRecord[];
}

const byName = (a = '', b = ''): number => a.localeCompare(b, 'ko');

/** The open models by project, all in the order of their names. Those of a share group have a list of their own. */
export function groupOpenModels(models: ModelRecord[]): { projects: Project[]; noProject: ModelRecord[] } {
  const listed = models
    .filter((model) => model.key && model.openMethod !== '공유그룹열기')
    .sort((a, b) => byName(a.modelName, b.modelName));
  const names = [...new Set(listed.flatMap((model) => model.projectNm || []))].sort(byName);
  return {
    projects: names.map((name) => ({ name, models: listed.filter((model) => model.projectNm === name) })),
    noProject: listed.filter((model) => !model.projectNm),
  };
}
