import type { DatabaseKind } from './reservedWords';

/** The types that every database has in a form of its own. */
export type GenericType =
  | 'VARCHAR'
  | 'INTEGER'
  | 'BIGINT'
  | 'DECIMAL'
  | 'DOUBLE'
  | 'DATE'
  | 'DATETIME'
  | 'TIMESTAMP'
  | 'TEXT'
  | 'BOOLEAN'
  | 'BLOB';

const VENDOR_TYPES: Record<GenericType, string> = {
  INTEGER: 'INT,TINYINT,SMALLINT,MEDIUMINT,YEAR,INTEGER,SERIAL,SMALLSERIAL,INT2,INT4',
  BIGINT: 'BIGINT,BIGSERIAL,INT8',
  DECIMAL: 'DECIMAL,DEC,FIXED,NUMERIC,NUMBER,MONEY,SMALLMONEY',
  DOUBLE: 'DOUBLE,DOUBLE PRECISION,FLOAT,REAL,BINARY_FLOAT,BINARY_DOUBLE,FLOAT4,FLOAT8',
  VARCHAR:
    'VARCHAR,CHAR,ENUM,SET,VARCHAR2,NVARCHAR2,ROWID,SYSNAME,INET,CIDR,MACADDR,UUID,INTERVAL,POINT,LINE,POLYGON,CUBE,' +
    'CHARACTER,CHARACTER VARYING,CHAR VARYING,NATIONAL CHAR,NATIONAL CHARACTER,NATIONAL CHAR VARYING,' +
    'NATIONAL CHARACTER VARYING,NATIONAL VARCHAR,NVARCHAR,NCHAR,UNIQUEIDENTIFIER,SQL_VARIANT,HIERARCHYID,GEOGRAPHY,GEOMETRY',
  TEXT: 'TEXT,TINYTEXT,MEDIUMTEXT,LONGTEXT,LONG TEXT,JSON,CLOB,NCLOB,LONG,XMLTYPE,JSONB,TSQUERY,TSVECTOR,NTEXT,XML',
  BLOB: 'BLOB,TINYBLOB,MEDIUMBLOB,LONGBLOB,RAW,LONG RAW,BYTEA,IMAGE,VARBINARY,BINARY',
  DATE: 'DATE',
  DATETIME: 'DATETIME,DATETIME2,DATETIMEOFFSET,SMALLDATETIME',
  TIMESTAMP:
    'TIMESTAMP,TIME,TIMESTAMP WITH TIME ZONE,TIMESTAMP WITHOUT TIME ZONE,TIMESTAMP WITH LOCAL TIME ZONE,' +
    'TIMESTAMPTZ,TIME WITH TIME ZONE,TIME WITHOUT TIME ZONE',
  BOOLEAN: 'BOOLEAN,BOOL,BIT',
};

const GENERIC_TYPES = new Map(
  Object.entries(VENDOR_TYPES).flatMap(([generic, names]) =>
    names.split(',').map((name) => [name, generic as GenericType]),
  ),
);

/** Some types say nothing of their length, and yet have one. */
export const OWN_LENGTHS: Partial<Record<string, string>> = {
  MONEY: '19,4',
  SMALLMONEY: '10,4',
  SYSNAME: '128',
};

const isEndless = (length: string): boolean => length.trim().toUpperCase() === 'MAX';

/** What a type of any database is in all of them; nothing for one that none of them is known to have. */
export function genericTypeOf(name: string, length = ''): GenericType | undefined {
  const type = name.toUpperCase();
  if (isEndless(length)) return type === 'VARBINARY' ? 'BLOB' : 'TEXT';
  return type === 'TINYINT' && length.trim() === '1' ? 'BOOLEAN' : GENERIC_TYPES.get(type);
}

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
      'TINYTEXT,MEDIUMTEXT,LONGTEXT,TINYBLOB,MEDIUMBLOB,LONGBLOB,JSON'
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
      'TIMESTAMP WITHOUT TIME ZONE,TIME WITH TIME ZONE,TIME WITHOUT TIME ZONE,INTERVAL,UUID,JSON,JSONB,XML,' +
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

/** "10", "10,2", "20 BYTE": the numbers of a length. */
const NUMBERS = /^\s*(\d+)\s*(?:,\s*(\d+))?/;
/** Words and at most one bracket with numbers; whatever else is written is no type. */
const TYPE = /^([a-z]\w*(?: [a-z]\w*)*)(?: ?\(([\d ,]+|max)\)((?: [a-z]+)*))?$/i;

/** What an attribute says of its type, in any database's words. */
export interface TypeFields {
  dataType?: string;
  dataLength?: string | number;
  dataPrecision?: string | number;
}

export interface ReadType {
  /** As written, without its length. */
  name: string;
  generic?: GenericType;
  size: string;
  scale?: string;
}

export function readType({ dataType = '', dataLength = '', dataPrecision = '' }: TypeFields): ReadType {
  const [, head = '', ownLength, tail = ''] = TYPE.exec(dataType.trim().replace(/\s+/g, ' ')) ?? [];
  const length = ownLength ?? (String(dataLength).trim() || (OWN_LENGTHS[head.toUpperCase()] ?? ''));
  const [, size = '', scale = NUMBERS.exec(String(dataPrecision))?.[1]] = NUMBERS.exec(length) ?? [];
  const type = head + tail || 'VARCHAR';
  const generic = genericTypeOf(type, length);
  const name = isEndless(length) && generic ? generic : type;
  return { name, generic, size: Number(size) ? size : '', scale };
}

/**
 * The type of a column in the words of a database. `keyLength` is for columns of a key: the length of texts that
 * have none of their own.
 */
export function writeType(fields: TypeFields, kind: DatabaseKind, keyLength?: number): string {
  const { name, generic, size, scale } = readType(fields);
  const isOwn = OWN_TYPES[kind].has(name.toUpperCase());
  const type =
    (keyLength && generic && KEY_TYPES[kind][generic]) ||
    (isOwn ? name : generic && COLUMN_TYPES[kind][generic]) ||
    name;
  if (TAKES_LENGTH.test(type)) return `${type}(${size || keyLength || 255})`;
  if (!TAKES_PRECISION.test(type)) return type;
  const precision = size && scale ? `${size},${scale}` : size || USUAL_PRECISION[kind];
  return precision ? `${type}(${precision})` : type;
}
