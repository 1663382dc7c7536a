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
  BIGINT: 'BIGINT,BIGSERIAL,INT8,INT UNSIGNED',
  DECIMAL: 'DECIMAL,DEC,FIXED,NUMERIC,NUMBER,MONEY,SMALLMONEY',
  DOUBLE: 'DOUBLE,DOUBLE PRECISION,FLOAT,REAL,BINARY_FLOAT,BINARY_DOUBLE,FLOAT4,FLOAT8',
  VARCHAR:
    'VARCHAR,CHAR,ENUM,SET,VARCHAR2,NVARCHAR2,ROWID,SYSNAME,INET,CIDR,MACADDR,UUID,INTERVAL,LINE,' +
    'CHARACTER,CHARACTER VARYING,CHAR VARYING,NATIONAL CHAR,NATIONAL CHARACTER,NATIONAL CHAR VARYING,' +
    'NATIONAL CHARACTER VARYING,NATIONAL VARCHAR,NVARCHAR,NCHAR,UNIQUEIDENTIFIER,HIERARCHYID,' +
    'BIT VARYING,VARBIT',
  TEXT: 'TEXT,TINYTEXT,MEDIUMTEXT,LONGTEXT,LONG TEXT,JSON,CLOB,NCLOB,LONG,XMLTYPE,JSONB,TSQUERY,TSVECTOR,NTEXT,XML',
  BLOB: 'BLOB,TINYBLOB,MEDIUMBLOB,LONGBLOB,RAW,LONG RAW,BYTEA,IMAGE,VARBINARY,BINARY',
  DATE: 'DATE',
  DATETIME: 'DATETIME,DATETIME2,DATETIMEOFFSET,SMALLDATETIME',
  TIMESTAMP:
    'TIMESTAMP,TIME,TIMESTAMP WITH TIME ZONE,TIMESTAMP WITHOUT TIME ZONE,TIMESTAMP WITH LOCAL TIME ZONE,' +
    'TIMESTAMPTZ,TIME WITH TIME ZONE,TIME WITHOUT TIME ZONE,TIMETZ',
  BOOLEAN: 'BOOLEAN,BOOL,BIT',
};

/**
 * Types that few databases have, or none without an extension, and what holds their values elsewhere. The model keeps
 * their names. `home` is the only database that has them.
 */
const RARE_TYPES: [home: DatabaseKind | undefined, elsewhere: GenericType, names: string][] = [
  [undefined, 'INTEGER', 'SERIAL2,SERIAL4'],
  [undefined, 'BIGINT', 'SERIAL8'],
  [undefined, 'TEXT', 'CITEXT,HSTORE,LTREE,LQUERY,CUBE'],
  [undefined, 'VARCHAR', 'POINT'],
  [undefined, 'TEXT', 'POLYGON,GEOMETRY,GEOGRAPHY'],
  ['postgresql', 'BIGINT', 'OID'],
  ['postgresql', 'VARCHAR', 'NAME,INT4RANGE,INT8RANGE,NUMRANGE,TSRANGE,TSTZRANGE,DATERANGE,MACADDR8,PG_LSN'],
  ['postgresql', 'TEXT', 'BPCHAR,BOX,LSEG,PATH,CIRCLE,JSONPATH'],
  [
    'postgresql',
    'TEXT',
    'INT4MULTIRANGE,INT8MULTIRANGE,NUMMULTIRANGE,TSMULTIRANGE,TSTZMULTIRANGE,DATEMULTIRANGE',
  ],
  ['mysql', 'TEXT', 'LINESTRING,MULTIPOINT,MULTILINESTRING,MULTIPOLYGON,GEOMETRYCOLLECTION,GEOMCOLLECTION'],
  ['oracle', 'TEXT', 'SDO_GEOMETRY'],
  ['oracle', 'VARCHAR', 'UROWID'],
  ['mssql', 'BLOB', 'ROWVERSION'],
  ['mssql', 'TEXT', 'SQL_VARIANT'],
];

/** Types that hold more than their generic type, each with the letters that stand for it in the names of domains. */
export const PRECISE_TYPES: Partial<Record<string, string>> = {
  TIME: 'TM',
  TIMETZ: 'TTZ',
  'TIME WITH TIME ZONE': 'TMZ',
  TIMESTAMPTZ: 'STZ',
  'TIMESTAMP WITH TIME ZONE': 'TSZ',
  'TIMESTAMP WITH LOCAL TIME ZONE': 'TSL',
  DATETIMEOFFSET: 'DTO',
  MEDIUMTEXT: 'MTX',
  LONGTEXT: 'LTX',
  MEDIUMBLOB: 'MBB',
  LONGBLOB: 'LBB',
  'TINYINT UNSIGNED': 'TIU',
  'SMALLINT UNSIGNED': 'SIU',
  'MEDIUMINT UNSIGNED': 'MIU',
  'INT UNSIGNED': 'INU',
  'BIGINT UNSIGNED': 'BIU',
  BIT: 'BT',
  NVARCHAR2: 'NV',
  POINT: 'PT',
  POLYGON: 'PL',
  GEOMETRY: 'GE',
  GEOGRAPHY: 'GG',
};

const GENERIC_TYPES = new Map(
  Object.entries(VENDOR_TYPES).flatMap(([generic, names]) =>
    names.split(',').map((name) => [name, generic as GenericType]),
  ),
);
export const RARE = new Map(
  RARE_TYPES.flatMap(([home, elsewhere, names]) =>
    names.split(',').map((name) => [name, { home, elsewhere }] as const),
  ),
);

/** The lengths of types that are written without one. */
const OWN_LENGTHS: Partial<Record<string, string>> = {
  MONEY: '19,4',
  SMALLMONEY: '10,4',
  SYSNAME: '128',
};

export const isTime = (generic?: GenericType): boolean => generic === 'DATETIME' || generic === 'TIMESTAMP';

const isEndless = (length: string): boolean => length.trim().toUpperCase() === 'MAX';

/** What a type of any database is in all of them; nothing for one that none of them is known to have. */
export function genericTypeOf(name: string, length = ''): GenericType | undefined {
  const type = name.toUpperCase();
  if (isEndless(length)) return type === 'VARBINARY' ? 'BLOB' : 'TEXT';
  if (type === 'TINYINT' && length.trim() === '1') return 'BOOLEAN';
  // One bit is a flag, and up to 64 of them are a number.
  if (type === 'BIT' && Number(length) > 1) return Number(length) > 64 ? 'VARCHAR' : 'BIGINT';
  return (
    GENERIC_TYPES.get(type) ?? RARE.get(type)?.elsewhere ?? GENERIC_TYPES.get(type.replace(/ UNSIGNED$/, ''))
  );
}

/** What a script says of a type, as the model keeps it: in general words, unless these would hold less. */
export function readScriptType(name: string, length: string): { dataType: string; dataLength: string } {
  // PostgreSQL calls a list of texts "_text". Other databases have no lists.
  if (name.startsWith('_')) return { dataType: 'TEXT', dataLength: '' };
  // PostgreSQL's own name for CHAR has no limit without a length.
  if (name === 'BPCHAR' && length) return readScriptType('CHAR', length);
  if (!length && /^(N?CHAR|CHARACTER)$/.test(name)) return readScriptType(name, '1');
  const generic = genericTypeOf(name, length);
  if (!generic || RARE.has(name)) return { dataType: name, dataLength: length };
  // PostgreSQL sets these types no limit when they are written without a length.
  if (!length && /^(VARCHAR|VARBIT|(CHAR(ACTER)?|BIT) VARYING)$/.test(name))
    return { dataType: 'TEXT', dataLength: '' };
  if (name === 'BIT' && generic === 'BIGINT') return { dataType: name, dataLength: length };
  const dataType = name in PRECISE_TYPES && name !== 'BIT' ? name : generic;
  const keepsLength = /^(VARCHAR|DECIMAL)$/.test(generic) || isTime(generic);
  return {
    dataType,
    // "NUMBER(*,0)" has as many digits as Oracle can keep.
    dataLength: OWN_LENGTHS[name] ?? (keepsLength ? length.replace(/^\*/, '38') : ''),
  };
}

/** "10", "10,2" or "10.2", "20 BYTE" */
const LENGTH = /^\s*(\d+)(?:\s*(?:,|\.(?!0+$))\s*(\d+)|\s+(CHAR|BYTE)\b)?/i;
/** Words and at most one bracket with numbers; whatever else is written is no type. */
const TYPE = /^([a-z]\w*(?: [a-z]\w*)*)(?: ?\(([\d ,.]+(?:char|byte)?|max)\)((?: [a-z]+)*))?$/i;

/** Splits a type that is written with its length, such as "VARCHAR2(20)". The name is empty if `text` is no type. */
export function splitType(text: string): { name: string; length?: string } {
  const [, head = '', length, tail = ''] = TYPE.exec(text.trim().replace(/\s+/g, ' ')) ?? [];
  return { name: head + tail, length };
}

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
  /** Empty for none. Times may have 0 digits. */
  size: string;
  scale?: string;
  /** What an Oracle length counts, CHAR or BYTE, if it says so. */
  unit?: string;
}

export function readType({ dataType = '', dataLength = '', dataPrecision = '' }: TypeFields): ReadType {
  const written = splitType(dataType);
  const length =
    written.length ?? (String(dataLength).trim() || (OWN_LENGTHS[written.name.toUpperCase()] ?? ''));
  const [, size = '', scale = LENGTH.exec(String(dataPrecision))?.[1], unit] = LENGTH.exec(length) ?? [];
  const type = written.name || 'VARCHAR';
  const generic = genericTypeOf(type, length);
  const name = isEndless(length) && generic ? generic : type;
  return { name, generic, size: Number(size) || isTime(generic) ? size : '', scale, unit };
}
