/*
 * Shows which mappings are ready, grouped by target entity, and on request hands the columns and
 * all mappings to applyMappings. The mappings come from useMappings, the same source that the
 * mapping screen uses, so both steps see one list. The message about an earlier run appears only
 * if that run is later than the time useMappings gives as since.
 */
import { Figures } from '@/analysis/structure/frame/Figures';
import { StepHead } from '@/analysis/workflow/StepHead';
import { useStepRun } from '@/analysis/workflow/useStepRun';
import { groupBy } from '@/model/records/groupBy';
import { Blank } from '@/ui/kit';
import { applyMappings } from './applyMappings';
import { isComplete, targetFinder } from './matchColumns';
import type { QualityApply } from './records';
import { sourceKey } from './sourceColumns';
import { useMappings } from './useMappings';

/** Writes the figures into the models. */
export function StepModelApply() {
  const { results, result, canRun, run } = useStepRun<QualityApply, 'step3'>();
  const { columns, targets, mappings, since } = useMappings();
  const find = targetFinder(targets);
  // The hooks stand above this return because React needs them called in the same order at each
  // rendering.
  if (!results.step2) {
    return <Blank lines={['매핑 정보가 없습니다.', 'Step 2에서 매핑을 완료해주세요.']} />;
  }
  // Decides what is counted on the button, listed below and needed for running. A mapping with an
  // entity but no attribute yet doesn't belong here.
  const complete = mappings.filter(isComplete);
  // The key joins model and entity, so that equal entity ids in two models stay two groups. The
  // spread turns the groups into pairs of key and mappings.
  const entities = [
    ...groupBy(complete, ({ target }) => sourceKey(target?.modelKey ?? '', target?.entityId ?? '')),
  ];
  const hasSeveralModels = new Set(targets.map(({ modelKey }) => modelKey)).size > 1;
  // A reason marks a column that is left without a target. Of 10 mappings, 2 with a reason and 7
  // complete leave 1 shown as unfinished.
  const unmapped = mappings.filter(({ reason }) => reason).length;

  return (
    <>
      <StepHead
        runLabel={`${complete.length}개 속성에 품질결과 반영`}
        canRun={canRun && complete.length > 0}
        onRun={() => run(() => applyMappings(columns, mappings))}
        hint={!canRun && 'Step 2에서 매핑을 저장해주세요.'}
      >
        {result && result.timestamp > since && (
          <span className="quality-good">
            반영 완료 - 성공: {result.success}개{result.skipped > 0 && `, 스킵: ${result.skipped}개`} (
            {new Date(result.timestamp).toLocaleString('ko-KR')})
          </span>
        )}
      </StepHead>
      <Figures
        figures={{
          '반영 대상': `${complete.length}`,
          '대상 엔터티': `${entities.length}`,
          '미완료 매핑': `${mappings.length - unmapped - complete.length}`,
          미매핑: `${unmapped}`,
        }}
      />
      <h5>반영 대상 상세</h5>
      <div className="quality-entities">
        {entities.map(([key, ofEntity]) => {
          // All mappings of a group have the same model and entity, so the first one is enough to
          // find the entity.
          const { entity } = find(ofEntity[0].target);
          return (
            <section key={key}>
              <h6>
                {entity?.entityName} ({ofEntity.length}개 속성)
                {hasSeveralModels && ` - ${entity?.modelLabel}`}
              </h6>
              <ul>
                {ofEntity.map((mapping) => {
                  const { attribute } = find(mapping.target);
                  return (
                    <li key={sourceKey(mapping.sourceTable, mapping.sourceColumn)}>
                      {mapping.sourceColumn} → {attribute?.physicalName || attribute?.text}
                    </li>
                  );
                })}
              </ul>
            </section>
          );
        })}
        {complete.length === 0 && (
          <Blank lines={['유효한 매핑이 없습니다.', 'Step 2에서 매핑 대상을 모두 선택해주세요.']} />
        )}
      </div>
    </>
  );
}
