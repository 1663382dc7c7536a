import { useEffect, useState } from 'react';

/**
 * A notice that goes away by itself. A new one stays for the whole time. `shownMs` may say of each how long it stays;
 * without a time it does until the next.
 */
export function useFleeting<Notice>(shownMs: number | ((notice: Notice) => number | undefined) = 3000) {
  const [notice, setNotice] = useState<Notice>();
  const ms = notice && (typeof shownMs === 'number' ? shownMs : shownMs(notice));
  useEffect(() => {
    if (!notice || !ms) return;
    const timer = setTimeout(() => setNotice(undefined), ms);
    return () => clearTimeout(timer);
  }, [notice, ms]);
  return [notice, setNotice] as const;
}
