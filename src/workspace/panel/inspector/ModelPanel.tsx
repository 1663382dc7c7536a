/*
 * Shows the name, entity count, project and description of the open model. It also stands in when
 * a focused entity or relationship no longer exists, so it takes no props and reads everything
 * from the store. The description is written while it is typed, the project only once `NameField`
 * hands over a name.
 */
import { useState } from 'react';
import { useAppSelector } from '@/core/state/store';
import { editModel } from '@/editing/editModel';
import { NameField } from '@/workspace/panel/NameField';
import { Description } from './Description';
import { Field } from './Field';

const isBox = ({ type }: { type: string }) => type === 'entityNode';

export function ModelPanel() {
  const key = useAppSelector((state) => state.base.common.modelInfo.key);
  const name = useAppSelector((state) => state.base.common.modelInfo.modelName);
  const project = useAppSelector((state) => state.base.common.modelInfo.projectNm);
  const description = useAppSelector((state) => state.base.common.modelInfo.modelDescription);
  // The selector returns the number and not the filtered array, which would be a new object on
  // each run and cause needless renders.
  const count = useAppSelector((state) => state.base.common.modelInfo.nodes.filter(isBox).length);
  const [isNaming, setIsNaming] = useState(false);
  // Must stay below the hooks, which have to run in the same order on each render.
  if (!key) return <p className="inspector-notice">모델을 선택해주세요</p>;

  return (
    <div className="inspector">
      <h6 className="flex items-center gap-2">
        <span className="min-w-0 truncate" title={name}>
          {name || '새 모델'}
        </span>
        <span className="panel-badge">{count}개 엔터티</span>
      </h6>
      <Field label="프로젝트">
        {isNaming ? (
          <NameField
            name={project}
            placeholder="프로젝트명"
            ifBlank="take"
            onCancel={() => setIsNaming(false)}
            onName={(projectNm) => {
              setIsNaming(false);
              // Confirming the same name writes nothing, so the model does not count as changed.
              if (projectNm !== project) editModel(() => ({ projectNm }));
            }}
          />
        ) : (
          <button
            type="button"
            className="inspector-text"
            title="클릭하여 편집"
            onClick={() => setIsNaming(true)}
          >
            {project || '(미지정)'}
          </button>
        )}
      </Field>
      <Description
        value={description}
        onType={(modelDescription) => editModel(() => ({ modelDescription }))}
      />
    </div>
  );
}
