import { type LeftOutRows, textIn } from './leftOutRows';
import { recordsOf, type Workbook } from './readWorkbook';
import { type ExcelFormat, MODEL_COLUMN, SHEET_NAMES, type SheetRow } from './sheets';

/** The rows of one model, in the order of the layout's sheets. */
export interface ModelRows {
  modelName: string;
  overview: SheetRow;
  boxes: SheetRow[];
  attributes: SheetRow[];
  lines: SheetRow[];
}

const NO_NAME = '기본 모델';

const namesIn = (rows: SheetRow[], column: string): Set<string> =>
  new Set(rows.map((row) => textIn(row, column)).filter(Boolean));

/**
 * The rows of a workbook by model, in the order in which the models first occur. Only a workbook of several models
 * says with each row whose it is; rows that people add often don't, and belong to the model of the row above.
 */
export function splitByModel(workbook: Workbook, format: ExcelFormat, leftOut: LeftOutRows): ModelRows[] {
  const [, boxSheet, attributeSheet, lineSheet] = SHEET_NAMES[format];
  const [overviews, boxes, attributes, lines] = SHEET_NAMES[format].map((name) =>
    recordsOf(workbook.get(name) ?? []),
  );
  const nameColumn = format === 'standard' ? 'modelName' : MODEL_COLUMN;
  const overviewNames = namesIn(overviews, nameColumn);
  const boxNames = namesIn(boxes, MODEL_COLUMN);
  const unused = [...overviewNames].filter((name) => !boxNames.has(name));
  const unknown = [...boxNames].filter((name) => !overviewNames.has(name));
  // Whoever renames a model may do so in the overview alone.
  const isRenamed = unused.length === 1 && unknown.length === 1;
  const names = [...overviewNames, ...(isRenamed ? [] : unknown)];
  const hasSeveral =
    boxNames.size > 1 || (overviewNames.size > 1 && (boxNames.size === 1 || boxes.length === 0));
  if (!hasSeveral) {
    return [{ modelName: names[0] ?? NO_NAME, overview: overviews[0] ?? {}, boxes, attributes, lines }];
  }
  const models = new Map(
    names.map((modelName): [string, ModelRows] => [
      modelName,
      { modelName, overview: {}, boxes: [], attributes: [], lines: [] },
    ]),
  );
  for (const row of overviews) {
    const model = models.get(textIn(row, nameColumn));
    if (model) model.overview = row;
  }
  const share = (sheet: string, rows: SheetRow[], list: 'boxes' | 'attributes' | 'lines') => {
    let [name] = names;
    for (const row of rows) {
      name = textIn(row, MODEL_COLUMN) || name;
      if (isRenamed && name === unknown[0]) [name] = unused;
      const model = models.get(name);
      if (model) model[list].push(row);
      else leftOut.add(sheet, '모델', name, row);
    }
  };
  share(boxSheet, boxes, 'boxes');
  share(attributeSheet, attributes, 'attributes');
  share(lineSheet, lines, 'lines');
  return [...models.values()];
}
