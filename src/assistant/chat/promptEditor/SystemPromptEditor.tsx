/*
 * Shows a dialog with a tab each for the common prompt, the prompt of the current model type and
 * the user's own addition. The tabs edit a local draft of these texts, copied from the chat state
 * when they are mounted. Nothing reaches the chat before the save button, which writes the whole
 * draft at once and closes the dialog; cancelling just closes it.
 */
import { useState } from 'react';
import { chatService, useChat } from '@/assistant/chat/chatService';
import { Button, Dialog, Input, Tabs } from '@/ui/kit';
import './promptEditor.css';

type Tab = 'common' | 'model' | 'user';

interface Props {
  isOpen: boolean;
  onClose: () => void;
}

/** What the assistant is told before every question, to be written in the user's own words. */
export default function SystemPromptEditor({ isOpen, onClose }: Props) {
  // Held outside the tab contents, so the chosen tab outlasts closing and reopening while this
  // component stays mounted.
  const [tab, setTab] = useState<Tab>('common');
  return (
    <Dialog
      isOpen={isOpen}
      width={700}
      shouldCloseOnOverlayClick={false}
      onClose={onClose}
      onRequestClose={onClose}
    >
      <h4>시스템 프롬프트 편집</h4>
      <PromptTabs tab={tab} onTab={setTab} onClose={onClose} />
    </Dialog>
  );
}

interface TabsProps {
  tab: Tab;
  onTab: (tab: Tab) => void;
  onClose: () => void;
}

/** Built anew whenever the dialog opens, and with it the texts. */
function PromptTabs({ tab, onTab, onClose }: TabsProps) {
  const prompts = useChat((chat) => chat.prompts);
  const modelType = useChat((chat) => chat.modelType);
  // The stored prompts are read at the first render only, so a change to them from elsewhere
  // doesn't overwrite what is being typed. The keys are the tab values, by which each input finds
  // its text.
  const [texts, setTexts] = useState<Record<Tab, string>>({
    common: prompts.common,
    model: prompts.modelSpecific[modelType] ?? '',
    user: prompts.user,
  });
  const tabs: { value: Tab; label: string; explanation: string; placeholder: string; byDefault: string }[] = [
    {
      value: 'common',
      label: '공통 프롬프트',
      explanation: '모든 AI 모델에 공통으로 적용되는 기본 프롬프트입니다.',
      placeholder: '공통 시스템 프롬프트 입력...',
      byDefault: chatService.getDefaultCommonPrompt(),
    },
    {
      value: 'model',
      label: `모델별 프롬프트 (${modelType})`,
      explanation: `${modelType} 모델에 특화된 프롬프트 설정입니다.`,
      placeholder: '모델별 프롬프트 입력...',
      byDefault: chatService.getDefaultModelPrompt(modelType),
    },
    {
      value: 'user',
      label: '사용자 추가 프롬프트',
      explanation: '사용자 정의 프롬프트를 추가하여 AI 응답을 조정할 수 있습니다.',
      placeholder: '사용자 프롬프트 입력...',
      byDefault: '',
    },
  ];
  const reset = () => {
    const shown = tabs.find(({ value }) => value === tab);
    // Replaces the draft of the tab on show and leaves the others as they are. The chat learns of
    // it only on saving.
    if (shown) setTexts({ ...texts, [tab]: shown.byDefault });
  };
  const save = () => {
    // The spread carries the other model types along: with deepseek in use, a stored claude prompt
    // is written back unchanged.
    const modelSpecific = { ...prompts.modelSpecific, [modelType]: texts.model };
    chatService.updatePrompts({ common: texts.common, modelSpecific, user: texts.user });
    onClose();
  };

  return (
    <>
      <Tabs value={tab} onChange={(next) => onTab(next as Tab)} className="mt-3">
        <Tabs.TabList>
          {tabs.map(({ value, label }) => (
            <Tabs.TabNav key={value} value={value}>
              {label}
            </Tabs.TabNav>
          ))}
        </Tabs.TabList>
        {tabs.map(({ value, label, explanation, placeholder }) => (
          <Tabs.TabContent key={value} value={value} tabIndex={-1}>
            <p className="my-3 text-quiet">{explanation}</p>
            <Input
              textArea
              className="prompt-editor-text"
              aria-label={label}
              placeholder={placeholder}
              value={texts[value]}
              onChange={({ target }) => setTexts({ ...texts, [value]: target.value })}
            />
          </Tabs.TabContent>
        ))}
      </Tabs>
      <div className="dialog-buttons">
        <Button className="me-auto" onClick={reset}>
          기본값으로 재설정
        </Button>
        <Button onClick={onClose}>취소</Button>
        <Button variant="solid" onClick={save}>
          저장
        </Button>
      </div>
    </>
  );
}
