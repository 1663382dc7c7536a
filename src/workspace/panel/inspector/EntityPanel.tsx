/*
 * Shows one entity and edits its physical name, kind, lifecycle and description. The values are
 * read from the store and changes go straight to `updateEntity`, so the panel holds no copy that
 * could grow stale. Typed texts pass the visit of their field along, which makes one visit one
 * undo step; the list and the checkboxes pass none.
 */
import { useAppSelector } from '@/core/state/store';
import { updateEntity } from '@/editing/entities';
import { findNode } from '@/model/records/lookups';
import { textOf } from '@/model/records/names';
import { isEntity } from '@/model/records/nodes';
import { Checkbox, Select } from '@/ui/kit';
import { Description } from './Description';
import { Field } from './Field';
import { ModelPanel } from './ModelPanel';
import { SavedText } from './SavedText';

/** Stored as "N" while none is chosen. */
const KINDS = ['', 'DBMS', '기준통합', '범용테이블'].map((value) => ({ value, label: value || '선택' }));
/**
 * The first one gets the default mark by its position, while the fallback is spelled out in
 * `EntityPanel`: a new order here has to be matched there.
 */
const LIFECYCLES = ['설계', '운영', '미사용', '삭제'];

export function EntityPanel({ id }: { id: string }) {
  const node = useAppSelector((state) => findNode(state.base.common.modelInfo.nodes, id));
  // The focus keeps its id after the entity is deleted. The model is shown meanwhile, and the
  // entity again once undo restores the node.
  if (!node || !isEntity(node)) return <ModelPanel />;
  // These defaults only replace undefined. An empty lifecycle gets through and is caught where the
  // checkboxes compare it.
  const { entityName, physicalName = '', lifecycle = '설계', isStandardCheck, entityDescription } = node.data;
  return (
    <div className="inspector">
      <h6 className="truncate" title={entityName}>
        {entityName || '새 엔터티'}
      </h6>
      <Field label="물리명">
        <SavedText
          aria-label="물리명"
          placeholder="테이블명"
          value={textOf(physicalName)}
          onType={(text, visit) => updateEntity(id, { physicalName: text }, visit)}
        />
      </Field>
      <Field label="구현">
        <Select
          size="xs"
          aria-label="구현"
          isSearchable={false}
          options={KINDS}
          value={KINDS.find(({ value }) => value === isStandardCheck) ?? KINDS[0]}
          onChange={(kind) => updateEntity(id, { isStandardCheck: kind?.value || 'N' })}
        />
      </Field>
      <Field label="상태">
        <div className="grid grid-cols-2 gap-x-2 gap-y-1">
          {LIFECYCLES.map((state, i) => (
            <Checkbox
              key={state}
              checked={(lifecycle || '설계') === state}
              onChange={() => updateEntity(id, { lifecycle: state })}
            >
              {state}
              {i === 0 && <span className="ms-1 text-xs text-quiet">(기본)</span>}
            </Checkbox>
          ))}
        </div>
      </Field>
      <Description
        value={textOf(entityDescription)}
        onType={(text, visit) => updateEntity(id, { entityDescription: text }, visit)}
      />
    </div>
  );
}
