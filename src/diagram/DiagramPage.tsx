import { ChatBeside } from '@/assistant/chat/panel/ChatBeside';
import { DiagramFlowProvider } from './canvas/DiagramFlowProvider';

/** The working screen: the active model as a diagram, and the assistant beside it. */
export default function DiagramPage() {
  return (
    <ChatBeside>
      <DiagramFlowProvider />
    </ChatBeside>
  );
}
