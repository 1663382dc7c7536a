export type SqlCategory = 'query' | 'insert' | 'update' | 'delete' | 'ddl' | 'other';

export interface SqlStatement {
  category: SqlCategory;
  /** Its first word, in capitals. */
  type: string;
  text: string;
}

export interface SqlAnalysis {
  statements: SqlStatement[];
  tableCount: number;
  totalLines: number;
}

const CATEGORIES = new Map<string, SqlCategory>([
  ['SELECT', 'query'],
  ['INSERT', 'insert'],
  ['UPDATE', 'update'],
  ['DELETE', 'delete'],
  ['CREATE', 'ddl'],
  ['ALTER', 'ddl'],
  ['DROP', 'ddl'],
]);

function readStatement(text: string): SqlStatement {
  const end = text.search(/\s/);
  const type = (end < 0 ? text : text.slice(0, end)).toUpperCase();
  return { category: CATEGORIES.get(type) ?? 'other', type, text };
}

const countOf = (text: string, pattern: RegExp): number => {
  let count = 0;
  while (pattern.test(text)) count += 1;
  return count;
};

/** A first look at a script: every ";" ends a statement, wherever it stands. */
export function analyzeSql(script: string): SqlAnalysis {
  const statements = script.split(';').flatMap((piece) => {
    const text = piece.trim();
    return text ? [readStatement(text)] : [];
  });
  return {
    statements,
    tableCount: countOf(script, /\bcreate\s+table\s/gi),
    totalLines: countOf(script, /\n/g) + 1,
  };
}
