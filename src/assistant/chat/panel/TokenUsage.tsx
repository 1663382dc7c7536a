import { useChat } from '@/assistant/chat/chatService';
import { formatTokenCount, tokenUsage, type UsageByFamily } from '@/assistant/gateway/TokenUsageService';
import { CHAT_MODELS } from './chatModels';

const used = (usage: UsageByFamily) => CHAT_MODELS.filter(({ value }) => usage[value]?.totalTokens > 0);

const Counters = ({ usage }: { usage: UsageByFamily }) =>
  used(usage).map(({ value, mark, name }) => (
    <span key={value} title={`${name} - 요청: ${usage[value].requestCount}회`}>
      {mark} {formatTokenCount(usage[value].totalTokens)}
    </span>
  ));

/** What the language models have cost, as soon as they have cost something. */
export function TokenUsage() {
  // Every answer is a message, and only answers cost.
  useChat((chat) => chat.messages);
  const session = tokenUsage.getSessionUsage();
  const today = tokenUsage.getTodayUsage();
  if (used(session).length === 0) return null;
  return (
    <p className="chat-tokens">
      <span className="grow">토큰 사용량</span>
      <span>세션:</span>
      <Counters usage={session} />
      <span className="ms-2">오늘:</span>
      {used(today).length > 0 ? <Counters usage={today} /> : '0'}
    </p>
  );
}
