/*
 * Renders the chat's row of controls: selects for model and timeout, and icon buttons for keys,
 * system prompts and a session reset. A chosen model goes up through a callback, while timeout and
 * reset go straight to chatService, whose state comes back through useChat. The two dialogs are
 * lazy parts under one Suspense, and which of them is open is local state. While isLoading is set,
 * selects and buttons are disabled.
 */
import { Clock, KeyRound, RotateCcw, ScrollText } from 'lucide-react';
import { Suspense, useState } from 'react';
import { chatService, useChat } from '@/assistant/chat/chatService';
import { apiKeyStore } from '@/assistant/keys/ApiKeyStore';
import { Button, Select, Tooltip } from '@/ui/kit';
import { lazyPart } from '@/ui/lazyPart';
import { CHAT_MODELS, TIMEOUTS } from './chatModels';

const SystemPromptEditor = lazyPart(() => import('@/assistant/chat/promptEditor/SystemPromptEditor'));
const ApiKeyManager = lazyPart(() => import('@/assistant/chat/keyManager/ApiKeyManager'));

interface Props {
  isLoading: boolean;
  onModelChange: (modelType: string) => void;
  /** Called when the user may have changed his keys. */
  onKeysChange: () => void;
}

/** Who answers, how long he may take, and what he knows before the first question. */
export function ChatControls({ isLoading, onModelChange, onKeysChange }: Props) {
  const modelType = useChat((chat) => chat.modelType);
  const timeoutMs = useChat((chat) => chat.timeoutMs);
  // A single value names the open dialog, so two can't be open at once; undefined means none.
  const [shown, setShown] = useState<'keys' | 'prompts'>();
  // Remembers which dialogs were ever opened. Each is mounted at its first opening and stays
  // mounted with isOpen false afterwards, so closing it doesn't unmount it.
  const [opened, setOpened] = useState({ keys: false, prompts: false });
  // Read during render and not subscribed to: a changed key shows only when something renders this
  // component again, as setShown does when the key dialog closes.
  const hasOwnKey = !!apiKeyStore.getApiKeyForModel(modelType);

  const open = (dialog: 'keys' | 'prompts') => {
    setOpened({ ...opened, [dialog]: true });
    setShown(dialog);
  };
  const buttons = [
    { title: 'API 키 관리', Icon: KeyRound, isOn: hasOwnKey, run: () => open('keys') },
    { title: '시스템프롬프트 설정', Icon: ScrollText, run: () => open('prompts') },
    { title: '채팅내용 초기화', Icon: RotateCcw, run: chatService.resetSession },
  ];

  return (
    <div className="chat-controls">
      <Select
        size="xs"
        className="w-32"
        placeholder="LLM모델"
        isSearchable={false}
        isDisabled={isLoading}
        options={CHAT_MODELS}
        value={CHAT_MODELS.find(({ value }) => value === modelType)}
        onChange={(next) => next && onModelChange(next.value)}
      />
      <Select
        size="xs"
        className="w-24"
        placeholder="타임아웃"
        isSearchable={false}
        isDisabled={isLoading}
        options={TIMEOUTS}
        value={TIMEOUTS.find(({ value }) => value === timeoutMs)}
        formatOptionLabel={({ label }, { context }) => (
          <span className="flex items-center gap-1">
            {context === 'value' && <Clock size={12} aria-hidden />}
            {label}
          </span>
        )}
        onChange={(next) => next && chatService.setTimeoutMs(next.value)}
      />
      <span className="grow" />
      {buttons.map(({ title, Icon, isOn = false, run }) => (
        <Tooltip key={title} title={title}>
          <Button
            size="xs"
            variant="plain"
            aria-label={title}
            className={isOn ? 'text-emerald-600 dark:text-emerald-400' : undefined}
            icon={<Icon />}
            disabled={isLoading}
            onClick={run}
          />
        </Tooltip>
      ))}
      <Suspense>
        {opened.keys && (
          <ApiKeyManager
            isOpen={shown === 'keys'}
            onClose={() => {
              setShown(undefined);
              // Runs on each closing of the dialog, whether or not a key was changed.
              onKeysChange();
            }}
          />
        )}
        {opened.prompts && (
          <SystemPromptEditor isOpen={shown === 'prompts'} onClose={() => setShown(undefined)} />
        )}
      </Suspense>
    </div>
  );
}
