import type { ReactNode } from 'react';

export const UNHEEDED = '이 설정은 아직 조사에 반영되지 않습니다.';

/** Controls among others whose values are kept, though nothing goes by them yet. */
export const Unheeded = ({ children }: { children: ReactNode }) => (
  <div>
    {children}
    <p className="record-note">{UNHEEDED}</p>
  </div>
);
