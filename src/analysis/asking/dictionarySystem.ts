/** What the language model is told about its part when it builds dictionaries. */
export const DICTIONARY_SYSTEM =
  '당신은 데이터 모델링 단어 사전 전문가입니다. 속성명과 컬럼명을 분석하여 단어 사전을 생성합니다. 반드시 JSON 형식으로만 응답하세요.';
