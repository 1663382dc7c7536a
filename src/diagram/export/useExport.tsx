import { useEffect, useRef, useState } from 'react';
import { saveFile } from '@/core/host/saveFile';
import { giveWay } from '@/core/support/breathe';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { Button, Notification, toast } from '@/ui/kit';

/** A finished file, and what the user should know about it. */
interface ExportedFile {
  content: Blob;
  name: string;
  ending: string;
  note?: string;
}

/** How far an export has come. Once the file is being saved, nothing can stop it. */
interface Stage {
  progress: string;
  isStoppable: boolean;
}

/** Makes a file and saves it, once at a time, and tells how it went; a written file closes the dialog. */
export function useExport(
  kind: string,
  make: (signal: AbortSignal, tell: (progress: string) => void) => Promise<ExportedFile>,
  onClose: () => void,
) {
  const [stage, setStage] = useState<Stage>();
  const running = useRef<AbortController>(undefined);
  const stop = () => running.current?.abort();
  useEffect(() => () => running.current?.abort(), []);

  const start = async () => {
    const controller = new AbortController();
    running.current = controller;
    const { signal } = controller;
    const tell = (progress: string) => setStage({ progress, isStoppable: true });
    tell('');
    try {
      // Lets the page show first that the export has begun.
      await giveWay();
      const { content, name, ending, note } = await make(signal, tell);
      signal.throwIfAborted();
      setStage({ progress: '', isStoppable: false });
      const { saved } = await saveFile(content, name, ending);
      if (!saved) return;
      void toast(
        <Notification type={note ? 'warning' : 'success'} title="내보내기 완료">
          {kind} 파일이 성공적으로 생성되었습니다. {note}
        </Notification>,
      );
      onClose();
    } catch (error) {
      if (signal.aborted) return;
      logError(`${kind} Export Error:`, error);
      void toast(
        <Notification type="danger" title="오류 발생">
          {messageFor(error, `${kind} 생성 중 오류가 발생했습니다.`)}
        </Notification>,
      );
    } finally {
      setStage(undefined);
    }
  };
  return { stage, start: () => void start(), stop };
}

interface ButtonsProps {
  run: ReturnType<typeof useExport>;
  onClose: () => void;
}

/** The foot of an export dialog. While a file is being made, "취소" stops that and leaves the dialog open. */
export const ExportButtons = ({ run: { stage, start, stop }, onClose }: ButtonsProps) => (
  <div className="dialog-buttons items-center">
    {stage?.progress && (
      <p role="status" className="me-auto text-quiet tabular-nums">
        {stage.progress}
      </p>
    )}
    <Button disabled={stage?.isStoppable === false} onClick={stage ? stop : onClose}>
      취소
    </Button>
    <Button isDefault variant="solid" loading={!!stage} onClick={start}>
      내보내기
    </Button>
  </div>
);
