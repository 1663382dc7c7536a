/*
 * Checks how a fresh run of the analysis is merged into the word and term candidates already on
 * hand, and how terms get their names from words. takeCandidates pairs old rows with new
 * candidates by id, while registered entries are looked up by the key that keyOf gives. The tests
 * therefore vary id, spelling, flags and time stamps independently of each other. The remaining
 * helpers are tested on the same kind of rows, since they decide which of several rows or entries
 * speaks for a word.
 */
import { expect, test } from 'vitest';
import type { TermCandidate, WordCandidate } from '@/analysis/standard/records';
import { registerItems, updateItem } from '@/model/dictionary/changeDictionary';
import { EMPTY_DICTIONARY } from '@/model/dictionary/standardDictionary';
import { entriesByWord, rowsByWord } from './currentRows';
import { namesForTerms } from './namesForTerms';
import { regenerateTermNames } from './regenerateTermNames';
import { takeCandidates } from './takeCandidates';

/**
 * The id comes from the key and not from the spelling. A row made with the key CUST and the
 * physicalWord CSTMR keeps the id word_CUST, so it still pairs with a new candidate for CUST.
 */
const word = (key: string, logicalWordKr: string, more: Partial<WordCandidate> = {}): WordCandidate => ({
  ...{ id: `word_${key}`, physicalWord: key, logicalWordKr, logicalWordEn: '', usageCount: 1 },
  ...more,
});

/**
 * The id is fixed, so two terms made here count as the same term however their names and domains
 * differ.
 */
const termOf = (logicalNameKr: string, domainName: string): TermCandidate => ({
  ...{ id: 'term_CUST_NO', physicalName: 'CUST_NO', words: ['CUST', 'NO'] },
  ...{ logicalNameKr, logicalNameEn: '', domainName },
});

test('a newer run changes what nobody has touched, and nothing else', () => {
  // CUST is edited, so it keeps its texts and takes just the count 9 from the candidate with the
  // id word_CUST. NO is untouched and is replaced whole. OLD has no candidate, no flag and no
  // registered entry, so it drops out. ADDR stays because it is imported. AGE matches no row and
  // is appended at the end.
  const rows = [
    word('CUST', '거래처', { physicalWord: 'CSTMR', manuallyEdited: true }),
    word('NO', '번호'),
    word('CD', '코드'),
    word('OLD', '옛것'),
    word('ADDR', '주소', { id: 'imported_word_1', imported: true }),
    word('AMT', '액수'),
  ];
  // These are the rows CD and AMT. CD has no candidate in the new run, so its registered entry is
  // what keeps it in the list.
  const registered = registerItems(EMPTY_DICTIONARY, 'wordDictionary', [rows[2], rows[5]]).dictionary;
  const name = { logicalWordKr: '금액' };
  const dictionary = updateItem(registered, 'wordDictionary', 'AMT', name, '표준사전');
  const found = [word('CUST', '고객', { usageCount: 9 }), word('NO', '호'), word('AGE', '나이')];
  const next = takeCandidates('wordDictionary', rows, found, dictionary);
  expect(next.map((row) => `${row.physicalWord} ${row.logicalWordKr} ${row.usageCount}`)).toEqual([
    'CSTMR 거래처 9',
    'NO 호 1',
    'CD 코드 1',
    'ADDR 주소 1',
    'AMT 금액 1',
    'AGE 나이 1',
  ]);
});

test('a row tells what the entry of its own name says, with the domain', () => {
  // Spreading this after the defaults of word or termOf wipes out their id. An entry made so can
  // be matched by its name but not by the id of a row.
  const named = { id: undefined, updatedFrom: '표준사전', updatedAt: '9999-01-01' };
  // The word of the row was given another abbreviation, and a file has brought its own entry.
  const words = [word('CSTMR', '거래처', { ...named, id: 'word_CUST' }), word('CUST', '고객', named)];
  // The entry has no id, yet its physicalName is CUST_NO like that of the candidate below, so the
  // name is what links the two.
  const terms = [{ ...termOf('고객 번호', '번호V20'), ...named }];
  const dictionary = {
    ...EMPTY_DICTIONARY,
    wordDictionary: words.map((entry) => ({ ...entry, registeredAt: '2026-01-01' })),
    termDictionary: terms.map((entry) => ({ ...entry, registeredAt: '2026-01-01' })),
  };
  expect(takeCandidates('wordDictionary', [word('CUST', '커스트')], [], dictionary)).toMatchObject([
    { physicalWord: 'CUST', logicalWordKr: '고객' },
  ]);
  // The first pass has this term as a row without any candidate. The second gets the result of the
  // first as rows, with this term as the candidate of the same id, so both ways through
  // takeCandidates are run.
  const found = [termOf('커스트 번호', 'VC20')];
  const first = takeCandidates('termDictionary', found, [], dictionary);
  for (const rows of [first, takeCandidates('termDictionary', first, found, dictionary)]) {
    expect(rows).toMatchObject([{ logicalNameKr: '고객 번호', domainName: '번호V20' }]);
  }
});

test('after a reset the corrections that were not registered yet are there again', () => {
  const corrected = word('CUST', '거래처', { physicalWord: 'CSTMR', manuallyEdited: true });
  const read = word('NO', '번호', { id: 'imported_word_1', imported: true });
  // None of these three has a registeredAt, so takeCandidates doesn't count them as registered.
  const dictionary = { ...EMPTY_DICTIONARY, wordDictionary: [corrected, read, word('CD', '코드')] };
  // CUST shares the id word_CUST with the corrected entry although that is spelled CSTMR. NO has
  // the id word_NO while the entry read from a file has another, so those two have just the
  // physical word in common.
  const found = [word('CUST', '고객'), word('NO', '', { status: 'pending' }), word('CD', '부호')];
  const rows = takeCandidates('wordDictionary', [], found, dictionary);
  const texts = ['CSTMR 거래처', 'NO 번호', 'CD 부호'];
  const textsOf = (list: WordCandidate[]) => list.map((row) => `${row.physicalWord} ${row.logicalWordKr}`);
  expect(textsOf(rows)).toEqual(texts);
  expect(textsOf(takeCandidates('wordDictionary', rows, found, dictionary))).toEqual(texts);
});

test('a name of the user says nothing of domain, count and existence: these follow the model', () => {
  // Rows and candidates made here share one id, so they pair up whatever domain, count or status
  // they carry.
  const term = (domainName: string, more: Partial<TermCandidate> = {}): TermCandidate => ({
    ...{ id: 'term_CUST_ZQ', physicalName: 'CUST_ZQ', words: ['CUST', 'ZQ'], domainName, usageCount: 1 },
    ...{ logicalNameKr: '', logicalNameEn: '', status: 'pending', ...more },
  });
  const take = (rows: TermCandidate[], found: TermCandidate[]) =>
    takeCandidates('termDictionary', rows, found, EMPTY_DICTIONARY);
  // The same name is reached in two ways: here it is composed from the words, below it is typed
  // and flagged as manuallyEdited.
  const composed = regenerateTermNames([term('VC20')], rowsByWord([word('CUST', '고객'), word('ZQ', '큐')]));
  const own = [term('VC20', { logicalNameKr: '고객 큐', manuallyEdited: true, status: 'completed' })];
  for (const rows of [composed, own]) {
    expect(take(rows, [term('VC10', { usageCount: 3 })])).toMatchObject([
      { logicalNameKr: '고객 큐', domainName: 'VC10', usageCount: 3, status: 'completed' },
    ]);
    expect(take(rows, [])).toEqual([]);
  }
});

test('names of terms follow their words, unless the user has written them', () => {
  // The id is the list of words joined by commas, such as "CUST,SCR". The old names stand out from
  // composed ones, which shows whether a term was renamed.
  const term = (words: string[], more: Partial<TermCandidate> = {}): TermCandidate => ({
    ...{
      id: words.join(),
      logicalNameKr: '전',
      logicalNameEn: 'Before',
      physicalName: '',
      words,
      domainName: '',
    },
    ...more,
  });
  const words = [word('CUST', '고객', { logicalWordEn: 'Customer' }), word('NO', '번호')];
  const terms = regenerateTermNames(
    [term(['Cust', 'NO']), term(['CUST', 'SCR']), term(['SCR']), term(['NO'], { manuallyEdited: true })],
    rowsByWord(words),
  );
  // "Cust" has to find CUST in spite of its case, and NO has no English name, so its physical word
  // fills the gap in CustomerNO. With SCR unknown the name is composed in part and not marked as
  // generated. With no known word at all, or after an edit by the user, the old names stay.
  expect(terms.map((one) => [one.logicalNameKr, one.logicalNameEn, one.autoGenerated])).toEqual([
    ['고객 번호', 'CustomerNO', true],
    ['고객 SCR', 'CustomerSCR', false],
    ['전', 'Before', false],
    ['전', 'Before', undefined],
  ]);
});

test('terms are called by the words that the dictionary has once the rows are registered', () => {
  const corrected = { manuallyEdited: true, updatedAt: '9999-01-01' };
  // CUST is registered with a source as the fourth argument, ORD below without one. Both rows were
  // edited later than their entries, yet the entry is expected to win for CUST and the row for
  // ORD. NO has no entry and is called by its row.
  const fromManager = registerItems(
    EMPTY_DICTIONARY,
    'wordDictionary',
    [word('CUST', '고객', { id: undefined })],
    '표준사전',
  ).dictionary;
  const { dictionary } = registerItems(fromManager, 'wordDictionary', [word('ORD', '주문')]);
  const rows = [word('CUST', '거래처', corrected), word('ORD', '오더', corrected), word('NO', '번호')];
  const names = namesForTerms(dictionary.wordDictionary, rows);
  expect(['CUST', 'ORD', 'NO'].map((key) => names.get(key)?.logicalWordKr)).toEqual(['고객', '오더', '번호']);
});

test('of several rows for one word the one written last counts, however it is spelled by now', () => {
  const uploaded = { id: 'imported_word_1', imported: true, updatedAt: '2026-01-02' };
  const edited = { physicalWord: 'CSTMR', updatedAt: '2026-01-03' };
  // The order of the list must not decide. The edited row comes first and wins CUST by a stamp one
  // day later than the upload. For NO the uploaded row stands in the middle and beats two without
  // a stamp. CSTMR is expected under CUST, the key in its id.
  const words = [
    word('CUST', '거래처', edited),
    word('NO', '번호'),
    word('CUST', '고객님', uploaded),
    word('NO', '호', uploaded),
    word('NO', '넘버', { id: 'other' }),
  ];
  const names = [...rowsByWord(words)].map(([key, row]) => `${key} ${row.logicalWordKr}`);
  expect(names).toEqual(['CUST 거래처', 'NO 호']);
});

test('a word is called as it is registered, also where the model writes it in small letters', () => {
  // The proposal has the key "cust" but the id word_CUST, and the standard that is registered over
  // it has an unrelated id. Looking up CUST must give the name of the standard.
  const proposed = { ...EMPTY_DICTIONARY, wordDictionary: [word('cust', '커스트', { id: 'word_CUST' })] };
  const standard = [word('CUST', '고객', { id: 'imported_word_1' })];
  const { dictionary } = registerItems(proposed, 'wordDictionary', standard, '표준사전');
  expect(entriesByWord(dictionary.wordDictionary).get('CUST')?.logicalWordKr).toBe('고객');
});
