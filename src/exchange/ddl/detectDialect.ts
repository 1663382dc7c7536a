import type { DatabaseKind } from '@/model/sql/reservedWords';

export type DetectedDialect = DatabaseKind | 'generic';

/** The surest first: a column may well be called "serial". */
const MARKERS: [DatabaseKind, RegExp][] = [
  // Its dumps may have a column "engine", and routines with any sign.
  ['postgresql', /\bALTER TABLE ONLY\b/i],
  ['mysql', /AUTO_INCREMENT|ENGINE\s*=|`[^`\n]+`/i],
  ['oracle', /\b(N?VARCHAR2|NUMBER\s*\(|CLOB\b|SYSDATE\b(?!\())/i],
  // The others write "IDENTITY (START WITH 1)".
  ['mssql', /\bNVARCHAR\b|\bIDENTITY\s*\(\s*\d|\bDATETIME2\b|\[dbo\]/i],
  ['postgresql', /\b(SERIAL|BYTEA|JSONB)\b/i],
];

/** Comments and texts, except for the comments that MySQL runs. */
const PROSE = /'(?:[^'\n]|'')*'|--[^\n]*|\/\*(?!!)[\s\S]*?\*\//g;

export function detectDialect(script: string): DetectedDialect {
  const code = script.replace(PROSE, ' ');
  return MARKERS.find(([, marker]) => marker.test(code))?.[0] ?? 'generic';
}

/** Only MySQL writes quotes with backslashes, and comments right behind a column. */
export const hasBackslashes = (script: string, dialect: DetectedDialect): boolean =>
  dialect === 'mysql' ||
  (dialect === 'generic' &&
    /\bCOMMENT\s*=?\s*'/i.test(script.replace(PROSE, (prose) => (prose.startsWith("'") ? "''" : ' '))));
