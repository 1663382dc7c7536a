import { isRecord } from '@/core/support/nested';

/** Who answers a message. What names no dialogue of the chat is for the language model. */
export type Route =
  | 'delete_duplicates'
  | 'keep_duplicates'
  | 'find_duplicates'
  | 'undo'
  | 'redo'
  | 'model_info'
  | 'infer_relationships'
  | 'language_model';

const anyOf = (...patterns: RegExp[]) => new RegExp(patterns.map(({ source }) => source).join('|'), 's');

/** How a wish ends: "취소", "취소해 주세요", "되돌려줄래?" */
const GIVE = '(?:놔|놓아)?(?:줘요?|주세요|주십시오|(?:줄래|주실래|주시겠어)요?\\??|라)?';
const DO = `(?:해${GIVE}|해요|하세요|하십시오|하자|할게요?|할래요?)?`;
/** What tells no more than that the last change is meant. */
const JUST_DONE =
  '(?:방금|아까|지금|직전|마지막|최근|전에|전|다시|번|더|아니|그냥|이|그|한|추가|만든|넣은|지운|수정|변경|삭제|작업|실행|거|것|건|걸|을|를|은|는|좀)*';
/** A message that is this wish and nothing else: the same words are also halves of names. */
const wish = (verb: string) => new RegExp(`^${JUST_DONE}(?:${verb})(?:좀${DO}|요|부탁\\S*)?$`);

/** "확인해줘" asks to look once more. */
const YES = new RegExp(`^(?:확인|(?:네|넵|예|응|진행|삭제|yes|ok(?:ay)?)${DO})+$`);
const NO = /^(?:아니(?:요|오|야)?|아뇨|no)(?=$|[\s,.!~])/;
const DO_NOT = /지\s*(?:마|말아|말자)\s*(?:라|요|세요|십시오|줘|줘요|주세요)?[\s.!~]*$/;
const CANCEL = wish(`(?:취소|중단|중지|그만)${DO}|그만둬${GIVE}`);
const REDO = wish(`(?:리두|redo|다시실행|되돌리기취소)${DO}`);
const UNDO = wish(
  `(?:취소|복원|언두|되돌리기|undo|restore)${DO}|되돌려${GIVE}|원래대로(?:${DO}|(?:되?돌려|바꿔)${GIVE})`,
);
const MODEL_INFO = new RegExp(
  `^(?:현재모델(?:정보)?|(?:모델|model)(?:정보|info))$|(?:모델|model)의?(?:정보|info)?를?좀?(?:조회${DO}|(?:보여|알려)${GIVE})$`,
);

const DUPLICATES = anyOf(
  /중복(?:된|되는|인|을)?(?:\s.*)?(?:속성|컬럼).*삭제/,
  /중복(?:된|되는|인|을)?(?:\s.*|속성.*|컬럼.*)?(?:정리|제거)/,
  /겹치는.*(?:속성|컬럼).*삭제/,
  /duplicate.*delete/,
  /remove.*duplicate/,
);
const PART = /엔터티|속성|컬럼|테이블|관계/;
const CHANGE = /추가|만들|만드|생성|넣|연결|변경|수정|바꾸|바꿔|지우|지워/;
const OTHER_WISH = anyOf(CHANGE, /취소|되돌|복원/);
const ALL_OF_IT =
  '(?:현재|이|그|전체|모든|모델|엔터티|테이블|들|간|사이|에서|에|의|가능한|빠진|누락된|자동으로|좀)*';
const FIND = `(?:찾기|추정|추천|분석)${DO}|찾아봐?${GIVE}`;
const CANDIDATES = `후보(?:들|를|을|도|좀)*(?:${FIND}|조회${DO}|(?:보여|알려)${GIVE})?`;
/** Relationships are wanted, whichever there may be: most other talk of relationships is about one of them. */
const INFERRED = new RegExp(
  `^(?:${ALL_OF_IT}(?:(?:참조)?관계(?:속성)?|참조)(?:들|를|을|도|좀|자동으로)*(?:${CANDIDATES}|${FIND})|(?:infer|suggest)relationships?)$`,
);
const UNCLEAR =
  /삭제|복원|되돌|원래대로|다시\s*실행|취소|정리|중복|롤백|언두|리두|undo|redo|restore|delete|참조|추정|후보/;

/** Longer messages describe or quote something, and the patterns would take long over them. */
const LONGEST_COMMAND = 200;

const wordsOf = (message: string): string => message.toLowerCase().replace(/[\s,.!~]/g, '');

/** Whether the message only calls something off. */
export const isCancelling = (message: string): boolean => CANCEL.test(wordsOf(message));

/**
 * Decides who answers a message. "classify" means that only its sense can tell. `isAskingToDelete`: the chat has
 * asked whether attributes that are there twice shall go.
 */
export function routeMessage(message: string, isAskingToDelete = false): Route | 'classify' {
  const text = message.trim().toLowerCase();
  if (text.length > LONGEST_COMMAND) return 'language_model';
  const words = wordsOf(text);
  if (isAskingToDelete) {
    if (DO_NOT.test(text) || isCancelling(text) || (NO.test(text) && !asksForMore(text))) {
      return 'keep_duplicates';
    }
    if (YES.test(words)) return 'delete_duplicates';
  }
  if (DUPLICATES.test(text) && !OTHER_WISH.test(text) && !DO_NOT.test(text)) return 'find_duplicates';
  if (REDO.test(words)) return 'redo';
  if (UNDO.test(words)) return 'undo';
  if (MODEL_INFO.test(words) && !CHANGE.test(text)) return 'model_info';
  if (INFERRED.test(words)) return 'infer_relationships';
  return UNCLEAR.test(text) ? 'classify' : 'language_model';
}

/** "아니, 주문을 추가해줘" refuses, but wants something else as well. */
const asksForMore = (text: string): boolean => CHANGE.test(text) || PART.test(text);

const ROUTES = new Map<unknown, Route>([
  ['duplicate_delete', 'find_duplicates'],
  ['restore', 'undo'],
  ['undo', 'undo'],
  ['redo', 'redo'],
  ['model_info', 'model_info'],
  ['infer_relationships', 'infer_relationships'],
]);

export const classificationPrompt = (message: string): string => `사용자의 요청에 맞는 워크플로우를 고르세요.

가능한 워크플로우:
- duplicate_delete: 중복 속성 삭제, 중복 정리, 겹치는 속성 제거
- undo: 방금 한 작업의 실행 취소, 되돌리기
- redo: 다시 실행, 리두, 실행 취소를 취소
- model_info: 모델 정보 보기
- infer_relationships: 관계를 자동으로 추정하거나 찾아 달라는 요청만. 관계를 직접 추가하거나 연결하는 요청은 none
- none: 해당 없음. 관계 추가와 연결, 엔터티와 속성의 추가, 삭제, 수정, 질문 및 그 밖의 일반 작업. '취소일자'처럼 이름에만 그런 말이 있는 요청도 none

사용자 요청: "${message}"

다음 JSON 형식으로만 답하세요: {"workflow": "워크플로우_이름", "confidence": 0.0~1.0}`;

/** What a language model thinks of a message. Without a sure answer the message is an ordinary one. */
export function readClassification(reply: string | null): Route {
  const json = reply?.slice(reply.indexOf('{'), reply.lastIndexOf('}') + 1) ?? '';
  try {
    const answer: unknown = JSON.parse(json);
    if (isRecord(answer) && Number(answer.confidence) >= 0.7) {
      return ROUTES.get(answer.workflow) ?? 'language_model';
    }
  } catch {
    // Language models don't always write what they were asked for.
  }
  return 'language_model';
}
