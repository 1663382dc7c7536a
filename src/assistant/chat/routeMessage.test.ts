/*
 * Pins down, by sample messages, who answers what the user types: first in ordinary talk, then
 * while the chat waits for a yes or no about deleting duplicates, and last from the reply of a
 * language model that was asked to classify.
 */
import { expect, test } from 'vitest';
import { readClassification, routeMessage } from './routeMessage';

// Many samples come in pairs, because command words are also parts of names. "취소해줘" is a wish as a
// whole and undoes; "주문취소 넣어줘" merely contains the word, so it goes to classification. A bare "네"
// means nothing special while no question is open.
test.each([
  ['취소해줘', 'undo'],
  ['방금 추가한 거 되돌려줘', 'undo'],
  [' Undo', 'undo'],
  ['주문취소 엔터티 추가해줘', 'classify'],
  ['주문취소 넣어줘', 'classify'],
  ['주문 취소 추가해줘', 'classify'],
  ['취소사유 속성을 지워줘', 'classify'],
  ['취소일자를 DATE로', 'classify'],
  ['주문에 취소여부 하나 더 둬', 'classify'],
  ['취소하지 마', 'classify'],
  ['마지막 작업 취소 부탁드려요', 'undo'],
  ['원래대로 돌려줄래?', 'undo'],
  ['다시 실행여부 칼럼 만들어줘', 'classify'],
  ['다시  실행', 'redo'],
  ['되돌리기 취소', 'redo'],
  ['모델 정보 보여줘', 'model_info'],
  ['현재 모델', 'model_info'],
  ['현재 모델을 검토하고 개선해줘', 'language_model'],
  ['현재 모델에 엔터티를 추가해줘', 'language_model'],
  ['현재 모델에 고객을 추가해줘', 'language_model'],
  ['중복 속성 삭제해줘', 'find_duplicates'],
  ['중복 속성은 삭제하지 마', 'classify'],
  ['중복확인여부 속성 삭제해줘', 'classify'],
  ['중복 속성 삭제한 거 취소해줘', 'classify'],
  ['현재 모델 정보', 'model_info'],
  ['관계 후보를 찾아줘', 'infer_relationships'],
  ['관계속성 후보 찾아줘', 'infer_relationships'],
  ['누락된 관계 찾아줘', 'infer_relationships'],
  ['관계를 자동으로 추정해줘', 'infer_relationships'],
  ['엔터티 간 관계를 분석해줘', 'infer_relationships'],
  ['고객과 주문 관계 추가해줘', 'language_model'],
  ['이 모델의 테이블들 간의 관계 좀 추천해 줄래?', 'infer_relationships'],
  ['참조관계 후보', 'infer_relationships'],
  ['suggest relationships', 'infer_relationships'],
  ['고객관계관리에 필요한 엔터티 추천해줘', 'language_model'],
  ['이 관계가 N:M도 가능해?', 'language_model'],
  ['주문과 배송의 관계 후보를 설명해줘', 'classify'],
  ['관계를 1:N으로 바꾸는 게 가능해?', 'language_model'],
  ['고객 엔터티 삭제해줘', 'classify'],
  ['고객 예약 추가해줘', 'language_model'],
  ['네', 'language_model'],
  ['아니, 삭제하지 마', 'classify'],
  ['', 'language_model'],
])('"%s" → %s', (message, route) => {
  expect(routeMessage(message)).toBe(route);
});

test('a long description is no command, and is not searched for one', () => {
  // Far above the limit of 200 characters. The words for cancelling and restoring in it would
  // otherwise lead to "classify".
  expect(routeMessage('고객 엔터티와 주문 테이블 간의 관계, 취소, 복원. '.repeat(2000))).toBe(
    'language_model',
  );
});

// An answer must be a yes as a whole: "네 삭제해줘" is one, "고객 엔터티 삭제해줘" is a new request. A no that
// also asks for a change, as in "아니, 주문을 추가해줘", is routed like any other message, and "아니면" isn't
// a no at all.
test.each([
  ['네', 'delete_duplicates'],
  ['네, 진행해줘.', 'delete_duplicates'],
  ['네 삭제해줘', 'delete_duplicates'],
  ['확인', 'delete_duplicates'],
  ['확인해줘', 'language_model'],
  ['확인 부탁해', 'language_model'],
  ['OK', 'delete_duplicates'],
  ['아니, 삭제하지 마', 'keep_duplicates'],
  ['속성은 삭제하지 말아 주세요', 'keep_duplicates'],
  ['아니요', 'keep_duplicates'],
  ['취소', 'keep_duplicates'],
  ['방금 거 취소해 주세요', 'keep_duplicates'],
  ['고객 예약 추가해줘', 'language_model'],
  ['고객 엔터티 삭제해줘', 'classify'],
  ['아니, 주문을 추가해줘', 'language_model'],
  ['아니면 모델 정보 보여줘', 'model_info'],
])('while the chat asks whether to delete, "%s" → %s', (message, route) => {
  expect(routeMessage(message, true)).toBe(route);
});

// The JSON is cut out from the first to the last brace, so words around it do no harm. A
// confidence of 0.7 is just enough, 0.69 is not; broken JSON, an unknown workflow or no reply
// falls back to the language model.
test.each([
  ['{"workflow": "undo", "confidence": 0.7}', 'undo'],
  ['제 생각은 {"workflow": "duplicate_delete", "confidence": 0.9} 입니다.', 'find_duplicates'],
  ['{"workflow": "undo", "confidence": 0.69}', 'language_model'],
  ['{"workflow": "none", "confidence": 1}', 'language_model'],
  ['{"workflow": "undo", "confid', 'language_model'],
  ['undo', 'language_model'],
  [null, 'language_model'],
])('the classification %s → %s', (reply, route) => {
  expect(readClassification(reply)).toBe(route);
});
