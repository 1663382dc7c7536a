import { defaultRangeExtractor, useVirtualizer } from '@tanstack/react-virtual';
import { Plus, Table2 } from 'lucide-react';
import { useDeferredValue, useEffect, useMemo, useRef, useState } from 'react';
import { tellUser } from '@/core/bus/tellUser';
import { requireCurrentModel } from '@/core/state/requireCurrentModel';
import { useAppSelector } from '@/core/state/store';
import { useNameDecomposition } from '@/core/state/useNameDecomposition';
import { addSelectedEntity } from '@/diagram/selection/addBoxes';
import { firstPhysicalName } from '@/model/attributes/decomposeName';
import { type EntityBox, isEntity } from '@/model/records/nodes';
import { NameField } from '@/workspace/panel/NameField';
import { PanelButton } from '@/workspace/panel/PanelButton';
import { EntityRow } from './EntityRow';

const ROW_HEIGHT = 32;
const collator = new Intl.Collator('ko');

/** The entities of the active model by name: logical names, or table names in the physical view. */
export function EntityList() {
  // Sorting a thousand names can wait until what was typed is on the screen.
  const nodes = useDeferredValue(useAppSelector((state) => state.base.common.modelInfo.nodes));
  const isPhysical = useAppSelector((state) => state.base.common.diagramMode === 'P');
  const focusedId = useAppSelector(({ base: { common } }) =>
    common.focusInfo.focusArea === 'entity' ? common.focusInfo.id : undefined,
  );
  const { decomposeTableName } = useNameDecomposition();
  const [isNaming, setIsNaming] = useState(false);
  const [renamedId, setRenamedId] = useState('');
  const scroller = useRef<HTMLDivElement>(null);

  const entities = useMemo(() => {
    const nameOf = ({ data }: EntityBox) => (isPhysical ? data.physicalName : data.entityName) ?? '';
    return nodes.filter(isEntity).sort((a, b) => collator.compare(nameOf(a), nameOf(b)));
  }, [nodes, isPhysical]);
  const list = useVirtualizer({
    count: entities.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => ROW_HEIGHT,
    getItemKey: (index) => entities[index].id,
    overscan: 8,
    // The row that is being renamed stays when it is scrolled away, or what was typed would go with it.
    rangeExtractor: (range) => {
      const shown = defaultRangeExtractor(range);
      const renamed = entities.findIndex(({ id }) => id === renamedId);
      // In order: a field that changes its place in the page loses the focus.
      return renamed < 0 || shown.includes(renamed) ? shown : [...shown, renamed].sort((a, b) => a - b);
    },
  });

  const focused = entities.findIndex(({ id }) => id === focusedId);
  // The focused entity stays in sight when a new name takes it to another place, but not when the others move.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the data tells when there is something to follow
  useEffect(() => {
    if (focused >= 0) list.scrollToIndex(focused);
  }, [entities[focused]?.data]);

  const add = (name: string) => {
    setIsNaming(false);
    if (!requireCurrentModel()) return;
    addSelectedEntity({
      entityName: isPhysical ? '' : name,
      physicalName: isPhysical ? name : '',
      entityDescription: '',
    });
    tellUser(`"${name}" 엔터티가 추가되었습니다.`);
  };

  return (
    <section aria-label="엔터티 목록" className="flex h-full flex-col">
      <header className="panel-heading">
        <span className="flex items-center gap-1.5">
          <Table2 size={15} className="text-gray-400" aria-hidden />
          {isPhysical ? '테이블 목록' : '엔터티 목록'} ({entities.length})
        </span>
        <PanelButton icon={Plus} label="새 엔터티" onClick={() => setIsNaming(true)} />
      </header>
      {isNaming && (
        <NameField placeholder="새 엔터티 이름" onName={add} onCancel={() => setIsNaming(false)} />
      )}
      <div ref={scroller} className="min-h-0 flex-1 overflow-y-auto">
        <div className="relative" style={{ height: list.getTotalSize() }}>
          {list.getVirtualItems().map(({ key, index, start }) => {
            const { data } = entities[index];
            const name = isPhysical
              ? data.physicalName || firstPhysicalName(decomposeTableName(data.entityName))
              : data.entityName;
            return (
              <div key={key} className="absolute inset-x-0" style={{ height: ROW_HEIGHT, top: start }}>
                <EntityRow
                  node={entities[index]}
                  name={name}
                  isPhysical={isPhysical}
                  isRenaming={key === renamedId}
                  onRename={setRenamedId}
                />
              </div>
            );
          })}
        </div>
      </div>
    </section>
  );
}
