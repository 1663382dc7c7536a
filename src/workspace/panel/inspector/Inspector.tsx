import { useAppSelector } from '@/core/state/store';
import { AttributePanel } from './AttributePanel';
import { EntityPanel } from './EntityPanel';
import { ModelPanel } from './ModelPanel';
import { RelationshipPanel } from './RelationshipPanel';

/** The details of what was clicked last. A field that is still open belongs to its model, and goes with it. */
export function Inspector() {
  const modelKey = useAppSelector((state) => state.base.common.modelInfo.key);
  return <Details key={modelKey} />;
}

/** The focus only says which object is meant: all values are the model's. */
function Details() {
  const {
    focusArea,
    id = '',
    entityId = '',
    attrId = '',
  } = useAppSelector((state) => state.base.common.focusInfo);
  switch (focusArea) {
    // After a start or an import nothing has been clicked yet.
    case '':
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
