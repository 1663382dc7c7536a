/*
 * Reads the style sheets under src and fails if two of them open a rule for the same class.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

const SOURCE = new URL('../src/', import.meta.url);

test('a class gets its looks from one style sheet: windows load theirs apart, and the last one would win', () => {
  const sheets = readdirSync(SOURCE, { recursive: true, encoding: 'utf8' }).filter((file) =>
    file.endsWith('.css'),
  );
  const classes = sheets.flatMap((sheet) => {
    const rules = readFileSync(new URL(sheet, SOURCE), 'utf8').matchAll(/(?<!,)\n {2}(\.[\w-]+) \{/g);
    // The set lets one sheet repeat a class; only repeats across sheets remain.
    return [...new Set([...rules].map(([, name]) => name))];
  });
  // Guards against a pattern that finds nothing, which would pass below.
  expect(classes.length).toBeGreaterThan(100);
  expect(classes.filter((name, i) => classes.indexOf(name) !== i)).toEqual([]);
});
