import { readType, type TypeFields } from './dataTypes';
import { isKnownIn, isSequence, readExpression, withoutBrackets } from './expressions';
import type { DatabaseKind } from './reservedWords';
import { quoteText } from './writeSql';
import { writeType } from './writeType';

const NUMBER = /^[+-]?(\d+(\.\d*)?|\.\d+)(e[+-]?\d+)?$/i;
const NUMBER_TYPE = /^(INTEGER|BIGINT|DECIMAL|DOUBLE)$/;
const DAY_TYPE = /^(DATE|DATETIME|TIMESTAMP)$/;

const NOW =
  '(?:(?:CURRENT_(?:TIMESTAMP|TIME)|LOCALTIME(?:STAMP)?|SYSDATE|SYSTIMESTAMP|(?:NOW|GETDATE|SYSDATETIME)(?=\\())(?:\\(\\d?\\))?)';
const CLOCK = new RegExp(`^${NOW}$`, 'i');
/** Expressions for the present day. Oracle's SYSDATE and SYSTIMESTAMP cast to a DATE keep their time: they are none. */
const TODAY = new RegExp(
  `^(?:CURRENT_DATE|CURDATE)(?:\\(\\))?$|^CAST\\((?!SYS(?:DATE|TIMESTAMP)\\b)${NOW} AS DATE\\)$|^TRUNC\\(${NOW}\\)$|^${NOW}::DATE$`,
  'i',
);
/** The present day where CURRENT_DATE is unknown, or has a time of day. */
const TODAY_IN: Partial<Record<DatabaseKind, string>> = {
  oracle: 'TRUNC(SYSDATE)',
  mssql: 'CAST(CURRENT_TIMESTAMP AS DATE)',
};
const CURRENT_USER = /^(CURRENT|SESSION|SYSTEM)_USER(\(\))?$/i;
/** Users that these databases tell from the current one: a routine may run as somebody else. */
const OTHER_USERS: Partial<Record<DatabaseKind, RegExp>> = {
  postgresql: /^SESSION_USER$/i,
  mssql: /^(SESSION|SYSTEM)_USER$/i,
};

/**
 * The value after DEFAULT: a text, with or without its quotes, a number, one of the words that all databases have in
 * some form, or a call. Nothing for what the database is known to refuse.
 */
export function writeDefault(value: string, fields: TypeFields, kind: DatabaseKind): string | undefined {
  const { generic = '', size, scale = '0' } = readType(fields);
  const type = writeType(fields, kind).toUpperCase();
  const isText = /^(VARCHAR|TEXT)$/.test(generic) && /CHAR|TEXT|CLOB|^NAME$/.test(type);
  // Identifiers and the like: texts of a form that only the database knows.
  const isSpecial = /^(VARCHAR|TEXT)$/.test(generic) && !isText;
  const bare = withoutBrackets(value.trim());
  if (/^null$/i.test(bare)) return 'NULL';
  // MySQL takes anything but plain values only as an expression.
  const asExpression = (expression: string) => (kind === 'mysql' ? `(${expression})` : expression);

  const quoted = /^N?'((?:[^']|'')*)'(?:::[\w ."]+(?:\([\d, ]+\))?(?:\[\])?)?$/i.exec(bare);
  if (!quoted) {
    // In Oracle, CURRENT_DATE has a time of day, also in a DATE, which is a DATETIME(0) here.
    const isOracleNow = generic === 'DATETIME' && /^CURRENT_DATE$/i.test(bare);
    if (isOracleNow && kind === 'oracle') return bare;
    const isClock = CLOCK.test(bare) || (isOracleNow && size === '0');
    if (isClock || TODAY.test(bare)) {
      if (!isText && !DAY_TYPE.test(generic) && generic) return undefined;
      const isDay = !isClock || (kind === 'mysql' && generic === 'DATE');
      const writtenLength = isDay ? 10 : kind === 'mysql' ? 19 : 30;
      if (isText && size && Number(size) < writtenLength) return undefined;
      if (isDay) return asExpression(TODAY_IN[kind] ?? 'CURRENT_DATE');
      // In Oracle, CURRENT_TIMESTAMP is the clock of the session, not of the server.
      if (kind === 'oracle' && /^(SYS|GETDATE)/i.test(bare)) return bare.endsWith(')') ? 'SYSDATE' : bare;
      // MySQL wants as many digits of the second as the column has.
      const digits = kind === 'mysql' ? (/\(\d\)/.exec(type)?.[0] ?? '') : '';
      const now = `CURRENT_TIMESTAMP${digits}`;
      return /^(DATETIME|TIMESTAMP)/.test(type) ? now : asExpression(now);
    }
    if (isText && OTHER_USERS[kind]?.test(bare)) return bare;
    if (isText && CURRENT_USER.test(bare)) return asExpression(kind === 'oracle' ? 'USER' : 'CURRENT_USER');
    const expression = readExpression(bare, isText && bare === value.trim());
    if (isSequence(bare) || (expression && !isKnownIn(expression, kind))) return undefined;
    if (expression) return asExpression(fitCalls(expression, type));
  }

  const text = quoted ? quoted[1].replaceAll("''", "'") : isText ? value : bare;
  if (isText) {
    if (generic === 'VARCHAR' && size && [...text].length > Number(size)) return undefined;
    return generic === 'TEXT' ? asExpression(quoteText(text, kind)) : quoteText(text, kind);
  }
  if (isSpecial) {
    // The others can't read shapes from texts.
    if (kind !== 'postgresql' && /^(POINT|POLYGON|GEO)/.test(type)) return undefined;
    const isFitting = /^JSON/.test(type) ? isJson(text) : !/^(UUID|UNIQUE)/.test(type) || UUID.test(text);
    return isFitting ? asExpression(quoteText(text, kind)) : undefined;
  }
  if (generic === 'BOOLEAN') return writeFlag(text, kind);
  if (generic === 'BLOB') {
    if (/^0x[\da-f]*$/i.test(bare))
      return kind === 'mysql' || kind === 'mssql' ? asExpression(bare) : undefined;
    return kind === 'mysql' || kind === 'postgresql' ? asExpression(quoteText(text, kind)) : undefined;
  }
  if (DAY_TYPE.test(generic)) {
    const moment = { now: 'CURRENT_TIMESTAMP', today: 'CURRENT_DATE' }[text.toLowerCase()] ?? text;
    const isMoment = CLOCK.test(moment) || TODAY.test(moment);
    return isMoment ? writeDefault(moment, fields, kind) : writeTime(text, fields, kind);
  }
  const isBits = type.startsWith('BIT(');
  if (isBits || /^b'/i.test(text)) return writeBits(text, kind === 'postgresql' && isBits ? Number(size) : 0);
  if (NUMBER.test(text)) {
    const isTooBig = size && Math.abs(Number(text)) >= 10 ** (Number(size) - Number(scale));
    return generic === 'DECIMAL' && isTooBig ? undefined : text;
  }
  if (!NUMBER_TYPE.test(generic)) return quoteText(text, kind);
  return /^(true|false)$/i.test(text) ? String(Number(/^true$/i.test(text))) : undefined;
}

/** `expression` with the functions that a column of this type needs. */
function fitCalls(expression: string, type: string): string {
  // Outside of Oracle, TO_DATE drops the time of day.
  if (type.startsWith('TIMESTAMP')) return expression.replace(/\bto_date\(/gi, 'TO_TIMESTAMP(');
  return type === 'UNIQUEIDENTIFIER' ? expression : expression.replace(/^newsequentialid/i, 'newid');
}

const UUID = /^[\da-f]{8}(-?[\da-f]{4}){3}-?[\da-f]{12}$/i;

function isJson(text: string): boolean {
  try {
    JSON.parse(text);
    return true;
  } catch {
    return false;
  }
}

/** "b'1010'" or a number, as a number or, where the database wants that, as so many bits. */
function writeBits(text: string, length: number): string | undefined {
  const digits = /^b'([01]+)'$/i.exec(text)?.[1];
  if (!digits && !/^\d+$/.test(text)) return undefined;
  const value = BigInt(digits ? `0b${digits}` : text);
  return length ? `B'${value.toString(2).padStart(length, '0')}'` : String(value);
}

const FALSE_WORDS = ['0', 'false', 'f', 'n', 'no'];

function writeFlag(text: string, kind: DatabaseKind): string | undefined {
  // Some databases keep flags as digits, and scripts use them for more than two values.
  if (/^[2-9]$/.test(text)) return kind === 'mysql' || kind === 'oracle' ? text : undefined;
  const isTrue = !FALSE_WORDS.includes(text.toLowerCase());
  if (kind === 'postgresql') return isTrue ? 'TRUE' : 'FALSE';
  return isTrue ? '1' : '0';
}

const DATE =
  /^(\d{4})([-/.]?)(\d\d?)\2(\d\d?)(?:[ T]\d\d?:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d(?::?\d\d)?)?)?$/;

const TIME = /^\d\d?:\d\d(:\d\d(\.\d+)?)?$/;
const ZONED_TIME = /^\d\d?:\d\d/;

/** A date that exists, or a time of day where the column holds just that. */
function writeTime(text: string, fields: TypeFields, kind: DatabaseKind): string | undefined {
  const type = writeType(fields, kind).toUpperCase();
  if (/^TIME(?!STAMP)/.test(type)) {
    const isTime = (kind === 'postgresql' ? ZONED_TIME : TIME).test(text);
    return isTime ? quoteText(text, kind) : undefined;
  }
  if (kind === 'postgresql' && /^-?infinity$/i.test(text)) return quoteText(text, kind);
  const [, year, , month, day] = (DATE.exec(text) ?? []).map(Number);
  const isReal = new Date(Date.UTC(year, month - 1, day)).getUTCDate() === day && month > 0 && month < 13;
  const isTooFar = kind === 'mysql' && type === 'TIMESTAMP' && (year < 1971 || year > 2037);
  const isZoned = kind === 'mysql' && /[ T].*[Z+-]/.test(text);
  if (!isReal || year === 0 || isTooFar || isZoned) return undefined;
  const date = [year, month, day].map((part, i) => String(part).padStart(i ? 2 : 4, '0')).join('-');
  const [, time] = text.split(/[ T]/);
  const written = quoteText(time ? `${date} ${time}` : date, kind);
  // Oracle reads texts as dates only in the form of the country where it stands.
  return kind === 'oracle' ? `${time ? 'TIMESTAMP' : 'DATE'} ${written}` : written;
}
