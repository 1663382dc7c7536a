import { recordsOf, type Workbook } from './readWorkbook';
import { type ExcelFormat, MODEL_COLUMN, SHEET_NAMES, type SheetRow, toJsonCell } from './sheets';

/** The rows of one model, in the order of the layout's sheets. */
export interface ModelRows {
  modelName: string;
  overview: SheetRow;
  boxes: SheetRow[];
  attributes: SheetRow[];
  lines: SheetRow[];
}

const NO_NAME = '기본 모델';

/** A cell as text without blanks around it; a missing one is empty. */
export const textIn = (row: SheetRow, column: string): string => toJsonCell(row[column]).trim();

const nameIn = (row: SheetRow, column: string): string => textIn(row, column) || NO_NAME;

/**
 * The rows of a workbook by model, in the order in which the models first occur. Only a workbook of several
 * models says with each row whose it is.
 */
export function splitByModel(workbook: Workbook, format: ExcelFormat): ModelRows[] {
  const [overviews, boxes, attributes, lines] = SHEET_NAMES[format].map((name) =>
    recordsOf(workbook.get(name) ?? []),
  );
  const nameColumn = format === 'standard' ? 'modelName' : MODEL_COLUMN;
  const hasSeveral = boxes[0] ? !!textIn(boxes[0], MODEL_COLUMN) : overviews.length > 1;
  if (!hasSeveral) {
    const overview = overviews[0] ?? {};
    return [{ modelName: nameIn(overview, nameColumn), overview, boxes, attributes, lines }];
  }
  const models = new Map<string, ModelRows>();
  const addModel = (modelName: string, overview: SheetRow): ModelRows => {
    const model = { modelName, overview, boxes: [], attributes: [], lines: [] };
    models.set(modelName, model);
    return model;
  };
  // A model may have no boxes yet.
  for (const row of overviews) addModel(nameIn(row, nameColumn), row);
  for (const row of boxes) {
    const modelName = nameIn(row, MODEL_COLUMN);
    (models.get(modelName) ?? addModel(modelName, {})).boxes.push(row);
  }
  for (const row of attributes) models.get(nameIn(row, MODEL_COLUMN))?.attributes.push(row);
  for (const row of lines) models.get(nameIn(row, MODEL_COLUMN))?.lines.push(row);
  return [...models.values()];
}
