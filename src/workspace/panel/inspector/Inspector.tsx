import { useAppSelector } from '@/core/state/store';
import { AttributePanel } from './AttributePanel';
import { EntityPanel } from './EntityPanel';
import { ModelPanel } from './ModelPanel';
import { RelationshipPanel } from './RelationshipPanel';

/** The details of what was clicked last. The focus only says which object that is: all values are the model's. */
export function Inspector() {
  const {
    focusArea,
    id = '',
    entityId = '',
    attrId = '',
  } = useAppSelector((state) => state.base.common.focusInfo);
  switch (focusArea) {
    case 'model':
      return <ModelPanel />;
    case 'entity':
      return <EntityPanel id={id} />;
    case 'property':
      return <AttributePanel entityId={entityId} attrId={attrId} />;
    case 'edge':
      return <RelationshipPanel id={id} />;
    default:
      return null;
  }
}
