/*
 * Lets the user pick where the terms of the survey come from and, for the project, which of its
 * models take part. The choice itself is not held here: it comes in as `choice`, and a change goes
 * out through `onChange` as a whole new object. Just the open state of the model list is local.
 * The counts beside the radios also decide which sources can be picked.
 */
import { useState } from 'react';
import { ModelPicker } from '@/analysis/workflow/ModelPicker';
import { leaveOut } from '@/analysis/workflow/scope';
import { identityOf } from '@/model/records/model';
import { Button, Radio } from '@/ui/kit';
import type { TargetChoice, TermSource } from './records';
import { chosenModels, countTerms, type TermSources } from './termSources';

interface Props {
  sources: TermSources;
  choice: TargetChoice;
  onChange: (choice: TargetChoice) => void;
}

/** Chooses the terms that are to be split into words. */
export function SourceChooser({ sources, choice, onChange }: Props) {
  const { standardTerms, termDictionary, model, projectModels } = sources;
  const [isListOpen, setIsListOpen] = useState(false);
  const isProject = choice.source === 'project';
  // The choice stores identities, not model records; `chosenModels` leads back to the records that
  // are counted and ticked below.
  const all = projectModels.map(identityOf);
  const chosen = chosenModels(sources, choice);

  // Adds the attribute count once the project is the source and at least one model is chosen. With
  // three models, of which two with 40 and 25 terms are chosen, the text is `2개 모델, 65개 속성`.
  const projectCount = () => {
    if (all.length === 0) return '없음';
    if (!isProject || chosen.length === 0) return `${all.length}개 모델`;
    return `${chosen.length}개 모델, ${chosen.reduce((sum, entry) => sum + countTerms(entry), 0)}개 속성`;
  };
  // The text '없음' doubles as a switch: the radio of a source with that count is disabled. The
  // current model shows `0개` when it has no terms, so it stays selectable.
  const counts: Record<TermSource, string> = {
    dictionary: standardTerms.length > 0 ? `${standardTerms.length}개` : '없음',
    termDictionary: termDictionary.length > 0 ? `${termDictionary.length}개` : '없음',
    model: `${countTerms(model)}개`,
    project: projectCount(),
  };
  const labels: [TermSource, string][] = [
    ['dictionary', '용어 사전'],
    ['termDictionary', '용어 후보 사전'],
    ['model', '현재 모델 속성'],
    ['project', '현재 프로젝트 속성'],
  ];
  // Picking the project starts afresh with all its models selected and nothing left out. The other
  // sources keep the remaining fields of the old choice.
  const choose = (source: TermSource) =>
    onChange(source === 'project' ? { source, selectedModels: all, leftOut: [] } : { ...choice, source });

  return (
    <div className="survey-scope">
      <div className="workflow-scope-row">
        <strong>조사 대상:</strong>
        <Radio.Group value={choice.source} onChange={choose} aria-label="조사 대상">
          {labels.map(([source, label]) => (
            <Radio key={source} value={source} disabled={counts[source] === '없음'}>
              {label} <span className="workflow-scope-count">({counts[source]})</span>
            </Radio>
          ))}
        </Radio.Group>
        {isProject && all.length > 0 && (
          <Button size="xs" aria-expanded={isListOpen} onClick={() => setIsListOpen(!isListOpen)}>
            {isListOpen ? '접기' : '모델 선택'}
          </Button>
        )}
      </div>
      {isProject && isListOpen && (
        <ModelPicker
          models={projectModels}
          ticked={chosen.map(identityOf)}
          onChange={(selectedModels) =>
            onChange({
              ...choice,
              selectedModels,
              leftOut: leaveOut(projectModels, selectedModels, choice.leftOut),
            })
          }
          describe={(entry) => `${countTerms(entry)}개`}
        />
      )}
    </div>
  );
}
