/*
 * Draws a toggle with the number of recent requests and, when open, the list below it. The
 * requests belong to the parent: choosing one calls onChoose, and deleting one or all passes a new
 * list to onChange. Only whether the list is open is kept here, and a press outside or Escape
 * closes it.
 */
import { ChevronDown, X } from 'lucide-react';
import { useRef, useState } from 'react';
import { classNames, useEscape, useOutsidePress } from '@/ui/kit';

/**
 * Cuts only what is displayed: a text of 60 characters shows its first 50 and "...", one of
 * exactly 50 is shown whole. The title and onChoose get the full text.
 */
const SHOWN_LENGTH = 50;

interface Props {
  /**
   * The texts must differ, since each is the React key of its row and deleting filters by text.
   */
  requests: string[];
  isLoading: boolean;
  onChoose: (text: string) => void;
  onChange: (requests: string[]) => void;
}

/** What the user has asked lately, to be asked again. */
export function RecentRequests({ requests, isLoading, onChoose, onChange }: Props) {
  const [isOpen, setIsOpen] = useState(false);
  const container = useRef<HTMLDivElement>(null);
  useOutsidePress([container], () => setIsOpen(false), isOpen);
  useEscape(container, () => setIsOpen(false), isOpen);
  // Stands after the hooks, because React needs the same hooks in the same order at each render.
  if (requests.length === 0) return null;

  const close = () => setIsOpen(false);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape works wherever the focus is in the list
    <div
      ref={container}
      className="relative"
      onKeyDown={(event) => {
        if (event.key === 'Escape') close();
      }}
    >
      <button
        type="button"
        className="chat-recent-toggle"
        aria-expanded={isOpen}
        aria-disabled={isLoading || undefined}
        onClick={() => !isLoading && setIsOpen(!isOpen)}
      >
        최근 요청 ({requests.length})
        <ChevronDown
          size={14}
          className={classNames('transition-transform', isOpen && 'rotate-180')}
          aria-hidden
        />
      </button>
      {isOpen && (
        <div className="chat-recent">
          <header>
            <strong>최근 요청 히스토리</strong>
            <button
              type="button"
              className="chat-link"
              onClick={() => {
                onChange([]);
                // isOpen outlives the empty list, so without this the list would stand open again
                // at the next request.
                close();
              }}
            >
              전체 삭제
            </button>
          </header>
          <ul>
            {requests.map((text) => (
              <li key={text}>
                <button
                  type="button"
                  title={text}
                  onClick={() => {
                    onChoose(text);
                    close();
                  }}
                >
                  {text.length > SHOWN_LENGTH ? `${text.slice(0, SHOWN_LENGTH)}...` : text}
                </button>
                <button
                  type="button"
                  title="삭제"
                  aria-label={`"${text}" 삭제`}
                  onClick={() => onChange(requests.filter((other) => other !== text))}
                >
                  <X size={14} aria-hidden />
                </button>
              </li>
            ))}
          </ul>
        </div>
      )}
    </div>
  );
}
