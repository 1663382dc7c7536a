/*
 * Runs the inference, lists its suggestions and turns the chosen ones into unconfirmed lines.
 * `infer` starts the analysis, and the body then depends on `suggestions`: an invitation to run
 * while there are none yet, an explanation when the list is empty, otherwise `SuggestionList`.
 * That list hands the user's choice back to `draw`, which asks for the lines and tells how many
 * came about.
 */
import { Waypoints } from 'lucide-react';
import { useState } from 'react';
import { AnalysisWindow, type AnalysisWindowProps } from '@/analysis/structure/frame/AnalysisWindow';
import { useAnalysis } from '@/analysis/structure/frame/useAnalysis';
import { tellUser } from '@/core/bus/tellUser';
import { useAppSelector } from '@/core/state/store';
import { suggestLines } from '@/editing/relationships';
import { Blank } from '@/ui/kit';
import {
  inferRelationshipCandidates,
  type RelationshipInferenceResult,
  type RelationshipSuggestion,
} from './inferRelationshipCandidates';
import { SuggestionList } from './SuggestionList';
import { useSuggestions } from './useSuggestions';

/** Proposes the relationships that the model on show seems to lack, and draws those the user picks. */
export default function RelationshipInferenceDialog({ isOpen, onClose }: AnalysisWindowProps) {
  const { result, run, start } = useAnalysis<RelationshipInferenceResult>('relationshipInference');
  const suggestions = useSuggestions();
  const lineCount = useAppSelector((state) => state.base.common.modelInfo.edges.length);
  // Kept here and not in the list, so the user's setting outlives the remount that a new
  // `runCount` causes.
  const [isRecommendedOnly, setIsRecommendedOnly] = useState(true);
  /** Each run begins with a fresh list: nothing chosen, all groups folded. */
  const [runCount, setRunCount] = useState(0);

  const infer = () => {
    setRunCount(runCount + 1);
    // The limit of 0 asks for every candidate; narrowing them down by confidence is left to
    // `SuggestionList`.
    void start(({ model, breathe }) => inferRelationshipCandidates(model, 0, breathe), {
      name: '관계 추정',
      failure: '관계 추정 중 오류가 발생했습니다.',
    });
  };

  const draw = (chosen: RelationshipSuggestion[]) => {
    // Entities go by id but the matched attributes by name, and the source of a suggestion takes
    // the role of the parent.
    const lines = chosen.map((suggestion) => ({
      parentId: suggestion.sourceEntityId,
      childId: suggestion.targetEntityId,
      isIdentifying: suggestion.suggestedRelationType === 'IR',
      matchedAttributeName: suggestion.matchedAttributeName,
      matchedParentAttributeName: suggestion.matchedParentAttributeName,
    }));
    const answer = suggestLines(lines);
    // When the request fails as a whole there is no `drawn` to count, so the reason is shown and
    // nothing else happens.
    if (!answer.isDone) return tellUser(answer.reason, 'warning');
    // With 10 chosen and 8 drawn this is 2, and the message gains its second sentence; with 0 that
    // sentence is left out.
    const refused = chosen.length - answer.drawn.size;
    tellUser(
      `${answer.drawn.size}개의 미확정 관계선이 추가되었습니다. (점선으로 표시)` +
        (refused > 0 ? ` ${refused}개는 그릴 수 없어 목록에 남았습니다.` : ''),
    );
  };

  return (
    <AnalysisWindow
      isOpen={isOpen}
      onClose={onClose}
      title="관계 추정"
      icon={Waypoints}
      note={`(현재 관계선 ${lineCount}개)`}
      width={900}
      height={600}
      runLabel="추정 실행"
      busyLabel="추정 중..."
      busyText="관계선을 추정하고 있습니다..."
      run={run}
      onRun={infer}
      footer={result && `마지막 추정: ${new Date(result.timestamp).toLocaleString('ko-KR')}`}
    >
      <p className="text-xs text-quiet">
        속성명 유사도 기반으로 가능한 관계를 추정합니다. 식별자 속성과 일반 속성의 이름이 일치하거나, FK
        패턴(ID, 코드, 번호 등)이 있는 경우 관계를 제안합니다. 추정 관계는 <strong>미확정 관계(점선)</strong>
        로 생성되며, 이후 속성 설정에서 확정 관계로 변경할 수 있습니다.
      </p>
      {!suggestions && (
        <Blank icon={Waypoints} lines={["'추정 실행' 버튼을 클릭하여", '가능한 관계선을 추정하세요.']} />
      )}
      {suggestions?.length === 0 && (
        <Blank
          icon={Waypoints}
          lines={[
            '추정 가능한 관계가 없습니다.',
            lineCount > 0
              ? '이미 관계선이 있는 엔터티 사이는 추정하지 않습니다.'
              : '속성명에 FK 패턴(ID, 코드, 번호 등)이 있는지 확인하세요.',
          ]}
        />
      )}
      {suggestions && suggestions.length > 0 && (
        <SuggestionList
          key={runCount}
          all={suggestions}
          isRecommendedOnly={isRecommendedOnly}
          onRecommendedOnlyChange={setIsRecommendedOnly}
          onDraw={draw}
        />
      )}
    </AnalysisWindow>
  );
}
