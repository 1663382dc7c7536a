/*
 * Renders one message: the welcome if it is flagged so, otherwise a bubble with just the parts
 * that the message has. A CSV part gets a download button, which runs save, and an assistant's
 * message ends with Usage, its token count and cache sign.
 */
import { Download } from 'lucide-react';
import { memo } from 'react';
import { FilePreview } from '@/assistant/chat/attachments/FilePreview';
import type { ChatCsv, ChatMessage } from '@/assistant/chat/records';
import { downloadCsv } from '@/assistant/tools/downloadCsv';
import { tellUser } from '@/core/bus/tellUser';
import { logError } from '@/core/support/logging';
import { Button } from '@/ui/kit';
import { ActionButtons } from './ActionButtons';
import { csvName } from './csvName';
import { EntityText } from './EntityText';
import { Welcome } from './Welcome';

/**
 * Handles its own failure with a log entry and a warning, so the click handler can drop the
 * promise.
 */
async function save(csv: ChatCsv): Promise<void> {
  try {
    await downloadCsv(csv.content, csvName(csv));
  } catch (error) {
    logError('CSV 저장 실패:', error);
    tellUser('CSV 파일을 저장하지 못했습니다.', 'warning');
  }
}

/** One contribution to the conversation. It never changes, so that a long conversation costs nothing. */
export const Message = memo(({ message }: { message: ChatMessage }) => {
  // memo compares the message by reference: a message altered in place would not be drawn again,
  // only a new object would.
  const { text, modelKey, sender, files = [], csvData, actionButtons = [], isWelcome } = message;
  if (isWelcome) return <Welcome />;
  return (
    <article className={`chat-bubble chat-${sender}`}>
      <FilePreview files={files} />
      {text && <EntityText text={text} modelKey={modelKey} />}
      {csvData?.content && (
        <Button
          size="xs"
          icon={<Download />}
          title="결과를 CSV 파일로 다운로드"
          onClick={() => void save(csvData)}
        >
          CSV 다운로드
        </Button>
      )}
      {actionButtons.length > 0 && <ActionButtons buttons={actionButtons} />}
      {sender === 'assistant' && <Usage message={message} />}
    </article>
  );
});

function Usage({ message: { usage, model, cached, similarity } }: { message: ChatMessage }) {
  // A cached answer may come without usage and still gets the footer, with the cache sign alone.
  if (!usage && !cached) return null;
  // 0.923 gives "92%" and 0 gives "0%"; only a missing similarity gives "-".
  const likeness = similarity === undefined ? '-' : `${Math.round(similarity * 100)}%`;
  return (
    <footer className="chat-usage">
      {cached && <span title={`캐시된 응답 (유사도: ${likeness})`}>⚡ 캐시</span>}
      {usage && (
        <span title={`입력: ${usage.promptTokens}, 출력: ${usage.completionTokens}`}>
          🔢 {usage.totalTokens.toLocaleString('ko-KR')} tokens
          {model && ` (${model.split('/').at(-1)})`}
        </span>
      )}
    </footer>
  );
}
