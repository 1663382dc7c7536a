import type { DatabaseKind } from './reservedWords';

/**
 * Functions that can stand in a default, and the types that CAST and CONVERT name. What users have made themselves can
 * stand there only in PostgreSQL and, with its schema, in SQL Server.
 */
const HOMES: [homes: DatabaseKind[], names: string][] = [
  [
    ['mysql', 'oracle', 'postgresql', 'mssql'],
    'COALESCE NULLIF LOWER UPPER TRIM LTRIM RTRIM REPLACE ABS FLOOR CAST DATE DECIMAL CURRENT_TIMESTAMP',
  ],
  [
    ['mysql', 'oracle', 'postgresql'],
    'SUBSTR LPAD RPAD LENGTH GREATEST LEAST ROUND MOD CEIL EXTRACT CURRENT_DATE LOCALTIMESTAMP',
  ],
  // Oracle's CONCAT joins only two texts.
  [['mysql', 'postgresql', 'mssql'], 'CONCAT CONCAT_WS SUBSTRING LEFT RIGHT CURRENT_USER'],
  [['oracle', 'postgresql', 'mssql'], 'VARCHAR NUMERIC INTEGER INT'],
  [['oracle', 'postgresql'], 'TO_CHAR TO_DATE TO_TIMESTAMP TO_NUMBER TRUNC TIMESTAMP'],
  [['mysql', 'postgresql'], 'NOW MD5 REPEAT'],
  [['mysql', 'oracle'], 'JSON_ARRAY LAST_DAY'],
  [['mysql', 'mssql'], 'RAND YEAR MONTH DAY CHAR DATETIME'],
  [
    ['mysql'],
    'UUID UUID_SHORT UUID_TO_BIN UNIX_TIMESTAMP CURDATE CURTIME UTC_TIMESTAMP UTC_DATE UTC_TIME DATE_FORMAT ' +
      'DATE_ADD DATE_SUB ADDDATE TIMESTAMPADD STR_TO_DATE FROM_UNIXTIME IFNULL IF USER JSON_OBJECT HEX UNHEX SHA1 SHA2 SIGNED UNSIGNED',
  ],
  [
    ['oracle'],
    'SYS_GUID SYS_CONTEXT SYS_EXTRACT_UTC USERENV SYSDATE SYSTIMESTAMP ADD_MONTHS NUMTODSINTERVAL NVL NVL2 DECODE RAWTOHEX ' +
      'HEXTORAW EMPTY_CLOB EMPTY_BLOB VARCHAR2 NUMBER',
  ],
  [
    ['postgresql'],
    'GEN_RANDOM_UUID RANDOM TIMEZONE DATE_TRUNC DATE_PART AGE CLOCK_TIMESTAMP STATEMENT_TIMESTAMP ' +
      'TRANSACTION_TIMESTAMP MAKE_DATE MAKE_TIME MAKE_INTERVAL MAKE_TIMESTAMP MAKE_TIMESTAMPTZ BTRIM INITCAP OVERLAY ' +
      'TRANSLATE SPLIT_PART ENCODE SHA256 TO_JSON TO_JSONB JSON_BUILD_OBJECT JSON_BUILD_ARRAY JSONB_BUILD_OBJECT ' +
      'JSONB_BUILD_ARRAY ARRAY_TO_STRING STRING_TO_ARRAY TO_TSVECTOR TXID_CURRENT CURRENT_SETTING CURRENT_DATABASE ' +
      'CURRENT_SCHEMA VERSION POINT POWER SQRT SIGN',
  ],
  [
    ['mssql'],
    'NEWID NEWSEQUENTIALID GETDATE GETUTCDATE SYSDATETIME SYSUTCDATETIME SYSDATETIMEOFFSET DATEADD DATEPART ' +
      'DATENAME DATEDIFF DATEFROMPARTS EOMONTH SYSTEM_USER SUSER_SNAME SUSER_NAME ORIGINAL_LOGIN USER_NAME HOST_NAME ' +
      'APP_NAME DB_NAME ISNULL IIF LEN REPLICATE CONVERT FORMAT NVARCHAR NCHAR DATETIME2',
  ],
  // Its sequence would have to exist in the database.
  [[], 'NEXTVAL'],
];
const HOMES_OF = new Map(
  HOMES.flatMap(([homes, names]) => names.split(' ').map((name) => [name, homes] as const)),
);

/** Finds a call that begins like `opening` and has one value alone, whatever stands in the brackets of that value. */
const withOneValue = (opening: RegExp) => ({
  test: (text: string) =>
    [...text.matchAll(opening)].some(({ 0: begun, index }) => {
      let depth = 0;
      for (const sign of text.slice(index + begun.length)) {
        if (depth === 0 && (sign === ',' || sign === ')')) return sign === ')';
        if (sign === '(') depth += 1;
        if (sign === ')') depth -= 1;
      }
      return false;
    }),
});

/** Ways to write that not all databases have, or understand alike. Texts stand there as "''". */
const SYNTAX: [homes: DatabaseKind[], pattern: Pick<RegExp, 'test'>][] = [
  [['postgresql'], /::|["[~^]|->|=>|\bEXTRACT\((?! ?(?:YEAR|MONTH|DAY|HOUR|MINUTE|SECOND)\b)/i],
  [['oracle', 'postgresql'], /\|\||\bCURRENT_TIMESTAMP AT TIME ZONE\b/i],
  [['oracle', 'postgresql', 'mssql'], /\bAT TIME ZONE\b/i],
  [['mysql', 'postgresql', 'mssql'], /%/],
  [['mssql'], /^\(*'' ?\+/],
  // The others have no values for true and false.
  [['mysql', 'postgresql'], /\b(?:TRUE|FALSE)\b|^(?!.*\b(?:CASE|II?F)\b).*[<=>]/i],
  [['mysql', 'oracle', 'postgresql'], /\bINTERVAL\b/i],
  [['postgresql'], /\bINTERVAL ?''(?! ?[a-z])/i],
  [['mysql'], /\bINTERVAL [\d(]/i],
  // With one value alone, these are other functions elsewhere.
  [['postgresql'], withOneValue(/\bTO_TIMESTAMP\(/gi)],
  [['oracle'], withOneValue(/\bTO_(?:CHAR|DATE|NUMBER)\(/gi)],
  // In PostgreSQL, TRUNC cuts only numbers.
  [['oracle'], /\bTRUNC\(+(?:CURRENT_DATE|CURRENT_TIMESTAMP|LOCALTIMESTAMP|TO_DATE|TO_TIMESTAMP)\b/i],
  // MySQL would reckon with moments as with numbers, and then refuse each row.
  [['postgresql'], /(?:\bNOW\(\)|TIMESTAMP|CURRENT_DATE) ?[+-] ?''/i],
  [['oracle', 'postgresql'], /\bCURRENT_DATE ?[+-] ?\d/i],
  [['oracle', 'mssql'], /(?:\bNOW\(\)|TIMESTAMP) ?[+-] ?\d/i],
];

const withoutTexts = (text: string): string => text.replace(/'(?:[^']|'')*'/g, "''").replace(/\s+/g, ' ');

const NAMES = /[\w.]+(?=\()|\b(?:SYS|CURRENT_|LOCAL)\w+|(?<=\bAS )\w+/gi;

/** Whether the database takes this expression as a default. */
export function isKnownIn(expression: string, kind: DatabaseKind): boolean {
  // In MySQL, a text may go on behind a backslash and a quote.
  if (kind === 'mysql' && expression.includes('\\')) return false;
  const outside = withoutTexts(expression);
  if (SYNTAX.some(([homes, pattern]) => !homes.includes(kind) && pattern.test(outside))) return false;
  return (outside.match(NAMES) ?? []).every((name) => {
    const home = /^dbo\./i.test(name) ? 'mssql' : 'postgresql';
    return HOMES_OF.get(name.toUpperCase())?.includes(kind) ?? kind === home;
  });
}

/** Functions in an expression that no database has by itself. */
export const findOwnFunctions = (expression: string): string[] =>
  (
    withoutTexts(expression)
      .replace(/::[\w ]+\(/g, '')
      .match(/[\w."]+(?=\()/g) ?? []
  ).filter((name) => !HOMES_OF.has(name.replaceAll('"', '').toUpperCase()));

/** Whether a default takes the next value of a sequence, which would have to exist in the database. */
export const isSequence = (text: string): boolean => /^(?:NEXT VALUE FOR\b|[\w."]+\.NEXTVAL$)/i.test(text);

/** Nobody writes brackets within brackets so deep, and to look into them all could take minutes. */
export const DEEPEST = 50;

/** `text` without brackets around all of it. */
export function withoutBrackets(text: string): string {
  let bare = text;
  for (let depth = 0; depth < DEEPEST; depth += 1) {
    if (!bare.startsWith('(') || endOfBrackets(bare) !== bare.length - 1) break;
    bare = bare.slice(1, -1).trim();
  }
  return bare;
}

/** Where the first bracket of `text` closes, not counting those in quotes; -1 when it never does. */
function endOfBrackets(text: string): number {
  let depth = 0;
  for (const { 0: sign, index } of text.matchAll(/'[^']*'|[()]/g)) {
    if (sign === '(') depth += 1;
    if (sign === ')') depth -= 1;
    if (sign === ')' && depth <= 0) return depth === 0 ? index : -1;
  }
  return -1;
}

const MOMENT = /\b(?:CURRENT_\w+|LOCALTIMESTAMP|SYSDATE|SYSTIMESTAMP)\b/.source;
const INTERVAL = "INTERVAL ?(?:''|\\d+|@)(?: ?(?:YEAR|MONTH|DAY|HOUR|MINUTE|SECOND|TO)\\b)*";
/**
 * One value with its casts, without blanks around signs. "@" stands for brackets with all that is in them, and "''" for
 * a text.
 */
const VALUE = new RegExp(
  `(?:NOT |[+-])?(?:${INTERVAL}|(?:DATE ?|TIMESTAMP ?|N)?''|(?:[a-z_][\\w.]*)?@+|CASE\\b.*\\bEND|${MOMENT}|` +
    'TRUE|FALSE|NULL|\\d[\\d.]*\\b)(?:::(?:(?! AT TIME ZONE\\b)[\\w .@])+)*',
  'isy',
);
const JOINT = /[+*/%|<=>!~^-]+| ?AT TIME ZONE ?/iy;

/** Whether `shape` is values joined by operators. One pattern for the whole could take years over a long text. */
function isExpression(shape: string): boolean {
  let at = 0;
  const takes = (pattern: RegExp) => {
    pattern.lastIndex = at;
    const isThere = pattern.test(shape);
    if (isThere) at = pattern.lastIndex;
    return isThere;
  };
  while (takes(VALUE)) {
    if (at === shape.length) return true;
    if (!takes(JOINT)) return false;
  }
  return false;
}

/** A word, a number or a text, and what may be a date. */
const PLAIN = /^(?:[+-]?[\w.]*|''|[\d ./:+-]*)$/;
/** Tells expressions from texts that look like them: "none(yet)" calls nothing. */
const SURE_SIGN = new RegExp(`\\(\\)|''|=>|::|${MOMENT}`, 'i');

/** `text` when it is more than a plain value, and holds nothing that could lead out of its place. */
export function readExpression(text: string, mayBeText: boolean): string | undefined {
  // SQL Server puts its names in brackets, also those of types. There, a line with nothing but "GO" ends a batch.
  const expression = text.replace(
    /'[^']*'|\[([a-z_]\w*)\]|\s+/gi,
    (part, name?: string) => name ?? (part.trim() ? part : ' '),
  );
  const outside = withoutTexts(expression);
  let shape = outside.replace(/"(\w+)"/g, '$1');
  if (!/^[\w\s.,:()[\]+*/%|<=>!~^-]*$/.test(shape.replaceAll("''", ''))) return undefined;
  // A text marked with E may go on where it seems to end.
  if (/--|\/\*|\bE''/i.test(shape)) return undefined;
  if (mayBeText && !SURE_SIGN.test(shape)) return undefined;
  for (let last = '', depth = 0; last !== shape; depth += 1) {
    if (depth > DEEPEST) return undefined;
    last = shape;
    // What begins with a list is JSON.
    shape = shape.replace(/\([^()[\]]*\)|(?<!^)\[[^()[\]]*\]/g, '@');
  }
  shape = shape.replace(/ *([^\w' ]+) */g, '$1');
  if (PLAIN.test(shape) || !isExpression(shape)) return undefined;
  return /^[\w.]+@$/.test(shape) ? expression : `(${expression})`;
}
