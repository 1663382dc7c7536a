/*
 * Pins down how physical names are split into words, how domain names are built, when a logical
 * name counts as a repetition, and how refinement rules work on each other's results. The
 * functions are pure apart from a logged warning, so tables of input and expected output are
 * enough.
 */
import { expect, test, vi } from 'vitest';
import type { PhysicalSeparator, RefinementRule } from '@/analysis/standard/records';
import { distinctLogicalName } from './distinctLogicalName';
import { buildDomainName } from './domainName';
import { refineBy } from './refineBy';
import { splitName } from './splitName';

// Single letters are dropped after the split, so "aName" leaves "Name". In "dtmValue" the mark
// "dt" isn't followed by a capital, so nothing is cut off and "dtm" stays a word.
test.each<[name: string, separators: PhysicalSeparator[], words: string[]]>([
  ['__CUST__NO__', ['snake_case'], ['CUST', 'NO']],
  ['FPICnt', ['camelCase'], ['FPI', 'Cnt']],
  ['XML_FileName', ['snake_case', 'PascalCase'], ['XML', 'File', 'Name']],
  ['addr2Line', ['camelCase'], ['addr2', 'Line']],
  ['aName', ['camelCase'], ['Name']],
  ['userID', ['camelCase'], ['user', 'ID']],
  ['strUserName', ['Hungarian'], ['User', 'Name']],
  ['dtmValue', ['Hungarian'], ['dtm', 'Value']],
  // A type is marked in small letters only.
  ['CODE', ['Hungarian'], ['CODE']],
  ['CUST_NO', ['snake_case', 'Hungarian'], ['CUST', 'NO']],
  ['', ['snake_case'], []],
])('%s in %j has the words %j', (name, separators, words) => {
  expect(splitName(name, separators)).toEqual(words);
});

// INU can't come from the two-letter fallback, which would give IN: it needs an entry of its own
// among the spread types.
test.each([
  ['varchar', '100', '', 'VC100'],
  ['NUMBER', '10', '2', 'NM10_2'],
  ['NUMBER', '', '2', 'NM'],
  ['GEOMETRY', '5', '', 'GE5'],
  ['int unsigned', '', '', 'INU'],
])('%s(%s,%s) is called %4$s', (dataType, length, precision, name) => {
  expect(buildDomainName({ dataType, length, precision })).toBe(name);
});

test('a logical name that repeats the physical one says nothing', () => {
  expect(distinctLogicalName(' Cust No', 'CUST_NO')).toBe('');
  expect(distinctLogicalName(' 고객번호 ', 'CUST_NO')).toBe('고객번호');
});

test('refinement rules follow one another, and one that cannot be read is left out', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const rule = (type: RefinementRule['type'], more: Partial<RefinementRule> = {}): RefinementRule => ({
    ...{ id: '', name: '', description: '', type, target: 'logicalName' },
    ...more,
  });
  // The first rule throws and is skipped. The blank logical name then becomes TB_CUST_CHG_NO,
  // loses its prefix regardless of case, and has one underscore replaced, since the flags "i" lack
  // "g": CUST CHG_NO. The last rule changes the physical name alone.
  const refine = refineBy([
    rule('regex_replace', { pattern: '(' }),
    rule('copy_field'),
    rule('prefix_remove', { pattern: 'tb_' }),
    rule('regex_replace', { pattern: '_(\\w)', replacement: ' $1', flags: 'i' }),
    rule('case_convert', { pattern: 'camelCase', target: 'physicalName' }),
  ]);
  expect(refine({ logicalName: ' ', physicalName: 'TB_CUST_CHG_NO' })).toEqual({
    logicalName: 'CUST CHG_NO',
    physicalName: 'TBCUSTCHGNO',
  });
});
