import { ChevronDown, ChevronRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';

interface Props {
  title: string;
  /** What the fields inside say, in short. */
  summary: string;
  children: ReactNode;
}

/** What stays unfolded from one object to the next: who enters data types opens them once. */
const unfolded = new Set<string>();

/** Fields that seldom change: folded away, with what they say in sight. */
export function Unfolding({ title, summary, children }: Props) {
  const [isOpen, setIsOpen] = useState(unfolded.has(title));
  const toggle = () => {
    if (isOpen) unfolded.delete(title);
    else unfolded.add(title);
    setIsOpen(!isOpen);
  };
  const Chevron = isOpen ? ChevronDown : ChevronRight;
  return (
    <section>
      <button type="button" className="inspector-fold" aria-expanded={isOpen} onClick={toggle}>
        <Chevron size={14} className="shrink-0 text-gray-400" aria-hidden />
        <span className="grow">{title}</span>
        <span className="min-w-0 truncate text-quiet">{summary}</span>
      </button>
      {isOpen && <div className="flex flex-col gap-2 py-1 ps-5">{children}</div>}
    </section>
  );
}
