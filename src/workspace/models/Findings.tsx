import { Alert } from '@/ui/kit';

interface FindingsProps {
  title: '오류' | '경고';
  texts: string[];
}

/** What is wrong with a file, line by line; nothing where nothing is. */
export const Findings = ({ title, texts }: FindingsProps) =>
  texts.length > 0 && (
    <Alert type={title === '오류' ? 'danger' : 'warning'} className="text-sm">
      <strong>
        {title} ({texts.length}건)
      </strong>
      <Lines texts={texts} />
    </Alert>
  );

/** A file may hold thousands of lines that say nothing about tables. */
const SHOWN_LINES = 200;

export const Lines = ({ texts }: { texts: string[] }) => (
  <ul className="max-h-32 overflow-y-auto text-xs wrap-anywhere *:ps-3 *:-indent-3">
    {texts.slice(0, SHOWN_LINES).map((text, position) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: equal texts may come twice, and the list never changes
      <li key={position}>{text}</li>
    ))}
    {texts.length > SHOWN_LINES && <li>외 {texts.length - SHOWN_LINES}건</li>}
  </ul>
);
