type SqlCategory = 'query' | 'insert' | 'update' | 'delete' | 'ddl' | 'other';

export interface SqlAnalysis {
  statements: string[];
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

/** A statement's first word, in capitals, and what it is for. */
export function kindOfStatement(text: string): { type: string; category: SqlCategory } {
  const end = text.search(/\s/);
  const type = (end < 0 ? text : text.slice(0, end)).toUpperCase();
  return { type, category: CATEGORIES.get(type) ?? 'other' };
}

const countOf = (text: string, pattern: RegExp): number => {
  let count = 0;
  while (pattern.test(text)) count += 1;
  return count;
};

/** A first look at a script: every ";" ends a statement, wherever it stands. */
export function analyzeSql(script: string): SqlAnalysis {
  return {
    statements: script
      .split(';')
      .map((piece) => piece.trim())
      .filter(Boolean),
    tableCount: countOf(script, /\bcreate\s+table\s/gi),
    totalLines: countOf(script, /\n/g) + 1,
  };
}
