import { Copy, Eye, Pencil, Play, RotateCcw, X } from 'lucide-react';
import { useMemo } from 'react';
import { copyText } from '@/core/bus/copyText';
import { tellUser } from '@/core/bus/tellUser';
import { createViewState, useViewState } from '@/core/state/viewState';
import { forgetBetweenUsers } from '@/core/storage/forgetUser';
import { Button, Dialog, Input } from '@/ui/kit';
import './asking.css';

interface Props {
  isOpen: boolean;
  onClose: () => void;
  prompt: string;
  /** What is edited and sent, where `prompt` only shows a part of it. */
  fullPrompt?: () => string;
  title?: string;
  modelName?: string;
  description?: string;
  /** How many items are sent in all, and how many of them `prompt` holds. */
  totalItems?: number;
  previewItems?: number;
  /** Runs the analysis with the edited prompt, which is kept until that is done. */
  onRun?: (prompt: string) => Promise<{ isDone: boolean }>;
  allowEdit?: boolean;
  width?: number;
  height?: number;
}

const RUN_LABEL = '수정된 프롬프트로 분석';

/** Prompts as the user has edited them, by the original text. */
const edits = createViewState<Record<string, string | undefined>>({});
const edit = (original: string, text: string | undefined) => edits.set({ ...edits.get(), [original]: text });

// The next user may get the same original, but not what another one has made of it.
forgetBetweenUsers('edited prompts', () => edits.set({}));

/** Shows what the language model is asked, and lets the user ask it in his own words. */
export function LLMPromptPreviewDialog({
  isOpen,
  onClose,
  prompt,
  fullPrompt = () => prompt,
  title = 'LLM 프롬프트',
  modelName,
  description,
  totalItems,
  previewItems,
  onRun,
  allowEdit = true,
  width = 900,
  height = 700,
}: Props) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the prompt is written once, when the window opens
  const original = useMemo(() => (isOpen && allowEdit ? fullPrompt() : ''), [isOpen, allowEdit, prompt]);
  /** The user's text; nothing while the prompt is only shown. */
  const edited = useViewState(edits, (texts) => texts[original]);
  const isEditing = edited !== undefined;
  const text = edited ?? prompt;

  const close = () => {
    if (edited === original) edit(original, undefined);
    onClose();
  };
  const copy = async () => {
    if (await copyText(text)) tellUser('프롬프트가 클립보드에 복사되었습니다.');
  };
  const run = async () => {
    if (!text.trim()) return tellUser('프롬프트를 입력해주세요.', 'warning');
    onClose();
    const outcome = await onRun?.(text);
    if (outcome?.isDone) edit(original, undefined);
  };

  const extent =
    totalItems !== undefined &&
    previewItems !== undefined &&
    `* 아래 프롬프트는 첫 ${previewItems}개 항목의 미리보기입니다. 실제 분석 시 전체 ${totalItems}개 항목이 배치로 처리됩니다.`;
  const note = [description, extent].filter(Boolean).join(' ');
  const Mark = isEditing ? Pencil : Eye;

  return (
    <Dialog
      isOpen={isOpen}
      closable={false}
      width={width}
      height={`min(${height}px, 100vh - 2 * var(--dialog-margin))`}
      shouldCloseOnOverlayClick={false}
      shouldCloseOnEsc={!isEditing}
      onRequestClose={close}
      contentClassName="prompt-dialog"
    >
      <header className="prompt-dialog-header">
        <Mark size={18} className="title-icon" aria-hidden />
        <h4 className="grow">
          {title} {isEditing ? '편집' : '미리보기'} {modelName && `(${modelName})`}
        </h4>
        {allowEdit && !isEditing && (
          <Button size="xs" icon={<Pencil />} onClick={() => edit(original, original)}>
            편집
          </Button>
        )}
        {isEditing && (
          <Button size="xs" icon={<RotateCcw />} onClick={() => edit(original, original)}>
            초기화
          </Button>
        )}
        <Button size="xs" variant="plain" title="닫기" icon={<X />} onClick={close} />
      </header>
      {note && !isEditing && <p className="prompt-dialog-note">{note}</p>}
      {isEditing ? (
        <Input
          textArea
          autoFocus
          className="prompt-text"
          aria-label="프롬프트"
          placeholder="프롬프트를 입력하세요..."
          spellCheck={false}
          value={edited}
          onChange={({ target }) => edit(original, target.value)}
        />
      ) : (
        <pre className="prompt-text">{prompt}</pre>
      )}
      <footer className="prompt-dialog-footer">
        {isEditing && onRun && (
          <span className="prompt-dialog-note grow">
            프롬프트를 수정한 후 "{RUN_LABEL}" 버튼을 클릭하세요
          </span>
        )}
        <Button size="sm" icon={<Copy />} onClick={() => void copy()}>
          복사
        </Button>
        {isEditing && onRun && (
          <Button size="sm" variant="solid" icon={<Play />} onClick={() => void run()}>
            {RUN_LABEL}
          </Button>
        )}
      </footer>
    </Dialog>
  );
}
