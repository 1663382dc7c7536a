import { generateUniqueModelName, type ModelRecord } from '@/model/records/model';
import { buildStandardSheets } from './buildStandardSheets';
import { buildTableDefinitionSheets } from './buildTableDefinitionSheets';
import { type ExcelFormat, MODEL_COLUMN, SHEET_NAMES, type Sheet, type SheetRow } from './sheets';

/** No column but that of codes is written as text: whoever adds a formula beside one would see the formula. */
const SPECIAL_COLUMNS: Record<ExcelFormat, Pick<Sheet, 'textColumn' | 'hiddenColumns'>> = {
  standard: { textColumn: 'defaultValue' },
  'table-definition': {
    textColumn: '기본값',
    hiddenColumns: ['테이블 ID', '컬럼 ID', '관계 ID', '키 컬럼 ID'],
  },
};

/** The sheets of a workbook that holds one model. */
export function buildWorkbookSheets(model: ModelRecord, format: ExcelFormat): Sheet[] {
  const lists = format === 'standard' ? buildStandardSheets(model) : buildTableDefinitionSheets(model);
  return SHEET_NAMES[format].map((name, i) => ({ name, rows: lists[i], ...SPECIAL_COLUMNS[format] }));
}

/**
 * The same sheets for several models, one after the other; each row begins with the name of its model. Readers
 * tell the models apart by it, so those of equal names get a number.
 */
export function buildMultiModelSheets(models: ModelRecord[], format: ExcelFormat): Sheet[] {
  const names: string[] = [];
  for (const model of models) names.push(generateUniqueModelName(model.modelName, names));
  const perModel = models.map((model, i) => {
    const modelName = names[i];
    const withName = (row: SheetRow): SheetRow => {
      const { [MODEL_COLUMN]: _own, ...cells } = row;
      return { [MODEL_COLUMN]: modelName, ...cells };
    };
    return buildWorkbookSheets({ ...model, modelName }, format).map(({ name, rows }) => ({
      name,
      rows: name === 'Model' ? rows : rows.map(withName),
    }));
  });
  return SHEET_NAMES[format].map((name, i) => ({
    name,
    rows: perModel.flatMap((sheets) => sheets[i].rows),
    ...SPECIAL_COLUMNS[format],
  }));
}
