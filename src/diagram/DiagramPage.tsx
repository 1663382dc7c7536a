import { ChatBeside } from '@/assistant/chat/panel/ChatBeside';
import { useEvent } from '@/core/bus/useEvent';
import { DiagramFlowProvider } from './canvas/DiagramFlowProvider';
import { copySelectionToClipboard } from './picture/selectionPicture';

/** The working screen: the active model as a diagram, and the assistant beside it. */
export default function DiagramPage() {
  useEvent('COPY-PICTURE', (done) => void copySelectionToClipboard().finally(done));
  return (
    <ChatBeside>
      <DiagramFlowProvider />
    </ChatBeside>
  );
}
