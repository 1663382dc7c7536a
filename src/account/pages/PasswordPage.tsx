/*
 * Lays out title, text, failure notice and the caller's own content, with a link back to sign-in
 * below. It keeps no state; the pages using it decide what is shown.
 */
import type { ReactNode } from 'react';
import { ActionLink } from '@/ui/kit';
import { FailureNotice } from './FailureNotice';
import './frame/frame.css';

interface Props {
  title: string;
  text: string;
  /**
   * Not optional, so that a page can't forget to pass it; undefined shows no notice.
   */
  failure: string | undefined;
  children: ReactNode;
}

/** What the two pages for a lost password have in common. */
export const PasswordPage = ({ title, text, failure, children }: Props) => (
  <main className="password-page">
    <h1>{title}</h1>
    <p>{text}</p>
    <FailureNotice text={failure} className="mb-4" />
    {children}
    <p className="mt-4 text-center">
      Back to <ActionLink to="/sign-in">Sign in</ActionLink>
    </p>
  </main>
);
