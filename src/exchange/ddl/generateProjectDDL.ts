import { UserError } from '@/core/support/UserError';
import type { ModelRecord } from '@/model/records/model';
import { inOneLine } from '@/model/records/names';
import { type DDLGenerateOptions, type GeneratedDDL, generateDDL, generateScripts } from './generateDDL';

const RULE = `-- ${'='.repeat(60)}`;

/**
 * One script for all open models of the active model's project, the active one first. Models without entities
 * count, but write nothing. Without a project it is the script of the active model alone.
 */
export function generateProjectDDL(
  active: ModelRecord,
  openModels: ModelRecord[],
  options: DDLGenerateOptions,
): GeneratedDDL & { modelCount: number } {
  if (!active.projectNm) return { ...generateDDL(active, options), modelCount: 1 };
  const others = openModels.filter(
    ({ key, projectNm }) => key !== active.key && projectNm === active.projectNm,
  );
  const models = active.nodes.length > 0 ? [active, ...others] : others;
  if (models.length === 0) throw new UserError('프로젝트에 모델이 없습니다.');

  const scripts = generateScripts(models, options, active)
    .map((generated, i) => ({ model: models[i], generated }))
    .filter(({ generated }) => generated.ddl);
  if (scripts.length === 0) throw new UserError('프로젝트의 모델에 엔터티가 없습니다.');

  const sum = (count: 'tableCount' | 'fkCount' | 'commentCount') =>
    scripts.reduce((total, { generated }) => total + generated[count], 0);
  return {
    ddl: scripts
      .map(({ model, generated }) => {
        const name = inOneLine(model.modelName) || model.key;
        return `${RULE}\n-- Model: ${name}\n${RULE}\n\n${generated.ddl}`;
      })
      .join('\n'),
    tableCount: sum('tableCount'),
    fkCount: sum('fkCount'),
    commentCount: sum('commentCount'),
    modelCount: models.length,
    // Models that show the same tables have the same to say of them.
    remarks: [...new Set(scripts.flatMap(({ generated }) => generated.remarks))],
  };
}
