/*
 * Answers requests for standard words, terms, domain groups and types out of lists in memory, and
 * takes new words and types. `answer` makes a reader that filters a list by the 표준명 in the query,
 * `register` a writer that appends to the same list, so a saved row shows up in the next read.
 */
import { refuse } from './replies.mjs';

/** @typedef {Record<string, string>} Row */

const 표준명 = '공개표준';

/** @type {Row[]} */
const FIRST_WORDS = [
  ['고객', 'CUST', 'Customer', '상품을 구매하는 사람이나 법인'],
  ['번호', 'NO', 'Number', '차례나 구별을 나타내는 숫자'],
  ['주문', 'ORD', 'Order', '상품을 보내 달라는 요청'],
  ['상품', 'PROD', 'Product', '사고파는 물품'],
  ['금액', 'AMT', 'Amount', '돈의 액수'],
  ['일자', 'DT', 'Date', '어떤 일이 있는 날'],
  ['주소', 'ADDR', 'Address', '사는 곳'],
  ['코드', 'CD', 'Code', '정해진 값의 부호'],
  ['수량', 'QTY', 'Quantity', '개수나 분량'],
  ['상태', 'STAT', 'Status', '놓여 있는 형편'],
  ['세금', 'TAX', 'Tax', '나라에 내는 돈'],
  ['일련번호', 'SN', 'Serial Number', '이어지는 번호'],
].map(([wdNm, wdAbbrNm, wdEngCn, meanCn]) => ({ 표준명, wdNm, wdAbbrNm, wdEngCn, meanCn }));

/** @type {Row[]} */
const FIRST_TERMS = [
  ['고객번호', 'CUST_NO', 'Customer Number', '고객을 구별하는 번호'],
  ['주문일자', 'ORD_DT', 'Order Date', '주문한 날'],
].map(([termNm, termAbbrNm, termEngNm, meanCn]) => ({ 표준명, termNm, termAbbrNm, termEngNm, meanCn }));

/** Each domain group with the type that most of its names have. @type {Row[]} */
const FIRST_INFOTYPES = [
  ['번호', '번호V20', 'VARCHAR', '20', ''],
  ['일련번호', '일련번호N10', 'NUMBER', '10', ''],
  ['금액', '금액N15_2', 'NUMBER', '15', '2'],
  ['일자', '일자D', 'DATE', '', ''],
].map(([dmnGrpNm, inftpNm, datpNm, datpLen, dataPrisLen]) => {
  return { 표준명, dmnGrpNm, inftpNm, datpNm, datpLen, dataPrisLen };
});

/** The standard dictionaries. @param {import('./StandInBackend.mjs').StandInBackend} backend */
export function addDictionary(backend) {
  // Copied because `register` pushes into the list; rows saved in one backend would otherwise turn
  // up in the next. Terms have no save route and are read from the constant.
  const words = [...FIRST_WORDS];
  const infotypes = [...FIRST_INFOTYPES];
  // A group names its type: 금액 gets repInftpNm 금액N15_2. This is worked out once, so a type saved
  // later adds no group.
  const groups = FIRST_INFOTYPES.map(({ dmnGrpNm, inftpNm }) => ({ 표준명, dmnGrpNm, repInftpNm: inftpNm }));

  /** @param {string} field @param {Row[]} list */
  const answer =
    (field, list) =>
    (/** @type {import('./StandInBackend.mjs').Request} */ { query }) => ({
      [field]: list.filter((each) => each.표준명 === query.표준명),
    });

  /** @param {Row[]} list @param {string} name */
  const register =
    (list, name) =>
    (/** @type {import('./StandInBackend.mjs').Request} */ { fields }) => {
      if (!fields[name] || !fields.표준명) refuse(400, '이름이 없습니다.');
      // A name is taken only within its own standard: a second 고객 under 공개표준 fails, under another
      // 표준명 it passes. The duplicate gets an ordinary answer, whereas a missing name throws.
      if (list.some((each) => each[name] === fields[name] && each.표준명 === fields.표준명)) {
        return { status: 'fail', message: '이미 등록되어 있습니다.' };
      }
      list.push(fields);
      return { status: 'success' };
    };

  backend.forUsers({
    'GET /mdlrmdl/std/wdLst': answer('wdLst', words),
    'GET /mdlrmdl/std/termLst': answer('termLst', FIRST_TERMS),
    'GET /mdlrmdl/std/dmnGrpLst': answer('dmnGrpLst', groups),
    'GET /mdlrmdl/std/inftpLst': answer('inftpLst', infotypes),
    'POST /mdlrmdl/std/wdSave': register(words, 'wdNm'),
    'POST /mdlrmdl/std/inftpSave': register(infotypes, 'inftpNm'),
  });
}
