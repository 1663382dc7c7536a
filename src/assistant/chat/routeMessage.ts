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

/** What comes after a word when nothing but politeness does. */
const POLITE = '(?:해(?:줘요?|주세요|주십시오|요|라)?|하세요|하십시오|하자|할게요?)?';
const YES = new RegExp(`^(?:(?:네|넵|예|응|확인|진행|삭제|yes|ok(?:ay)?)${POLITE})+$`);
const NO = /^(?:아니(?:요|오|야)?|아뇨|취소\S*|중단\S*|그만\S*|no)(?=$|[\s,.!~])/;
const DO_NOT = /지\s*(?:마|말아|말자)\s*(?:라|요|세요|십시오|줘|줘요|주세요)?[\s.!~]*$/;

const DUPLICATES = anyOf(
  /중복.*(?:속성|컬럼).*삭제/,
  /중복.*(?:정리|제거)/,
  /겹치는.*(?:속성|컬럼).*삭제/,
  /duplicate.*delete/,
  /remove.*duplicate/,
);
/** Whoever names a part of the model speaks of that part: "취소" may be half of its name. */
const PART = /엔터티|속성|컬럼|테이블|관계/;
const CHANGE = /추가|만들|만드|생성|넣|연결|변경|수정|바꾸|바꿔|삭제|지워/;
const REDO = /(?<![\p{L}\p{N}_])(?:리두|redo|다시\s*실행|되돌리기\s*취소)/u;
const UNDO = /(?<![\p{L}\p{N}_])(?:복원|되돌려|원래대로|취소|언두|restore|undo)/u;
const MODEL_INFO = anyOf(/모델.*(?:정보|조회|보여)/, /현재.*모델/, /model.*info/);
const DRAWN = /관계.*(?:추가|연결|그어|만들|생성|설정)/s;
const INFERRED = anyOf(
  /관계.*(?:후보|추정|추천|찾|분석)/,
  /참조.*(?:관계|후보|추정)/,
  /(?:엔터티|테이블).*간.*관계.*(?:찾|추정|분석)/,
  /관계.*가능/,
  /infer.*relationship/,
  /suggest.*relationship/,
);
const UNCLEAR = /삭제|복원|되돌|취소|정리|중복|롤백|언두|리두|undo|redo|restore|delete|참조|추정|후보/;

/**
 * Decides who answers a message. "classify" means that only its sense can tell. `isAskingToDelete`: the chat has
 * asked whether attributes that are there twice shall go.
 */
export function routeMessage(message: string, isAskingToDelete = false): Route | 'classify' {
  const text = message.trim().toLowerCase();
  if (isAskingToDelete) {
    if (DO_NOT.test(text) || (NO.test(text) && !asksForMore(text))) return 'keep_duplicates';
    if (YES.test(text.replace(/[\s,.!~]/g, ''))) return 'delete_duplicates';
  }
  if (DUPLICATES.test(text)) return 'find_duplicates';
  if (!PART.test(text)) {
    if (REDO.test(text)) return 'redo';
    const undo = UNDO.exec(text);
    if (undo && !CHANGE.test(text.slice(undo.index))) return 'undo';
    if (MODEL_INFO.test(text) && !CHANGE.test(text)) return 'model_info';
  }
  if (INFERRED.test(text) && !DRAWN.test(text)) return 'infer_relationships';
  return UNCLEAR.test(text) ? 'classify' : 'language_model';
}

/** "아니, 주문을 추가해줘" refuses, but wants something else as well. */
const asksForMore = (text: string): boolean => CHANGE.test(text.replaceAll('삭제', '')) || PART.test(text);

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
- none: 해당 없음. 관계 추가와 연결, 엔터티와 속성의 추가, 삭제, 수정 및 그 밖의 일반 작업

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
