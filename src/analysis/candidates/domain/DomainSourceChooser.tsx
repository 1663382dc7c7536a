/*
 * Shows the sources as radio buttons and, for the project, a picker of its models with a tally of
 * those chosen. It keeps no state: the source and the ticks come in as props and go back through
 * `onChoose` and `onTick`. A source without terms or without project models is disabled.
 */
import { ModelPicker } from '@/analysis/workflow/ModelPicker';
import { countAttributes } from '@/model/records/lookups';
import type { ModelRecord } from '@/model/records/model';
import { Radio } from '@/ui/kit';
import type { DomainSource } from './records';
import '@/analysis/candidates/candidates.css';

interface Props {
  source: DomainSource;
  onChoose: (source: DomainSource) => void;
  /**
   * At 0 the term source is disabled and a hint says to run the term survey first.
   */
  termCount: number;
  model: ModelRecord;
  projectModels: ModelRecord[];
  /** The ticked ones of the project. */
  chosen: ModelRecord[];
  /**
   * May still hold ticks from another project, which is why `chosen` is handed in separately for
   * the tally.
   */
  ticked: string[];
  onTick: (ticked: string[]) => void;
}

/** Chooses what domains are looked for in. */
export function DomainSourceChooser({
  source,
  onChoose,
  termCount,
  model,
  projectModels,
  chosen,
  ...project
}: Props) {
  // The tally adds up attributes, not entities: two chosen models with 7 and 5 of them read "2개, 총
  // 12개 속성".
  return (
    <div>
      <div className="workflow-scope-row">
        <strong>분석 대상:</strong>
        <Radio.Group value={source} onChange={onChoose} aria-label="분석 대상">
          <Radio value="termResult" disabled={termCount === 0}>
            용어 후보{' '}
            <span className="workflow-scope-count">({termCount > 0 ? `${termCount}개` : '없음'})</span>
          </Radio>
          <Radio value="model">
            현재 모델 <span className="workflow-scope-count">({countAttributes(model.attrs)}개 속성)</span>
          </Radio>
          <Radio value="project" disabled={projectModels.length === 0}>
            현재 프로젝트 <span className="workflow-scope-count">({projectModels.length}개 모델)</span>
          </Radio>
        </Radio.Group>
      </div>
      {termCount === 0 && (
        <p className="survey-note">
          용어 후보 조사 결과가 없습니다. '용어 후보 조사'를 먼저 실행하면 해당 결과를 활용할 수 있습니다.
        </p>
      )}
      {source === 'project' && (
        <>
          <h6 className="mt-2">분석할 모델 선택</h6>
          <ModelPicker
            models={projectModels}
            ticked={project.ticked}
            onChange={project.onTick}
            describe={({ attrs }) => `${countAttributes(attrs)}개 속성`}
          />
        </>
      )}
      {source === 'project' && chosen.length > 0 && (
        <p className="survey-note">
          선택된 모델: {chosen.length}개, 총{' '}
          {chosen.reduce((sum, { attrs }) => sum + countAttributes(attrs), 0)}개 속성
        </p>
      )}
    </div>
  );
}
