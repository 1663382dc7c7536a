import type { ReactNode } from 'react';

/** What the survey shows of its findings; always open. */
export const ResultBox = ({ children }: { children: ReactNode }) => (
  <section className="criteria-box">
    <h6>결과 설정</h6>
    {children}
  </section>
);
