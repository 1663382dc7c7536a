import type { DatabaseKind } from './reservedWords';

/**
 * Types of one group may refer to each other, or, where the group has steps, to those of their own step and of later
 * ones. All others refer only to their equals.
 */
const GROUPS: Record<DatabaseKind, string[][]> = {
  mysql: [
    ['CHAR,VARCHAR'],
    ['INT,INTEGER'],
    ['DECIMAL,NUMERIC'],
    ['DOUBLE,DOUBLE PRECISION,REAL'],
    ['DATETIME,TIMESTAMP,TIME'],
  ],
  oracle: [['NUMBER,NUMERIC,SMALLINT,FLOAT,REAL,DOUBLE PRECISION']],
  postgresql: [
    ['SMALLINT,INT,INTEGER,BIGINT', 'DECIMAL,NUMERIC', 'REAL,FLOAT,DOUBLE PRECISION'],
    ['CHAR,VARCHAR,TEXT'],
    ['DATE,TIMESTAMP,TIMESTAMPTZ,TIMESTAMP WITH TIME ZONE,TIMESTAMP WITHOUT TIME ZONE'],
    ['TIME,TIME WITHOUT TIME ZONE'],
  ],
  mssql: [['DECIMAL,NUMERIC']],
};

const SIZE = /\([^)]*\)/;

/** Whether a foreign key of the type `key` may refer to a column of the type `target`, as the script writes them. */
export function canRefer(key: string, target: string, kind: DatabaseKind): boolean {
  const [from, to] = [key, target].map((type) => type.toUpperCase().replace(/,\s*0\)$/, ')'));
  if (from === to) return true;
  const [fromName, toName] = [from, to].map((type) => type.replace(SIZE, ''));
  // SQL Server wants the same length and scale, too.
  if (fromName === toName) return kind !== 'mssql';
  for (const steps of GROUPS[kind]) {
    const [fromStep, toStep] = [fromName, toName].map((name) =>
      steps.findIndex((names) => names.split(',').includes(name)),
    );
    if (fromStep >= 0 && toStep >= 0) return fromStep <= toStep;
  }
  return false;
}
