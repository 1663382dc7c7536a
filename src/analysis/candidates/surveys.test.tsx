/*
 * Runs the windows for term, word and domain candidates in a browser, with a scripted gateway in
 * place of a language model. The tests press through the tabs as a user would, then check the
 * stored steps, the messages in `said` and the requests that went out. They share one store, so it
 * is reset before each of them. Runs are asynchronous, which is why stored results are polled
 * rather than read once.
 */
import type { ComponentType } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { commonActions } from '@/core/state/commonSlice';
import { workflowActions } from '@/core/state/daExtensionSlice';
import { activeModel, store } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';
import { buildNamed } from '../../../test/buildNamed';
import { scriptedGateway } from '../../../test/gateway/answerFetch';
import { asks, fails, silence } from '../../../test/gateway/ScriptedGateway.mjs';
import { renderInStore } from '../../../test/renderInStore';
import { openTab, press, row, said, startAfresh } from '../../../test/windowUnderTest';
import DomainCandidateDialog from './domain/DomainCandidateDialog';
import TermCandidateWorkflowDialog from './term/TermCandidateWorkflowDialog';
import WordCandidateWorkflowDialog from './word/WordCandidateWorkflowDialog';

/**
 * Seven attributes whose numbers the tests rely on. 고객번호 stands in both entities with the same
 * physical name, so it makes two candidates but one dictionary entry. (비고) and 주문#금액 fail the
 * criteria at first, which leaves 5 of 7. A leading "#" is not part of the name.
 */
const shop = buildNamed(
  {
    '고객:TB_CUST': ['#고객번호:CUST_NO', '고객명칭:CUST_NM', '(비고):CUST_RMK', '등록일시:CUST_REG_DT'],
    '주문:TB_ORD': ['#주문#금액:ORD_AMT', 'ORD_DT:ORD_DT', '고객번호:CUST_NO'],
  },
  [],
  { key: 'shop', modelName: '판매' },
);
// Makes sure there is a data type, as the domain window sends no question without a term or a data
// type.
Object.assign(shop.attrs[0].items[0], { dataType: 'VARCHAR' });

/**
 * Reads the state anew at each call; a state kept from before a run would never show its result.
 */
const records = () => store.getState().base.daExtension;

// Several tests compare the whole of `said`, so messages of an earlier test must not linger.
beforeEach(() => {
  startAfresh();
});

/**
 * The model has to be the active one before the window renders, since the windows survey the
 * active model and take none as a prop.
 */
async function open(Window: ComponentType<{ isOpen: boolean; onClose: () => void }>, model: ModelRecord) {
  store.dispatch(commonActions.setModelInfo(model));
  await renderInStore(<Window isOpen onClose={() => {}} />);
}

test('a term is judged alone or with its namesakes, and taken back', async () => {
  await open(TermCandidateWorkflowDialog, shop);
  await press('실행');
  await expect.element(page.getByText('기준충족: 5')).toBeVisible();
  const judge = () => row('고객번호').getByRole('button', { name: '충족', exact: true }).click();

  // Escape must leave both namesakes as they were. Judging only this one then takes the count from
  // 5 to 4, and taking that back restores 5.
  await judge();
  await expect.element(page.getByText('동일한 용어가 2건 있습니다.')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('동일한 용어가 2건 있습니다.')).not.toBeInTheDocument();
  await expect.element(page.getByText('기준충족: 5')).toBeVisible();
  await judge();
  await press('이 항목만');
  await expect.element(page.getByText('기준충족: 4')).toBeVisible();
  await press('원래 값으로 원복');
  await expect.element(page.getByText('기준충족: 5')).toBeVisible();

  // The row is still found by its old name after the correction, and the focus must return to its
  // edit button. With 주문금액 accepted, 6 terms meet the criteria.
  await row('주문#금액').getByRole('button', { name: '편집' }).click();
  await page.getByRole('textbox', { name: '논리명' }).fill(' 주문금액 ');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('(수동변경: 1건)')).toBeVisible();
  await expect.element(row('주문#금액').getByRole('button', { name: '편집' })).toHaveFocus();
  await expect.element(page.getByText('기준충족: 6')).toBeVisible();
  // Judging a term and taking that back tell the user nothing; only the run and the correction do.
  expect(said).toEqual(['7개 용어 후보 추출 완료', '용어 후보가 수정되었습니다.']);
});

test('one press leads to a dictionary of the model as it is now, without what was left out by hand', async () => {
  // Ids count through the entities from 1, so "attr-5" is 주문#금액, the first attribute of the second
  // one.
  scriptedGateway().when(
    'id: "attr-5"',
    '[{"id":"attr-5","suggestedLogicalName":"주문금액","confidence":"1"}]',
  );
  await open(TermCandidateWorkflowDialog, shop);
  const terms = () =>
    (records().termCandidateWorkflow.shop?.step5?.dictionary as { logicalName: string }[] | undefined)?.map(
      ({ logicalName }) => logicalName,
    );
  await press('전체 실행');
  // Six candidates are chosen, but 고객번호 appears once, which makes five entries. (비고) gets no
  // suggestion and stays out.
  await expect.poll(terms).toEqual(['고객번호', '고객명칭', '등록일시', '주문금액', 'ORD_DT']);

  await openTab('4. 후보 결정');
  await row('고객명칭').getByRole('checkbox').click();
  // Leaving the tab must not lose a tick that isn't confirmed yet: 5 of the 6 are still chosen
  // afterwards.
  await openTab('5. 사전 생성');
  await openTab('4. 후보 결정');
  await press('선택 확정 (5개)');

  // Only the first entity is left. The terms of the other one must vanish, while 고객명칭 stays out
  // because the user removed it.
  store.dispatch(commonActions.setModelInfo({ ...shop, attrs: shop.attrs.slice(0, 1) }));
  await press('전체 실행');
  await expect.poll(terms).toEqual(['고객번호', '등록일시']);
  expect(said.at(-1)).toBe('전체 워크플로우가 완료되었습니다.');
});

test('what is corrected after a whole run finds its way into the dictionary', async () => {
  scriptedGateway().when(
    'id: "attr-5"',
    '[{"id":"attr-5","suggestedLogicalName":"주문금액","suggestedPhysicalName":"ORD_AMT"}]',
  );
  await open(TermCandidateWorkflowDialog, shop);
  await press('전체 실행');
  await expect.poll(() => said).toEqual(['전체 워크플로우가 완료되었습니다.']);
  await openTab('3. 2차 정제');
  // Without the suggestion 주문#금액 fails the criteria again. The button on the next tab still counts
  // the 6 from before; once confirmed, 5 are left.
  await press('무시');
  await openTab('4. 후보 결정');
  await press('선택 확정 (6개)');
  await expect.element(page.getByText('선택: 5')).toBeVisible();
  await openTab('5. 사전 생성');
  // The fourth step is now newer than the fifth, so the old dictionary is marked as outdated until
  // it is built again.
  await expect.element(page.getByText('이전 단계가 바뀌었습니다. 다시 실행해주세요')).toBeVisible();
  await press('사전 생성');
  await expect.element(page.getByText('이전 단계가 바뀌었습니다. 다시 실행해주세요')).not.toBeInTheDocument();
  await expect.element(page.getByText('주문금액')).not.toBeInTheDocument();
});

/**
 * More terms than one request for words holds: 30 go into the first and 15 into the second.
 */
const manyTerms = buildNamed({ 고객: Array.from({ length: 45 }, (_, i) => `항목${i}:ITEM${i}`) }, [], {
  key: 'many',
});
/**
 * Only the first entry makes a word, its number becoming the text "7". The null and the word
 * without an abbreviation are dropped.
 */
const WORDS = '{"words":[{"korean":"항목","abbreviation":7},null,{"korean":"이름"}]}';

test('a run without the language model keeps what it has said before', async () => {
  const gateway = scriptedGateway().when(
    'id: "attr-5"',
    '[{"id":"attr-5","suggestedLogicalName":"주문금액"}]',
  );
  await open(TermCandidateWorkflowDialog, shop);
  await press('전체 실행');
  await expect.poll(() => said).toHaveLength(1);
  await openTab('3. 2차 정제');
  // Turns the language model off for the second run.
  await page.getByRole('checkbox', { name: 'LLM 모델:' }).click();
  await press('전체 실행');
  await expect.poll(() => said).toHaveLength(2);
  expect(said[1]).toBe('전체 실행을 마쳤습니다. 3. 2차 정제: LLM 사용이 비활성화되어 있습니다.');
  await openTab('3. 2차 정제');
  await expect.element(row('주문금액')).toBeVisible();
  // The suggestion still shown comes from the first run, as the second one sent no request.
  expect(gateway.requests).toHaveLength(1);
});

test.each([
  {
    trouble: 'the second',
    first: WORDS,
    isDone: true,
    end: /^1개 단어 추가 완료 .* 요청 2개 중 1개 실패: .+/,
  },
  { trouble: 'every', first: fails(502), isDone: false, end: /^LLM 추출 중 오류가 발생했습니다\. .+/ },
])('when $trouble request fails, the words that came are kept and the rest is told', async (then) => {
  // 항목0 is in the first batch and 항목30 in the second, so each batch gets its own outcome.
  const gateway = scriptedGateway().when('"항목0"', then.first).when('"항목30"', fails(502));
  await open(WordCandidateWorkflowDialog, manyTerms);
  await press('실행');
  await openTab('2. 후보 도출');
  await page.getByRole('radio', { name: '전체 (45개)' }).click();
  await press('LLM 추출 (45개)');
  await expect.poll(() => said.at(-1)).toMatch(then.end);
  // A failed first batch doesn't keep the second from being sent, and neither is sent twice.
  expect(gateway.requests).toHaveLength(2);
  const { step2 } = records().wordCandidateWorkflow.many;
  // The step is stored only if at least one batch brought words; otherwise it stays missing rather
  // than empty.
  expect(!!step2).toBe(then.isDone);
  if (then.isDone) expect(step2?.words).toMatchObject([{ korean: '항목', abbreviation: '7' }]);
});

test('as many terms as were chosen are asked about when all steps run, and the rest is told', async () => {
  const gateway = scriptedGateway().when('속성명', WORDS);
  await open(WordCandidateWorkflowDialog, manyTerms);
  // Counts the numbered term lines over all requests so far, so the second run adds to the first:
  // 20 and 45 make 65.
  const askedCount = () =>
    gateway.requests.flatMap(({ fields }) => String(fields.message).match(/^\d+\. 속성명/gm)).length;
  await press('전체 실행');
  // The word found covers none of the 45 terms, so both runs end with the same message.
  const end = '전체 실행을 마쳤습니다. 2. 후보 도출: 단어가 더 필요한 용어가 45개 남았습니다.';
  await expect.poll(() => said).toEqual([end]);
  expect(askedCount()).toBe(20);

  await openTab('2. 후보 도출');
  await press('프롬프트 미리보기');
  await expect.element(page.getByText(/첫 20개 항목의 미리보기입니다.* 전체 20개/)).toBeVisible();
  await page.getByTitle('닫기').last().click();
  await page.getByRole('radio', { name: '전체 (45개)' }).click();
  // The range chosen on the second tab must also hold for a whole run started from the first.
  await openTab('1. 대상 확인');
  await press('전체 실행');
  await expect.poll(() => said).toEqual([end, end]);
  expect(askedCount()).toBe(65);
});

test('a stopped search for words keeps those that came until then', async () => {
  // The second batch never gets an answer, which keeps the run going until it is stopped.
  scriptedGateway().when('"항목0"', WORDS).when('"항목30"', silence());
  await open(WordCandidateWorkflowDialog, manyTerms);
  await press('실행');
  await openTab('2. 후보 도출');
  await page.getByRole('radio', { name: '전체 (45개)' }).click();
  await press('LLM 추출 (45개)');
  await expect.element(page.getByText(/배치 2\/2/)).toBeVisible();
  await press('중지');
  await expect.element(page.getByText('단어 후보: 1개')).toBeVisible();
});

test('the next search asks about other terms, and brings no word back that was deleted or corrected', async () => {
  // Both searches get the same two words, so anything the second one added could only be a word
  // that the user had deleted or renamed.
  const found = ['항목', '이름'].map((korean) => ({ korean, abbreviation: 'ITM' }));
  const gateway = scriptedGateway().when('속성명', JSON.stringify({ words: found }));
  await open(WordCandidateWorkflowDialog, manyTerms);
  const words = () =>
    (records().wordCandidateWorkflow.many?.step2?.words as { korean: string }[] | undefined)?.map(
      ({ korean }) => korean,
    );
  await press('전체 실행');
  await expect.poll(words).toEqual(['항목', '이름']);
  await openTab('2. 후보 도출');
  await row('항목').getByRole('checkbox').click();
  await press('삭제');
  await row('이름').getByRole('button', { name: '편집' }).click();
  await page.getByRole('textbox', { name: '한글 단어' }).fill('성명');
  await userEvent.keyboard('{Enter}');
  await press('LLM 추출 (20개)');
  await expect.poll(() => said.at(-1)).toMatch(/^0개 단어 추가 완료/);
  // Takes the first term of each request: the second search begins at 항목20, after the 20 already
  // asked about.
  expect(gateway.requests.map(({ fields }) => /속성명: "(.*?)"/.exec(String(fields.message))?.[1])).toEqual([
    '항목0',
    '항목20',
  ]);
  // 항목 stays deleted, and 이름 doesn't come back beside its corrected form 성명.
  expect(words()).toEqual(['성명']);
});

// Two entities with the same 12 pairs of names make 24 terms but only 12 questions, in batches of
// 10 and 2. The first batch therefore settles 20 terms, and the 2 pairs left over settle the other
// 4.
test('after a stopped refinement of terms only the rest is asked, and each pair of names once', async () => {
  const names = Array.from({ length: 12 }, (_, i) => `항목!${i}:ITEM${i}`);
  const answer = (...ids: string[]) =>
    JSON.stringify(ids.map((id) => ({ id, suggestedLogicalName: '항목' })));
  const ids = Array.from({ length: 12 }, (_, i) => `attr-${i + 1}`);
  // The closing quote matters: without it "attr-1" would match "attr-11" as well.
  const gateway = scriptedGateway()
    .when('id: "attr-1"', answer(...ids.slice(0, 10)))
    .when('id: "attr-11"', silence());
  const model = buildNamed({ 고객: names, 주문: names }, [], { key: 'odd' });
  await open(TermCandidateWorkflowDialog, model);
  await press('전체 실행');
  await expect.element(page.getByText(/배치 2\/2/)).toBeVisible();
  await press('중지');
  await expect.element(page.getByText('적용: 20', { exact: true })).toBeVisible();

  // Replaces the silence from before, so that the second run can finish.
  gateway.when('id: "attr-11"', answer('attr-11', 'attr-12'));
  await press('LLM 분석 (24개)');
  await expect.element(page.getByText('적용: 24', { exact: true })).toBeVisible();
  expect(said.at(-1)).toMatch(/^4개 LLM 제안 완료/);
  // Two requests in the stopped run and one for the rest; the 10 pairs already answered are not
  // asked again.
  expect(gateway.requests).toHaveLength(3);
});

test('names corrected by hand outlive a new run, but not a new name of their attribute', async () => {
  scriptedGateway().when('id: "attr-5"', '[{"id":"attr-5","suggestedLogicalName":"주문금액"}]');
  await open(TermCandidateWorkflowDialog, shop);
  const terms = () =>
    (records().termCandidateWorkflow.shop?.step5?.dictionary as { logicalName: string }[] | undefined)?.map(
      ({ logicalName }) => logicalName,
    );
  await press('전체 실행');
  await expect.poll(terms).toContain('고객명칭');
  await openTab('4. 후보 결정');
  for (const [from, to] of [
    ['고객명칭', '고객이름'],
    ['등록일시', '가입일시'],
  ]) {
    await row(from).getByRole('button', { name: '편집' }).click();
    await page.getByRole('textbox', { name: '논리명' }).fill(to);
    await userEvent.keyboard('{Enter}');
  }
  const [customer, order] = shop.attrs;
  // 등록일시 gets a new logical name, while the other attributes of the entity only get a new physical
  // one.
  const items = customer.items.map((item) =>
    item.text === '등록일시'
      ? { ...item, text: '등록시각' }
      : { ...item, physicalName: `${item.physicalName}_2` },
  );
  store.dispatch(commonActions.setModelInfo({ ...shop, attrs: [{ ...customer, items }, order] }));
  await press('전체 실행');
  // The correction 고객이름 survives the new physical name, but 가입일시 gives way to 등록시각. 고객번호 is listed
  // twice, because CUST_NO_2 and CUST_NO now make different pairs.
  await expect.poll(terms).toEqual(['고객번호', '고객이름', '등록시각', '주문금액', 'ORD_DT', '고객번호']);
});

test.each([
  ['words', WordCandidateWorkflowDialog, '전체 실행', 'LLM 추출'],
  ['terms', TermCandidateWorkflowDialog, '전체 실행', 'LLM 정제'],
  ['domains', DomainCandidateDialog, '분석 실행', '분석'],
] as const)(
  'a survey of %s carries out nothing that an answer asks for',
  async (_name, Window, start, what) => {
    // Any question is answered with a request to delete an entity. The surveys must treat that as
    // an unreadable reply instead of carrying it out.
    scriptedGateway().when(/./, asks(['delete_entity', { entityName: '고객' }]));
    await open(Window, shop);
    await press(start);
    await expect
      .poll(() => said)
      .toEqual([`${what} 중 오류가 발생했습니다. 언어 모델의 응답을 읽을 수 없습니다.`]);
    expect(activeModel()).toBe(store.getState().base.common.multiModelData.shop);
    // Compares identity, so even an equal copy of the nodes would fail.
    expect(activeModel().nodes).toBe(shop.nodes);
  },
);

test('domains are looked for in the data types of the model, as many as a question can hold', async () => {
  const typed = (dataType: string, dataLength: number | string = '', dataPrecision = '') => ({
    dataType,
    dataLength,
    dataPrecision,
  });
  // 32 attributes with 31 different types: VARCHAR(100) occurs twice and the 27 CHAR types differ
  // in length. That is one more than a question holds.
  const types = [
    typed('VARCHAR', 100),
    typed('VARCHAR', 100),
    typed('VARCHAR', 50),
    typed('NUMBER', 15, '2'),
    typed('DATE'),
    ...Array.from({ length: 27 }, (_, i) => typed('CHAR', i)),
  ];
  const items = types.map((type, i) => ({
    ...shop.attrs[0].items[0],
    ...type,
    id: `${i}`,
    text: `속성${i}`,
  }));
  // The length is a number and the list of terms has a null in it; the row must still read "가입일자 /
  // 주문일자".
  const gateway = scriptedGateway().when(
    '도메인 사전',
    '{"domains":[{"classifierWord":"일자","length":8,"usedTerms":["가입일자",null,"주문일자"]}]}',
  );
  await open(DomainCandidateDialog, { ...shop, attrs: [{ entityId: shop.attrs[0].entityId, items }] });
  await press('분석 실행');
  await expect.element(row('가입일자 / 주문일자')).toBeVisible();
  expect(said).toEqual(['1개 도메인 분석 완료 (현재 모델 기반, 데이터타입 31개 중 30개)']);
  // Keeps only the lines that list a data type; the fixed text of the prompt has none like them.
  const lines = String(gateway.requests[0].fields.message)
    .split(/\r?\n/)
    .filter((line) => line.includes('타입: '));
  expect(lines.slice(0, 4)).toEqual([
    '1. 타입: VARCHAR(100), 사용속성: "속성0, 속성1"',
    '2. 타입: VARCHAR(50), 사용속성: "속성2"',
    '3. 타입: NUMBER(15,2), 사용속성: "속성3"',
    '4. 타입: DATE, 사용속성: "속성4"',
  ]);
  expect(lines).toHaveLength(30);
});

test('domains are not looked for in models that were ticked for another project', async () => {
  const gateway = scriptedGateway();
  // Opens a model of another project first, so that the picker has something it must not offer.
  store.dispatch(commonActions.setModelInfo({ ...shop, key: 'other', projectNm: '물류' }));
  await open(DomainCandidateDialog, { ...shop, projectNm: '커머스' });
  await page.getByRole('radio', { name: '현재 프로젝트' }).click();
  await page.getByRole('checkbox', { name: '전체 선택' }).click();
  // One model with 7 attributes: the open model of the other project isn't counted.
  await expect.element(page.getByText('선택된 모델: 1개, 총 7개 속성')).toBeVisible();
  // The active project changes while the window stays open. The tick made before must not count
  // there, so the survey asks for a choice and sends nothing.
  store.dispatch(commonActions.setModelInfo({ ...shop, key: 'other', projectNm: '물류' }));
  await expect.element(page.getByText('전체 선택 (0/1)')).toBeVisible();
  await press('분석 실행');
  expect(said).toEqual(['분석할 모델을 선택해주세요.']);
  expect(gateway.requests).toEqual([]);
});

test('no file is written without a word in it', async () => {
  await open(WordCandidateWorkflowDialog, shop);
  await press('실행');
  await openTab('3. 사전 생성');
  // Unticks all the words, which leaves nothing to write.
  await page.getByRole('checkbox', { name: '전체 선택' }).click();
  await press('CSV');
  expect(said.at(-1)).toBe('다운로드할 데이터가 없습니다.');
});

test('the terms of another model are surveyed only when the user chooses them', async () => {
  const dictionary = [{ logicalName: '남의용어', physicalName: 'OTHER' }];
  const place = { workflow: 'termCandidateWorkflow', modelKey: 'other' } as const;
  // Stores a finished dictionary under another model's key, without running its survey.
  store.dispatch(workflowActions.storeStep({ ...place, step: 'step5', result: { dictionary } }));
  await open(WordCandidateWorkflowDialog, shop);
  await press('실행');
  // The first run takes the attributes of the model itself, although a dictionary of another one
  // is at hand.
  await expect.element(row('고객명칭')).toBeVisible();
  await page.getByRole('radio', { name: '용어 후보 사전' }).click();
  await press('실행');
  await expect.element(row('남의용어')).toBeVisible();
});

// With no attributes there is neither a term nor a data type, so the user is warned before any
// request goes out.
test('a model without terms and data types is not asked about', async () => {
  const gateway = scriptedGateway();
  await open(DomainCandidateDialog, { ...shop, attrs: [] });
  await press('분석 실행');
  expect(said).toEqual(['분석할 용어나 데이터타입이 없습니다.']);
  expect(gateway.requests).toEqual([]);
});
