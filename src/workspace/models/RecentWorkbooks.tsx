/*
 * Lists the remembered files with date and size. A click on one doesn't open it but asks a
 * question first, and confirming that calls onChoose, which isn't told the file.
 */
import { useState } from 'react';
import { type RecentWorkbook, recentWorkbooks } from '@/core/storage/recentWorkbooks';
import { Question } from '@/ui/kit';

/** The files imported last. The page can't open them by itself, so the user chooses again. */
export function RecentWorkbooks({ onChoose }: { onChoose: () => void }) {
  // The function itself is passed, so the list is read once on mounting; files remembered later
  // appear only after a new mount.
  const [files] = useState(recentWorkbooks.read);
  const [asked, setAsked] = useState<RecentWorkbook>();
  // Kept apart from the asked file, so that its name stays in the message when the question
  // closes.
  const [isAsking, setIsAsking] = useState(false);
  // This return must stay below the hooks, which React needs in the same order on every render.
  if (files.length === 0) return null;

  return (
    <div>
      <h6 className="mb-1">최근 파일</h6>
      {files.map((file) => (
        <button
          key={file.name}
          type="button"
          className="w-full rounded-md px-2 py-1 text-start hover:bg-gray-100 dark:hover:bg-gray-700"
          onClick={() => {
            setAsked(file);
            setIsAsking(true);
          }}
        >
          <span className="block truncate">{file.name}</span>
          <span className="block text-xs text-quiet">
            {new Date(file.lastModified).toLocaleDateString('ko-KR')} • {Math.round(file.size / 1024)}KB
          </span>
        </button>
      ))}
      <Question
        isOpen={isAsking}
        title="파일 다시 선택"
        message={
          <>
            <p>"{asked?.name}" 파일을 다시 선택하시겠습니까?</p>
            <p className="mt-2 text-xs text-quiet">
              보안상의 이유로 이전에 선택한 파일에 직접 접근할 수 없습니다. 파일 선택 창에서 해당 파일을 다시
              선택해주세요.
            </p>
          </>
        }
        confirmText="파일 선택"
        onClose={() => setIsAsking(false)}
        onConfirm={onChoose}
      />
    </div>
  );
}
