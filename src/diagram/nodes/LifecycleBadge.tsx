import { getLifecycleColor } from '@/model/notation/entityColors';

/** How far the entity has come, unless it is still being designed. */
export function LifecycleBadge({ lifecycle }: { lifecycle?: string }) {
  const background = getLifecycleColor(lifecycle);
  if (!background) return null;
  return (
    <span className="lifecycle-badge" style={{ background }} title={`라이프사이클: ${lifecycle}`}>
      {lifecycle}
    </span>
  );
}
