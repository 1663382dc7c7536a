import { ChevronDown, ChevronRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { classNames } from './classNames';

export interface FoldProps {
  title: ReactNode;
  icon?: ReactNode;
  /** Controls before the title or at the right edge: a press on them leaves the part as it is. */
  lead?: ReactNode;
  aside?: ReactNode;
  /** Controls that are of use only while the content is on show. */
  openAside?: ReactNode;
  /** What has to be known of it, also while it is folded. */
  note?: ReactNode;
  /** Stands in the place of the content while it is folded. */
  summary?: ReactNode;
  /** A part within another part. */
  isInner?: boolean;
  startsOpen?: boolean;
  /** For a part that is to stand as the user left it; else it keeps this itself. */
  isOpen?: boolean;
  onToggle?: (isOpen: boolean) => void;
  children: ReactNode;
}

/** A part of a page that unfolds under its title; folded at first, unless it is what the page is for. */
export function Fold({
  title,
  icon,
  lead,
  aside,
  openAside,
  note,
  summary,
  isInner = false,
  startsOpen = false,
  isOpen: givenIsOpen,
  onToggle,
  children,
}: FoldProps) {
  const [ownIsOpen, setOwnIsOpen] = useState(startsOpen);
  const isOpen = givenIsOpen ?? ownIsOpen;
  const Chevron = isOpen ? ChevronDown : ChevronRight;
  return (
    <section className={classNames('fold', isInner && 'fold-inner')}>
      <header className="fold-header">
        {lead}
        <button
          type="button"
          className="fold-title"
          aria-expanded={isOpen}
          onClick={() => {
            setOwnIsOpen(!isOpen);
            onToggle?.(!isOpen);
          }}
        >
          <Chevron size={16} className="shrink-0 text-gray-400" aria-hidden />
          {icon}
          {title}
        </button>
        {aside}
        {isOpen && openAside}
      </header>
      {note && <p className="fold-note">{note}</p>}
      {isOpen ? <div className="fold-body">{children}</div> : summary}
    </section>
  );
}
