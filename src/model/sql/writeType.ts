import { type GenericType, isTime, RARE, type ReadType, readType, type TypeFields } from './dataTypes';
import type { DatabaseKind } from './reservedWords';

type Column = Record<GenericType, string>;

const COLUMN_TYPES: Record<DatabaseKind, Column> = {
  mysql: {
    VARCHAR: 'VARCHAR',
    INTEGER: 'INT',
    BIGINT: 'BIGINT',
    DECIMAL: 'DECIMAL',
    DOUBLE: 'DOUBLE',
    DATE: 'DATE',
    DATETIME: 'DATETIME',
    TIMESTAMP: 'TIMESTAMP',
    TEXT: 'TEXT',
    BOOLEAN: 'TINYINT(1)',
    BLOB: 'BLOB',
  },
  oracle: {
    VARCHAR: 'VARCHAR2',
    INTEGER: 'NUMBER',
    BIGINT: 'NUMBER',
    DECIMAL: 'NUMBER',
    DOUBLE: 'BINARY_DOUBLE',
    DATE: 'DATE',
    DATETIME: 'TIMESTAMP',
    TIMESTAMP: 'TIMESTAMP',
    TEXT: 'CLOB',
    BOOLEAN: 'NUMBER(1)',
    BLOB: 'BLOB',
  },
  postgresql: {
    VARCHAR: 'VARCHAR',
    INTEGER: 'INTEGER',
    BIGINT: 'BIGINT',
    DECIMAL: 'NUMERIC',
    DOUBLE: 'DOUBLE PRECISION',
    DATE: 'DATE',
    DATETIME: 'TIMESTAMP',
    TIMESTAMP: 'TIMESTAMP',
    TEXT: 'TEXT',
    BOOLEAN: 'BOOLEAN',
    BLOB: 'BYTEA',
  },
  mssql: {
    VARCHAR: 'NVARCHAR',
    INTEGER: 'INT',
    BIGINT: 'BIGINT',
    DECIMAL: 'DECIMAL',
    DOUBLE: 'FLOAT',
    DATE: 'DATE',
    DATETIME: 'DATETIME2',
    TIMESTAMP: 'DATETIME2',
    TEXT: 'NVARCHAR(MAX)',
    BOOLEAN: 'BIT',
    BLOB: 'VARBINARY(MAX)',
  },
};

/** Further types that a database has itself, and that hold what they should without a length. */
const OWN_TYPES: Record<DatabaseKind, ReadonlySet<string>> = {
  mysql: new Set(
    (
      'CHAR,INT,TINYINT,SMALLINT,MEDIUMINT,NUMERIC,FLOAT,DOUBLE,DOUBLE PRECISION,REAL,YEAR,TIME,' +
      'TINYINT UNSIGNED,SMALLINT UNSIGNED,MEDIUMINT UNSIGNED,INT UNSIGNED,BIGINT UNSIGNED,' +
      'TINYTEXT,MEDIUMTEXT,LONGTEXT,TINYBLOB,MEDIUMBLOB,LONGBLOB,JSON,POINT,POLYGON,GEOMETRY'
    ).split(','),
  ),
  oracle: new Set(
    (
      'CHAR,NCHAR,VARCHAR2,NVARCHAR2,NUMBER,NUMERIC,SMALLINT,FLOAT,REAL,DOUBLE PRECISION,BINARY_FLOAT,' +
      'BINARY_DOUBLE,CLOB,NCLOB,ROWID,XMLTYPE,TIMESTAMP WITH TIME ZONE,TIMESTAMP WITH LOCAL TIME ZONE'
    ).split(','),
  ),
  postgresql: new Set(
    (
      'CHAR,INT,SMALLINT,NUMERIC,FLOAT,REAL,DOUBLE PRECISION,MONEY,TIME,TIMESTAMPTZ,TIMESTAMP WITH TIME ZONE,' +
      'TIMESTAMP WITHOUT TIME ZONE,TIME WITH TIME ZONE,TIME WITHOUT TIME ZONE,TIMETZ,INTERVAL,UUID,JSON,JSONB,XML,' +
      'BYTEA,INET,CIDR,MACADDR,POINT,LINE,POLYGON,TSVECTOR,TSQUERY'
    ).split(','),
  ),
  mssql: new Set(
    (
      'CHAR,NCHAR,NVARCHAR,INT,TINYINT,SMALLINT,NUMERIC,FLOAT,REAL,MONEY,SMALLMONEY,BIT,TIME,DATETIME2,' +
      'DATETIMEOFFSET,SMALLDATETIME,UNIQUEIDENTIFIER,SQL_VARIANT,HIERARCHYID,GEOGRAPHY,GEOMETRY,NTEXT,XML,IMAGE'
    ).split(','),
  ),
};

/** Most databases can't look up long texts and files: as part of a key they need a type with a length. */
const KEY_TYPES: Record<DatabaseKind, Partial<Column>> = {
  mysql: { TEXT: 'VARCHAR', BLOB: 'VARBINARY' },
  oracle: { TEXT: 'VARCHAR2', BLOB: 'RAW' },
  postgresql: {},
  mssql: { TEXT: 'NVARCHAR', BLOB: 'VARBINARY' },
};

const TAKES_LENGTH = /^(N?(VAR)?CHAR2?|VARBINARY|RAW)$/i;
const TAKES_PRECISION = /^(DECIMAL|NUMERIC|NUMBER)$/i;
/** Without a length, these databases would keep no decimals. */
const USUAL_PRECISION: Partial<Record<DatabaseKind, string>> = { mysql: '38,10', mssql: '38,10' };
/** How many digits of a second a database keeps if none are asked for, and at most. */
const SECOND_DIGITS: Partial<Record<DatabaseKind, [usual: number, most: number]>> = {
  mysql: [0, 6],
  oracle: [6, 9],
};

const isManyBits = ({ name, generic }: Pick<ReadType, 'name' | 'generic'>): boolean =>
  generic === 'BIGINT' && /^BIT$/i.test(name);

function hasType(kind: DatabaseKind, { name, generic }: ReadType): boolean {
  const type = name.toUpperCase();
  if (isManyBits({ name, generic })) return kind === 'mysql' || kind === 'postgresql';
  return OWN_TYPES[kind].has(type) || RARE.get(type)?.home === kind;
}

/** A type that the database doesn't have, and whether the script has another one for it. */
export function findForeignType(
  fields: TypeFields,
  kind: DatabaseKind,
): { name: string; isReplaced: boolean } | undefined {
  const type = readType(fields);
  const { name, generic } = type;
  if (hasType(kind, type) || (generic && !RARE.has(name.toUpperCase()))) return undefined;
  return { name, isReplaced: !!generic };
}

/**
 * The type of a column in the words of a database. `keyLength` is for columns of a key: the length of texts that
 * have none of their own.
 */
export function writeType(fields: TypeFields, kind: DatabaseKind, keyLength?: number): string {
  const read = readType(fields);
  const { name, generic, size, scale, unit } = read;
  const isOwn = hasType(kind, read);
  // Without a sign, the largest numbers need one digit more.
  if (!isOwn && (isManyBits(read) || /^BIGINT UNSIGNED$/i.test(name))) {
    return writeType({ dataType: 'DECIMAL(20)' }, kind);
  }
  // Without parts of a second, the type is Oracle's DATE.
  if (kind === 'oracle' && /^DATETIME$/i.test(name) && size === '0') return 'DATE';
  const type =
    (keyLength && generic && KEY_TYPES[kind][generic]) ||
    (isOwn ? name : generic && COLUMN_TYPES[kind][generic]) ||
    name;
  if (TAKES_LENGTH.test(type)) {
    const counted =
      kind === 'oracle' && unit && /^(VARCHAR2|CHAR)$/i.test(type) ? ` ${unit.toUpperCase()}` : '';
    return size ? `${type}(${size}${counted})` : `${type}(${keyLength || 255})`;
  }
  const precision = size && scale ? `${size},${scale}` : size;
  if (isTime(generic)) return withSecondDigits(type, Number(size), kind);
  if (TAKES_PRECISION.test(type)) return withSize(type, precision || USUAL_PRECISION[kind]);
  return generic && !isManyBits(read) ? type : withSize(type, precision);
}

const withSize = (type: string, size = ''): string => (size ? `${type}(${size})` : type);

function withSecondDigits(type: string, digits: number, kind: DatabaseKind): string {
  const [usual, most] = SECOND_DIGITS[kind] ?? [9, 9];
  if (digits <= usual || digits > 9) return type;
  return type.replace(/^\w+/, `$&(${Math.min(digits, most)})`);
}
