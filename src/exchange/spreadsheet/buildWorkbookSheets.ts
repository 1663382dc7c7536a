import type { ModelRecord } from '@/model/records/model';
import { buildStandardSheets } from './buildStandardSheets';
import { buildTableDefinitionSheets } from './buildTableDefinitionSheets';
import type { ExcelFormat, Sheet, SheetRow } from './sheets';

/** The sheets of a workbook that holds one model. */
export function buildWorkbookSheets(model: ModelRecord, format: ExcelFormat): Sheet[] {
  if (format === 'standard') {
    const { modelInfo, nodesData, attrsData, edgesData } = buildStandardSheets(model);
    return [
      { name: 'Model', rows: modelInfo },
      { name: 'Nodes', rows: nodesData },
      { name: 'Attrs', rows: attrsData },
      { name: 'Edges', rows: edgesData },
    ];
  }
  const { overview, tables, columns, relationships } = buildTableDefinitionSheets(model);
  return [
    { name: '모델 개요', rows: overview },
    { name: '테이블 목록', rows: tables },
    { name: '컬럼 목록', rows: columns },
    { name: '관계 목록', rows: relationships },
  ];
}

/** The same sheets for several models, one after the other; each row begins with the name of its model. */
export function buildMultiModelSheets(models: ModelRecord[], format: ExcelFormat): Sheet[] {
  const perModel = models.map((model) =>
    buildWorkbookSheets(model, format).map(({ name, rows }) => ({
      name,
      rows: name === 'Model' ? rows : rows.map((row): SheetRow => ({ 모델명: model.modelName, ...row })),
    })),
  );
  return (perModel[0] ?? []).map(({ name }, i) => ({
    name,
    rows: perModel.flatMap((sheets) => sheets[i].rows),
  }));
}
