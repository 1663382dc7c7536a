/*
 * Follows the rules through all three steps on one small model: sampling names for the prompt,
 * checking names, noticing an outdated check, and building and registering the dictionary. Most
 * cases start from shop and hand the results of earlier steps to the next function, as the
 * workflow would.
 */
import { expect, test, vi } from 'vitest';
import { buildNamed } from '../../../../test/buildNamed';
import { stepJob } from '../../../../test/stepJob';
import { compileRule } from './compileRule';
import { unmatchedNames } from './extractRules';
import { buildNamingRulePrompt } from './namingRulePrompt';
import type { NamingRule, NamingRuleEntry, NamingRuleSurvey } from './records';
import { buildNamingRuleEntries, registerNamingRuleDictionary, withEntries } from './ruleEntries';
import { sampleNames } from './sampleNames';
import { isCheckOutdated, validateNames } from './validateNames';

/**
 * Holds 16 names: 3 entities and 5 attributes, each with a logical and a physical name. Some are
 * there for a reason: 고객번호 and CUST_NO occur twice, ORDER is a logical name without 한글, 1RMK
 * starts with a digit, and XTB_A contains TB_ without starting with it.
 */
const shop = buildNamed(
  {
    '고객:TB_CUST': ['#고객번호:CUST_NO', '고객명:CUST_NM'],
    '주문:TB_ORD': ['#주문번호:ORD_NO', '비고:1RMK'],
    'ORDER:XTB_A': ['고객번호:CUST_NO'],
  },
  [],
  { key: 'shop', modelName: '판매' },
);

const rule = (pattern: string, regex?: string, example = ''): NamingRule => ({ pattern, regex, example });
/**
 * Checks shop against rules of step 1 alone, with no dictionary in step 3.
 */
const check = (namingRules: NamingRuleSurvey['step1']['namingRules']) =>
  validateNames(stepJob<NamingRuleSurvey, NamingRuleSurvey['step2']>(shop, { step1: { namingRules } }).job);

// Up to 30 names are all taken; beyond that a tenth, rounded up, but no more than 30. So 31 names
// give 4, and 1000 give 30 rather than 100. The names are spread evenly: 31 / 4 is 7.75, which
// leads to the places 0, 7 and 15.
test.each([
  [30, 30, ['속성0', '속성1', '속성2']],
  [31, 4, ['속성0', '속성7', '속성15']],
  [100, 10, ['속성0', '속성10', '속성20']],
  [1000, 30, ['속성0', '속성33', '속성66']],
])('of %i names %i are asked about, from everywhere in the list', (count, size, first) => {
  const attributes = Array.from({ length: count }, (_, i) => `속성${i}`);
  const { attributeLogicalName } = sampleNames([buildNamed({ 표: attributes }, [])]);
  expect([attributeLogicalName.length, attributeLogicalName.slice(0, 3)]).toEqual([size, first]);
});

// Giving the same model twice shows that names are not repeated. ORDER and 1RMK are missing from
// the expected samples.
test('names are asked about once, and only those that a rule can be read from', () => {
  const samples = sampleNames([shop, shop]);
  expect(samples).toEqual({
    entityLogicalName: ['고객', '주문'],
    entityPhysicalName: ['TB_CUST', 'TB_ORD', 'XTB_A'],
    attributeLogicalName: ['고객번호', '고객명', '주문번호', '비고'],
    attributePhysicalName: ['CUST_NO', 'CUST_NM', 'ORD_NO'],
  });
  // The second argument limits the sample to the names in it, and a category left empty is written
  // as 없음 in the prompt.
  const among = { ...samples, entityLogicalName: [], entityPhysicalName: ['XTB_A'] };
  expect(buildNamingRulePrompt(sampleNames([shop], among), true)).toMatch(
    /주의[\s\S]*논리명 샘플\n없음\n\n## 엔터티 물리명 샘플\n1\. XTB_A\n\n/,
  );
});

test('a name goes to the first rule of its kind that it follows', async () => {
  // The expression "[" can't be read, so compileRule logs a warning, which is kept out of the test
  // output.
  vi.spyOn(console, 'warn').mockReturnValue();
  const { verificationResult, statistics, summary } = await check({
    entityPhysicalName: [rule('깨진 규칙', '['), rule('TB_ 접두어', '^TB_'), rule('TB_ 포함', 'TB_')],
    entityLogicalName: [rule('정규식 없음'), rule('소문자', '^tb_')],
    attributePhysicalName: [rule('한글', '^[가-힣]+$')],
  });
  // The unreadable rule is passed over. TB_CUST fits both remaining rules and takes the first;
  // XTB_A fails ^TB_ and falls to the second.
  expect(verificationResult.entityPhysicalName.map((row) => [row.name, row.matchedRule?.pattern])).toEqual([
    ['TB_CUST', 'TB_ 접두어'],
    ['TB_ORD', 'TB_ 접두어'],
    ['XTB_A', 'TB_ 포함'],
  ]);
  // A rule without an expression matches nothing, and ^tb_ shows that case counts.
  expect(statistics.entityLogicalName).toEqual({ total: 3, matched: 0, unmatched: 3, matchRate: 0 });
  // The 3 matches are the physical entity names; the 13 others include the 5 logical attribute
  // names, which have no rule at all.
  expect(summary).toEqual({ totalItems: 16, matchedItems: 3, unmatchedItems: 13 });
});

// Each of the 39 gaps between the 40 letters may or may not start a new group, so an engine that
// backtracks could try some 2^39 ways before giving up.
test('an expression that would keep other engines busy for years is checked at once', () => {
  const name = `${'가'.repeat(40)}_`;
  expect(compileRule('^([가-힣]+\\s?)+정보$')?.test(name)).toBe(false);
});

test('한글 may be written by its codes', () => {
  expect(compileRule('^[\\uAC00-\\uD7A3]+$')?.test('고객')).toBe(true);
});

// The same check is used twice: with older rules its unmatched XTB_A counts, with newer rules it
// no longer does.
test('names are unmatched until more rules are found', async () => {
  const step2 = { ...(await check({ entityPhysicalName: [rule('TB_', '^TB_')] })), timestamp: '2026-01-02' };
  const step1 = { namingRules: {} };
  expect(unmatchedNames({ step1: { ...step1, timestamp: '2026-01-01' }, step2 })?.entityPhysicalName).toEqual(
    ['XTB_A'],
  );
  expect(unmatchedNames({ step1: { ...step1, timestamp: '2026-01-03' }, step2 })).toBeUndefined();
});

test('a check is out of date as long as the dictionary has other rules', async () => {
  const step1 = { namingRules: { entityPhysicalName: [rule('TB_', '^TB_')] } };
  const step2 = await check(step1.namingRules);
  const [entry] = buildNamingRuleEntries({ step1 }, '');
  // Stores the given entries as the dictionary while the check stays as it was, so a difference
  // can come from the entries alone.
  const isOutdated = (...entries: NamingRuleEntry[]) =>
    isCheckOutdated({ step1, step2, step3: withEntries({ step1 }, entries) });
  expect([
    isOutdated(entry),
    isOutdated({ ...entry, regex: '^TB_[A-Z]+$' }),
    isOutdated({ ...entry, isActive: false }),
    isOutdated(entry, { ...entry, category: 'attributePhysicalName' }),
  ]).toEqual([false, true, true, true]);
});

// With these rules just ORDER and 1RMK stay unmatched. Neither is a name that a rule can be read
// from, so nothing is offered although the count is 2.
test('no further rules are looked for in names that show none', async () => {
  const korean = [rule('한글', '^[가-힣]+$')];
  const english = [rule('대문자', '^[A-Z_]+$')];
  const checked = await check({
    ...{ entityLogicalName: korean, attributeLogicalName: korean },
    ...{ entityPhysicalName: english, attributePhysicalName: english },
  });
  expect(checked.summary.unmatchedItems).toBe(2);
  const step1 = { namingRules: {}, timestamp: '2026-01-01' };
  expect(unmatchedNames({ step1, step2: { ...checked, timestamp: '2026-01-02' } })).toBeUndefined();
});

test('the dictionary keeps what the user made of the rules when more of them are found', async () => {
  const tb = rule('TB_ 접두어', '^TB_', 'TB_X');
  const suffix = rule('번호 접미어', '번호$', '예시번호');
  const step1 = { namingRules: { entityPhysicalName: [tb], attributeLogicalName: [suffix] } };
  const step2 = await check(step1.namingRules);
  // The examples come from names that matched in step 2, each once, in place of the one the rule
  // brought along. An empty model name becomes Unknown.
  const entries = buildNamingRuleEntries({ step1, step2 }, '');
  expect(
    entries.map(({ modelName, categoryLabel, examples }) => [modelName, categoryLabel, examples]),
  ).toEqual([
    ['Unknown', '엔터티물리명', ['TB_CUST', 'TB_ORD']],
    ['Unknown', '속성논리명', ['고객번호', '주문번호']],
  ]);
  // Without a check there are no matched names yet, so the rule's own example stands.
  const early = buildNamingRuleEntries({ step1 }, '');
  expect(early[0].examples).toEqual(['TB_X']);
  // Entries stored before the check still get the matched names as examples once step 2 is there.
  const switched = withEntries({ step1 }, [early[0], { ...early[1], isActive: false }]);
  expect(buildNamingRuleEntries({ step1, step2, step3: switched }, '')[0].examples).toEqual([
    'TB_CUST',
    'TB_ORD',
  ]);

  const [first, second] = entries;
  const edited = [
    { ...first, regex: '^TB_[A-Z]+$' },
    { ...second, isActive: false },
  ];
  const { job, said } = stepJob<NamingRuleSurvey, NamingRuleSurvey['step3']>(shop, {
    step1,
    step2,
    step3: { ...withEntries({ step1 }, edited), ...{ completed: false } },
  });
  // The job brings completed: false along, and registering must not carry it into its result.
  const step3 = registerNamingRuleDictionary(job);
  expect(step3).not.toHaveProperty('completed');
  expect(said).toEqual(['1개의 명명규칙이 사전에 등록되었습니다.']);
  // Of the two entries just the active one enters the dictionary, with the expression as the user
  // edited it.
  expect(step3.dictionary).toEqual([edited[0]]);
  expect(step3.summary?.byCategory).toMatchObject({ entityPhysicalName: 1, attributeLogicalName: 0 });

  const later = {
    namingRules: { entityPhysicalName: [tb, rule('새 규칙', 'X')], attributeLogicalName: [suffix] },
  };
  // The later survey finds the original ^TB_ and the suffix rule again. Neither comes back: the
  // first stays as edited, the second stays out, and just the new rule is added behind.
  const patterns = buildNamingRuleEntries({ step1: later, step3 }, '').map(({ regex }) => regex);
  expect(patterns).toEqual(['^TB_[A-Z]+$', 'X']);
  // Names are checked by the same rules.
  const checked = await validateNames(
    stepJob<NamingRuleSurvey, NamingRuleSurvey['step2']>(shop, { step1: later, step3 }).job,
  );
  // XTB_A doesn't start with TB_, so it passes the edited rule and is caught by X.
  expect(checked.verificationResult.entityPhysicalName.map(({ matchedRule }) => matchedRule?.regex)).toEqual([
    '^TB_[A-Z]+$',
    '^TB_[A-Z]+$',
    'X',
  ]);
  expect(checked.statistics.attributeLogicalName.matched).toBe(0);
});
