import { DangerQuestion } from '@/ui/kit';
import type { WindowProps } from '@/workspace/commands/openWindow';

interface Props extends WindowProps {
  /** What the analyses of the models gave and goes with them. */
  lostResults: string;
  onConfirm: () => void;
}

/** Asks before results go that no saved model brings back. */
export default function CloseAllQuestion({ isOpen, lostResults, onConfirm, onClose }: Props) {
  return (
    <DangerQuestion
      isOpen={isOpen}
      title="모델 닫기 확인"
      message={`모든 모델을 닫으시겠습니까?\n${lostResults}`}
      confirmText="모두 닫기"
      onClose={onClose}
      onConfirm={onConfirm}
    />
  );
}
