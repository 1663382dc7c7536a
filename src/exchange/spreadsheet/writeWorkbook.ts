/*
 * Builds an .xlsx package as XML texts that are encoded and deflated into one zip. The small parts
 * go in first; then each sheet becomes a table whose columns are measured and whose XML is pushed
 * piece by piece, with a pause after each. The distinct cell looks of all sheets are gathered once
 * and their order is shared: the style sheet writes one style per look, and the rows refer to it
 * by position. A sheet's place in the list also gives its file name, content type, relation id and
 * workbook entry, so these have to change together.
 */
import { Zip, ZipDeflate } from 'fflate';
import { breathe } from '@/core/support/breathe';
import { type CellLook, type CellValue, type Sheet, toTable } from './sheets';

const HEAD = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';
const MAIN = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const PACKAGE = 'http://schemas.openxmlformats.org/package/2006';
const DOCUMENT = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const CONTENT = 'application/vnd.openxmlformats-officedocument.spreadsheetml';

/** Styles by number: 0 is the usual one, 1 that of rows with a text of several lines; 2 and 3 are the text column's. */
const HEADING = 4;
/** The looks of single cells follow. */
const FIRST_LOOK = 5;
/** In points. */
const LINE_HEIGHT = 14;
/**
 * Spreadsheet programs allow rows no higher than about this, in points: 30 lines would need 30 *
 * 14 = 420 and get 409.
 */
const MAX_ROW_HEIGHT = 409;
/**
 * In the order that the format's schema prescribes for the parts of a border.
 */
const SIDES = ['left', 'right', 'top', 'bottom'];

const part = (name: string, items: string[]) =>
  `<${name} count="${items.length}">${items.join('')}</${name}>`;
const solid = (color: string) =>
  `<fill><patternFill patternType="solid"><fgColor rgb="${color}"/></patternFill></fill>`;
const font = ({ isBold, size = 10, color }: CellLook) =>
  `<font>${isBold ? '<b/>' : ''}<sz val="${size}"/>${color ? `<color rgb="${color}"/>` : ''}</font>`;
const border = ({ border: color }: CellLook) =>
  color
    ? `<border>${SIDES.map((side) => `<${side} style="thin"><color rgb="${color}"/></${side}>`).join('')}</border>`
    : '<border/>';

function styles(looks: CellLook[]): string {
  // Two fonts, three fills and one border stand before those of the looks, so look 0 uses font 2,
  // fill 3 and border 1. Another fixed entry in one of these lists moves its offset here.
  const look = (_look: CellLook, i: number) =>
    `<xf xfId="0" fontId="${i + 2}" fillId="${i + 3}" borderId="${i + 1}" applyFont="1" applyFill="1" ` +
    'applyBorder="1" applyAlignment="1"><alignment horizontal="center" vertical="center" wrapText="1"/></xf>';
  // Closes the element itself and so has to come last, after any other attributes.
  const wrapped = 'applyAlignment="1"><alignment vertical="top" wrapText="1"/></xf>';
  // 49 is the spreadsheet's own number for the format "text".
  const asText = 'numFmtId="49" applyNumberFormat="1"';
  // A look without a fill gets this one, so that the list keeps one fill per look and the offsets
  // hold.
  const none = '<fill><patternFill patternType="none"/></fill>';
  // The order within each list is what the numbers refer to. Spreadsheet programs reserve fills 0
  // and 1, so the heading's own colour comes at 2. In `cellXfs` the five fixed styles must stay in
  // front, as HEADING and FIRST_LOOK count on it.
  return (
    `${HEAD}<styleSheet xmlns="${MAIN}">` +
    part('fonts', [font({}), font({ isBold: true }), ...looks.map(font)]) +
    part('fills', [
      none,
      '<fill><patternFill patternType="gray125"/></fill>',
      solid('FFEEF1F5'),
      ...looks.map(({ fill }) => (fill ? solid(fill) : none)),
    ]) +
    part('borders', ['<border/>', ...looks.map(border)]) +
    '<cellStyleXfs count="1"><xf/></cellStyleXfs>' +
    part('cellXfs', [
      '<xf xfId="0"/>',
      `<xf xfId="0" ${wrapped}`,
      `<xf xfId="0" ${asText}/>`,
      `<xf xfId="0" ${asText} ${wrapped}`,
      '<xf xfId="0" fontId="1" fillId="2" applyFont="1" applyFill="1"/>',
      ...looks.map(look),
    ]) +
    '</styleSheet>'
  );
}

/**
 * A table of 250 rows goes out as pieces of 100, 100 and 50.
 */
const ROWS_PER_PIECE = 100;

/**
 * The bytes of an .xlsx workbook. It is written a few rows at a time, so that the window stays alive with
 * tens of thousands of them. A text is always a text, also when it begins with "=".
 */
export async function writeWorkbook(sheets: Sheet[]): Promise<Uint8Array<ArrayBuffer>> {
  const pieces: Uint8Array[] = [];
  // `ZipDeflate` works synchronously: this runs during `push` and `end`, so an error thrown here
  // rejects the promise of `writeWorkbook`.
  const zip = new Zip((error, piece) => {
    if (error) throw error;
    pieces.push(piece);
  });
  const encoder = new TextEncoder();
  const addSmall = (path: string, text: string) => {
    const file = new ZipDeflate(path);
    // A file must be added before anything is pushed, because this connects it to the output of
    // the zip.
    zip.add(file);
    file.push(encoder.encode(text), true);
  };
  addSmall('[Content_Types].xml', contentTypes(sheets.length));
  addSmall('_rels/.rels', relations([['officeDocument', 'xl/workbook.xml']]));
  addSmall('xl/workbook.xml', workbook(sheets));
  addSmall(
    'xl/_rels/workbook.xml.rels',
    relations([
      ...sheets.map((_, i): [string, string] => ['worksheet', `worksheets/sheet${i + 1}.xml`]),
      ['styles', 'styles.xml'],
    ]),
  );
  // Looks are told apart as objects, not by content: cells share a style only when they hold the
  // same object. `rowXml` finds them by `indexOf` in the same way, so the list must not be copied
  // deeply or reordered after the styles are written.
  const looks = [...new Set(sheets.flatMap((sheet) => sheet.looks?.flat() ?? []))].filter((look) => !!look);
  addSmall('xl/styles.xml', styles(looks));

  for (const [index, sheet] of sheets.entries()) {
    const file = new ZipDeflate(`xl/worksheets/sheet${index + 1}.xml`, { level: 6 });
    zip.add(file);
    for (const text of sheetPieces(sheet, looks)) {
      file.push(encoder.encode(text));
      await breathe();
    }
    // The generator doesn't tell which piece is its last, so an empty one ends the file.
    file.push(new Uint8Array(), true);
  }
  // Writes the directory of the zip, so every file must have been ended before. Afterwards
  // `pieces` is complete.
  zip.end();
  return new Uint8Array(await new Blob(pieces as Uint8Array<ArrayBuffer>[]).arrayBuffer());
}

/**
 * Yields the parts in the order the format demands: view, columns, rows. The first row of the
 * table is taken as the heading; names, text style and hidden columns are read from it before it
 * is dropped for a sheet that shows none.
 */
function* sheetPieces(sheet: Sheet, looks: CellLook[]): Generator<string> {
  const { rows, columns: given = [], hasHeading = true } = sheet;
  const table = toTable(rows, given);
  const [heading = []] = table;
  const names = columnNames(heading.length);
  if (!hasHeading) table.shift();
  // A given width wins. Otherwise the table is measured as it will be written, so a heading that
  // was dropped doesn't widen its column.
  const columns = names.map((name, i) => ({
    name,
    width: given[i]?.width ?? widthOf(table, i),
    // In a column of this format, rows that people add have it, too.
    style: heading[i] === sheet.textColumn ? 2 : 0,
    isHidden: sheet.hiddenColumns?.includes(String(heading[i])),
  }));
  yield `${HEAD}<worksheet xmlns="${MAIN}">`;
  if (hasHeading && table.length > 0) {
    yield '<sheetViews><sheetView workbookViewId="0"><pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/></sheetView></sheetViews>';
  }
  // The format doesn't allow an empty `cols` element.
  if (columns.length > 0) {
    yield `<cols>${columns
      .map(
        ({ width, style, isHidden }, i) =>
          `<col min="${i + 1}" max="${i + 1}" width="${width}" customWidth="1" style="${style}"${isHidden ? ' hidden="1"' : ''}/>`,
      )
      .join('')}</cols>`;
  }
  yield '<sheetData>';
  for (let start = 0; start < table.length; start += ROWS_PER_PIECE) {
    yield table
      .slice(start, start + ROWS_PER_PIECE)
      .map((row, i) => rowXml(row, start + i + 1, columns, sheet, looks))
      .join('');
  }
  yield '</sheetData></worksheet>';
}

function rowXml(
  row: CellValue[],
  number: number,
  columns: { name: string; width: number; style: number }[],
  { hasHeading = true, looks: own, rowHeights }: Sheet,
  looks: CellLook[],
): string {
  // Each cell needs its entry in `columns`. A row without cells gives -Infinity here, which is
  // treated below like a single line.
  const lineCount = Math.max(...row.map((value, i) => countLines(value, columns[i].width)));
  // One text of several lines switches the whole row to the wrapping style: 0 becomes 1, and 2 in
  // the text column becomes 3.
  const usualStyle = (i: number) =>
    hasHeading && number === 1 ? HEADING : columns[i].style + (lineCount > 1 ? 1 : 0);
  let cells = '';
  for (const [i, value] of row.entries()) {
    // Gaps do no harm, as each cell written carries its own reference, such as "C2".
    if (value === null || value === '') continue;
    // Looks and row heights are counted by the rows as written, so index 0 is the heading where
    // there is one. The third look of the shared list gives style 5 + 2 = 7.
    const look = own?.[number - 1]?.[i];
    const style = look ? FIRST_LOOK + looks.indexOf(look) : usualStyle(i);
    // Texts stand in the cell itself and not in a shared table, so a row is finished once it is
    // written.
    const start = `<c r="${columns[i].name}${number}" s="${style}"`;
    if (typeof value === 'number') cells += `${start}><v>${value}</v></c>`;
    else if (typeof value === 'boolean') cells += `${start} t="b"><v>${value ? 1 : 0}</v></c>`;
    else cells += `${start} t="inlineStr"><is><t xml:space="preserve">${escapeCell(value)}</t></is></c>`;
  }
  const given = rowHeights?.[number - 1];
  const usualHeight = lineCount > 1 ? ` ht="${Math.min(lineCount * LINE_HEIGHT, MAX_ROW_HEIGHT)}"` : '';
  return `<row r="${number}"${given ? ` ht="${given}" customHeight="1"` : usualHeight}>${cells}</row>`;
}

/** "A", "B" … "Z", "AA", "AB" … */
function columnNames(count: number): string[] {
  const names: string[] = [];
  for (let i = 0; i < count; i++) {
    let name = '';
    // Digits run from 1 to 26 without a zero, hence the `- 1`. For i = 27, rest 28 gives "B" and
    // leaves 1, which puts "A" in front: "AB".
    for (let rest = i + 1; rest > 0; rest = Math.floor((rest - 1) / 26)) {
      name = String.fromCharCode(65 + ((rest - 1) % 26)) + name;
    }
    names.push(name);
  }
  return names;
}

/** In characters; a Korean letter is as wide as two others. */
function textWidth(text: string): number {
  let width = 0;
  // Goes by whole characters, so an emoji counts once, as 2. "고객 ID" is 2 + 2 + 1 + 1 + 1 = 7.
  for (const letter of text) width += letter > '\u1100' ? 2 : 1;
  return width;
}

/** Wide enough for the first rows. */
function widthOf(table: CellValue[][], column: number): number {
  // Cutting each text before it is measured keeps endless ones cheap. The result lies between 8
  // and 52: "고객번호" measures 8 and gives 10.
  const widths = table.slice(0, 100).map((row) => textWidth(String(row[column] ?? '').slice(0, 50)));
  return Math.min(Math.max(6, ...widths), 50) + 2;
}

/** How many lines a cell shows. Only texts that people have broken themselves are shown whole: others may be endless. */
function countLines(value: CellValue, width: number): number {
  if (typeof value !== 'string' || !value.includes('\n')) return 1;
  // Each line may wrap, and an empty one still takes up a line. At width 10, lines of 25, 0 and 4
  // characters give 3 + 1 + 1 = 5.
  return value
    .split('\n')
    .reduce((count, line) => count + Math.max(1, Math.ceil(textWidth(line) / width)), 0);
}

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

/**
 * One pass, so the "&" of an entity just put in isn't escaped again. Each letter of the pattern
 * needs its entry in ENTITIES.
 */
const escapeXml = (text: string): string => text.replace(/[&<>"]/g, (letter) => ENTITIES[letter]);

/** In a cell "_x000D_" stands for a character, so a text that looks like that is marked. */
const escapeCell = (text: string): string =>
  escapeXml(text.replace(/_(?=x[0-9A-Fa-f]{4}_)/g, '_x005F_').replace(/\r/g, '_x000D_'));

/**
 * Ids follow the position in the list. `workbook` refers to its sheets as r1, r2 and so on, so the
 * sheets must come before the styles.
 */
const relations = (targets: [type: string, target: string][]): string =>
  `${HEAD}<Relationships xmlns="${PACKAGE}/relationships">${targets
    .map(
      ([type, target], i) => `<Relationship Id="r${i + 1}" Type="${DOCUMENT}/${type}" Target="${target}"/>`,
    )
    .join('')}</Relationships>`;

const workbook = (sheets: Sheet[]): string =>
  `${HEAD}<workbook xmlns="${MAIN}" xmlns:r="${DOCUMENT}"><sheets>${sheets
    .map(({ name }, i) => `<sheet name="${escapeXml(name)}" sheetId="${i + 1}" r:id="r${i + 1}"/>`)
    .join('')}</sheets></workbook>`;

function contentTypes(sheetCount: number): string {
  // Hides the module's own `part` within this function. The paths must match those under which
  // `writeWorkbook` adds the files.
  const part = (path: string, kind: string) =>
    `<Override PartName="/xl/${path}.xml" ContentType="${CONTENT}.${kind}+xml"/>`;
  const sheets = Array.from({ length: sheetCount }, (_, i) => part(`worksheets/sheet${i + 1}`, 'worksheet'));
  return (
    `${HEAD}<Types xmlns="${PACKAGE}/content-types">` +
    '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>' +
    `${part('workbook', 'sheet.main')}${part('styles', 'styles')}${sheets.join('')}</Types>`
  );
}
