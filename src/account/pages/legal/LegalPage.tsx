import type { ReactNode } from 'react';
import { BackButton } from './BackButton';
import './legal.css';

interface Props {
  title: string;
  /** When the text was made known and took effect. */
  dates: string[];
  children: ReactNode;
}

/** A text to read on a page of its own. */
export const LegalPage = ({ title, dates, children }: Props) => (
  <article className="legal-page">
    <BackButton />
    <h1>{title}</h1>
    {children}
    <footer>
      {dates.map((date) => (
        <p key={date}>{date}</p>
      ))}
    </footer>
  </article>
);
