/*
 * Plays prepared editing steps against the active model from a floating panel that opens on the
 * SHOW-TEST-MODE event. Choosing a scenario builds its steps afresh, sets the progress to 0 and
 * empties the model; Next then hands the step at `done` to `runStep` and counts one further. The
 * steps go through the ordinary editing functions and refer to entities by id, so they depend on
 * their order: a line needs the entities that earlier steps added.
 */
import { ArrowRight, CirclePlay } from 'lucide-react';
import { useState } from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { activeModel } from '@/core/state/store';
import { changeItems } from '@/editing/attributes';
import { editModel } from '@/editing/editModel';
import { addEntities } from '@/editing/entities';
import { connect, deleteLine } from '@/editing/relationships';
import { Button, classNames, Notification, toast } from '@/ui/kit';
import { buildTestScenarios, type TestStep, testItems } from './testScenarios';

function tell(type: 'info' | 'success' | 'danger', text: string): void {
  void toast.push(<Notification type={type}>{text}</Notification>, { placement: 'top-center' });
}

function runStep(step: TestStep): void {
  switch (step.kind) {
    case 'addEntity':
      addEntities([step.entity]);
      tell('success', `'${step.entity.entityName}' 엔터티 추가 완료`);
      break;
    case 'addAttribute': {
      const { entityId, entityKey } = step;
      // Built once, outside the callback, so the number told below is that of the very rows handed
      // over. The callback ignores the current rows: this list replaces them and is not added to
      // them.
      const items = testItems(step.attributes);
      changeItems(entityId, () => items);
      tell('success', `${items.length}개의 속성 추가 완료 for '${entityKey}'`);
      break;
    }
    case 'addRelationship': {
      const { parent, child, relType, sourceHandle, targetHandle } = step;
      connect({ source: parent, target: child, sourceHandle, targetHandle, relType });
      tell('success', '관계 설정 완료');
      break;
    }
    case 'removeRelationship': {
      // A scenario is written before its lines exist and knows no line id. Both ends and both
      // handles have to match, which also tells apart two lines between the same entities.
      const line = activeModel().edges.find(
        (edge) =>
          edge.source === step.parent &&
          edge.target === step.child &&
          edge.sourceHandle === step.sourceHandle &&
          edge.targetHandle === step.targetHandle,
      );
      if (line) {
        deleteLine(line.id);
        tell('success', '관계 삭제 완료');
      } else {
        console.error('삭제할 관계를 찾을 수 없습니다.', step);
        tell('danger', '삭제할 관계를 찾을 수 없습니다.');
      }
    }
  }
}

/** A scenario needs an empty model; an undo brings back what was in it. */
function emptyModel(): void {
  // All three lists are emptied in a single edit, so that one undo is enough to restore them
  // together.
  editModel(() => ({ nodes: [], edges: [], attrs: [] }), { description: '테스트 시나리오 시작' });
}

/** Plays editing scenarios on the diagram, one step at a time. */
export function TestScenarioPanel() {
  const [isVisible, setVisible] = useState(false);
  // The function itself is passed, so React calls it for the first render only. Called here, it
  // would make new ids on every render.
  const [scenarios, setScenarios] = useState(buildTestScenarios);
  const [chosen, setChosen] = useState('');
  const [done, setDone] = useState(0);
  // Before a choice there is no scenario under the empty key: the list is then empty, Next is
  // disabled (0 >= 0) and no steps are drawn.
  const steps = scenarios[chosen]?.steps ?? [];

  const choose = (key: string) => {
    // `scenarios` keeps its old value until the next render, so the new set is held here for the
    // message below. Its ids differ from those of the run before.
    const fresh = buildTestScenarios();
    setScenarios(fresh);
    setChosen(key);
    setDone(0);
    emptyModel();
    tell('info', `${fresh[key].name} 시나리오가 선택되었습니다.`);
  };
  // Keeps the chosen scenario and its ids, which can be used again because the model is emptied.
  const reset = () => {
    setDone(0);
    emptyModel();
    tell('info', '테스트 시나리오가 초기화되었습니다.');
  };
  // Leaves the model as the steps made it. Forgetting the choice makes the next opening start
  // again with the first scenario.
  const close = () => {
    setVisible(false);
    setChosen('');
    setDone(0);
    tell('info', '테스트 모드를 종료합니다.');
  };
  useEvent('SHOW-TEST-MODE', () => {
    setVisible(true);
    // Choosing empties the model, so it is done here only while no scenario is chosen.
    if (!chosen) choose('scenario1');
  });

  // Has to stay below the hooks, which React needs in the same order on every render. The event is
  // also heard while nothing is drawn.
  if (!isVisible) return null;
  return (
    <aside
      data-floating-panel
      aria-label="테스트 모드"
      className="fixed top-1/2 left-0 z-20 flex w-[400px] -translate-y-1/2 flex-col gap-4 rounded-r-lg border border-gray-200 bg-white p-4 shadow-lg dark:border-gray-600 dark:bg-gray-800"
    >
      <div className="flex flex-col gap-2">
        {Object.entries(scenarios).map(([key, { name }]) => (
          <Button
            key={key}
            size="sm"
            variant={key === chosen ? 'solid' : 'default'}
            icon={<CirclePlay size={16} />}
            onClick={() => choose(key)}
          >
            {name}
          </Button>
        ))}
      </div>
      <div className="flex gap-2">
        <Button
          size="sm"
          variant="solid"
          disabled={done >= steps.length}
          onClick={() => {
            // `done` counts the finished steps and so is also the index of the next one. With 9
            // steps the last click runs index 8 and sets 9, which disables the button before it
            // could read past the end.
            runStep(steps[done]);
            setDone(done + 1);
          }}
        >
          Next
        </Button>
        <Button size="sm" onClick={reset}>
          Reset
        </Button>
        <Button size="sm" onClick={close}>
          Close
        </Button>
      </div>
      {steps.length > 0 && (
        <div>
          <p className="mb-2 font-semibold">
            Step {done} of {steps.length}
          </p>
          <ol>
            {steps.map(({ description }, index) => (
              <li
                // The steps of a scenario are fixed.
                // biome-ignore lint/suspicious/noArrayIndexKey: two steps may read alike
                key={index}
                className={classNames(
                  'flex items-center gap-2 rounded-sm px-2 py-0.5',
                  index === done && 'bg-blue-100 font-semibold dark:bg-blue-500/20',
                )}
              >
                <ArrowRight size={14} className={classNames(index !== done && 'invisible')} />
                {description}
              </li>
            ))}
          </ol>
        </div>
      )}
    </aside>
  );
}
