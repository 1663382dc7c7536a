/*
 * Lays out the form for the candidate key settings; it has no props and keeps no state of its own.
 * Each part names the value it edits by a dotted path, so the section must be rendered where
 * something above it supplies the record. The paths follow the shape of
 * `defaultCandidateKeyCriteria`, and a field renamed there has to be renamed here too.
 */
import { KeyRound } from 'lucide-react';
import { CheckPart, ChoicePart, ListPart, NumberPart, RecordBox, TextPart } from '@/ui/kit';
import { CriteriaSection, LLM_MODELS } from './CriteriaSection';
import { UNHEEDED, Unheeded } from './Unheeded';

/**
 * The keys are the values that are stored, the texts are what the user sees; here both are alike.
 * The default, BIGINT, has to stay among the keys.
 */
const DATA_TYPES = { BIGINT: 'BIGINT', INT: 'INT', UUID: 'UUID', 'VARCHAR(36)': 'VARCHAR(36)' };

/**
 * `${surrogate}.enabled` becomes `analysis.surrogateKeyRecommendation.enabled`. The last box edits
 * another group, the top-level `surrogateKey`.
 */
const surrogate = 'analysis.surrogateKeyRecommendation';

export const CandidateKeySection = () => (
  <CriteriaSection
    title="후보키 찾기 기준"
    icon={<KeyRound size={16} aria-hidden />}
    asksLLM
    tag="자연키/복합키/대체키 분석"
    example="복합키(3개 이상)를 가진 엔터티에 대해 대체키(Alternate Key) 추천"
  >
    <RecordBox title="LLM 분석 설정">
      <CheckPart path="useLLM" label="LLM을 사용하여 분석" />
      <Unheeded>
        <ChoicePart path="llmModel" label="LLM 모델" options={LLM_MODELS} />
      </Unheeded>
    </RecordBox>
    <RecordBox title="분석 규칙" note={UNHEEDED}>
      <ListPart path="analysis.naturalKeyPatterns.patterns" label="자연키 감지 패턴" />
      <NumberPart
        path="analysis.maxCompositeKeyColumns"
        label="복합키 최대 컬럼 수"
        min={1}
        max={10}
        isWhole
        isBounded
      />
      <CheckPart path={`${surrogate}.enabled`} label="대체키(Alternate Key) 추천 활성화" />
      <NumberPart
        path={`${surrogate}.compositeKeyThreshold`}
        label="복합키 임계값 (대체키 추천)"
        min={1}
        max={10}
        isWhole
        isBounded
      />
    </RecordBox>
    <RecordBox title="대체키(Alternate Key) 생성 설정" note={UNHEEDED}>
      <TextPart path="surrogateKey.namingPattern" label="명명 패턴" placeholder="{entityName}_SEQ" />
      <ChoicePart path="surrogateKey.defaultDataType" label="기본 데이터 타입" options={DATA_TYPES} />
      <CheckPart path="surrogateKey.autoIncrement" label="자동 증가" />
    </RecordBox>
  </CriteriaSection>
);
