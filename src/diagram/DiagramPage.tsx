import { DiagramFlowProvider } from './canvas/DiagramFlowProvider';

/** The working screen: the active model as a diagram. */
export default function DiagramPage() {
  return (
    <div className="h-full min-h-0 w-full overflow-hidden">
      <DiagramFlowProvider />
    </div>
  );
}
