import { useAppSelector } from '@/core/state/store';

/** The working screen: the diagram of the active model fills it. */
export default function DiagramPage() {
  const name = useAppSelector((state) => state.base.common.modelInfo.modelName);
  return (
    <div className="flex h-full flex-col overflow-hidden">
      <h1 className="p-4">{name}</h1>
    </div>
  );
}
