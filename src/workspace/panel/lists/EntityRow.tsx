import { Trash2 } from 'lucide-react';
import { focusEntity } from '@/core/state/focusEntity';
import { useAppSelector } from '@/core/state/store';
import { confirmNodeDelete } from '@/diagram/selection/deletion';
import { bringIntoView } from '@/diagram/view/wantedPlace';
import { updateEntity } from '@/editing/entities';
import { getLifecycleColor } from '@/model/notation/entityColors';
import type { EntityBox } from '@/model/records/nodes';
import { classNames } from '@/ui/kit';
import { NameField } from '@/workspace/panel/NameField';
import { PanelButton } from '@/workspace/panel/PanelButton';

interface Props {
  node: EntityBox;
  /** As the present view names it; only suggested while the entity has no table name. */
  name: string;
  isPhysical: boolean;
  isRenaming: boolean;
  /** Opens the name field of this entity; of none when it is done. */
  onRename: (id: string) => void;
}

/** One entity: a click shows it on the diagram, a double click renames it. */
export function EntityRow({ node, name, isPhysical, isRenaming, onRename }: Props) {
  const isFocused = useAppSelector(
    ({ base }) => base.common.focusInfo.focusArea === 'entity' && base.common.focusInfo.id === node.id,
  );
  const { data } = node;
  const lifecycleColor = getLifecycleColor(data.lifecycle);

  const show = () => {
    focusEntity(node.id);
    bringIntoView(node.id);
  };

  if (isRenaming) {
    return (
      <NameField
        name={name}
        onCancel={() => onRename('')}
        onName={(text) => {
          onRename('');
          // A table name that is only suggested stays a suggestion.
          if (text !== name) updateEntity(node.id, { [isPhysical ? 'physicalName' : 'entityName']: text });
        }}
      />
    );
  }
  return (
    <div className={classNames('panel-row', isFocused && 'panel-row-active')}>
      <button type="button" className="panel-row-name" onClick={show} onDoubleClick={() => onRename(node.id)}>
        <span
          className={classNames('truncate', isPhysical && !data.physicalName && 'text-quiet')}
          title={name}
        >
          {name}
        </span>
        {lifecycleColor && (
          // Mixed with the colour of the text it can be read on light and on dark.
          <sup
            className="shrink-0 font-bold"
            style={{ color: `color-mix(in srgb, ${lifecycleColor} 65%, currentColor)` }}
          >
            {data.lifecycle}
          </sup>
        )}
      </button>
      <span className="panel-row-buttons">
        <PanelButton
          icon={Trash2}
          label="엔터티 삭제"
          className="hover:text-red-500"
          onClick={() => confirmNodeDelete(node.id)}
        />
      </span>
    </div>
  );
}
