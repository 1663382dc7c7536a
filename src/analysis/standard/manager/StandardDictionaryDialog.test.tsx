/*
 * Runs the whole dialog in a browser against the real store and storage, from choosing a
 * dictionary to the files that go in and out. Before each test the storage is emptied and one
 * project dictionary is seeded; the tests then act through visible roles and names. They check the
 * result in the dictionary itself and in said, the messages the user has heard so far. The later
 * tests settle to which dictionary a workbook belongs when projects were renamed or models closed.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { commonActions } from '@/core/state/commonSlice';
import { loadKept, renameKeptProject } from '@/core/state/keptPlaces';
import { dictionaryActions } from '@/core/state/standardDictionarySlice';
import { keepers, store } from '@/core/state/store';
import { forgetUser } from '@/core/storage/forgetUser';
import { standardDB } from '@/core/storage/keyValueStore';
import { closeModels } from '@/editing/models';
import { writeWorkbook } from '@/exchange/spreadsheet/writeWorkbook';
import { isRegistered, readDictionary } from '@/model/dictionary/standardDictionary';
import { buildModel } from '../../../../test/buildModel';
import { giveFile } from '../../../../test/giveFile';
import { hearMessages } from '../../../../test/hearMessages';
import { renderInStore } from '../../../../test/renderInStore';
import { changeDictionary, dictionaryOf } from '../dictionary/dictionaryService';
import StandardDictionaryDialog from './StandardDictionaryDialog';

/**
 * A project's dictionary is kept under its name with this prefix; the select shows the name alone,
 * which is why choose is called with 커머스.
 */
const KEY = 'project_커머스';
const registeredAt = '2026-01-01T00:00:00Z';
const word = (physicalWord: string, logicalWordKr: string, logicalWordEn = '') => ({
  registeredAt,
  physicalWord,
  logicalWordKr,
  logicalWordEn,
});
/**
 * Unlike words and domains, terms get no registeredAt here. They are proposals, and a later test
 * relies on that.
 */
const term = (logicalNameKr: string, words: string[], domainName = '') => ({
  logicalNameKr,
  logicalNameEn: '',
  physicalName: words.join('_'),
  words,
  domainName,
});
const domain = (name: string, dataType: string, length = '', precision = '') => ({
  registeredAt,
  name,
  dataType,
  length,
  precision,
});

/**
 * Replaced before each test, so positions such as said[1] count from the start of the test at
 * hand.
 */
let said: string[];
const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * This narrows a search to the table, while panel covers the whole section with its heading,
 * search field and buttons.
 */
const list = (name: string) => page.getByRole('group', { name, exact: true });
const panel = (name: string) => page.getByRole('region', { name });
const row = (name: string) => page.getByRole('row', { name });
const field = (name: string) => page.getByRole('textbox', { name });
const heading = (name: string) => page.getByRole('heading', { name });

// The storage has to be emptied and loaded before the dictionary is seeded, or the load could
// bring back other contents. Listening starts before the dialog is drawn, so no message of the
// test is missed.
beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  await forgetUser();
  await loadKept('standardDictionary');
  said = hearMessages();
  changeDictionary(KEY, () => ({
    // Files of public standards tell no words.
    termDictionary: [term('고객 번호', ['cust', 'NO'], 'VC20'), { ...term('주문', ['ORD']), words: [] }],
    wordDictionary: [word('CUST', '고객', 'Customer'), word('NO', '번호'), word('ORD', '주문')],
    domainDictionary: [domain('VC20', 'VARCHAR', '20'), domain('DATE', 'DATE')],
  }));
  await renderInStore(<StandardDictionaryDialog isOpen onClose={() => {}} />);
});

async function choose(name: string) {
  await page.getByRole('combobox').click();
  await page.getByRole('option', { name }).click();
}

/** What is saved from now on, by file name. */
function keepSaved(): Map<string, BlobPart> {
  // The map is returned empty and fills up as the dialog saves, so it has to be read after an
  // export has been reported.
  const saved = new Map<string, BlobPart>();
  const keep = async ({
    defaultPath,
    ...file
  }: {
    defaultPath: string;
    content?: Blob;
    buffer?: BlobPart;
  }) => {
    // The digits and dashes before the ending are cut off, so that a test can ask for the file
    // without knowing the day. The contents may arrive under either of two names.
    saved.set(defaultPath.replace(/_[\d-]+\./, '.'), file.content ?? file.buffer ?? '');
    return { success: true, filePath: defaultPath };
  };
  globalThis.desktopBridge = { isDesktop: true, exportFile: keep, exportExcel: keep } as never;
  // Other tests must run without the desktop bridge, so it is taken away even when the test fails.
  onTestFinished(() => {
    globalThis.desktopBridge = undefined;
  });
  return saved;
}

test('an entry shows what belongs to it in the other lists, together with the search', async () => {
  await choose('커머스');
  // The term is made of cust and NO and has the domain VC20, so 2 of 3 words and 1 of 2 domains
  // are left. The search for "customer" then narrows the 2 words further to 1.
  await row('고객 번호').click();
  await expect.element(heading('단어사전 (2/3)')).toBeVisible();
  await expect.element(heading('도메인사전 (1/2)')).toBeVisible();
  await expect.element(page.getByText('표준분석(마이그레이션)')).toBeVisible();
  await field('단어사전 검색').fill('customer');
  await expect.element(heading('단어사전 (1/3)')).toBeVisible();
  // Names of rows match in part and without regard to case, so the term with cust in its physical
  // name can answer as well. The last match is taken.
  await row('CUST').last().click();
  await expect.element(heading('용어사전 (1/2)')).toBeVisible();
  await field('단어사전 검색').fill('ORD');
  // The term 주문 was seeded with an empty list of words, so its link to ORD has to be found in some
  // other way than by that list.
  await list('단어사전').getByRole('row', { name: 'ORD' }).click();
  await expect.element(list('용어사전')).toHaveTextContent('주문');
  await press('연관 필터링 켜짐 (클릭하여 끄기)');
  await expect.element(heading('용어사전 (2)')).toBeVisible();
  await press('연관 필터링 꺼짐 (클릭하여 켜기)');
  // Neither term has the domain DATE. The list of terms must come out empty and give the link as
  // the reason, not a search.
  await row('DATE').click();
  await expect.element(list('용어사전')).toHaveTextContent('연관 항목 없음');
});

test('an entry is written whole, by a name of its own, or not at all', async () => {
  await choose('커머스');
  await row('고객 Customer').click();
  await press('편집');
  // ORD belongs to another word, so the save is refused and the form stays open. The next lines go
  // on in the same form: a blank is refused as missing, and CSTMR is accepted.
  await field('물리명 *').fill('ORD');
  await press('저장');
  await field('물리명 *').fill(' ');
  await press('저장');
  await field('물리명 *').fill('CSTMR');
  await press('저장');
  expect(dictionaryOf(KEY).wordDictionary[0]).toMatchObject({
    physicalWord: 'CSTMR',
    logicalWordKr: '고객',
    updatedFrom: '표준사전',
  });
  // The term had the word in small letters, yet it follows the new spelling. Its other word is
  // left alone.
  expect(dictionaryOf(KEY).termDictionary[0].words).toEqual(['CSTMR', 'NO']);

  await panel('용어사전').getByRole('button', { name: '신규 추가' }).click();
  // Saving an empty form must name all required fields in one message.
  await press('저장');
  await field('논리명 (한글) *').fill('주문 번호');
  await field('물리명 *').fill('ORD_NO');
  // The spaces and the comma at the end must not turn into words of their own.
  await field('구성단어').fill('ORD, NO,');
  await press('저장');
  expect(dictionaryOf(KEY).termDictionary[2]).toMatchObject({
    words: ['ORD', 'NO'],
    registeredFrom: '표준사전',
  });

  await row('DATE').click();
  await press('삭제');
  // The question has a button of the same name as the pane behind it, so the click is confined to
  // the dialog.
  await page.getByRole('dialog', { name: '항목 삭제' }).getByRole('button', { name: '삭제' }).click();
  expect(dictionaryOf(KEY).domainDictionary).toHaveLength(1);
  // The whole list is compared, so an extra message or a wrong order would be noticed too. The
  // first save gives the duplicate, the second the missing name and the third the success.
  expect(said).toEqual([
    '중복된 항목이 존재합니다.',
    '필수 항목을 입력해주세요: 물리명',
    '항목이 수정되었습니다.',
    '필수 항목을 입력해주세요: 논리명 (한글), 물리명',
    '항목이 추가되었습니다.',
    '항목이 삭제되었습니다.',
  ]);
});

test('nothing is written for a project that has another name meanwhile', async () => {
  await choose('커머스');
  await panel('용어사전').getByRole('button', { name: '신규 추가' }).click();
  // The key of the open dictionary vanishes while a form for a new term is on screen. The form has
  // to give way to the hint, and the entries must be found under the new name.
  await renameKeptProject('커머스', '새 커머스');
  await expect.element(page.getByText('사전 항목을 선택하세요')).toBeVisible();
  await choose('새 커머스');
  await expect.element(row('고객 번호')).toBeVisible();
});

test('a file tells by its headings what it holds, and only what is new enters', async () => {
  await choose('커머스');
  const domains = panel('도메인사전');
  // The file is laid ready before the click, because the click asks for it straight away.
  const upload = async (text: string) => {
    giveFile(text, 'domain_dictionary.csv');
    await domains.getByRole('button', { name: 'CSV 업로드' }).click();
  };
  // A title stands above the headings and must be skipped. VC20 is already there and is left out,
  // while VC30 is added as the third domain; its quoted attributes contain a comma that must not
  // split the field.
  await upload(
    '우리 도메인\n도메인명,데이터타입,길이,사용빈도,매칭속성\nVC20,VARCHAR,20,27,\nVC30,VARCHAR,30,27,"A, B"',
  );
  await expect.poll(() => said).toEqual(['1개의 도메인이 업로드되었습니다. (중복 1건 제외)']);
  expect(dictionaryOf(KEY).domainDictionary[2]).toMatchObject({ length: '30', precision: '' });
  // Both names exist by now. VC20 comes with another data type and is reported as different but
  // left as it is. VC30 merely lacks its length, which isn't counted as a difference.
  await upload('도메인명,데이터타입,길이\nVC20,CHAR,20\nVC30,VARCHAR,');
  await expect
    .poll(() => said.at(-1))
    .toBe(
      '0개의 도메인이 업로드되었습니다. (중복 2건 제외) 그중 1건은 사전과 내용이 다르지만 바꾸지 않았습니다: VC20',
    );
  // The headings are English here. The second row has 설명 as its name, a word that could pass for a
  // heading, and must still be read as a domain.
  await upload('Name,Type,Length,Scale,Note\nVC40,VARCHAR,40,,이름\n설명,VARCHAR,4000,,설명');
  await expect.poll(() => said.at(-1)).toBe('2개의 도메인이 업로드되었습니다.');
  // Headings without a row below them count as a file without data.
  await upload('도메인명,데이터타입\n');
  await expect.poll(() => said.at(-1)).toBe('CSV 파일에서 유효한 데이터를 찾을 수 없습니다.');
  // The quote is never closed. The test asks for a fifth message, whatever its wording.
  await upload('도메인명,데이터타입\n"VC20');
  await expect.poll(() => said).toHaveLength(5);
});

test('a workbook carries a whole dictionary to whoever it belongs to', async () => {
  const saved = keepSaved();
  await choose('커머스');
  await press('Excel 내보내기');
  await expect.poll(() => said).toEqual(['표준사전이 Excel 파일로 내보내기 되었습니다.']);
  const workbook = saved.get(`표준사전_${KEY}.xlsx`) ?? '';
  const before = dictionaryOf(KEY);
  // The word CUST and both terms are taken out, while the domains stay. The import below must
  // therefore add 2 terms, 1 word and no domain, and leave out 2 words and 2 domains, which makes
  // 4 duplicates.
  changeDictionary(KEY, () => ({
    ...before,
    wordDictionary: before.wordDictionary.slice(1),
    termDictionary: [],
  }));

  await page.getByRole('combobox').click();
  // Escape closes the menu and Delete clears the choice. With nothing chosen, the workbook itself
  // has to tell where it belongs.
  await userEvent.keyboard('{Escape}{Delete}');
  giveFile(workbook, 'a.xlsx');
  await press('Excel 가져오기');
  await expect.element(row('고객 번호')).toBeVisible();
  expect(said[1]).toBe(
    'Excel에서 가져오기 완료 (프로젝트: 커머스): 용어 2건, 단어 1건, 도메인 0건 (중복 4건 제외)',
  );
  expect(dictionaryOf(KEY).termDictionary[0]).toMatchObject({
    words: ['cust', 'NO'],
    registeredFrom: '표준사전(Excel)',
  });

  // Read in again, it makes no standard of proposals.
  changeDictionary(KEY, () => before);
  giveFile(workbook, 'a.xlsx');
  await press('Excel 가져오기');
  // All 2 terms, 3 words and 2 domains are there already, hence 7 duplicates. The two terms are
  // still proposals and must stay so, which the next check confirms.
  await expect.poll(() => said[2]).toMatch('(중복 7건 제외) 아직 후보인 2건은 표준분석에서');
  expect(dictionaryOf(KEY).termDictionary.filter(isRegistered)).toEqual([]);

  // A user who has turned to another dictionary meanwhile stays there.
  changeDictionary('project_인사', () => ({ ...before, wordDictionary: [word('PAY', '급여')] }));
  await page.getByRole('combobox').click();
  await userEvent.keyboard('{Escape}{Delete}');
  // The last argument chooses 인사 while the upload is under way. The file still goes to 커머스, but
  // the view must not jump there.
  giveFile(workbook, 'a.xlsx', () => choose('인사'));
  await press('Excel 가져오기');
  await expect.poll(() => said[3]).toMatch('프로젝트: 커머스');
  await expect.element(row('PAY')).toBeVisible();

  // Plain text under the name of a workbook can't be parsed and has to end in a message.
  giveFile('논리명', 'a.xlsx');
  await press('Excel 가져오기');
  await expect.poll(() => said[4]).toBe('Excel 파일 파싱 중 오류가 발생했습니다.');
});

test('people write titles above the headings of a workbook', async () => {
  const sheets = {
    정보: ['항목,값', `모델/프로젝트,${KEY}`],
    단어사전: ['논리명(한글),물리명', '상품,PROD'],
  };
  // Each line becomes a row with numbers as keys, so "항목,값" turns into 항목 under 0 and 값 under 1.
  // As hasHeading is off, the real headings are ordinary rows that stand below a title and an
  // empty row.
  const titled = Object.entries(sheets).map(([name, lines]) => ({
    name,
    rows: [`${name} (2026년)`, '', ...lines].map((line) => ({ ...line.split(',') })),
    hasHeading: false,
  }));
  // Nothing has been chosen in the dialog, so the import finds its dictionary by the owner in the
  // sheet 정보, in spite of the title above it.
  giveFile(await writeWorkbook(titled), 'a.xlsx');
  await press('Excel 가져오기');
  await expect.poll(() => said[0]).toMatch('(프로젝트: 커머스): 용어 0건, 단어 1건, 도메인 0건');
});

test('a workbook that names nobody needs a chosen dictionary', async () => {
  // There is no sheet 정보, so the file doesn't say whose it is. The sheet of domains has columns
  // that describe no domain and must add none, so their number stays at 2.
  const bytes = await writeWorkbook([
    { name: '단어사전', rows: [{ '논리명(한글)': '상품', 물리명: 'PROD' }] },
    { name: '도메인사전', rows: [{ 담당자: '김하나', 부서: '영업' }] },
  ]);
  const upload = async () => {
    giveFile(bytes, 'a.xlsx');
    await press('Excel 가져오기');
  };
  // With nothing chosen and no owner named, the file has no place to go and is refused. The same
  // file is accepted once a dictionary is chosen.
  await upload();
  await expect.poll(() => said[0]).toMatch('모델/프로젝트 정보를 찾을 수 없습니다.');
  await choose('커머스');
  await upload();
  await expect.element(row('PROD')).toBeVisible();
  expect(dictionaryOf(KEY).domainDictionary).toHaveLength(2);

  // Before there is any dictionary, a file goes where the model on show will look for it.
  await forgetUser();
  await loadKept('standardDictionary');
  await expect.element(page.getByText(/등록된 사전이 없습니다/)).toBeVisible();
  // The model on show belongs to the project 새 사업, so that is where the words must go, although no
  // dictionary exists yet.
  store.dispatch(commonActions.setModelInfo(buildModel({}, [], { key: 'shop', projectNm: '새 사업' })));
  await upload();
  await expect.poll(() => said.at(-1)).toMatch('가져오기 완료 (프로젝트: 새 사업): 용어 0건, 단어 1건');
  await expect.element(row('PROD')).toBeVisible();
});

test('a workbook goes to the dictionary that it names, and one of nobody here to no words but the chosen ones', async () => {
  // Both models are called 판매, but this one belongs to a project and the other doesn't. A file
  // that names 판매 is expected to reach the one without a project.
  const card = buildModel({}, [], { key: 'card', modelName: '판매', projectNm: '카드' });
  const sales = buildModel({}, [], { key: 'sales', modelName: '판매' });
  // Another project has the old name since.
  const other = buildModel({}, [], { key: 'other', projectNm: '커머스' });
  for (const model of [card, other, sales]) store.dispatch(commonActions.setModelInfo(model));
  // A model of the same name that is closed.
  changeDictionary('closed', () => ({ ...dictionaryOf(KEY), modelName: '판매' }));
  // Two renames in a row leave two former names behind. A file that bears either of them may have
  // to follow to 새 커머스.
  await renameKeptProject('커머스', '이커머스');
  await renameKeptProject('이커머스', '새 커머스');
  // The old key is in use again, now for the other project, so a file with this key could mean the
  // old owner or the new one.
  changeDictionary(KEY, () => dictionaryOf('closed'));
  // This one has left a copy of its own to a model that went to another project.
  changeDictionary('project_카드', () => dictionaryOf('closed'));
  store.dispatch(
    dictionaryActions.renameDictionary({ from: 'project_카드', to: 'project_카드론', isCopy: true }),
  );
  // Each time the dictionary that was filled is chosen from then on.
  for (const [owner, found, writtenAt = '2026-01-01', shown = 'other'] of [
    ['Zk3fJ90aQx', undefined],
    ['Zk3fJ90aQx', 'sales', undefined, 'sales'],
    ['closed', 'closed'],
    ['card', 'project_카드'],
    ['판매', 'sales'],
    [KEY, 'project_새 커머스'],
    [KEY, KEY, '9999-01-01'],
    // A colleague goes on with a former name, or has a project that is new here.
    ['project_이커머스', 'project_새 커머스', '9999-01-01'],
    ['project_보험', 'project_보험'],
    ['project_카드', 'project_카드'],
    ['카드', 'project_카드'],
    ['Zk3fJ90aQx', 'project_카드'],
  ] as const) {
    // A case names the owner written in the file, the dictionary that must be filled or undefined
    // for a refusal, the time of writing and the active model. The cases build on one another: the
    // owner refused in the first is accepted in the last, because project_카드 is chosen by then.
    // The time decides for KEY: the default stamp leads to the renamed project, the one in the far
    // future to the new holder of the name.
    store.dispatch(commonActions.setActiveModelKey(shown));
    const before = store.getState().base.standardDictionary;
    const facts = { '모델/프로젝트': owner, '내보내기 일시': writtenAt };
    const info = { name: '정보', rows: Object.entries(facts).map(([항목, 값]) => ({ 항목, 값 })) };
    // The push returns the new length, which makes the word new for each case. It also puts an
    // empty text at the end of said, so the poll below can't be satisfied by the message of the
    // case before.
    const rows = [{ '논리명(한글)': '상품', 물리명: `PROD${said.push('')}` }];
    giveFile(await writeWorkbook([info, { name: '단어사전', rows }]), 'a.xlsx');
    await press('Excel 가져오기');
    await expect.poll(() => said.at(-1)).toMatch(found ? '가져오기 완료' : '찾을 수 없습니다');
    // A dictionary counts as filled when its number of words has changed. One that didn't exist
    // before has no former number, so it is found too. The check below thus also shows that no
    // other dictionary was touched.
    const filled = Object.entries(store.getState().base.standardDictionary).filter(
      ([key, { wordDictionary }]) => wordDictionary.length !== before[key]?.wordDictionary.length,
    );
    expect(filled.map(([key]) => key)).toEqual(found ? [found] : []);
  }
});

test('the dictionary of a closed model bears its name, also after a restart', async () => {
  store.dispatch(
    commonActions.setModelInfo({ ...buildModel({ 사원: [] }), key: 'YA8lY6icdH', modelName: '인사' }),
  );
  // The contents are borrowed from the seeded dictionary; what matters is that they are kept under
  // the key of the model.
  changeDictionary('YA8lY6icdH', () => dictionaryOf(KEY));
  closeModels(['YA8lY6icdH']);
  // Writes what is still waiting to be saved, so that the storage can be read right away.
  await keepers.get('standardDictionary')?.flush();
  const stored = await new Response(
    (await standardDB.store('dictionaries').get('YA8lY6icdH')) as Blob,
  ).json();
  // Emptying the store and filling it from what was read back stands in for a restart. The model
  // is closed, so the name in the select can come from the stored dictionary alone.
  store.dispatch(dictionaryActions.resetDictionaries());
  store.dispatch(dictionaryActions.restoreDictionaries({ YA8lY6icdH: readDictionary(stored) }));
  await choose('모델: 인사');
});
