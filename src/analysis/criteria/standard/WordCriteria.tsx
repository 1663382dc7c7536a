/*
 * Lays out the form for the criteria of the word survey, with paths relative to the record of the
 * surrounding RecordForm. The prompt, the time limit and the cache setting are what wordLlmIn
 * hands to the survey, each only while its group is switched on. Response fields and conversion
 * examples can be read here but not changed.
 */
import { UNHEEDED, Unheeded } from '@/analysis/criteria/Unheeded';
import { isRecord } from '@/core/support/nested';
import { CheckPart, EnabledPart, Fold, Input, NumberPart, RecordBox, useRecordPart } from '@/ui/kit';
import { CriteriaTable } from './CriteriaTable';

const enabled = (group: string, title: string) => <EnabledPart path={`${group}.enabled`} label={title} />;

/**
 * The time limit is stored in milliseconds and shown in seconds through `scale`: 60_000 reads as
 * 60, and entering 150 stores 150_000.
 */
export const WordCriteria = () => (
  <>
    <CheckPart path="useLLM" label="LLM 사용" note="AI를 활용하여 더 정확한 단어 분석을 수행합니다." />
    <Fold isInner title="시스템 프롬프트" aside={enabled('systemPrompt', '시스템 프롬프트')}>
      <p className="record-note">LLM에게 전달되는 역할 정의 프롬프트입니다.</p>
      <Prompt />
    </Fold>
    <Fold isInner title="응답 형식" note={UNHEEDED} aside={enabled('responseFormat', '응답 형식')}>
      <p className="record-note">LLM이 반환하는 JSON 응답의 필드 정의입니다.</p>
      <CriteriaTable
        path="responseFormat.fields"
        columns={{ key: '필드 키', label: '라벨', description: '설명' }}
      />
    </Fold>
    <Fold isInner title="분석 옵션" aside={enabled('analysisOptions', '분석 옵션')}>
      <Unheeded>
        <NumberPart
          path="analysisOptions.maxAttributes"
          label="최대 속성 수"
          min={10}
          max={500}
          emptyValue={100}
        />
      </Unheeded>
      <NumberPart
        path="analysisOptions.timeout"
        label="타임아웃 (초)"
        scale={1000}
        min={10}
        max={300}
        emptyValue={60}
      />
      <CheckPart
        path="analysisOptions.skipCache"
        label="캐시 사용 안함"
        note="매번 LLM에 새로운 요청을 보냅니다."
      />
    </Fold>
    <Fold isInner title="변환 예시" note={UNHEEDED} aside={enabled('conversionExamples', '변환 예시')}>
      <p className="record-note">프롬프트에 포함되어 LLM의 변환 방식을 안내하는 예시입니다.</p>
      <Examples />
    </Fold>
    <RecordBox title="결과 설정" note={UNHEEDED}>
      <CheckPart path="result.showUnmappedWords" label="미매핑 단어 표시" />
      <CheckPart path="result.groupByFrequency" label="빈도순 그룹화" />
    </RecordBox>
  </>
);

/**
 * The text is stored as typed. If only blanks are left, wordLlmIn passes no prompt on and the
 * survey uses its own.
 */
function Prompt() {
  const [text, change] = useRecordPart('systemPrompt.content');
  return (
    <Input
      textArea
      rows={5}
      aria-label="시스템 프롬프트"
      placeholder="시스템 프롬프트를 입력하세요..."
      value={String(text ?? '')}
      onChange={({ target }) => change(target.value)}
    />
  );
}

function Examples() {
  const [value] = useRecordPart('conversionExamples.examples');
  // Anything but a list counts as no examples, and entries that aren't records are skipped, so an
  // odd stored config can't break the form.
  const examples: Record<string, unknown>[] = Array.isArray(value) ? value.filter(isRecord) : [];
  // The name serves as the React key, so names should differ within the list. `words` may be a
  // list, a single value or missing: `['a', 'b']` gives two items, `'a'` gives one, and nothing
  // gives an empty list.
  return examples.map((example) => (
    <div key={String(example.name)} className="record-box">
      <h6>{String(example.name ?? '')}</h6>
      <p>
        속성명: {String(example.logicalName ?? '')} → 컬럼명: {String(example.physicalName ?? '')}
      </p>
      <ul className="text-quiet">
        {[example.words ?? []].flat().map((word) => (
          <li key={String(word)}>• {String(word)}</li>
        ))}
      </ul>
    </div>
  ));
}
