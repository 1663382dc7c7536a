import { useState } from 'react';
import type { SaveResult } from '@/core/host/saveFile';
import { logError } from '@/core/support/logging';
import { messageFor } from '@/core/support/UserError';
import { Notification, toast } from '@/ui/kit';

/** Runs `save` once at a time and tells how it went; a written file closes the dialog. */
export function useExport(kind: string, save: () => Promise<SaveResult>, onClose: () => void) {
  const [isExporting, setIsExporting] = useState(false);
  const start = async () => {
    setIsExporting(true);
    try {
      const { saved } = await save();
      if (!saved) return;
      void toast(
        <Notification type="success" title="내보내기 완료">
          {kind} 파일이 성공적으로 생성되었습니다.
        </Notification>,
      );
      onClose();
    } catch (error) {
      logError(`${kind} Export Error:`, error);
      void toast(
        <Notification type="danger" title="오류 발생">
          {messageFor(error, `${kind} 생성 중 오류가 발생했습니다.`)}
        </Notification>,
      );
    } finally {
      setIsExporting(false);
    }
  };
  return { isExporting, start: () => void start() };
}
